/*
 * Keeps the requests for one bundle in a tuple with a list per callback type, and answers them
 * once a resource has been read. TakeResourceKey gives the next resource, and Execute passes the
 * result through the lists. ExecuteList picks the matching requests, and the DeliverTo overload
 * for the callback's type converts the asset.
 */
#include "game/content/process_data.h"

#include "audio/audio.h"
#include "core/log.h"
#include "game/content/asset_manager.h"
#include "render/render.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/template.h"

void ProcessData::ClearBundle() {
    if (assetBundle) assetBundle->Close(LoadedResources::Keep);
}

void ProcessData::CancelAll() {
    // Drops the requests without calling them. listResNames keeps its entries.
    std::apply([](auto&... lists) { (lists.clear(), ...); }, m_requestLists);
}

bool ProcessData::IsExistDelegate() const {
    return std::apply([](const auto&... lists) { return (!lists.empty() || ...); }, m_requestLists);
}

// -- delivery

static void DeliverTo(const delegateAniLoading& callback, const std::string&, const Ref<Asset>& asset) {
    callback(asset.As<Clip>());
}
static void DeliverTo(const delegateSoundLoading& callback, const std::string&, const Ref<Asset>& asset) {
    callback(asset.As<AudioClip>());
}
static void DeliverTo(const delegateGameObjectLoading& callback, const std::string& name, const Ref<Asset>& asset) {
    const Ref<Template> objectTemplate = asset.As<Template>();
    // Without a template the callback still runs and receives a null object.
    callback(AssetManager::ASSET, name, objectTemplate ? objectTemplate->root : Ref<Object>());
}
static void DeliverTo(const delegateImageLoading& callback, const std::string& name, const Ref<Asset>& asset) {
    callback(AssetManager::ASSET, name, asset.As<Texture>());
}
static void DeliverTo(const delegateMaterialLoading& callback, const std::string& name, const Ref<Asset>& asset) {
    callback(AssetManager::ASSET, name, asset.As<Material>());
}
static void DeliverTo(const delegateSceneLoading& callback, const std::string& name, const Ref<Asset>&) {
    callback(name);
}
static void DeliverTo(const delegateAtlasLoading& callback, const std::string&, const Ref<Asset>& asset) {
    // Without a template this callback isn't called, because the atlas is taken from the
    // template's root.
    if (const Ref<Template> atlasTemplate = asset.As<Template>()) callback(atlasTemplate->root->Get<Atlas>());
}
static void DeliverTo(const delegateTextLoading& callback, const std::string&, const Ref<Asset>& asset) {
    const Ref<TextAsset> text = asset.As<TextAsset>();
    callback(text ? text->text : "");
}

// Callbacks may change the list. Each one is removed before it is called, and the search starts again.
template <class T>
void ProcessData::ExecuteList(List<T>& list, const std::string* res_name, const Ref<Asset>& asset) {
    // A scene request matches whatever the name is, and a null `res_name` matches any request.
    const auto isMatch = [&](const CallbackData<T>& one) {
        return std::is_same_v<T, delegateSceneLoading> || !res_name || one.res_name == *res_name;
    };
    for (auto at = list.begin(); (at = std::find_if(list.begin(), list.end(), isMatch)) != list.end();) {
        // Moved into a local variable, so the running callback survives even if it clears or
        // reallocates the list. An entry with a requestCount of 3 is still called once.
        const CallbackData<T> request = std::move(*at);
        list.erase(at);
        // An exception from one callback is logged, and the loop goes on with the next request.
        LogExceptions([&] { DeliverTo(request.callback, request.res_name, asset); });
    }
}

void ProcessData::Execute(const std::string& res_name, const Ref<Asset>& asset) {
    std::apply([&](auto&... lists) { (ExecuteList(lists, &res_name, asset), ...); }, m_requestLists);
}

void ProcessData::EndAllRequests() {
    std::apply([&](auto&... lists) { (ExecuteList(lists, nullptr, {}), ...); }, m_requestLists);
}

// Removes the name before the resource is delivered, so that a request made during the delivery reads it again.
ProcessData::ResourceKey ProcessData::TakeResourceKey() {
    // The list must not be empty: front() has no valid result then.
    const ResourceKey resource = listResNames.front();
    listResNames.erase(listResNames.begin());
    return resource;
}
