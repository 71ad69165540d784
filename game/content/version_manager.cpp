/*
 * Works out which table and asset list files are needed, queues them and loads them one at a time.
 * LoadResourceData fills the queue, SetNextDownload starts its first file, and OnCallbackDownload
 * delivers the result, then continues, retries or ends the run. m_activatedDownload marks the file
 * in progress. The virtual methods decide how a file is fetched and whether its version is
 * recorded: the base class runs its own routine, while VersionManager uses WWWManager and
 * ClientVersion.
 */
#include "game/content/version_manager.h"

#include <algorithm>

#include "core/asset.h"
#include "core/log.h"
#include "core/text.h"
#include "game/content/asset_manager.h"
#include "game/content/client_version.h"
#include "game/content/resource_manager.h"
#include "game/content/www_manager.h"

Path BaseVersionManager::GetVersionFilePath() { return DataFolders::Get().cache; }

// -- built-in versions

void BaseVersionManager::LoadVersion() {
    // Init resets the whole record, so it must run before the attached versions are filled in.
    m_RefsData.Init(REFSFILE_EXTENTION);
    m_AssetData.Init(AssetVersions::FILE_EXTENTION);
    ReadAttachedVersion(m_RefsData.attached, m_AssetData.attached);
}

void BaseVersionManager::ReadAttachedVersion(int32_t& resource_version, int32_t& asset_version) const {
    const Ref<TextAsset> versions = Load<TextAsset>(NameOf(AssetDefines::GetOSType()));
    // "57,12" gives tables 57 and assets 12. A part that is missing or isn't a number counts as 0.
    // Reading parts[0] relies on Split returning at least one part, even for an empty text.
    const std::vector<std::string> parts = Split(versions ? versions->text : "", ",");
    resource_version = Parse<int32_t>(parts[0]).value_or(0);
    asset_version = parts.size() > 1 ? Parse<int32_t>(parts[1]).value_or(0) : 0;
}

// -- choosing downloads

void BaseVersionManager::LoadResourceData(int32_t revision, const std::string& fileURL, const std::string& avURL,
                                          TableCallback eventTables, AssetListCallback eventAssetLists,
                                          Callback<bool> eventEnd) {
    // Comes before the new callbacks are stored, so that the old request can't report to them.
    CancelDownloads();
    m_eventLoadTables = std::move(eventTables);
    m_eventLoadAssetLists = std::move(eventAssetLists);
    m_eventEnd = std::move(eventEnd);
    CheckDownloadData(VersionType::Resource, fileURL, revision, m_RefsData);
    // Without an address the built-in list is the target. Otherwise 0 makes CheckDownloadData read
    // the version from the address.
    CheckDownloadData(VersionType::Asset, avURL, 0, m_AssetData, avURL.empty() ? m_AssetData.attached : 0);
    // If nothing was queued, this ends the run at once with success.
    SetNextDownload(SUCCESS);
}

void BaseVersionManager::CancelDownloads() {
    ++m_runNumber;
    m_listDownload.clear();
    // Needs the address of the active file, so it comes before the reset.
    if (m_activatedDownload) StopWWW(m_activatedDownload->target_url);
    m_activatedDownload.reset();
}

void BaseVersionManager::Clear() {
    CancelDownloads();
    m_eventProcessing = {};
    m_eventEnd = {};
    m_eventLoadTables = {};
    m_eventLoadAssetLists = {};
}

int32_t BaseVersionManager::GetVersionFromUrl(std::string_view url) {
    url = url.substr(0, url.find('?'));
    url = url.substr(url.rfind('/') + 1);
    return std::max(Parse<int32_t>(url.substr(0, url.rfind('.'))).value_or(0), 0);
}

void BaseVersionManager::CheckDownloadData(VersionType type, const std::string& url, int32_t revision,
                                           VersionData& data, int32_t target_version) {
    if (target_version == 0) target_version = GetVersionFromUrl(url);
    // No version, no download: the file is left out, and the run goes on without it.
    if (target_version == 0) return;
    data.download = target_version;
    data.revision = revision == 0 ? target_version : revision;
    // The built-in list is queued before the server's. With attached 12 and target 15 both are
    // loaded, in that order; with target 12 the built-in one is enough.
    if (type == VersionType::Asset) {
        if (data.attached >= 1)
            AddDownloadList(type, AssetManager::GetStreamingAssetResourceFolder() + data.GetAttachedFileName());
        if (target_version == data.attached) return;
    }
    AddDownloadList(type, url, target_version, data.extension);
}

void BaseVersionManager::AddDownloadList(VersionType type, const std::string& url) {
    // target_version stays 0, which is how Deliver recognizes a built-in file.
    m_listDownload.push_back({.type = type, .target_url = url});
}

void BaseVersionManager::AddDownloadList(VersionType type, const std::string& url, int32_t target_version,
                                         const std::string& ext) {
    DownloadData file{.type = type, .target_version = target_version, .target_url = url, .server_url = url};
    file.cachePath = GetVersionFilePath() / (std::to_string(target_version) + ext);
    // A saved copy replaces the download, but server_url keeps the original address in case the
    // copy turns out to be damaged.
    if (Files::Exists(file.cachePath)) file.target_url = "file://" + file.cachePath.string();
    if (!file.target_url.empty()) m_listDownload.push_back(std::move(file));
}

// -- downloading

void BaseVersionManager::SetNextDownload(Success is_success) {
    if (m_activatedDownload) return;
    // After a failure the remaining files stay in the queue until CancelDownloads clears it.
    if (!is_success || m_listDownload.empty()) {
        m_eventProcessing(VersionType::None, 0);
        const Callback<bool> onEnd = m_eventEnd;  // a copy, because the callback may replace m_eventEnd
        return onEnd(is_success);
    }
    // Set before SendWWW, because UpdateProcessing and OnCallbackDownload ignore calls while no
    // file is active.
    m_activatedDownload = std::move(m_listDownload.front());
    m_listDownload.pop_front();
    SendWWW(m_activatedDownload->target_url, {this, &BaseVersionManager::OnCallbackDownload},
            {this, &BaseVersionManager::UpdateProcessing});
}

void BaseVersionManager::UpdateProcessing(float rate) {
    if (m_activatedDownload) m_eventProcessing(m_activatedDownload->type, rate);
}

void BaseVersionManager::OnCallbackDownload(const WWW* webdata) {
    if (!m_activatedDownload) return;
    const int runNumber = m_runNumber;
    // A copy, because the callbacks inside Deliver may call LoadResourceData or Clear, which reset
    // m_activatedDownload.
    const DownloadData file = *m_activatedDownload;
    const bool isDelivered = webdata && webdata->error().empty() && Deliver(file, webdata->bytes());
    // A callback has started or cancelled a run, so the current state no longer belongs to this
    // file.
    if (runNumber != m_runNumber) return;
    if (isDelivered) {
        m_activatedDownload.reset();
        return SetNextDownload(SUCCESS);
    }
    const std::string address = file.target_url.substr(0, file.target_url.find('?'));  // the query may contain a secret
    Log(ELog::Warning, "Could not load " + address + ": " + (webdata ? webdata->error() : ""));
    DownloadData& download = *m_activatedDownload;
    ++download.try_count;
    // The addresses differ only if the saved copy was used. Its failure doesn't count: try_count
    // returns to 0, so the server still gets two attempts.
    if (file.target_version > 0 && file.target_url != file.server_url) {
        // The saved copy is damaged: replace it by the server's.
        Files::Delete(file.cachePath);
        download.target_url = file.server_url;
        download.try_count = 0;
    }
    // With TRY_MAX_COUNT 2, the first failure gives 1 < 2 and a retry, the second gives 2 and ends
    // the run.
    const bool retry = download.try_count < TRY_MAX_COUNT && !download.target_url.empty();
    // True means that the file was requested again and stays active.
    if (DownloadError(download.target_url, retry, {this, &BaseVersionManager::OnCallbackDownload},
                      {this, &BaseVersionManager::UpdateProcessing}))
        return;
    m_activatedDownload.reset();
    SetNextDownload(!SUCCESS);
}

// Passes the file to its callback. Returns false if it is damaged. Its version is only recorded if it could be saved.
bool BaseVersionManager::Deliver(const DownloadData& file, const Bytes& content) try {
    const std::string name = std::to_string(file.target_version);
    if (file.type == VersionType::Resource) {
        if (!ResourceManager::IsTablePackage(content)) return false;
        // Records the revision, not the number in the file name: revision 60 with "57.refs" stores
        // 60 and the name "57". The tables are delivered even if saving fails.
        if (WriteData(content, file.cachePath)) CompleteDownload(file.type, m_RefsData.revision, name);
        m_eventLoadTables(content);
    } else {
        const bool isBuiltIn = file.target_version <= 0;
        if (!isBuiltIn && content.empty()) return false;
        m_eventLoadAssetLists(isBuiltIn, content);
        // Saved after the delivery, so a list that makes its callback throw isn't kept.
        if (!isBuiltIn && WriteData(content, file.cachePath)) CompleteDownload(file.type, file.target_version, name);
    }
    return true;
} catch (const std::exception& error) {
    Log(ELog::Error, std::string("A downloaded file can't be used: ") + error.what());
    return false;
}

bool BaseVersionManager::WriteData(const Bytes& data, const Path& target) {
    // The name contains the version, so an existing file counts as the same content. A file loaded
    // from its saved copy therefore also reaches CompleteDownload.
    return Files::Exists(target) || Files::Replace(target, data);
}

// -- direct downloads

void BaseVersionManager::SendWWW(const std::string& url, Completed callback, Callback<float> progress) {
    m_wwwEnum = WWWManager::Instance().Start(ProcessWWW(url, std::move(callback), std::move(progress)));
}

// The parameters are taken by value, because the routine outlives the call that started it.
Routine BaseVersionManager::ProcessWWW(std::string url, Completed callback, Callback<float> progress) {
    const WWW www({.address = std::move(url)});
    while (!www.isDone()) {
        progress(www.progress());
        co_await NextFrame();
    }
    progress(1);
    // `www` belongs to this routine, so the callback must not keep the pointer.
    callback(&www);
}

// The address isn't needed, because one handle covers the single active request.
void BaseVersionManager::StopWWW(const std::string&) { m_wwwEnum.Stop(); }

bool BaseVersionManager::DownloadError(const std::string& url, bool retry, Completed callback,
                                       Callback<float> progress) {
    // Must come before SendWWW, which overwrites the handle.
    m_wwwEnum.Stop();
    if (retry) SendWWW(url, std::move(callback), std::move(progress));
    return retry;
}

// -- downloads with WWWManager

void VersionManager::LoadVersion() {
    BaseVersionManager::LoadVersion();
    // Replaces the table version that the base class read from the text asset; the asset version
    // from there stays.
    m_RefsData.attached = ClientVersion::BuiltInResVersion;
}

Path VersionManager::TablesFile() {
    // Gives the same path as AddDownloadList, because CompleteDownload stores the version number
    // as the file name.
    return GetVersionFilePath() / (ClientVersion::ResFileName() + std::string(REFSFILE_EXTENTION));
}

void VersionManager::CheckDownLoadVersion() {
    // An empty name means that no download was recorded. Resetting the version makes GetCacheData
    // choose the built-in tables.
    if (!ClientVersion::ResFileName().empty() && !Files::Exists(TablesFile()))
        ClientVersion::ResVersion(ClientVersion::BuiltInResVersion);
}

void VersionManager::SendWWW(const std::string& url, Completed callback, Callback<float> progress) {
    // The inner lambda holds its own copy of `callback`, because the answer comes after this
    // method has returned.
    WWWManager::Instance().LoadWWWAsync(
        url, {this, [callback](const WWWObject& request) { callback(request.www.get()); }}, std::move(progress));
}

void VersionManager::StopWWW(const std::string& url) {
    // The key is made from the address, so this must be the same address that was sent.
    WWWManager::Instance().StopWWW(WWWManager::MakePrivateKey(url));
}

void VersionManager::CompleteDownload(VersionType type, int32_t target_version, const std::string& file_name) {
    // For asset lists no version is recorded; their saved file is found by its number.
    if (type != VersionType::Resource) return;
    ClientVersion::ResVersion(target_version);
    ClientVersion::ResFileName(file_name);
}

bool VersionManager::DownloadError(const std::string& url, bool retry, Completed callback, Callback<float> progress) {
    // Happens even if no retry follows.
    WWWManager::Instance().DeleteWWWObject(WWWManager::MakePrivateKey(url));
    if (retry) SendWWW(url, std::move(callback), std::move(progress));
    return retry;
}
