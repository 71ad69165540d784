#include "game/content/process_data.h"

#include "audio/audio.h"
#include "core/log.h"
#include "game/content/asset_manager.h"
#include "render/render.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/template.h"

void ProcessData::ClearBundle() {
    if (assetBundle) assetBundle->Close(Loaded::Keep);
}

void ProcessData::CancelAll() {
    std::apply([](auto&... lists) { (lists.clear(), ...); }, m_lists);
}

bool ProcessData::IsExistDelegate() const {
    return std::apply([](const auto&... lists) { return (!lists.empty() || ...); }, m_lists);
}

// -- delivery

static void Hand(const delegateAniLoading& to, const std::string&, const Ref<Asset>& asset) { to(asset.As<Clip>()); }
static void Hand(const delegateSoundLoading& to, const std::string&, const Ref<Asset>& asset) {
    to(asset.As<AudioClip>());
}
static void Hand(const delegateGameObjectLoading& to, const std::string& name, const Ref<Asset>& asset) {
    const Ref<Template> layout = asset.As<Template>();
    to(AssetManager::ITSELF, name, layout ? layout->root : Ref<Object>());
}
static void Hand(const delegateImageLoading& to, const std::string& name, const Ref<Asset>& asset) {
    to(AssetManager::ITSELF, name, asset.As<Texture>());
}
static void Hand(const delegateMaterialLoading& to, const std::string& name, const Ref<Asset>& asset) {
    to(AssetManager::ITSELF, name, asset.As<Material>());
}
static void Hand(const delegateSceneLoading& to, const std::string& name, const Ref<Asset>&) { to(name); }
static void Hand(const delegateAtlasLoading& to, const std::string&, const Ref<Asset>& asset) {
    if (const Ref<Template> layout = asset.As<Template>()) to(layout->root->Get<Atlas>());
}
static void Hand(const delegateTextLoading& to, const std::string&, const Ref<Asset>& asset) {
    const Ref<TextAsset> text = asset.As<TextAsset>();
    to(text ? text->text : "");
}

// A receiver may change the list: each one leaves it before its call, and the search begins anew.
template <class T>
void ProcessData::ExecuteList(List<T>& list, const std::string* res_name, const Ref<Asset>& asset) {
    const auto isMeant = [&](const CallbackData<T>& one) {
        return std::is_same_v<T, delegateSceneLoading> || !res_name || one.res_name == *res_name;
    };
    for (auto at = list.begin(); (at = std::find_if(list.begin(), list.end(), isMeant)) != list.end();) {
        const CallbackData<T> one = std::move(*at);
        list.erase(at);
        LogExceptions([&] { Hand(one.callback, one.res_name, asset); });
    }
}

void ProcessData::Execute(const std::string& res_name, const Ref<Asset>& asset) {
    std::apply([&](auto&... lists) { (ExecuteList(lists, &res_name, asset), ...); }, m_lists);
}

void ProcessData::ExecuteAll() {
    std::apply([&](auto&... lists) { (ExecuteList(lists, nullptr, {}), ...); }, m_lists);
}

// It leaves the list before it is handed over: who asks for it in that moment is served once more.
ProcessData::ResName ProcessData::TakeResName() {
    const ResName next = listResNames.front();
    listResNames.erase(listResNames.begin());
    return next;
}
