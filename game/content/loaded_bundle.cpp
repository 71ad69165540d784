/*
 * Hands out the assets of an open bundle, replacing templates by copies with added components
 * where needed. ReadyToParseScript creates the map of copies, CheckParsingScript fills it, and
 * GetAsset reads it.
 */
#include "game/content/loaded_bundle.h"

#include "game/content/asset_io_util.h"
#include "world/template.h"

Ref<Asset> AssetbundleData::GetAsset(const Type& type, const std::string& res_name, SaveFlag save_flag,
                                     bool get_cloned) {
    if (!bundle) return {};
    saveFlag = saveFlag | save_flag;
    if (get_cloned && &type == &TypeOf<Template>()) {
        // A template that hasn't been checked yet gives null. One whose entry is null needs no
        // copy, so the original is loaded below.
        if (!dicScriptedObject || !dicScriptedObject->contains(res_name)) return {};
        if (const Ref<Template> clone = (*dicScriptedObject)[res_name]) return clone;
    }
    return bundle->Load(type, res_name);
}

void AssetbundleData::ReadyToParseScript() {
    if (!dicScriptedObject) dicScriptedObject.emplace();
}

Ref<Asset> AssetbundleData::CheckParsingScript(const std::string& res_name, const Ref<Asset>& origin_asset) {
    const Ref<Template> original = origin_asset.As<Template>();
    if (!dicScriptedObject || !original) return origin_asset;
    // The entry is made even if it stays null, so the check runs once per name.
    const auto [entry, isNew] = dicScriptedObject->try_emplace(res_name);
    if (isNew) {
        auto clone = std::make_unique<Template>();
        clone->name = original->name;
        clone->root = original->root->CopyTemplate();
        clone->roots = {clone->root};
        if (AssetIOUtil::CheckScriptData(nullptr, clone->root)) entry->second = Own(std::move(clone));
    }
    return entry->second ? entry->second : origin_asset;
}

void AssetbundleData::Clear() {
    // After this, ReadyToParseScript must be called again before copies are made.
    dicScriptedObject.reset();
    if (bundle) bundle->Close(LoadedResources::Destroy);
}
