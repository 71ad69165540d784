/*
 * Turns asset names into requests for bundles and answers them through callbacks. Except for
 * scenes, a request first looks for the asset among the loaded ones and, if it is there, calls
 * back before it returns. Otherwise AddToDownload puts the callback into the job that all requests
 * for the bundle share, and hands the bundle to ProcessDownLoad. Image and model requests can show
 * a placeholder meanwhile, chosen by asset type. CancelReserve takes a callback out of its job
 * again and releases the downloads it had asked for.
 */
#include "game/content/asset_manager.h"

#include "assets/bundle_store.h"
#include "audio/audio.h"
#include "core/flag.h"
#include "core/text.h"
#include "game/content/process_data.h"
#include "render/render.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/template.h"

COMPONENT(AssetManager, Component)

// -- asset names

std::optional<AssetName> AssetManager::GetBundleNames(std::string_view name) {
    // "Helm" gives the bundle "helm" and the resource "Helm". "Chars^Hero" gives the bundle
    // "chars" and the resource "Hero". "Chars@Red" gives the bundle "chars@red", the resource
    // "Red" and the base bundle "chars". If both signs occur, "@" decides. Bundle names become
    // lowercase, while resources keep their case.
    const size_t atSign = name.find('@'), caret = name.find('^');
    if (atSign == name.npos && caret == name.npos) {
        if (name.empty()) return {};
        return AssetName{Lower(name), std::string(name), ""};
    }
    const size_t end = atSign != name.npos ? atSign : caret;
    const std::string prefix = Lower(name.substr(0, end));
    // Ends at a second separator of the same kind: "Chars^Hero^2" also gives "Hero".
    const std::string resource = Split(name.substr(end + 1), name.substr(end, 1)).front();
    if (prefix.empty() || resource.empty()) return {};
    return atSign != name.npos ? AssetName{Lower(name), resource, prefix} : AssetName{prefix, resource, ""};
}

// Cuts at "^" only, so "Chars^Hero" becomes "chars" but "Chars@Red" stays whole as "chars@red".
// These are the names that the download queues use.
std::string AssetManager::GetBundleFileName(std::string_view name) { return Lower(name.substr(0, name.find('^'))); }

// -- start

void AssetManager::OnAwake() {
    Host()->SurviveSceneChange();
    Initialize();
}

void AssetManager::Initialize() {
    InitDownloadEnvs();
    LoadDefaultAssets();
    LoadSkipAssetsList();
}

void AssetManager::InitDownloadEnvs() {
    // The shift is done in int and widened afterwards. 1 << 30 is 1073741824 and fits, but a
    // larger limit needs a 64-bit left operand.
    static constexpr std::uint64_t CACHE_SIZE = 1 << 30;
    BundleStore::SetCacheLimit(CACHE_SIZE);
    Render::lightmapMode = 0;  // has no effect
}

// -- placeholders

AssetManager::DefaultName AssetManager::GetDefaultObjectName(const AssetObjectEnum& type, bool is3rd) {
    // Only the shield has a separate model for `is3rd`. Types other than these three have no
    // placeholder here.
    if (type.Equals(QueltoAssetEnum::Helmet)) return {DefaultDataType::GameObject, "Prefab/Equip/Helm01"};
    if (type.Equals(QueltoAssetEnum::Armor)) return {DefaultDataType::GameObject, "Prefab/Equip/Armor00"};
    if (type.Equals(QueltoAssetEnum::Shield))
        return {DefaultDataType::GameObject, is3rd ? "Prefab/Equip/Shield003rd" : "Prefab/Equip/Shield00"};
    return {};
}

void AssetManager::LoadDefaultAssets() {
    for (const InheritableEnum::Member& kind : QueltoAssetEnum::Members())
        for (const bool is3rd : {true, false}) {
            // Helmet and armour give the same name for both values of `is3rd`. The checks below
            // then find the placeholder in its map and don't load it twice.
            const auto [type, name] = GetDefaultObjectName(AssetObjectEnum(kind.value), is3rd);
            if (type == DefaultDataType::Texture && !m_dicDefaultDataTex[name])
                m_dicDefaultDataTex[name] = Load<Texture>(name);
            if (type == DefaultDataType::GameObject && !m_dicDefaultDataGameObject[name])
                m_dicDefaultDataGameObject[name] = FindTemplate(name);
        }
    using AssetDefines::eBigChestType;
    // Called only to fill m_dicDefaultBigChestDataTex, so that the chest pictures are ready before
    // the first request.
    for (const eBigChestType chestPart : {eBigChestType::Top, eBigChestType::Bottom, eBigChestType::Effect})
        GetDefaultImage(QueltoAssetEnum::IconChest, chestPart);
}

template <class T>
static Ref<T> FindPlaceholder(const std::map<std::string, Ref<T>>& placeholders, const std::string& name) {
    // Uses find, because operator[] would add a null entry for an unknown name.
    const auto found = placeholders.find(name);
    return found == placeholders.end() ? Ref<T>() : found->second;
}

Ref<Texture> AssetManager::GetDefaultImage(const AssetObjectEnum& type) const {
    return FindPlaceholder(m_dicDefaultDataTex, GetDefaultObjectName(type).name);
}

Ref<Texture> AssetManager::GetDefaultImage(const AssetObjectEnum&, AssetDefines::eBigChestType chestType) {
    // The order must match the values of eBigChestType, which serve as the index.
    static constexpr const char* CHEST_IMAGES[] = {"Icon/RewardBox12", "Icon/RewardBox11", "Icon/EffectRewardBox1"};
    // The conversion to size_t makes a negative value huge, so this check rejects it too.
    if (size_t(chestType) >= std::size(CHEST_IMAGES)) return {};
    // A picture that could not be loaded stays null in the map, and the next call tries again.
    Ref<Texture>& image = m_dicDefaultBigChestDataTex[chestType];
    if (!image) image = Load<Texture>(CHEST_IMAGES[size_t(chestType)]);
    return image;
}

Ref<Object> AssetManager::GetDefaultObject(const AssetObjectEnum& type, bool is3rd) const {
    return FindPlaceholder(m_dicDefaultDataGameObject, GetDefaultObjectName(type, is3rd).name);
}

// Afterwards the two finders above return null until LoadDefaultAssets runs again. The chest
// pictures have their own map and stay.
void AssetManager::ClearDefaultData() {
    m_dicDefaultDataTex.clear();
    m_dicDefaultDataGameObject.clear();
}

// -- requests

// Returns true if the callback still waits for the asset after the call, or if the name is incomplete.
template <class T>
bool AssetManager::AddToDownload(const T& callback, const Request& request) {
    const std::optional<AssetName> name = GetBundleNames(request.file_name);
    // Nothing can be downloaded, but true lets GetImage and GetGameObject show their placeholder.
    if (!name) return true;
    Job job;
    if (callback) {
        Job& entry = m_dicCallbackData[name->bundle];
        // The first request for a bundle creates the job and decides its `use_async_load`; later
        // ones join it with whatever they ask for.
        if (!entry) entry = std::make_shared<ProcessData>(name->bundle, name->base, request.use_async_load);
        // This copy keeps the job usable below, even if its entry has left the map by then.
        job = entry;
        // Must come before ProcessDownLoad, which passes a bundle that is already open straight on
        // to loading.
        job->AddCallback(callback, name->resource, request.file_name);
    }
    ProcessDownLoad(name->bundle, name->base, request.save_type, request.load_first, request.parse_attached_script,
                    request.callback_progress);
    // False without a callback, so callers don't try to send a placeholder to an empty one. Also
    // false if the asset has arrived during the call, since a placeholder would then replace it.
    return job && job->IsWaiting(callback, name->resource);
}

void AssetManager::GetImage(const std::string& img_name, const delegateImageLoading& callback, SaveFlag save_type,
                            const AssetObjectEnum& type, Order load_first, Async use_async_load,
                            const Progress& callback_progress) {
    if (const Ref<Texture> image = GetLoadedData<Texture>(img_name, save_type)) return callback(ASSET, img_name, image);
    // AddToDownload must stay on the left: with the type None the right side is false, and the
    // download would not be requested.
    if (AddToDownload(callback,
                      {img_name, save_type, use_async_load, load_first, WITHOUT_SCRIPTS, callback_progress}) &&
        !type.Equals(AssetObjectEnum::None))
        callback(PLACEHOLDER, img_name, GetDefaultImage(type));
}

// Differs from GetImage in the placeholder, which depends on `chestType`. `type` only decides
// whether there is one.
void AssetManager::GetBigChestImage(const std::string& img_name, const delegateImageLoading& callback,
                                    SaveFlag save_type, const AssetObjectEnum& type,
                                    AssetDefines::eBigChestType chestType, Order load_first, Async use_async_load,
                                    const Progress& callback_progress) {
    if (const Ref<Texture> image = GetLoadedData<Texture>(img_name, save_type)) return callback(ASSET, img_name, image);
    if (AddToDownload(callback,
                      {img_name, save_type, use_async_load, load_first, WITHOUT_SCRIPTS, callback_progress}) &&
        !type.Equals(AssetObjectEnum::None))
        callback(PLACEHOLDER, img_name, GetDefaultImage(type, chestType));
}

void AssetManager::LoadImage(const std::string& img_name, SaveFlag save_type, const delegateImageLoading& callback,
                             Order load_first, Async use_async_load, const Progress& callback_progress) {
    // The type None means that the callback gets no placeholder.
    GetImage(img_name, callback, save_type, AssetObjectEnum::None, load_first, use_async_load, callback_progress);
}

void AssetManager::GetGameObject(const std::string& name, const delegateGameObjectLoading& callback, SaveFlag save_type,
                                 const AssetObjectEnum& type, Scripts parse_attached_script, Order load_first,
                                 const Progress& callback_progress, bool is3rd) {
    // This is the root of the loaded template itself, not a copy, so changes to it would show in
    // later copies.
    if (const Ref<Template> objectTemplate = GetLoadedData<Template>(name, save_type, parse_attached_script))
        return callback(ASSET, name, objectTemplate->root);
    if (AddToDownload(callback, {name, save_type, ASYNC, load_first, parse_attached_script, callback_progress}) &&
        !type.Equals(AssetObjectEnum::None))
        callback(PLACEHOLDER, name, GetDefaultObject(type, is3rd));
}

// Unlike GetGameObject, sends no placeholder and lets the caller choose how to load.
void AssetManager::LoadGameObject(const std::string& name, SaveFlag save_type,
                                  const delegateGameObjectLoading& callback, Scripts parse_attached_script,
                                  Order load_first, Async use_async_load, const Progress& callback_progress) {
    if (const Ref<Template> objectTemplate = GetLoadedData<Template>(name, save_type, parse_attached_script))
        return callback(ASSET, name, objectTemplate->root);
    AddToDownload(callback, {name, save_type, use_async_load, load_first, parse_attached_script, callback_progress});
}

void AssetManager::LoadSound(const std::string& img_name, SaveFlag save_type, const delegateSoundLoading& callback,
                             Order load_first, const Progress& callback_progress) {
    // The callback has no parameter for the name, so the copy carries it.
    if (const Ref<AudioClip> clip = GetLoadedData<AudioClip>(img_name, save_type))
        return callback(CopyWithName(clip, img_name));
    AddToDownload(callback, {img_name, save_type, BLOCKING, load_first, WITHOUT_SCRIPTS, callback_progress});
}

void AssetManager::LoadAni(const std::string& img_name, SaveFlag save_type, const delegateAniLoading& callback,
                           Order load_first, const Progress& callback_progress) {
    // As with sounds, the name comes with the copy.
    if (const Ref<Clip> clip = GetLoadedData<Clip>(img_name, save_type)) return callback(CopyWithName(clip, img_name));
    AddToDownload(callback, {img_name, save_type, BLOCKING, load_first, WITHOUT_SCRIPTS, callback_progress});
}

void AssetManager::LoadAtlas(const std::string& img_name, SaveFlag save_type, const delegateAtlasLoading& callback,
                             Order load_first, Async use_async_load, const Progress& callback_progress) {
    // An atlas is a component on the root of a template, so the template is what gets looked up.
    if (const Ref<Template> atlasTemplate = GetLoadedData<Template>(img_name, save_type))
        return callback(atlasTemplate->root->Get<Atlas>());
    AddToDownload(callback, {img_name, save_type, use_async_load, load_first, WITHOUT_SCRIPTS, callback_progress});
}

void AssetManager::LoadScene(const std::string& img_name, SaveFlag save_type, const delegateSceneLoading& callback,
                             Async use_async_load, Order load_first, Scripts parse_attached_script,
                             const Progress& callback_progress) {
    // Scenes are not looked up among the loaded assets; the request goes through the job even if
    // the bundle is open.
    AddToDownload(callback,
                  {img_name, save_type, use_async_load, load_first, parse_attached_script, callback_progress});
}

void AssetManager::LoadScriptInfo(const std::string& name, SaveFlag save_type, const delegateTextLoading& callback,
                                  Async use_async_load, Order load_first, const Progress& callback_progress) {
    // The callback gets the text itself rather than the asset.
    if (const Ref<TextAsset> text = GetLoadedData<TextAsset>(name, save_type)) return callback(text->text);
    AddToDownload(callback, {name, save_type, use_async_load, load_first, WITHOUT_SCRIPTS, callback_progress});
}

void AssetManager::LoadMaterial(const std::string& img_name, SaveFlag save_type,
                                const delegateMaterialLoading& callback, Async use_async_load, Order load_first,
                                const Progress& callback_progress) {
    if (const Ref<Material> material = GetLoadedData<Material>(img_name, save_type))
        return callback(ASSET, img_name, material);
    AddToDownload(callback, {img_name, save_type, use_async_load, load_first, WITHOUT_SCRIPTS, callback_progress});
}

// A callback that is no longer waiting doesn't cancel a download, since other requests may need the bundle.
template <class T>
void AssetManager::CancelReserve(const std::string& data_name, const T& callback, const Progress& callback_progress) {
    const std::optional<AssetName> name = GetBundleNames(data_name);
    if (!name) return;
    // Uses find, because operator[] would leave an empty job behind for a bundle nobody asked for.
    const auto found = m_dicCallbackData.find(name->bundle);
    const Job job = found == m_dicCallbackData.end() ? nullptr : found->second;
    // An empty callback stands for one request that was made without one. Otherwise this is the
    // number of requests removed from the job, which is 0 if the callback was not waiting.
    const int requestCount = !callback ? 1 : job ? job->CancelCallback(callback, name->resource) : 0;
    if (requestCount == 0) return DetachProgressState(data_name, callback_progress);
    // The download is released once per cancelled request. For "Chars@Red" the base "chars" was
    // requested as well, so it is released too.
    for (int i = 0; i < requestCount; ++i) {
        ClearDownloadData(name->bundle, callback_progress);
        if (!name->base.empty()) ClearDownloadData(name->base, callback_progress);
    }
    // The job stays while other callbacks wait for the same bundle.
    if (job && !job->IsExistDelegate()) DropJob(job);
}

// The template is defined in this file, so other files can only link to the versions listed here.
// A new callback type needs a line of its own.
#define INSTANTIATE(T) template void AssetManager::CancelReserve<T>(const std::string&, const T&, const Progress&);
INSTANTIATE(delegateAniLoading)
INSTANTIATE(delegateGameObjectLoading)
INSTANTIATE(delegateImageLoading)
INSTANTIATE(delegateSoundLoading)
INSTANTIATE(delegateSceneLoading)
INSTANTIATE(delegateAtlasLoading)
INSTANTIATE(delegateTextLoading)
INSTANTIATE(delegateMaterialLoading)
