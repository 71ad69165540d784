// Components for templates and scenes in bundles. They set lightmaps and shaders, or describe components to add.
#pragma once
#include <string>
#include <vector>

#include "core/asset.h"
#include "render/render.h"
#include "world/object.h"

// Assigns lightmaps to a scene's renderers. The engine stores them, but doesn't draw them.
class SceneAssetBundleLightmaps : public Component {  // Not used yet.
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

class AssetBundleShaderBugfix : public Component {  // Sets the shader of a renderer's material. Not used yet.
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
    std::vector<Ref<Object>> objLists;    // roots of the paths in the script data
    std::string ScriptData;               // JSON
    std::vector<Ref<Asset>> objAttached;  // assets that the script data refers to by name
    FIELDS(objLists, ScriptData, objAttached)
};
