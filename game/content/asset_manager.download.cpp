// Downloads bundles: awaited ones first, then those that are only needed later.
#include "game/content/asset_manager.h"
#include "assets/bundle_store.h"
#include "core/log.h"
#include "game/content/process_data.h"
#include "game/foundation/time_helper.h"

static constexpr int32_t BASE_CLOSED = -2;  // instead of a version: the bundle's base was closed

// The iterator, like pointers made from it, is valid only until the queue changes.
static std::vector<DownloadData>::iterator FindInQueue(std::vector<DownloadData>& queue, std::string_view bundle) {
    return std::find_if(queue.begin(), queue.end(), [&](const DownloadData& one) { return one.bundleName == bundle; });
}

// -- requests

void AssetManager::ProcessDownLoad(const std::string& bundle_name, const std::string& base_bundle_name,
                                   SaveFlag save_type, Order load_first, Scripts parse_attached_script,
                                   const Progress& callback_progress) {
    if (bundle_name.empty()) return;
    // The base is requested first. The dependent bundle stays in its queue while the base is being
    // downloaded, see TakeNextDownload.
    const bool isAwaitingBase =
        !base_bundle_name.empty() && RequestBaseBundle(base_bundle_name, save_type, load_first, callback_progress);
    if (const auto loaded = m_dicLoadedAssetBundles.find(bundle_name); loaded != m_dicLoadedAssetBundles.end()) {
        // An open bundle of version 5 is outdated once the list says 6. BASE_CLOSED makes a bundle
        // outdated in the same way, because it doesn't equal the listed version.
        const bool isUpToDate = !isAwaitingBase && loaded->second.version == GetAssetVersion(bundle_name);
        // An outdated bundle is still used while it waits to load, since closing it now would take
        // it away from those requests.
        if (loaded->second.bundle && (isUpToDate || IsWaitingToLoad(bundle_name))) {
            if (parse_attached_script) loaded->second.ReadyToParseScript();
            // Flags add up: a bundle opened for the lobby and requested again for a battle is kept
            // for both.
            loaded->second.saveFlag = loaded->second.saveFlag | FlagsKeepingOpen(bundle_name, save_type);
            return AddLoadData(loaded->second.bundle, bundle_name, load_first);
        }
        // A merely outdated bundle keeps its loaded resources when it closes, because objects may
        // still use them.
        if (loaded->second.version == BASE_CLOSED)
            loaded->second.Clear();
        else if (loaded->second.bundle)
            loaded->second.bundle->Close(LoadedResources::Keep);
        m_dicLoadedAssetBundles.erase(loaded);
    }
    // If the bundle is already queued or running, this joins that download instead of adding a
    // second one.
    AddDownloadList(bundle_name, save_type, load_first, parse_attached_script, callback_progress);
    Restart("GetNextDownload", GetNextDownload());  // waits until all requests of this frame are known
}

// Requests the base bundle that another bundle depends on. Returns true if the base must still be opened.
bool AssetManager::RequestBaseBundle(const std::string& name, SaveFlag save_type, Order load_first,
                                     const Progress& progress) {
    const int32_t version = GetAssetVersion(name);
    const auto source = m_dicSourceAssetBundles.find(name);
    // A base of another version can't serve the bundles of the current list, so its entry is
    // replaced by a new one below.
    if (source != m_dicSourceAssetBundles.end() && source->second.version != version) {
        source->second.Clear();
        m_dicSourceAssetBundles.erase(source);
    }
    const auto loaded = m_dicLoadedAssetBundles.find(name);
    const bool isLoaded =
        loaded != m_dicLoadedAssetBundles.end() && loaded->second.bundle && loaded->second.version == version;
    // AddDownloadList also returns false when it joins an existing download, so FindDownload tells
    // that case from a base that could not be queued. The calls must stay in this order, since the
    // first may create what the second looks for.
    if (!isLoaded && !AddDownloadList(name, save_type, load_first, WITHOUT_SCRIPTS, progress) && !FindDownload(name))
        return false;
    const auto [entry, isNew] = m_dicSourceAssetBundles.try_emplace(name);
    // A new entry means that dependents which are already open were opened with an earlier base.
    if (isNew) MarkDependentsAsOutdated(name);
    SourceAssetbundleData& baseBundle = entry->second;
    baseBundle.version = version;
    // The entry has no bundle yet; AddLoadedBundle fills it in when the download is done.
    if (!isLoaded) return true;
    baseBundle.bundle = loaded->second.bundle;
    // The base takes over the flag of the request, so that it stays open for as long as its
    // dependent needs it.
    loaded->second.saveFlag = loaded->second.saveFlag | save_type;
    return false;
}

// The next request for each dependent opens it again: its resources may refer to those of the closed base.
void AssetManager::MarkDependentsAsOutdated(const std::string& base) {
    // The "@" ends the name: the base "chars" matches "chars@red" but not "chars2@red".
    for (auto& [name, bundle] : m_dicLoadedAssetBundles)
        if (name.starts_with(base + "@")) bundle.version = BASE_CLOSED;
}

// Returns true only if it has queued a new download, not if it has joined one.
bool AssetManager::AddDownloadList(const std::string& bundle_name, SaveFlag save_type, Order load_first,
                                   Scripts parse_attached_script, const Progress& callback_progress) {
    if (DownloadData* download = FindDownload(bundle_name, load_first)) {
        download->UpdateData(save_type, callback_progress);
        // Once a request has asked for scripts, later ones without them don't take that back.
        download->parse_script |= parse_attached_script;
        return false;
    }
    // A bundle that is not in the list can't be requested, and one that waits to load is already
    // open.
    if (!GetVersionData(bundle_name) || IsWaitingToLoad(bundle_name)) return false;
    DownloadData data;
    data.bundleName = bundle_name;
    SetPathAndVersion(data);
    data.saveFlag = save_type;
    data.load_immediately = load_first;
    data.parse_script = parse_attached_script;
    if (callback_progress) data.callbackProgress.Add(callback_progress);
    (load_first ? m_listBundlesToDownloadFirst : m_listBundlesToDownload).push_back(std::move(data));
    return true;
}

void AssetManager::SetPathAndVersion(DownloadData& data) const {
    const AssetVersionData* row = GetVersionData(data.bundleName);
    // If the bundle has left the list, the path and version of the request stay as they were.
    if (!row) return;
    data.bundlePath = GetBundlePath(data.bundleName);
    data.version = row->version;
    data.hash = Hash128::Parse(row->hash);
}

// Finds a waiting or running download. `load_first` moves a waiting one to the queue of awaited ones.
DownloadData* AssetManager::FindDownload(std::string_view bundle_name, Order load_first) {
    // The result points into a queue or a slot, so it must not be kept beyond the next change to
    // them.
    if (const auto found = FindInQueue(m_listBundlesToDownload, bundle_name); found != m_listBundlesToDownload.end()) {
        if (!load_first) return &*found;
        DownloadData data = std::move(*found);
        m_listBundlesToDownload.erase(found);
        // Must match the new queue, because a failed download is put back into the queue that this
        // flag names.
        data.load_immediately = true;
        return &m_listBundlesToDownloadFirst.emplace_back(std::move(data));
    }
    const auto awaitedDownload = FindInQueue(m_listBundlesToDownloadFirst, bundle_name);
    if (awaitedDownload != m_listBundlesToDownloadFirst.end()) return &*awaitedDownload;
    // A running download is in neither queue. Its flag is still raised, so that it loads first, or
    // is retried among the awaited ones.
    for (DownloadSlot* slot : AllSlots())
        if (*slot && (*slot)->bundleName == bundle_name) {
            (*slot)->load_immediately |= load_first;
            return &**slot;
        }
    return nullptr;
}

// Compares addresses, not names, so `data` must come from FindDownload and not be a copy.
bool AssetManager::IsRunning(const DownloadData* data) {
    return std::ranges::any_of(AllSlots(), [&](const DownloadSlot* one) { return *one && data == &**one; });
}

// A running transfer continues, so that the bundle is on the device the next time.
void AssetManager::ClearDownloadData(const std::string& bundle_name, const Progress& callback_progress) {
    DownloadData* data = FindDownload(bundle_name);
    if (!data) return;
    data->ClearData(callback_progress);
    // A running download stays in its slot even without requests. DownloadAssetbundle checks the
    // count when the transfer ends and closes the bundle.
    if (IsRunning(data) || data->referenceCount > 0) return;
    // Searches by name, since `data` doesn't tell which queue it is in. It is invalid after the
    // erase.
    for (std::vector<DownloadData>* queue : {&m_listBundlesToDownload, &m_listBundlesToDownloadFirst})
        if (const auto found = FindInQueue(*queue, bundle_name); found != queue->end()) queue->erase(found);
}

void AssetManager::DownLoadBackgroundAssetData(const std::vector<std::string>& listBundleID) {
    for (const std::string& name : listBundleID)
        if (!name.empty() && !IsPreCached(name))
            ProcessDownLoad(name, "", SaveFlag::Caching, IN_TURN, WITH_SCRIPTS, {});
}

void AssetManager::ArenaDownLoadAssetData(const std::vector<std::string>& list) {
    // Unlike the background list, these join the awaited downloads, and cached ones are not
    // skipped.
    for (const std::string& name : list) ProcessDownLoad(name, "", SaveFlag::Caching, FIRST, WITH_SCRIPTS, {});
}

bool AssetManager::IsCompleted() const {
    // A failed download goes back into its queue, so the result stays false while it pauses before
    // the next attempt.
    return !m_activatedDownloadData && !m_localDownload && !m_activatedLoadData && m_listBundlesToDownload.empty() &&
           m_listBundlesToDownloadFirst.empty() && m_listBundlesToLoad.empty() && m_listBundlesToLoadFirst.empty();
}

bool AssetManager::IsFailing(std::string_view bundle_name) {
    // A bundle that isn't being downloaded, such as one that is already open, doesn't count as
    // failing.
    const DownloadData* const data = FindDownload(bundle_name);
    return data && data->IsFailing();
}

bool AssetManager::IsFetching(const std::string& asset_name) {
    const std::optional<AssetName> name = GetBundleNames(asset_name);
    // A failing base counts as well, because the bundle can't begin before its base is there.
    if (!name || !m_dicCallbackData.contains(name->bundle) || IsFailing(name->bundle) || IsFailing(name->base))
        return false;
    return FindDownload(name->bundle) || IsWaitingToLoad(name->bundle);
}

// -- progress

bool AssetManager::AttachProgressState(bool isPreCached, const std::string& bundle_name, SaveFlag save_type,
                                       const Progress& progress, Order set_load_first) {
    // False means that there is no download to watch, so `progress` won't be called.
    if (isPreCached && IsPreCached(bundle_name)) return false;
    DownloadData* data = FindDownload(GetBundleFileName(bundle_name), set_load_first);
    if (!data) return false;
    // A running download only gets the listener and keeps its save flag; a waiting one takes over
    // both.
    if (IsRunning(data))
        data->callbackProgress.Add(progress);
    else
        data->UpdateData(save_type, progress);
    return true;
}

void AssetManager::DetachProgressState(const std::string& bundle_name, const Progress& progress) {
    // Only stops the reports. The download itself and its requests are not affected.
    if (DownloadData* data = FindDownload(GetBundleFileName(bundle_name))) data->callbackProgress.Remove(progress);
}

// -- transfers: one at a time. Bundles on this device open independently.

// Removes the next download from its queue. Skips paused ones and those whose base bundle is still missing.
std::optional<DownloadData> AssetManager::TakeNextDownload(OnlyLocal onlyLocal) {
    const double now = TimeHelper::realtimeSinceStartup();
    // While "chars" is queued or running, "chars@red" is not due. FindDownload also looks into the
    // slots, so both can't run at the same time.
    const auto isDue = [&](const DownloadData& download) {
        const size_t atSign = download.bundleName.find('@');
        return now >= download.pausedUntil && (!onlyLocal || IsPreCached(download.bundleName)) &&
               (atSign == std::string::npos || !FindDownload(download.bundleName.substr(0, atSign)));
    };
    // Awaited downloads come first, but one that is paused doesn't hold up those behind it or the
    // other queue.
    for (std::vector<DownloadData>* queue : {&m_listBundlesToDownloadFirst, &m_listBundlesToDownload}) {
        if (const auto nextDownload = std::find_if(queue->begin(), queue->end(), isDue); nextDownload != queue->end()) {
            DownloadData data = std::move(*nextDownload);
            queue->erase(nextDownload);
            SetPathAndVersion(data);  // the list of bundles may have changed since the request
            return data;
        }
    }
    return {};
}

Routine AssetManager::GetNextDownload() {
    static constexpr float CHECK_INTERVAL = 0.25f;  // seconds between attempts to begin waiting downloads
    co_await EndOfFrame();
    // Checks repeatedly, because a paused download becomes due just by time passing. The routine
    // ends with empty queues, and a new request starts it again.
    while (!m_listBundlesToDownloadFirst.empty() || !m_listBundlesToDownload.empty()) {
        BeginDownloads();
        co_await RealSeconds(CHECK_INTERVAL);
    }
}

void AssetManager::BeginDownloads() {
    const auto startDownload = [this](DownloadSlot& slot, const char* routine, OnlyLocal onlyLocal) {
        // An occupied slot is left alone. The slot must be filled before the routine starts,
        // because the routine reads it at once.
        if (!slot && (slot = TakeNextDownload(onlyLocal))) Restart(routine, DownloadAssetbundle(slot));
    };
    // This slot takes any bundle that is due, including one on the device. The local slot then
    // takes another one from the device, so a long transfer doesn't hold those up.
    startDownload(m_activatedDownloadData, "DownloadAssetbundle", false);
    startDownload(m_localDownload, "OpenAssetbundle", true);
}

Routine AssetManager::DownloadAssetbundle(DownloadSlot& slot) {
    // A copy, since the slot is emptied below while the name is still needed.
    const std::string name = slot->bundleName;
    Pending<OpenedBundle> transfer = BundleStore::Open(slot->bundlePath, slot->hash);
    while (!transfer.Done()) {
        slot->callbackProgress(name, transfer.Progress());
        co_await NextFrame();
    }
    const OpenedBundle& openedBundle = transfer.Result();
    if (openedBundle.bundle) slot->callbackProgress(name, 1);
    if (!slot) {  // the progress callback has called ClearAssets
        if (openedBundle.bundle) openedBundle.bundle->Close(LoadedResources::Keep);
        co_return;
    }
    // The slot is freed before the result is handled, so that FindDownload no longer finds this
    // bundle and its dependents become due.
    DownloadData data = std::move(*slot);
    slot.reset();
    // GetNextDownload first waits for the end of the frame. A failed download has been queued
    // again by then, so the loop finds it.
    Restart("GetNextDownload", GetNextDownload());
    // All requests were cancelled during the transfer, so nobody needs the open bundle.
    if (data.referenceCount < 1) {
        if (openedBundle.bundle) openedBundle.bundle->Close(LoadedResources::Keep);
    } else if (openedBundle.bundle) {
        AddLoadedBundle(data, openedBundle.bundle);
    } else {
        Log(ELog::Warning, "The bundle " + name + " can't be downloaded: " + openedBundle.error);
        // Compares the paths, so that the attached copy is given up only if the failed path is
        // still the one in use.
        if (IsLoadFromAttached(name) && data.bundlePath == GetBundlePath(name))
            m_listSkipAssets.push_back(name);  // uses the server's copy from now on
        // Taken before `data` is moved. The download is back in its queue before OnListOutdated
        // runs, so it isn't lost there.
        const bool isListOutdated = data.AddFailure(openedBundle.isOutdated);
        (data.load_immediately ? m_listBundlesToDownloadFirst : m_listBundlesToDownload).push_back(std::move(data));
        if (isListOutdated) OnListOutdated();
    }
}

// Returns `save_type` without Caching. Adds Ingame if the bundle should have been cached but isn't on the disk: it then
// stays open until the lobby's scene starts again.
SaveFlag AssetManager::FlagsKeepingOpen(const std::string& bundle_name, SaveFlag save_type) const {
    // Caching alone gives None for a bundle on the disk, and AddLoadedBundle closes it. If it
    // isn't on the disk, the result is Ingame. Global stays Global without a look at the disk.
    const SaveFlag flags = DeleteFlag(save_type, SaveFlag::Caching);
    return flags == save_type || IsOnDisk(bundle_name) ? flags : flags | SaveFlag::Ingame;
}

void AssetManager::AddLoadedBundle(const DownloadData& data, const Ref<Bundle>& bundle) {
    BundleStore::MarkUsed(data.bundlePath, data.hash);
    // Runs only after the new version has been opened, so a failed download leaves the older ones
    // in place.
    BundleStore::RemoveOtherVersions(data.bundlePath, data.hash);
    const SaveFlag flags = FlagsKeepingOpen(data.bundleName, data.saveFlag);
    if (flags == SaveFlag::None) {  // the bundle was only downloaded for later
        bundle->Close(LoadedResources::Keep);
        // Requests that joined the download can't be answered from a closed bundle, so they are
        // ended. The job leaves the map first, so that a request made meanwhile gets a new job
        // instead of joining this one.
        if (const auto found = m_dicCallbackData.find(data.bundleName); found != m_dicCallbackData.end()) {
            const Job job = found->second;
            m_dicCallbackData.erase(found);
            job->EndAllRequests();
        }
        return;
    }
    AssetbundleData& entry = m_dicLoadedAssetBundles[data.bundleName];
    // Must come before the entry is reset, which would drop the old bundle without closing it.
    if (entry.bundle) entry.bundle->Close(LoadedResources::Keep);
    entry = {};  // also drops template copies made for the old bundle
    entry.bundle = bundle;
    entry.version = data.version;
    entry.saveFlag = flags;
    if (data.parse_script) entry.ReadyToParseScript();
    // There is such an entry if another bundle has asked for this one as its base; it may have
    // been waiting for the bundle since then.
    if (const auto baseBundle = m_dicSourceAssetBundles.find(data.bundleName);
        baseBundle != m_dicSourceAssetBundles.end()) {
        baseBundle->second.bundle = bundle;
        baseBundle->second.version = data.version;
    }
    // Comes last, so that the entry has its flags, version and script state when loading begins.
    AddLoadData(bundle, data.bundleName, data.load_immediately);
}
