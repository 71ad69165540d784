// Loads models from bundles for the lobby or a battle. When either ends, its waiting requests are cancelled.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "game/content/asset_types.h"
#include "game/content/quelto_asset_enum.h"
#include "world/object.h"
#include "world/routine.h"

namespace Utility {

struct CallbackData {
    delegateGameObjectLoading callback;
    std::string resName;
    std::shared_ptr<Tracked> request;  // keeps the request alive while it waits
};
using WaitingAssets = std::map<std::string, std::vector<CallbackData>>;  // requests by asset name
extern WaitingAssets DictGlobalAsset, DictIngameAsset;                   // requests of the lobby and of a battle

void AddCallbackData(const std::string& assetName, const delegateGameObjectLoading& callback, SaveFlag saveFlag,
                     std::shared_ptr<Tracked> request = {});
void RemoveCallbackData(const std::string& assetName, const delegateGameObjectLoading& callback, SaveFlag saveFlag);
void CancelReserveGlobal();
void CancelReserveIngame();

// May first receive a placeholder, then the model. Both are templates: copy them to the parent.
using OnAssetLoaded = Callback<bool /*isDefault*/, Ref<Object> /*model*/, Ref<Object> /*parent*/>;
void LoadAsset(SaveFlag saveFlag, const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
               const Ref<Object>& parent, const OnAssetLoaded& callback);
void LoadAssetGlobal(const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
                     const Ref<Object>& parent, const OnAssetLoaded& callback);
void LoadAssetIngame(const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
                     const Ref<Object>& parent, const OnAssetLoaded& callback);

// These routines end when the callback has received the model. After LONGEST_WAIT they end without it, so that a battle
// can start, and the callback may still receive it later. After such a timeout, later calls only wait for SHORT_WAIT,
// until a model arrives again.
constexpr float LONGEST_WAIT = 10, SHORT_WAIT = 0.25f;  // real seconds
Routine CoLoadAssetIngame(std::string assetName, Ref<Object> parent, Async use_async_load, OnAssetLoaded callback = {});
Routine CoLoadAssetGlobal(std::string assetName, Ref<Object> parent, Async use_async_load, OnAssetLoaded callback = {});
Routine CoGetAssetIngame(std::string assetName, AssetDefines::AssetObjectEnum type, Ref<Object> parent,
                         Async use_async_load, OnAssetLoaded callback = {}, bool is3rd = false);

void RemoveProjectiles(const Ref<Object>& trans);  // destroys projectiles stuck in the object or its descendants

// Calls back with null if the picture can't be downloaded.
Routine CoDownloadImage(std::string url, std::function<void(Ref<Texture>)> callback);

}  // namespace Utility
