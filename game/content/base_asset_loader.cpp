/*
 * Two loaders turn many asset requests into one end callback. The one for battles sends its
 * requests together and strikes them off a list as they arrive. The one for script data keeps a
 * single request open, and the arrival of its asset starts the next. In both, a routine looks once
 * per frame for requests that AssetManager no longer fetches and gives them up, so a failed asset
 * can't hold back the end. Cancelling relies on passing callbacks equal to those of the request.
 */
#include "game/content/base_asset_loader.h"

#include "audio/audio.h"
#include "core/flag.h"
#include "game/content/asset_manager.h"
#include "world/clip.h"

// -- loader for battles

void BaseAssetLoaderIngames::Load(const std::vector<Request>& requests, Callback<float> progress, Callback<> end) {
    Clear();
    m_callbackEnd = std::move(end);
    AssetManager& assets = AssetManager::Instance();
    for (const Request& request : requests)
        if (!assets.IsPreCached(request.name)) m_awaitedAssets.push_back(request);
    std::vector<std::string> names;
    // Loops over a copy, because an asset that is already loaded can arrive during the request,
    // and FinishRequest then erases from the list.
    for (const auto& [type, name] : std::vector(m_awaitedAssets)) {
        names.push_back(name);
        using Self = BaseAssetLoaderIngames;
        if (type == IngameAssetType::Scene)
            assets.LoadScene(name, SaveFlag::Ingame, {this, &Self::OnScene}, ASYNC, AssetManager::FIRST,
                             AssetManager::WITH_SCRIPTS, {});
        else if (type == IngameAssetType::GameObject)
            assets.LoadGameObject(name, SaveFlag::Ingame, {this, &Self::OnGameObject}, AssetManager::WITH_SCRIPTS,
                                  AssetManager::FIRST);
        else
            assets.LoadImage(name, SaveFlag::Ingame, {this, &Self::OnTexture}, AssetManager::FIRST);
    }
    // If nothing is awaited, the end callback still comes, one frame later and not from inside
    // Load.
    m_watchRoutine = assets.Start(WatchRequests(this));
    m_downloadChecker.CheckPreloadState(names, std::move(progress));
}

// The callback may report the full name or just the resource: a request for "ui^icon" is finished
// by "ui^icon" or by "icon". Duplicates of a request are removed together.
void BaseAssetLoaderIngames::FinishRequest(IngameAssetType type, const std::string& resource) {
    std::erase_if(m_awaitedAssets, [&](const Request& one) {
        const std::optional<AssetName> name = AssetManager::GetBundleNames(one.name);
        return one.type == type && (one.name == resource || (name && name->resource == resource));
    });
}

// Static and with a Ref, which is tested after each wait, since the loader may be destroyed in the
// meantime.
Routine BaseAssetLoaderIngames::WatchRequests(Ref<BaseAssetLoaderIngames> loader) {
    while (loader && !loader->m_awaitedAssets.empty()) {
        co_await NextFrame();
        if (loader)
            std::erase_if(loader->m_awaitedAssets,
                          [](const Request& one) { return !AssetManager::Instance().IsFetching(one.name); });
    }
    co_await NextFrame();
    // The member is emptied before the call, so the callback may destroy the loader or start
    // another Load.
    if (loader) std::exchange(loader->m_callbackEnd, {})();
}

void BaseAssetLoaderIngames::Clear() {
    m_downloadChecker.Clear();
    m_watchRoutine.Stop();
    m_callbackEnd = {};
    // The destructor gets here too, when the manager may no longer exist, so null must be handled.
    const Ref<AssetManager> assets = AssetManager::Instance_noneCreate();
    for (const auto& [type, name] : std::exchange(m_awaitedAssets, {})) {
        if (!assets) continue;
        using Self = BaseAssetLoaderIngames;
        if (type == IngameAssetType::Scene)
            assets->CancelReserve(name, delegateSceneLoading(this, &Self::OnScene));
        else if (type == IngameAssetType::GameObject)
            assets->CancelReserve(name, delegateGameObjectLoading(this, &Self::OnGameObject));
        else
            assets->CancelReserve(name, delegateImageLoading(this, &Self::OnTexture));
    }
}

// -- loader for script data

void BaseAssetLoaderWithScriptData::Load(const std::vector<Ref<Object>>& roots, SaveFlag save_type, Callback<> end) {
    // The qualified call skips overrides of Clear in derived classes.
    BaseAssetLoaderWithScriptData::Clear();
    m_saveType = save_type;
    m_callbackEnd = std::move(end);
    AssetIOUtil::CheckScriptData(&m_list, roots);
    // Must come before LoadNext, which can reach the end callback and with it the end of this
    // loader. The routine waits a frame before it looks at m_fileName.
    m_watchRoutine = AssetManager::Instance().Start(WatchRequests(this));
    LoadNext();
}

Routine BaseAssetLoaderWithScriptData::WatchRequests(Ref<BaseAssetLoaderWithScriptData> loader) {
    while (true) {
        co_await NextFrame();
        if (!loader || loader->m_list.empty()) co_return;
        // The list still has entries but the request is gone, so its callback won't come. The
        // fields get a null asset and the next request starts.
        if (AssetManager::Instance().IsFetching(loader->m_fileName)) continue;
        loader->CancelRequests();
        loader->FinishRequest({});
        loader->LoadNext();
    }
}

// Must return right after a request: a loaded asset arrives at once, and the end callback may destroy this loader.
void BaseAssetLoaderWithScriptData::LoadNext() {
    // Loops just over assets that need no request. After a request, the asset's callback calls
    // LoadNext again.
    while (!m_list.empty()) {
        const Type& type = *m_list.front().asset_type;
        const std::string resource = m_list.front().asset_name;
        AssetManager& assets = AssetManager::Instance();
        if (IsLoadFromResourcesDirectly(type, resource)) {
            FinishRequest(LoadAsset(type, GetPostAssetFilePathInResources(type, resource)));
            continue;
        }
        // Set before the request, because FinishRequest may clear it while the request is still
        // being made.
        m_fileName = GetPostAssetFileNameFormat(type, resource);
        using Self = BaseAssetLoaderWithScriptData;
        if (&type == &TypeOf<AudioClip>()) return assets.LoadSound(m_fileName, m_saveType, {this, &Self::OnSound});
        if (&type == &TypeOf<Clip>()) return assets.LoadAni(m_fileName, m_saveType, {this, &Self::OnClip});
        if (&type == &TypeOf<Texture>()) return assets.LoadImage(m_fileName, m_saveType, {this, &Self::OnImage});
        FinishRequest({});  // a font, which AssetManager can't load
    }
    std::exchange(m_callbackEnd, {})();
}

void BaseAssetLoaderWithScriptData::OnSound(Ref<AudioClip> clip) {
    FinishRequest(clip);
    LoadNext();
}
void BaseAssetLoaderWithScriptData::OnClip(Ref<Clip> clip) {
    FinishRequest(clip);
    LoadNext();
}
void BaseAssetLoaderWithScriptData::OnImage(bool, const std::string&, Ref<Texture> image) {
    FinishRequest(image);
    LoadNext();
}

// Sets the asset in all fields that need it.
void BaseAssetLoaderWithScriptData::FinishRequest(const Ref<Asset>& asset) {
    m_fileName.clear();
    // A copy, because erase_if moves and removes the entries while they are compared with it.
    const PostLoadingAssetInfo request = m_list.front();
    // If three fields need the same clip, one request fills all three. A null asset is passed on
    // as well.
    std::erase_if(m_list, [&](const PostLoadingAssetInfo& info) {
        if (info.asset_name != request.asset_name || info.asset_type != request.asset_type) return false;
        AssetIOUtil::ApplyLoadedAsset(info, asset);
        return true;
    });
}

void BaseAssetLoaderWithScriptData::CancelRequests() {
    const Ref<AssetManager> assets = AssetManager::Instance_noneCreate();
    if (assets && !m_fileName.empty()) {
        using Self = BaseAssetLoaderWithScriptData;
        // At most one of these callbacks belongs to the open request. Trying all three saves
        // finding out its type.
        assets->CancelReserve(m_fileName, delegateSoundLoading(this, &Self::OnSound));
        assets->CancelReserve(m_fileName, delegateAniLoading(this, &Self::OnClip));
        assets->CancelReserve(m_fileName, delegateImageLoading(this, &Self::OnImage));
    }
    m_fileName.clear();
}

void BaseAssetLoaderWithScriptData::Clear() {
    CancelRequests();
    m_watchRoutine.Stop();
    m_list.clear();
    m_callbackEnd = {};
}
