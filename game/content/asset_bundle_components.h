// Components that travel inside bundles.
#pragma once
#include <string>
#include <vector>

#include "core/asset.h"
#include "render/render.h"
#include "world/object.h"

// Gives the renderers of a scene their places in its lightmaps.
class SceneAssetBundleLightmaps : public Component {
public:
    struct RendererInfo {
        Ref<Renderer> renderer;
        int32_t lightmapIndex = 0;
        FIELDS(renderer, lightmapIndex)
    };
    std::vector<RendererInfo> m_RendererInfo;
    int32_t m_LightingMode = 0;
    FIELDS(m_RendererInfo, m_LightingMode)

    void Activate();
    static void ApplyRendererInfo(const std::vector<RendererInfo>& infos);

protected:
    void OnWake() override { Activate(); }
};

class AssetBundleShaderBugfix : public Component {  // binds a renderer's own material to a shader of the game
public:
    Ref<Renderer> assetRenderer;
    std::string shaderName;
    FIELDS(assetRenderer, shaderName)

protected:
    void OnStart() override;
};

// Script data of a template: the components that the game adds to it. See AssetIOUtil.
class AssetBundleEtcData : public Component {
public:
    std::vector<Ref<Object>> objLists;    // where the paths of the script data begin
    std::string ScriptData;               // JSON
    std::vector<Ref<Asset>> objAttached;  // what it refers to by name
    FIELDS(objLists, ScriptData, objAttached)
};
