// Loads assets by name from bundles, which are downloaded when first needed, and delivers them to callbacks.
//
//     AssetManager::Instance().GetImage("IconFlag^KOR", {this, &PanelRank::OnFlag}, SaveFlag::Global,
//                                       QueltoAssetEnum::IconFlag);
//     AssetManager::Instance().CancelReserve("IconFlag^KOR", delegateImageLoading(this, &PanelRank::OnFlag));
//
// A loaded asset arrives during the call. Otherwise a placeholder may arrive at once, and the asset later. Failed
// downloads are repeated while any request waits for them. One bundle is downloaded at a time; those requested with
// `load_first` come first. Bundles that are on the device don't wait for downloads.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/flag.h"
#include "game/content/asset_types.h"
#include "game/content/asset_versions.h"
#include "game/content/download_data.h"
#include "game/content/loaded_bundle.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/mono_singleton.h"

class ProcessData;

class AssetManager : public MonoSingleton<AssetManager> {
public:
    using AssetObjectEnum = AssetDefines::AssetObjectEnum;
    using Progress = delegateAssetProgress;

    void Initialize();                                                      // called by OnAwake
    static std::optional<AssetName> GetBundleNames(std::string_view name);  // empty if the name is incomplete
    static std::string GetBundleFileName(std::string_view name);            // the part before "^", in lower case

    // Flags of requests and callbacks.
    using Order = Flag<struct OrderTag>;
    static constexpr Order FIRST = true, IN_TURN = false;  // values of `load_first`
    using Scripts = Flag<struct ScriptsTag>;
    static constexpr Scripts WITH_SCRIPTS = true, WITHOUT_SCRIPTS = false;
    static constexpr bool PLACEHOLDER = true, ASSET = false;  // bool: like the callbacks' first argument

    // -- requests. With a `type` other than None, its placeholder may arrive first. Requests with `load_first` precede
    // background downloads.
    void GetImage(const std::string& img_name, const delegateImageLoading& callback, SaveFlag save_type,
                  const AssetObjectEnum& type, Order load_first = false, Async use_async_load = true,
                  const Progress& callback_progress = {});
    void GetBigChestImage(const std::string& img_name, const delegateImageLoading& callback, SaveFlag save_type,
                          const AssetObjectEnum& type, AssetDefines::eBigChestType chestType, Order load_first = false,
                          Async use_async_load = true, const Progress& callback_progress = {});
    void LoadImage(const std::string& img_name, SaveFlag save_type, const delegateImageLoading& callback,
                   Order load_first = false, Async use_async_load = true, const Progress& callback_progress = {});
    void GetGameObject(const std::string& name, const delegateGameObjectLoading& callback, SaveFlag save_type,
                       const AssetObjectEnum& type, Scripts parse_attached_script, Order load_first = false,
                       const Progress& callback_progress = {}, bool is3rd = false);
    void LoadGameObject(const std::string& name, SaveFlag save_type, const delegateGameObjectLoading& callback,
                        Scripts parse_attached_script, Order load_first = false, Async use_async_load = true,
                        const Progress& callback_progress = {});
    void LoadSound(const std::string& img_name, SaveFlag save_type, const delegateSoundLoading& callback,
                   Order load_first = false, const Progress& callback_progress = {});
    void LoadAni(const std::string& img_name, SaveFlag save_type, const delegateAniLoading& callback,
                 Order load_first = false, const Progress& callback_progress = {});
    void LoadAtlas(const std::string& img_name, SaveFlag save_type, const delegateAtlasLoading& callback,
                   Order load_first = false, Async use_async_load = true, const Progress& callback_progress = {});
    void LoadScene(const std::string& img_name, SaveFlag save_type, const delegateSceneLoading& callback,
                   Async use_async_load, Order load_first, Scripts parse_attached_script,
                   const Progress& callback_progress);
    void LoadScriptInfo(const std::string& name, SaveFlag save_type, const delegateTextLoading& callback,
                        Async use_async_load, Order load_first, const Progress& callback_progress);
    void LoadMaterial(const std::string& img_name, SaveFlag save_type, const delegateMaterialLoading& callback,
                      Async use_async_load, Order load_first, const Progress& callback_progress);
    // Cancels all requests of this callback for the asset. Removes a waiting download that no other request needs.
    template <class T>
    void CancelReserve(const std::string& data_name, const T& callback, const Progress& callback_progress = {});

    // -- loaded assets
    template <class T>
    Ref<T> GetLoadedData(const std::string& img_name, SaveFlag save_flag, bool get_cloned = false) {
        return GetLoadedData(TypeOf<T>(), img_name, save_flag, get_cloned).template As<T>();
    }
    Ref<Asset> GetLoadedData(const Type& type, const std::string& img_name, SaveFlag save_flag, bool get_cloned);
    void ClearGlobalAssets();  // closes bundles used only by the lobby
    void ClearIngameAssets();  // closes bundles used only by a battle
    void ClearAssets();        // closes all bundles and cancels all requests
    void Clear();

    // -- placeholders. `is3rd`: the model that other players see
    enum class DefaultDataType { None, Texture, GameObject };
    struct DefaultName {
        DefaultDataType type = DefaultDataType::None;
        std::string name;
    };
    Ref<Texture> GetDefaultImage(const AssetObjectEnum& type) const;
    Ref<Texture> GetDefaultImage(const AssetObjectEnum& type, AssetDefines::eBigChestType chestType);
    Ref<Object> GetDefaultObject(const AssetObjectEnum& type, bool is3rd = false) const;
    static DefaultName GetDefaultObjectName(const AssetObjectEnum& type, bool is3rd = false);
    void ClearDefaultData();

    // -- lists of bundles. The downloaded list sets the current versions. The one shipped with the program says which
    // bundles need no download.
    static constexpr Attached ATTACHED_LIST = true, DOWNLOADED_LIST = false;
    void LoadAssetList(Attached is_attached, const Bytes& data);  // DataError if damaged; empty data clears the list
    void SetBaseUrl(const std::string& path) { m_assetBaseUrl = path; }
    Event<> OnListOutdated;  // raised if repeated download failures suggest that there is a newer list of bundles
    int32_t GetAssetVersion(std::string_view bundle_name) const;   // -1 if not listed
    std::string GetAssetHash(std::string_view bundle_name) const;  // "" if not listed
    const AssetVersionData* GetVersionData(std::string_view bundle_name) const;
    int32_t GetAttachedAssetVersion(std::string_view bundle_name) const;
    bool IsLoadFromAttached(std::string_view bundle_name) const;
    static std::string GetStreamingAssetResourceFolder();           // a "file://" address that ends with "/"
    std::string GetBundlePath(std::string_view bundle_name) const;  // "" if not listed
    bool IsPreCached(std::string_view bundle_name) const;           // on the disk, or held open for a battle

    // -- downloads in advance
    void PreloadAssetData();  // requests the bundles listed in the resource "preloadasset"
    void DownLoadBackgroundAssetData(const std::vector<std::string>& listBundleID);  // queued after awaited bundles
    void ArenaDownLoadAssetData(const std::vector<std::string>& list);  // queued before background downloads
    bool IsCompleted() const;                                           // nothing is left to download or read
    const std::vector<DownloadData>& GetListBundlesToDownload() const { return m_listBundlesToDownload; }
    const std::vector<DownloadData>& GetListBundlesToDownloadFirst() const { return m_listBundlesToDownloadFirst; }
    // Failed downloads are repeated without end. Callers that can't wait forever use these to continue without an
    // asset.
    bool IsFailing(std::string_view bundle_name);    // the download has been failing for 20 seconds
    bool IsFetching(const std::string& asset_name);  // a request waits for its bundle, and the download isn't failing
    // Reports the progress of a download to another callback. Returns false if there is no such download, or if
    // `isPreCached` is set and the bundle needs none.
    bool AttachProgressState(bool isPreCached, const std::string& bundle_name, SaveFlag save_type,
                             const Progress& progress, Order set_load_first);
    void DetachProgressState(const std::string& bundle_name, const Progress& progress);

protected:
    void OnAwake() override;

private:
    using Job = std::shared_ptr<ProcessData>;  // the requests for one bundle

    void InitDownloadEnvs();
    void LoadDefaultAssets();
    void LoadSkipAssetsList();

    struct Request {  // parameters that requests for all types of assets share
        const std::string& file_name;
        SaveFlag save_type;
        bool use_async_load, load_first, parse_attached_script;
        const Progress& callback_progress;
    };
    template <class T>
    bool AddToDownload(const T& callback, const Request& request);

    void ProcessDownLoad(const std::string& bundle_name, const std::string& base_bundle_name, SaveFlag save_type,
                         Order load_first, Scripts parse_attached_script, const Progress& callback_progress);
    bool RequestBaseBundle(const std::string& name, SaveFlag save_type, Order load_first, const Progress& progress);
    void MarkDependentsAsOutdated(const std::string& base);
    bool AddDownloadList(const std::string& bundle_name, SaveFlag save_type, Order load_first,
                         Scripts parse_attached_script, const Progress& callback_progress);
    void SetPathAndVersion(DownloadData& data) const;
    DownloadData* FindDownload(std::string_view bundle_name, Order load_first = false);
    void ClearDownloadData(const std::string& bundle_name, const Progress& callback_progress);
    using DownloadSlot = std::optional<DownloadData>;
    std::array<DownloadSlot*, 2> AllSlots() { return {&m_activatedDownloadData, &m_localDownload}; }
    bool IsRunning(const DownloadData* data);
    using OnlyLocal = Flag<struct OnlyLocalTag>;  // true: only bundles that are already on the disk
    std::optional<DownloadData> TakeNextDownload(OnlyLocal onlyLocal);
    Routine GetNextDownload();
    void BeginDownloads();
    Routine DownloadAssetbundle(DownloadSlot& slot);
    void AddLoadedBundle(const DownloadData& data, const Ref<Bundle>& bundle);
    bool IsOnDisk(const std::string& bundle_name) const;
    SaveFlag FlagsKeepingOpen(const std::string& bundle_name, SaveFlag save_type) const;

    void AddLoadData(const Ref<Bundle>& bundle, const std::string& bundle_name, Order load_first);
    bool IsWaitingToLoad(std::string_view bundle_name) const;
    void SetNextLoad();
    Job TakeNextLoad(AtOnce onlyBlocking = false);
    void CheckSyncLoad();
    Routine LoadAssetbundle(Job job);
    void Deliver(ProcessData& job, const std::string& res_name, Ref<Asset> asset);
    void ReleaseBundle(ProcessData& job);  // closes the bundle unless it is kept for later requests
    void FinishLoad();
    void DropJob(const Job& job);
    void ReleaseBundles(SaveFlag flag);

    std::optional<AssetVersions::Table> m_dicAttachedAssetData, m_dicAssetData;
    std::vector<std::string> m_listSkipAssets;  // bundles that are never loaded from the program's folder
    std::string m_assetBaseUrl;

    std::vector<DownloadData> m_listBundlesToDownloadFirst, m_listBundlesToDownload;
    DownloadSlot m_activatedDownloadData, m_localDownload;

    std::map<std::string, AssetbundleData, std::less<>> m_dicLoadedAssetBundles;
    std::map<std::string, SourceAssetbundleData, std::less<>> m_dicSourceAssetBundles;
    std::map<std::string, Job, std::less<>> m_dicCallbackData;       // requests by bundle name
    std::vector<Job> m_listBundlesToLoadFirst, m_listBundlesToLoad;  // requests whose bundles are open
    Job m_activatedLoadData;

    std::map<std::string, Ref<Texture>> m_dicDefaultDataTex;
    std::map<std::string, Ref<Object>> m_dicDefaultDataGameObject;
    std::map<AssetDefines::eBigChestType, Ref<Texture>> m_dicDefaultBigChestDataTex;
};
