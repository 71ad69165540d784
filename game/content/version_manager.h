// Brings the reference tables and the lists of assets to the device, in the versions that the resource server names.
#pragma once
#include <deque>
#include <optional>
#include <string>

#include "core/bytes.h"
#include "core/event.h"
#include "core/pending.h"
#include "core/type_fwd.h"
#include "game/foundation/rules/singleton.h"
#include "io/files.h"

struct HttpAnswer;

class VersionManager : public Tracked, public Singleton<VersionManager> {
public:
    enum class VersionType { None, Resource, Asset };  // Resource: the table package; Asset: the list of assets
    struct VersionData {
        int32_t attached = 0, download = 0, revision = 0;  // built in; named by the server; as the server counts it
        std::string extension;
        std::string GetAttachedFileName() const { return std::to_string(attached) + extension; }
    };

    VersionManager();
    static const Path& GetVersionFilePath() { return Places::Get().cache; }
    void CheckDownLoadVersion();  // before the server is asked: a lost package counts as none

    // Each callback comes for each file that is delivered; the last one once, with false as soon as a file has failed
    // twice or can't be read. What an earlier call still had to fetch is forgotten.
    void LoadResourceData(int32_t revision, const std::string& fileURL, const std::string& avURL,
                          Callback<const Bytes&> eventTables, Callback<bool, const Bytes&> eventAssetLists,
                          Callback<bool> eventEnd);
    void SetCallback(Callback<VersionType, float> callbackProcess) { m_eventProcessing = std::move(callbackProcess); }
    void Clear();
    int DownloadListCount() const { return int(m_listDownload.size()); }
    int32_t GetResourceFileVersion() const { return Newest(m_RefsData); }
    int32_t GetAssetFileVersion() const { return Newest(m_AssetData); }

    static int32_t GetVersionFromUrl(std::string_view url);  // "https://host/57.refs": 57; 0 for any other name

private:
    struct DownloadData {
        VersionType type;
        int32_t target_version;  // 0: the list that came with the program
        std::string target_url;
        int32_t try_count = 0;
    };
    static int32_t Newest(const VersionData& data) { return data.download > 0 ? data.download : data.attached; }
    VersionData& DataOf(VersionType type) { return type == VersionType::Asset ? m_AssetData : m_RefsData; }
    void CheckDownloadData(VersionType type, const std::string& url, int32_t revision, int32_t target_version);
    void SetNextDownload(bool is_success);
    void SendWWW();
    void OnCallbackDownload(const HttpAnswer& answer);
    void Deliver(const Bytes& body);
    void UpdateProcessing();

    VersionData m_RefsData, m_AssetData;
    std::deque<DownloadData> m_listDownload;
    std::optional<DownloadData> m_activatedDownload;
    Pending<HttpAnswer> m_transfer;
    Callback<VersionType, float> m_eventProcessing;
    Callback<bool> m_eventEnd;
    Callback<const Bytes&> m_eventLoadTables;
    Callback<bool, const Bytes&> m_eventLoadAssetLists;  // true: the list that came with the program
};
NAMES(VersionManager::VersionType, None, Resource, Asset)

class ResourceManager {
public:
    static std::optional<Bytes> GetCacheData();  // the table package: the downloaded one, else the built-in one
    static void DropCacheData();                 // it does not open: the next start downloads it again
};
