// A test with the asset manager, and a web server that offers bundles.
#pragma once
#include "assets/bundle_store.h"
#include "game/content/asset_manager.h"
#include "io/cipher.h"
#include "render/render.h"
#include "tests/game/content/web_world.h"

// One white pixel.
static constexpr const char* PIXEL =
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGP4DwABAQEAsTj2FAAAAABJRU5ErkJggg==";

class AssetWorld : public WebWorld {
protected:
    AssetWorld() {
        AddBuiltInResource("Prefab/Equip/Helm01", "- Helm01\n", "template");
        AssetManager::Reset();
        Assets().SetBaseUrl(Address(""));
    }
    ~AssetWorld() override { Assets().Clear(); }  // closes the bundles, which would otherwise stay open
    static AssetManager& Assets() { return AssetManager::Instance(); }

    static BundleResource Picture(const std::string& name) { return {name, "texture", FromBase64(PIXEL)}; }
    static BundleResource Text(const std::string& name, const std::string& kind, std::string_view text) {
        return {name, kind, Bytes(text.begin(), text.end())};
    }
    // Adds a bundle to the web server and to the asset manager's list.
    void AddBundle(const std::string& name, const std::vector<BundleResource>& resources, int version = 1,
                   const std::vector<std::string>& usedBundles = {}) {
        const Bytes bundle = WriteBundle(name, usedBundles, resources);
        const std::string file = name + ".bundle", versionText = std::to_string(version);
        Publish("/" + versionText + "/" + file, bundle);
        m_list[name] = versionText + "," + file + "," + versionText + "," + Hash128::Of(bundle).Text() + "\n";
        std::string list;
        for (const auto& [bundleName, line] : m_list) list += line;
        Assets().LoadAssetList(AssetManager::DOWNLOADED_LIST, Bytes(list.begin(), list.end()));
    }
    // Returns a callback that records what arrives: "placeholder Sword;" or "Sword;", with "!" for null.
    delegateImageLoading Recorder() {
        return {nullptr, [this](bool isDefault, const std::string& name, Ref<Texture> image) {
                    answers += (isDefault ? "placeholder " : "") + name + (image ? ";" : "!;");
                }};
    }
    bool UntilLoaded(float seconds = 60) {
        return Until([] { return Assets().IsCompleted(); }, seconds);
    }
    std::string answers;

private:
    std::map<std::string, std::string> m_list;
};
