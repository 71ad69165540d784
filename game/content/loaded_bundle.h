// An open bundle, with copies of those templates to which AssetIOUtil has added components.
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
    void ReadyToParseScript();  // afterwards, CheckParsingScript adds components to copies of templates
    // If the bundle describes components to add to this template, returns a copy that has them. Otherwise, and before
    // ReadyToParseScript was called, returns the asset itself.
    Ref<Asset> CheckParsingScript(const std::string& res_name, const Ref<Asset>& origin_asset);
    void Clear();  // destroys everything loaded from it

private:
    std::optional<std::map<std::string, Ref<Template>>> dicScriptedObject;  // copies; null if a template needs no copy
};
struct SourceAssetbundleData : AssetbundleData {};  // a base that other bundles depend on
