// An open bundle, with copies of its templates to which script data was applied.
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
    void ReadyToParseScript();  // makes CheckParsingScript apply script data to copies of templates
    // Returns a copy of the template with script data applied. Returns the asset itself before ReadyToParseScript, and
    // if it is no template or has no script data.
    Ref<Asset> CheckParsingScript(const std::string& res_name, const Ref<Asset>& origin_asset);
    void Clear();  // destroys everything loaded from it

private:
    std::optional<std::map<std::string, Ref<Template>>> dicScriptedObject;  // null for templates without script data
};
struct SourceAssetbundleData : AssetbundleData {};  // a base that other bundles depend on
