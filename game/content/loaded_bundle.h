// A bundle that is kept open, and the copies of its templates to which script data was applied.
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "assets/bundle.h"
#include "game/content/asset_types.h"

class AssetbundleData {
public:
    Ref<Bundle> bundle;
    int32_t version = 0;
    SaveFlag saveFlag = SaveFlag::None;

    Ref<Asset> GetAsset(const Type& type, const std::string& res_name, SaveFlag save_flag, bool get_cloned = false);
    void ReadyToParseScript();  // from now on its templates get copies with their script data
    // The template's copy with script data, made at the first call; the asset itself when it is none or has none.
    Ref<Asset> CheckParsingScript(const std::string& res_name, const Ref<Asset>& origin_asset);
    void Clear();  // ends all that was loaded from it

private:
    std::optional<std::map<std::string, Ref<Template>>> dicScriptedObject;  // none stored: no script data
};
struct SourceAssetbundleData : AssetbundleData {};  // on which others build
