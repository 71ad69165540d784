// Loaders that request several assets and call back when all have arrived. They skip assets that can't be loaded.
// Not used yet.
#pragma once
#include <string>
#include <vector>

#include "game/content/asset_download_checker.h"
#include "game/content/asset_io_util.h"
#include "game/content/asset_types.h"
#include "world/routine.h"

class BaseAssetLoaderIngames : public Tracked {  // loads missing assets for a battle
public:
    enum class IngameAssetType { Scene, GameObject, Texture };
    struct Request {
        IngameAssetType type;
        std::string name;
    };
    ~BaseAssetLoaderIngames() override { Clear(); }
    void Load(const std::vector<Request>& requests, Callback<float> progress, Callback<> end);
    void Clear();  // cancels the requests without calling back

private:
    void OnScene(const std::string& name) { FinishRequest(IngameAssetType::Scene, name); }
    void OnGameObject(bool, const std::string& name, Ref<Object>) { FinishRequest(IngameAssetType::GameObject, name); }
    void OnTexture(bool, const std::string& name, Ref<Texture>) { FinishRequest(IngameAssetType::Texture, name); }
    void FinishRequest(IngameAssetType type, const std::string& resource);
    static Routine WatchRequests(Ref<BaseAssetLoaderIngames> loader);

    std::vector<Request> m_awaitedAssets;
    AssetDownloadChecker m_downloadChecker;
    Callback<> m_callbackEnd;
    RoutineHandle m_watchRoutine;
};

class BaseAssetLoader : public Tracked {};

// Lets AssetIOUtil add components to objects from a bundle, then loads the assets of these components one by one.
class BaseAssetLoaderWithScriptData : public BaseAssetLoader {
public:
    void Load(const std::vector<Ref<Object>>& roots, SaveFlag save_type, Callback<> end);
    virtual void Clear();  // cancels the requests without calling back

protected:
    virtual std::string GetPostAssetFileNameFormat(const Type& type, const std::string& res_name) const = 0;
    // True for assets that are built into the program.
    virtual bool IsLoadFromResourcesDirectly(const Type& type, const std::string& res_name) const = 0;
    virtual std::string GetPostAssetFilePathInResources(const Type& type, const std::string& res_name) const = 0;

private:
    void LoadNext();
    void CancelRequests();
    static Routine WatchRequests(Ref<BaseAssetLoaderWithScriptData> loader);
    void OnSound(Ref<AudioClip> clip);
    void OnClip(Ref<Clip> clip);
    void OnImage(bool, const std::string&, Ref<Texture> image);
    void FinishRequest(const Ref<Asset>& asset);

    AssetIOUtil::PostLoadList m_list;
    std::string m_fileName;  // the requested asset, or ""
    SaveFlag m_saveType = SaveFlag::None;
    Callback<> m_callbackEnd;
    RoutineHandle m_watchRoutine;
};
