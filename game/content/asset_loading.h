// Models that come from bundles, for scenes: what still waits when a scene ends is withdrawn with it.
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
    std::shared_ptr<Tracked> request;  // lives as long as it waits
};
using WaitingAssets = std::map<std::string, std::vector<CallbackData>>;  // by the full name
extern WaitingAssets DictGlobalAsset, DictIngameAsset;                   // the lobby's, and a battle's

void AddCallbackData(const std::string& assetName, const delegateGameObjectLoading& loading, SaveFlag saveFlag,
                     std::shared_ptr<Tracked> request = {});
void RemoveCallbackData(const std::string& assetName, const delegateGameObjectLoading& loading, SaveFlag saveFlag);
void CancelReserveGlobal();
void CancelReserveIngame();

// The kind's stand-in first, where there is one, then the model. Both are templates: copy them to the parent.
using AssetLoaded = Callback<bool /*isDefault*/, Ref<Object> /*model*/, Ref<Object> /*parent*/>;
void LoadAsset(SaveFlag saveFlag, const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
               const Ref<Object>& parent, const AssetLoaded& callback);
void LoadAssetGlobal(const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
                     const Ref<Object>& parent, const AssetLoaded& callback);
void LoadAssetIngame(const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
                     const Ref<Object>& parent, const AssetLoaded& callback);

// These end once the model has been handed over. A battle can't wait for ever for one that doesn't come: after
// LONGEST_WAIT they end without it, and it is handed over whenever it comes. Those after it wait for SHORT_WAIT only,
// until a model has come again.
constexpr float LONGEST_WAIT = 10, SHORT_WAIT = 0.25f;  // real seconds
Routine CoLoadAssetIngame(std::string assetName, Ref<Object> parent, Async use_async_load, AssetLoaded callback = {});
Routine CoLoadAssetGlobal(std::string assetName, Ref<Object> parent, Async use_async_load, AssetLoaded callback = {});
Routine CoGetAssetIngame(std::string assetName, AssetDefines::AssetObjectEnum type, Ref<Object> parent,
                         Async use_async_load, AssetLoaded callback = {}, bool is3rd = false);

void RemoveProjectiles(const Ref<Object>& trans);  // what sticks in it, and in all below

// A picture from the web; none when it did not come.
Routine CoDownloadImage(std::string url, std::function<void(Ref<Texture>)> callback);

}  // namespace Utility
