/*
 * Registers three bundle components and applies the stored render settings of two of them, on
 * waking or starting; AssetBundleEtcData has no behaviour here.
 */
#include "game/content/asset_bundle_components.h"

#include "core/bundle_rules.h"

COMPONENT(SceneAssetBundleLightmaps, Component)
FOR_BUNDLES(SceneAssetBundleLightmaps)
COMPONENT(AssetBundleShaderBugfix, Component)
FOR_BUNDLES(AssetBundleShaderBugfix)
COMPONENT(AssetBundleEtcData, Component)
FOR_BUNDLES(AssetBundleEtcData)

void SceneAssetBundleLightmaps::Activate() {
    // The lightmap mode is global, so a component without entries leaves it alone.
    if (m_RendererInfo.empty()) return;
    Render::lightmapMode = m_LightingMode;
    ApplyRendererInfo(m_RendererInfo);
}

void SceneAssetBundleLightmaps::ApplyRendererInfo(const std::vector<RendererInfo>& infos) {
    for (const RendererInfo& info : infos)
        if (info.renderer) info.renderer->lightmapIndex = info.lightmapIndex;
}

void AssetBundleShaderBugfix::OnStart() {
    // With an unknown shader name the material keeps its current shader.
    if (!assetRenderer || shaderName.empty() || !Render::HasShader(shaderName)) return;
    if (const Ref<Material> material = assetRenderer->OwnMaterial()) material->shader = shaderName;
}
