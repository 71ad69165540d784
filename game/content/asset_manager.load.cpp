// Reads requested assets from open bundles, and delivers them.
//
// A callback may do anything, even cancel the request being served or clear everything. So after each callback, check
// that the job is still the active one.
#include "game/content/asset_manager.h"
#include "core/flag.h"
#include "game/content/process_data.h"
#include "game/refdata/data_manager.h"
#include "render/render.h"
#include "world/template.h"

// -- queue

void AssetManager::AddLoadData(const Ref<Bundle>& bundle, const std::string& bundle_name, Order load_first) {
    // Gives the opened bundle to the job that waits for it and queues that job. The active job is
    // skipped, since it is being read already and would be taken a second time from a queue.
    const auto found = m_dicCallbackData.find(bundle_name);
    if (found != m_dicCallbackData.end() && found->second != m_activatedLoadData) {
        const Job& job = found->second;
        job->assetBundle = bundle;
        const auto isListed = [&](const std::vector<Job>& list) {
            return std::find(list.begin(), list.end(), job) != list.end();
        };
        // An urgent request moves a waiting job to the first list: it leaves the ordinary list
        // here, so the check below adds it again. A job in the first list stays there even if
        // `load_first` is false.
        if (load_first) std::erase(m_listBundlesToLoad, job);
        if (!isListed(m_listBundlesToLoadFirst) && !isListed(m_listBundlesToLoad))
            (load_first ? m_listBundlesToLoadFirst : m_listBundlesToLoad).push_back(job);
    }
    SetNextLoad();
}

bool AssetManager::IsWaitingToLoad(std::string_view bundle_name) const {
    const auto isMatch = [&](const Job& one) { return one && one->bundleName == bundle_name; };
    return isMatch(m_activatedLoadData) ||
           std::any_of(m_listBundlesToLoad.begin(), m_listBundlesToLoad.end(), isMatch) ||
           std::any_of(m_listBundlesToLoadFirst.begin(), m_listBundlesToLoadFirst.end(), isMatch);
}

// Finishes the blocking jobs within this call, then starts the routine for one other job. While a
// job is active, neither step does anything, so calls from inside callbacks don't start a second
// job.
void AssetManager::SetNextLoad() {
    CheckSyncLoad();
    if (m_activatedLoadData) return;
    m_activatedLoadData = TakeNextLoad();
    if (m_activatedLoadData) Restart("LoadAssetbundle", LoadAssetbundle(m_activatedLoadData));
}

// Takes a job out of the queues, the first list before the other. With `onlyBlocking`, it passes
// over asynchronous jobs and bundles with scenes, because scenes need frames to start. If the
// first list holds an asynchronous A and the other a blocking B, the blocking pass takes B, and A
// is left for the routine.
AssetManager::Job AssetManager::TakeNextLoad(AtOnce onlyBlocking) {
    const auto isEligible = [&](const Job& one) {
        return !onlyBlocking || (!one->useAsyncLoad && (!one->assetBundle || one->assetBundle->Scenes().empty()));
    };
    for (std::vector<Job>* list : {&m_listBundlesToLoadFirst, &m_listBundlesToLoad})
        if (const auto nextJob = std::find_if(list->begin(), list->end(), isEligible); nextJob != list->end()) {
            Job job = *nextJob;
            list->erase(nextJob);
            return job;
        }
    return {};
}

// -- reading

void AssetManager::CheckSyncLoad() {
    while (!m_activatedLoadData) {
        // The job becomes active before it is read, so that a SetNextLoad from a callback returns
        // at once. The local copy keeps the job alive if a callback drops it.
        const Job job = m_activatedLoadData = TakeNextLoad(AT_ONCE);
        if (!job) return;
        while (m_activatedLoadData == job && !job->listResNames.empty()) {
            // The key is taken even if there is no bundle or type. Such a name is used up without
            // a delivery, and the loop can end.
            const ProcessData::ResourceKey resource = job->TakeResourceKey();
            if (job->assetBundle && resource.type)
                Deliver(*job, resource.name, job->assetBundle->Load(*resource.type, resource.name));
        }
        // A callback has dropped the job, and another may be active by now. FinishLoad would then
        // end the wrong job, or fail on null.
        if (m_activatedLoadData != job) continue;
        ReleaseBundle(*job);
        FinishLoad();
    }
}

// Reads one job over several frames. `job` is passed by value, so it outlives its removal from the
// queues and the map while the routine waits.
Routine AssetManager::LoadAssetbundle(Job job) {
    const std::vector<std::string> scenes = job->assetBundle ? job->assetBundle->Scenes() : std::vector<std::string>();
    if (!scenes.empty()) {
        World::Current().AddScene(scenes.front());
        co_await NextFrame();
        co_await NextFrame();  // the scene's objects have started now
        // The scene may have been removed during the two frames, so it is looked up again before
        // it is reported.
        if (World::Current().HasScene(scenes.front())) job->Execute(scenes.front(), {});
        // With no names left, the loop below is skipped: a bundle with scenes delivers its first
        // scene and no single resources.
        job->listResNames.clear();
    }
    // Names can join the job while the routine waits or runs callbacks, so another round follows
    // until none are left.
    while (m_activatedLoadData == job && !job->listResNames.empty()) {
        // Requests all resources at once, because several can be read in one frame.
        std::vector<std::pair<std::string, Pending<Ref<Asset>>>> pendingAssets;
        while (!job->listResNames.empty()) {
            const ProcessData::ResourceKey resource = job->TakeResourceKey();
            if (job->assetBundle && resource.type)
                pendingAssets.emplace_back(resource.name, job->assetBundle->LoadLater(*resource.type, resource.name));
        }
        for (auto& [name, asset] : pendingAssets) {
            // Results are delivered in the order of the requests, even if a later one is ready
            // sooner. The job can be dropped during each wait, hence the check that follows.
            co_await asset;
            if (m_activatedLoadData != job) break;
            Deliver(*job, name, asset.Result());
        }
    }
    if (m_activatedLoadData != job) co_return;  // the job was dropped
    // The bundle of a scene is not closed here, even if it isn't kept for later requests.
    if (scenes.empty()) ReleaseBundle(*job);
    FinishLoad();
    // Must come after FinishLoad, because SetNextLoad does nothing while a job is active.
    SetNextLoad();
}

// Removes missing materials and those with the shader "Standard" from models, if the tables say so.
static void DropStandardMaterials(const Ref<Template>& model) {
    // Only the value 1 turns this on. The materials that remain move up: a list of null,
    // "Standard" and X becomes just X.
    if (!model || DataManager::GetRefCommonconfigValueToInt("AssetProcessOnOff") != 1) return;
    for (const Ref<Renderer>& renderer : model->root->AllBelow<Renderer>())
        std::erase_if(renderer->materials,
                      [](const Ref<Material>& material) { return !material || material->shader == "Standard"; });
}

// Both ways of reading end here. A resource that the bundle doesn't contain is passed over without
// a call to Execute.
void AssetManager::Deliver(ProcessData& job, const std::string& res_name, Ref<Asset> asset) {
    if (!asset) return;
    const auto loaded = m_dicLoadedAssetBundles.find(job.bundleName);
    // The result replaces the asset, so the material step and the callbacks work with what
    // CheckParsingScript returns. A bundle that isn't in the table of loaded bundles skips this
    // step.
    if (loaded != m_dicLoadedAssetBundles.end()) asset = loaded->second.CheckParsingScript(res_name, asset);
    DropStandardMaterials(asset.As<Template>());
    job.Execute(res_name, asset);
}

// -- finished jobs

void AssetManager::ReleaseBundle(ProcessData& job) {
    const auto loaded = m_dicLoadedAssetBundles.find(job.bundleName);
    // Compares the bundles and not just the names, since the table may hold another bundle under
    // the same name. In that case nothing else would close the job's own one.
    if (loaded == m_dicLoadedAssetBundles.end() || !(loaded->second.bundle == job.assetBundle)) job.ClearBundle();
}

// Needs an active job. The map entry is erased only if it is still this job, because a newer job
// may have taken its place under the same name.
void AssetManager::FinishLoad() {
    const Job job = std::exchange(m_activatedLoadData, nullptr);
    const auto found = m_dicCallbackData.find(job->bundleName);
    if (found != m_dicCallbackData.end() && found->second == job) m_dicCallbackData.erase(found);
}

// The caller must hold its own copy of the job. A reference to an entry of the map or the queues
// would be destroyed by the erasures below.
void AssetManager::DropJob(const Job& job) {
    m_dicCallbackData.erase(job->bundleName);
    std::erase(m_listBundlesToLoadFirst, job);
    std::erase(m_listBundlesToLoad, job);
    ReleaseBundle(*job);
    if (m_activatedLoadData != job) return;
    m_activatedLoadData = nullptr;
    // Stopped before SetNextLoad, which may start a new routine under the same name.
    Stop("LoadAssetbundle");
    SetNextLoad();
}

// -- loaded assets

Ref<Asset> AssetManager::GetLoadedData(const Type& type, const std::string& img_name, SaveFlag save_flag,
                                       bool get_cloned) {
    // Only looks among open bundles and never starts a download. An asset with a base bundle also
    // needs that base to be open.
    const std::optional<AssetName> name = GetBundleNames(img_name);
    if (!name || (!name->base.empty() && !m_dicSourceAssetBundles.contains(name->base))) return {};
    const auto loaded = m_dicLoadedAssetBundles.find(name->bundle);
    if (loaded == m_dicLoadedAssetBundles.end()) return {};
    // After an update, assets of the old bundle don't count as loaded.
    const auto isOutdated = [this](const std::string& bundleName, const AssetbundleData& data) {
        // A bundle that is no longer listed doesn't count as outdated. If version 3 is open and
        // the list says 4, it does.
        const AssetVersionData* row = GetVersionData(bundleName);
        return row && row->version != data.version;
    };
    AssetbundleData& bundle = loaded->second;
    if (isOutdated(name->bundle, bundle)) return {};
    if (!name->base.empty() && isOutdated(name->base, m_dicSourceAssetBundles.at(name->base))) return {};
    if (bundle.bundle) return bundle.GetAsset(type, name->resource, save_flag, get_cloned);
    // An entry without a bundle is of no use, so it is removed, and the asset counts as not
    // loaded.
    m_dicLoadedAssetBundles.erase(loaded);
    return {};
}

// Closes all base bundles, and bundles that only `flag` holds open. Keeps those that requests still wait for.
void AssetManager::ReleaseBundles(SaveFlag flag) {
    const auto isAwaited = [this](const std::string& bundle) {
        return std::ranges::any_of(m_dicCallbackData, [&](const auto& one) {
            return one.second->bundleName == bundle || one.second->sourceBundleName == bundle;
        });
    };
    for (auto loaded = m_dicLoadedAssetBundles.begin(); loaded != m_dicLoadedAssetBundles.end();) {
        const SaveFlag remainingFlags = DeleteFlag(loaded->second.saveFlag, flag);
        // A bundle with Global and Ingame loses one flag and stays open. If no flag would remain
        // but a request waits, the old flag is kept, so that a later call can still close the
        // bundle.
        if (remainingFlags != SaveFlag::None) loaded->second.saveFlag = remainingFlags;
        if (remainingFlags != SaveFlag::None || isAwaited(loaded->first)) {
            ++loaded;
            continue;
        }
        loaded->second.Clear();
        loaded = m_dicLoadedAssetBundles.erase(loaded);
    }
    // Base bundles are closed whatever `flag` is. They are cleared first, and their entries are
    // then removed by the same test.
    for (auto& [name, baseBundle] : m_dicSourceAssetBundles)
        if (!isAwaited(name)) baseBundle.Clear();
    std::erase_if(m_dicSourceAssetBundles, [&](const auto& entry) { return !isAwaited(entry.first); });
}

void AssetManager::ClearGlobalAssets() { ReleaseBundles(SaveFlag::Global); }
void AssetManager::ClearIngameAssets() { ReleaseBundles(SaveFlag::Ingame); }

void AssetManager::ClearAssets() {
    // The routines stop first, so that none resumes with the slots and queues that are emptied
    // below.
    for (const char* routine : {"GetNextDownload", "DownloadAssetbundle", "OpenAssetbundle", "LoadAssetbundle"})
        Stop(routine);
    m_listBundlesToDownload.clear();
    m_listBundlesToDownloadFirst.clear();
    for (DownloadSlot* slot : AllSlots()) slot->reset();
    for (const auto& [name, job] : m_dicCallbackData) {
        job->CancelAll();  // if one of its callbacks has led here, the others won't be called
        job->ClearBundle();
    }
    m_dicCallbackData.clear();
    m_listBundlesToLoad.clear();
    m_listBundlesToLoadFirst.clear();
    // The null also tells CheckSyncLoad, if one of its callbacks led here, that its job is gone.
    if (m_activatedLoadData) std::exchange(m_activatedLoadData, nullptr)->ClearBundle();
    for (auto& [name, loaded] : m_dicLoadedAssetBundles) loaded.Clear();
    m_dicLoadedAssetBundles.clear();
}

void AssetManager::Clear() {
    ClearGlobalAssets();
    ClearIngameAssets();
    ClearAssets();
}
