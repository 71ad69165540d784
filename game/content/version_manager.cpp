#include "game/content/version_manager.h"

#include "core/asset.h"
#include "core/log.h"
#include "core/text.h"
#include "game/content/client_version.h"
#include "io/http.h"

static constexpr int TRY_MAX_COUNT = 2;
static constexpr const char *REFSFILE_EXTENTION = ".refs", *LIST_EXTENSION = ".av";
static constexpr const char* BUILT_IN = "Android";  // the text with the built-in versions, and the folder of the lists

VersionManager::VersionManager() {
    m_RefsData = {ClientVersion::BuiltInResVersion, 0, 0, REFSFILE_EXTENTION};
    m_AssetData.extension = LIST_EXTENSION;
    if (const Ref<TextAsset> versions = Load<TextAsset>(BUILT_IN))
        if (const std::vector<std::string> parts = Split(versions->text, ","); parts.size() > 1)
            m_AssetData.attached = Parse<int32_t>(parts[1]).value_or(0);
    Intake::OnRun([] {
        if (VersionManager* manager = Instance_noneCreate()) manager->UpdateProcessing();
    });
}

static Path PackageFile(const std::string& version) {
    return VersionManager::GetVersionFilePath() / (version + REFSFILE_EXTENTION);
}

void VersionManager::CheckDownLoadVersion() {
    const std::string& name = ClientVersion::ResFileName();
    if (!name.empty() && !Files::Exists(PackageFile(name))) ClientVersion::ResVersion(ClientVersion::BuiltInResVersion);
}

int32_t VersionManager::GetVersionFromUrl(std::string_view url) {
    const std::string name(url.substr(url.rfind('/') + 1));
    return std::max(0, Parse<int32_t>(name.substr(0, name.rfind('.'))).value_or(0));
}

// -- the plan

void VersionManager::LoadResourceData(int32_t revision, const std::string& fileURL, const std::string& avURL,
                                      Callback<const Bytes&> eventTables, Callback<bool, const Bytes&> eventAssetLists,
                                      Callback<bool> eventEnd) {
    const Callback<VersionType, float> progress = m_eventProcessing;
    Clear();
    m_eventProcessing = progress;
    m_eventLoadTables = std::move(eventTables);
    m_eventLoadAssetLists = std::move(eventAssetLists);
    m_eventEnd = std::move(eventEnd);
    CheckDownloadData(VersionType::Resource, fileURL, revision, 0);
    CheckDownloadData(VersionType::Asset, avURL, 0, avURL.empty() ? m_AssetData.attached : 0);
    SetNextDownload(true);
}

void VersionManager::CheckDownloadData(VersionType type, const std::string& url, int32_t revision,
                                       int32_t target_version) {
    if (target_version == 0) target_version = GetVersionFromUrl(url);
    if (target_version == 0) return;
    VersionData& data = DataOf(type);
    data.download = target_version;
    data.revision = revision == 0 ? target_version : revision;
    if (type == VersionType::Asset && data.attached > 0) {
        const Path list = Places::Get().content / BUILT_IN / data.GetAttachedFileName();
        m_listDownload.push_back({type, 0, "file://" + list.string()});
        if (target_version == data.attached) return;
    }
    const Path cached = GetVersionFilePath() / (std::to_string(target_version) + data.extension);
    const std::string address = Files::Exists(cached) ? "file://" + cached.string() : url;
    if (!address.empty()) m_listDownload.push_back({type, target_version, address});
}

void VersionManager::Clear() {
    m_transfer.Cancel();
    m_transfer = {};
    m_listDownload.clear();
    m_activatedDownload.reset();
    m_eventProcessing = {};
    m_eventEnd = {};
    m_eventLoadTables = {};
    m_eventLoadAssetLists = {};
}

// -- one file after the other

void VersionManager::SetNextDownload(bool is_success) {
    if (m_activatedDownload) return;
    if (!is_success || m_listDownload.empty()) {
        m_listDownload.clear();
        m_eventProcessing(VersionType::None, 0);
        return std::exchange(m_eventEnd, {})(is_success);
    }
    m_activatedDownload = std::move(m_listDownload.front());
    m_listDownload.pop_front();
    SendWWW();
}

void VersionManager::SendWWW() {
    HttpRequest request;
    request.address = m_activatedDownload->target_url;
    m_transfer = Http::Start(std::move(request));
    m_transfer.Finished().Add(this, &VersionManager::OnCallbackDownload);
}

void VersionManager::UpdateProcessing() {
    if (m_activatedDownload && m_transfer) m_eventProcessing(m_activatedDownload->type, m_transfer.Progress());
}

void VersionManager::OnCallbackDownload(const HttpAnswer& answer) {
    if (!answer.error.empty() && ++m_activatedDownload->try_count < TRY_MAX_COUNT) return SendWWW();
    bool isSuccess = answer.error.empty();
    if (isSuccess) {
        try {
            Deliver(answer.body);
        } catch (const DataError& error) {
            Log(ELog::Error, std::string("A downloaded file can't be read: ") + error.what());
            isSuccess = false;
        }
    } else {
        Log(ELog::Warning, "A file of the game can't be fetched: " + answer.error);
    }
    m_activatedDownload.reset();
    SetNextDownload(isSuccess);
}

// What was stored before is not written again. Its version is remembered only once the file is whole.
void VersionManager::Deliver(const Bytes& body) {
    const auto [type, version, url, tries] = *m_activatedDownload;
    const VersionData& data = DataOf(type);
    const std::string name = std::to_string(version);
    const Path file = GetVersionFilePath() / (name + data.extension);
    const bool isStored = version > 0 && (Files::Exists(file) || Files::Replace(file, body));
    if (type == VersionType::Asset) return m_eventLoadAssetLists(version == 0, body);
    if (isStored) {
        ClientVersion::ResVersion(data.revision);
        ClientVersion::ResFileName(name);
    }
    m_eventLoadTables(body);
}

// -- the tables

std::optional<Bytes> ResourceManager::GetCacheData() {
    if (ClientVersion::BuiltInResVersion < ClientVersion::ResVersion())
        if (std::optional<Bytes> package = Files::Read(PackageFile(ClientVersion::ResFileName()))) return package;
    const Ref<TextAsset> tables = Load<TextAsset>("Data/table");
    return tables ? std::optional(tables->bytes) : std::nullopt;
}

void ResourceManager::DropCacheData() {
    if (!ClientVersion::ResFileName().empty()) Files::Delete(PackageFile(ClientVersion::ResFileName()));
    ClientVersion::ResVersion(ClientVersion::BuiltInResVersion);
}
