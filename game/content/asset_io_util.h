// Applies the script data of bundles: adds components of the game to a template, and sets their fields.
//
//     {"OffsetControl#floor": {"pos": "0/2", "data": {"tiling": "(2, 1)", "renderer": "0/2/1"}}}
//
// The key names the component, "pos" its object: the first number picks one of `objLists`, each further one a child.
// "data" contains values by field name. References to objects and components are paths like "pos", references to assets
// are names. Lists have their elements under "0", "1" and so on. Vectors and colours are written "(1, 2, 3)" and
// "RGBA(1, 1, 1, 1)".
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/asset.h"
#include "game/content/asset_bundle_components.h"
#include "world/object.h"

// An asset that must still be loaded for a field.
struct PostLoadingAssetInfo {
    const Type* asset_type = nullptr;
    std::string asset_name;
    Ref<Component> variable;
    std::string variable_name;  // the field, or a path to it: "rows.2.icon"
    int32_t number = 0;         // 0 for the field itself, else the list element's index plus 1
};

class AssetIOUtil {
public:
    using PostLoadList = std::vector<PostLoadingAssetInfo>;

    // Return false if there is no usable script data. Textures, sounds, clips and fonts that are not attached are added
    // to the list, or skipped if it is null.
    static bool CheckScriptData(PostLoadList* result_listDataToLoad, const Ref<Object>& root);
    static bool CheckScriptData(PostLoadList* result_listDataToLoad, const std::vector<Ref<Object>>& roots);
    static bool ApplyScriptData(PostLoadList* result_listDataToLoad, const Ref<AssetBundleEtcData>& data_script);
    static void ApplyLoadedAsset(const PostLoadingAssetInfo& target, const Ref<Asset>& loaded_asset);
    static Ref<Object> GetTargetObjectByPath(const std::vector<Ref<Object>>& roots, std::string_view path);
};
