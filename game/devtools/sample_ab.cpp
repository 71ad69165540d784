/*
 * Loads one model through a chain of callbacks: waking requests the resource data, success starts
 * Load_Asset, and OnAsset shows the result. If the first step fails, the chain ends there and no
 * model is requested.
 */
#include "game/devtools/sample_ab.h"

#include "game/content/asset_manager.h"
#include "game/content/version_manager.h"

COMPONENT(sampleAB, Component)
COMPONENT(IngameDebugController, Component)

void sampleAB::OnWake() {
    AssetManager& assets = AssetManager::Instance();
    VersionManager::Instance().LoadResourceData(0, "", "", {}, {&assets, &AssetManager::LoadAssetList},
                                                {this, &sampleAB::OnVersions});
}

void sampleAB::OnVersions(bool isSuccess) {
    if (isSuccess) Load_Asset();
}

void sampleAB::Load_Asset() {
    AssetManager::Instance().GetGameObject(m_filename, {this, &sampleAB::OnAsset}, m_saveFlag, m_assetEnum,
                                           m_attachedScript, m_loadFirst);
}

void sampleAB::OnAsset(bool isPlaceholder, const std::string&, Ref<Object> model) {
    // Placeholders and empty results show nothing. Activating a copy leaves the loaded model's own
    // state alone.
    if (!isPlaceholder && model) model->Copy()->SetActive(true);
}

void sampleAB::Clear_Ingame_Asset() { AssetManager::Instance().ClearIngameAssets(); }
void sampleAB::Clear_Asset() { AssetManager::Instance().Clear(); }
