// Brings assets out of bundles that are downloaded when first wanted: asked for by name, delivered to a callback.
//
//     AssetManager::Instance().GetImage("IconFlag^KOR", {this, &PanelRank::OnFlag}, SaveFlag::Global,
//                                       QueltoAssetEnum::IconFlag);
//     AssetManager::Instance().CancelReserve("IconFlag^KOR", delegateImageLoading(this, &PanelRank::OnFlag));
//
// What is loaded already arrives inside the call. Otherwise a placeholder may come at once, and the asset later. A
// failed download is tried again for as long as somebody wants it. Bundles are fetched one at a time, and read one at a
// time; but what somebody waits for comes beside what is only wanted in advance.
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

    void Initialize();  // when it wakes: limits, placeholders, and what the build says of bundles
    static std::optional<AssetName> GetBundleNames(std::string_view name);  // none: a part of the name is missing
    static std::string GetBundleFileName(std::string_view name);            // the bundle alone

    // What a request's flags and those of its answer say.
    using Turn = Flag<struct TurnTag>;
    static constexpr Turn FIRST = true, IN_TURN = false;  // `load_first`
    using Scripts = Flag<struct ScriptsTag>;
    static constexpr Scripts WITH_SCRIPTS = true, WITHOUT_SCRIPTS = false;
    static constexpr bool STAND_IN = true, ITSELF = false;  // bool: the callbacks take one

    // -- requests. `type` other than None: its placeholder comes first. `load_first`: before what can wait.
    void GetImage(const std::string& img_name, const delegateImageLoading& callback, SaveFlag save_type,
                  const AssetObjectEnum& type, Turn load_first = false, Async use_async_load = true,
                  const Progress& callback_progress = {});
    void GetBigChestImage(const std::string& img_name, const delegateImageLoading& callback, SaveFlag save_type,
                          const AssetObjectEnum& type, AssetDefines::eBigChestType chestType, Turn load_first = false,
                          Async use_async_load = true, const Progress& callback_progress = {});
    void LoadImage(const std::string& img_name, SaveFlag save_type, const delegateImageLoading& callback,
                   Turn load_first = false, Async use_async_load = true, const Progress& callback_progress = {});
    void GetGameObject(const std::string& name, const delegateGameObjectLoading& callback, SaveFlag save_type,
                       const AssetObjectEnum& type, Scripts parse_attached_script, Turn load_first = false,
                       const Progress& callback_progress = {}, bool is3rd = false);
    void LoadGameObject(const std::string& name, SaveFlag save_type, const delegateGameObjectLoading& callback,
                        Scripts parse_attached_script, Turn load_first = false, Async use_async_load = true,
                        const Progress& callback_progress = {});
    void LoadSound(const std::string& img_name, SaveFlag save_type, const delegateSoundLoading& callback,
                   Turn load_first = false, const Progress& callback_progress = {});
    void LoadAni(const std::string& img_name, SaveFlag save_type, const delegateAniLoading& callback,
                 Turn load_first = false, const Progress& callback_progress = {});
    void LoadAtlas(const std::string& img_name, SaveFlag save_type, const delegateAtlasLoading& callback,
                   Turn load_first = false, Async use_async_load = true, const Progress& callback_progress = {});
    void LoadScene(const std::string& img_name, SaveFlag save_type, const delegateSceneLoading& callback,
                   Async use_async_load, Turn load_first, Scripts parse_attached_script,
                   const Progress& callback_progress);
    void LoadScriptInfo(const std::string& name, SaveFlag save_type, const delegateTextLoading& callback,
                        Async use_async_load, Turn load_first, const Progress& callback_progress);
    void LoadMaterial(const std::string& img_name, SaveFlag save_type, const delegateMaterialLoading& callback,
                      Async use_async_load, Turn load_first, const Progress& callback_progress);
    // Withdraws one request. Its callback is not called any more, and a download that nobody else wants ends.
    template <class T>
    void CancelReserve(const std::string& data_name, const T& callback, const Progress& callback_progress = {});

    // -- what is loaded, and when it goes
    template <class T>
    Ref<T> GetLoadedData(const std::string& img_name, SaveFlag save_flag, bool get_cloned = false) {
        return GetLoadedData(TypeOf<T>(), img_name, save_flag, get_cloned).template As<T>();
    }
    Ref<Asset> GetLoadedData(const Type& type, const std::string& img_name, SaveFlag save_flag, bool get_cloned);
    void ClearGlobalAssets();  // what only the lobby held
    void ClearIngameAssets();  // what only a battle held
    void ClearAssets();        // everything, with all requests
    void Clear();

    // -- placeholders. `is3rd`: as other riders carry it
    enum class DefaultDataType { None, Texture, GameObject };
    struct DefaultName {
        DefaultDataType type = DefaultDataType::None;
        std::string name;  // of the built-in resource
    };
    Ref<Texture> GetDefaultImage(const AssetObjectEnum& type) const;
    Ref<Texture> GetDefaultImage(const AssetObjectEnum& type, AssetDefines::eBigChestType chestType);
    Ref<Object> GetDefaultObject(const AssetObjectEnum& type, bool is3rd = false) const;
    static DefaultName GetDefaultObjectName(const AssetObjectEnum& type, bool is3rd = false);
    void ClearDefaultData();

    // -- the list of bundles. The downloaded one decides which version counts; the one that came with the program, what
    // need not be fetched.
    static constexpr Attached ATTACHED = true, FETCHED = false;   // with the game, from the server
    void LoadAssetList(Attached is_attached, const Bytes& data);  // throws DataError, and keeps the list before
    void SetBaseUrl(const std::string& path) { m_assetBaseUrl = path; }
    Event<> OnListDoubted;  // a bundle is never what the list says: there may be a newer list
    int32_t GetAssetVersion(std::string_view bundle_name) const;   // -1: not listed
    std::string GetAssetHash(std::string_view bundle_name) const;  // "": not listed
    const AssetVersionData* GetVersionData(std::string_view bundle_name) const;
    int32_t GetAttachedAssetVersion(std::string_view bundle_name) const;
    bool IsLoadFromAttached(std::string_view bundle_name) const;
    static std::string GetStreamingAssetResourceFolder();           // as an address, with the slash at its end
    std::string GetBundlePath(std::string_view bundle_name) const;  // "": not listed
    bool IsPreCached(std::string_view bundle_name) const;           // no download would be needed

    // -- downloads in advance
    void PreloadAssetData();  // what the build wants from the start
    void DownLoadBackgroundAssetData(const std::vector<std::string>& listBundleID);  // after all that is waited for
    void ArenaDownLoadAssetData(const std::vector<std::string>& list);               // before all else
    bool IsCompleted() const;                                                        // nothing is fetched or read
    const std::vector<DownloadData>& GetListBundlesToDownload() const { return m_listBundlesToDownload; }
    const std::vector<DownloadData>& GetListBundlesToDownloadFirst() const { return m_listBundlesToDownloadFirst; }
    // Failed downloads are tried again for ever. Whoever can't go on before something has come asks these, and goes on
    // without it.
    bool IsInVain(std::string_view bundle_name);     // its download has failed for quite a while
    bool IsOnItsWay(const std::string& asset_name);  // of one that was asked for: it may still come
    // Joins those who wait for a download, to hear its progress. False: there is none.
    bool AttachProgressState(bool isPreCached, const std::string& bundle_name, SaveFlag save_type,
                             const Progress& progress, Turn set_load_first);
    void DetachProgressState(const std::string& bundle_name, const Progress& progress);

protected:
    void OnAwake() override;

private:
    using Record = std::shared_ptr<ProcessData>;

    void InitDownloadEnvs();
    void LoadDefaultAssets();
    void LoadSkipAssetsList();

    struct Request {  // what all kinds share
        const std::string& file_name;
        SaveFlag save_type;
        bool use_async_load, load_first, parse_attached_script;
        const Progress& callback_progress;
    };
    template <class T>
    bool AddToDownload(const T& callback, const Request& request);

    void ProcessDownLoad(const std::string& bundle_name, const std::string& base_bundle_name, SaveFlag save_type,
                         Turn load_first, Scripts parse_attached_script, const Progress& callback_progress);
    bool WantBase(const std::string& name, SaveFlag save_type, Turn load_first, const Progress& progress);
    bool AddDownloadList(const std::string& bundle_name, SaveFlag save_type, Turn load_first,
                         Scripts parse_attached_script, const Progress& callback_progress);
    void Locate(DownloadData& data) const;
    DownloadData* FindDownload(std::string_view bundle_name, Turn load_first = false);
    void ClearDownloadData(const std::string& bundle_name, const Progress& callback_progress);
    using Running = std::optional<DownloadData>;
    std::array<Running*, 3> AllRunning() {
        return {&m_activatedDownloadData, &m_activatedAwaited, &m_activatedOpening};
    }
    bool IsRunning(const DownloadData* data);
    enum class Choice { Any, Awaited, Here };  // Here: needs no transfer
    std::optional<DownloadData> TakeNextDownload(Choice among);
    Routine GetNextDownload();
    void BeginDownloads();
    Routine DownloadAssetbundle(Running& running);
    void TakeBundle(const DownloadData& data, const Ref<Bundle>& bundle);
    bool IsOnDisk(const std::string& bundle_name) const;
    SaveFlag HoldersOf(const std::string& bundle_name, SaveFlag save_type) const;

    void AddLoadData(const Ref<Bundle>& bundle, const std::string& bundle_name, Turn load_first);
    bool IsToLoad(std::string_view bundle_name) const;
    void SetNextLoad();
    Record TakeNextLoad(AtOnce isAtOnce = false);
    void CheckSyncLoad();
    Routine LoadAssetbundle(Record record);
    void Deliver(ProcessData& record, const std::string& res_name, Ref<Asset> asset);
    void ReleaseBundle(ProcessData& record);  // unless it is held
    void FinishLoad();
    void DropRecord(const Record& record);
    void ClearHeld(SaveFlag flag);

    std::optional<AssetVersions::Table> m_dicAttachedAssetData, m_dicAssetData;
    std::vector<std::string> m_listSkipAssets;  // never taken from the program's own folder
    std::string m_assetBaseUrl;

    std::vector<DownloadData> m_listBundlesToDownloadFirst, m_listBundlesToDownload;  // the oldest first
    Running m_activatedDownloadData, m_activatedAwaited, m_activatedOpening;

    std::map<std::string, AssetbundleData, std::less<>> m_dicLoadedAssetBundles;
    std::map<std::string, SourceAssetbundleData, std::less<>> m_dicSourceAssetBundles;
    std::map<std::string, Record, std::less<>> m_dicCallbackData;       // by bundle
    std::vector<Record> m_listBundlesToLoadFirst, m_listBundlesToLoad;  // their bundles are there
    Record m_activatedLoadData;

    std::map<std::string, Ref<Texture>> m_dicDefaultDataTex;
    std::map<std::string, Ref<Object>> m_dicDefaultDataGameObject;
    std::map<AssetDefines::eBigChestType, Ref<Texture>> m_dicDefaultBigChestDataTex;
};
