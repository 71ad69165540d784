// Downloads the reference tables and the list of asset bundles, unless they are already saved on the device.
//
//     VersionManager::Instance().LoadResourceData(revision, tables, assetList, onTables, onAssetList, onEnd);
#pragma once
#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "core/event.h"
#include "core/flag.h"
#include "core/singleton.h"
#include "game/content/asset_types.h"
#include "game/content/www_object.h"
#include "io/files.h"
#include "world/routine.h"

class BaseVersionManager : public Tracked {
public:
    enum class VersionType { None, Resource, Asset };  // Resource: the tables
    using Completed = Callback<const WWW*>;            // check its `error` first
    // If one of these callbacks throws, the file counts as damaged.
    using TableCallback = Callback<const Bytes&>;
    using AssetListCallback = Callback<Attached, const Bytes&>;

    static constexpr std::string_view REFSFILE_EXTENTION = ".refs";
    static Path GetVersionFilePath();  // the folder for downloaded files

    // Cancels an earlier call that hasn't finished, without calling its callbacks.
    void LoadResourceData(int32_t revision, const std::string& fileURL, const std::string& avURL,
                          TableCallback eventTables, AssetListCallback eventAssetLists, Callback<bool> eventEnd);
    void SetCallback(Callback<VersionType, float> callbackProcess) { m_eventProcessing = std::move(callbackProcess); }
    void Clear();
    int32_t GetResourceFileVersion() const { return m_RefsData.CurrentVersion(); }
    int32_t GetAssetFileVersion() const { return m_AssetData.CurrentVersion(); }
    int DownloadListCount() const { return int(m_listDownload.size()); }
    // Returns 57 for "https://host/57.refs", and 0 if the name isn't a number. So the result is safe as a file name.
    static int32_t GetVersionFromUrl(std::string_view url);

protected:
    static constexpr int TRY_MAX_COUNT = 2;

    struct VersionData {
        int32_t attached = 0, download = 0, revision = 0;  // attached: version of the built-in file
        std::string extension;
        void Init(std::string_view fileExtension) { *this = {.extension = std::string(fileExtension)}; }
        std::string GetAttachedFileName() const { return std::to_string(attached) + extension; }
        int32_t CurrentVersion() const { return download > 0 ? download : attached; }
    };
    struct DownloadData {
        VersionType type{};
        int32_t target_version = 0;  // 0 if built in
        std::string target_url, server_url;
        int try_count = 0;
        Path cachePath;  // path of the saved copy
    };

    virtual void LoadVersion();
    virtual void SendWWW(const std::string& url, Completed callback, Callback<float> progress);
    virtual void StopWWW(const std::string& url);  // cancels the request: its `callback` won't be called
    virtual void CompleteDownload(VersionType, int32_t /*target_version*/, const std::string& /*file_name*/) {}
    virtual bool DownloadError(const std::string& url, bool retry, Completed callback, Callback<float> progress);

    VersionData m_RefsData, m_AssetData;

private:
    void ReadAttachedVersion(int32_t& resource_version, int32_t& asset_version) const;
    void CheckDownloadData(VersionType type, const std::string& url, int32_t revision, VersionData& data,
                           int32_t target_version = 0);
    void AddDownloadList(VersionType type, const std::string& url);
    void AddDownloadList(VersionType type, const std::string& url, int32_t target_version, const std::string& ext);
    using Success = Flag<struct SuccessTag>;
    static constexpr Success SUCCESS = true;
    void SetNextDownload(Success is_success);  // after a failure, skips the remaining files
    void OnCallbackDownload(const WWW* webdata);
    bool Deliver(const DownloadData& file, const Bytes& content);
    void UpdateProcessing(float rate);
    static bool WriteData(const Bytes& data, const Path& target);
    void CancelDownloads();
    Routine ProcessWWW(std::string url, Completed callback, Callback<float> progress);

    std::deque<DownloadData> m_listDownload;
    std::optional<DownloadData> m_activatedDownload;
    Callback<VersionType, float> m_eventProcessing;
    Callback<bool> m_eventEnd;
    TableCallback m_eventLoadTables;
    AssetListCallback m_eventLoadAssetLists;
    RoutineHandle m_wwwEnum;
    int m_runNumber = 0;  // changes when a callback starts or cancels downloads, so that OnCallbackDownload notices it
};

class VersionManager : public BaseVersionManager, public Singleton<VersionManager> {
public:
    VersionManager() { LoadVersion(); }
    static Path TablesFile();            // the downloaded tables
    static void CheckDownLoadVersion();  // returns to the built-in version if the tables' file is missing

protected:
    void LoadVersion() override;
    void SendWWW(const std::string& url, Completed callback, Callback<float> progress) override;
    void StopWWW(const std::string& url) override;
    void CompleteDownload(VersionType type, int32_t target_version, const std::string& file_name) override;
    bool DownloadError(const std::string& url, bool retry, Completed callback, Callback<float> progress) override;
};
