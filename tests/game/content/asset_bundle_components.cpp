// Components and settings that change loaded bundles: lightmaps, shaders by name, and removed materials.
#include "game/content/asset_bundle_components.h"

#include "game/refdata/reference_manager.h"
#include "tests/game/content/asset_world.h"
#include "world/template.h"

namespace {

using BundleComponents = AssetWorld;

TEST_F(BundleComponents, AssignLightmapsToRenderers) {
    // The second m_RendererInfo entry names no renderer and must be skipped without disturbing the
    // entries around it.
    const auto layout = ReadTemplate("scene", R"(
- scene
  SceneAssetBundleLightmaps m_LightingMode=3 m_RendererInfo=[{renderer=a, lightmapIndex=2}, {lightmapIndex=5}, {renderer=b, lightmapIndex=1}]
  - a
    MeshRenderer
  - b
    MeshRenderer
)");
    for (const Finding& finding : layout->findings) ADD_FAILURE() << finding.text;
    // The copy's component must refer to the copy's renderers, because the results are read from
    // there.
    const Ref<Object> scene = layout->root->Copy();
    EXPECT_EQ(scene->Find("a")->Get<Renderer>()->lightmapIndex, 2);
    EXPECT_EQ(scene->Find("b")->Get<Renderer>()->lightmapIndex, 1);
    // Adding a component without settings must not reset the mode 3 that came from the scene.
    Object::Create("empty")->Add<SceneAssetBundleLightmaps>();
    EXPECT_EQ(Render::lightmapMode, 3);
}

TEST_F(BundleComponents, ChangeTheShaderOfOneRendererOnly) {
    const auto sharedMaterial = Own(std::make_unique<Material>());
    sharedMaterial->shader = "Solid";
    // A known shader name replaces "Solid"; an unknown or empty one keeps it.
    for (const auto& [wantedName, usedName] : {std::pair("Vehicle", "Vehicle"), {"Unknown", "Solid"}, {"", "Solid"}}) {
        const Ref<Object> object = Object::Create("part");
        const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
        renderer->materials = {sharedMaterial};
        const Ref<AssetBundleShaderBugfix> shaderFix = object->Add<AssetBundleShaderBugfix>();
        shaderFix->assetRenderer = renderer;
        shaderFix->shaderName = wantedName;
        Step();
        EXPECT_EQ(renderer->materials[0]->shader, usedName);
        // The material is shared, so the new shader has to go to a material of this renderer
        // alone. A change here would also spoil the start of the next pass.
        EXPECT_EQ(sharedMaterial->shader, "Solid");
    }
}

TEST_F(BundleComponents, RemoveStandardMaterialsIfASettingRequiresIt) {
    // The part is inactive, so the cleaning must not depend on an active object.
    const auto makeModel = [&](const std::string& name) {
        return Text(
            name, "template",
            "- " + name + "\n  - part active=false\n    MeshRenderer materials=[<general>, <skin>, <general>]\n");
    };
    AddBundle("models", {Text("general", "material", R"({"shader":"Standard"})"),
                         Text("skin", "material", R"({"shader":"Solid"})"), makeModel("kept"), makeModel("cleaned")});
    const auto shadersOf = [&](const std::string& name) {
        // "none" remains if the callback doesn't run, while "" means a renderer without materials.
        std::string shaderNames = "none";
        Assets().LoadGameObject("models^" + name, SaveFlag::Global,
                                {nullptr,
                                 [&](bool, const std::string&, Ref<Object> loaded) {
                                     shaderNames = "";
                                     for (const Ref<Material>& material : loaded->Below<Renderer>()->materials)
                                         shaderNames += material->shader + " ";
                                 }},
                                false);
        EXPECT_TRUE(UntilLoaded());
        return shaderNames;
    };
    EXPECT_EQ(shadersOf("kept"), "Standard Solid Standard ");
    // Closes the bundle, so that the next model is loaded under the new setting.
    Assets().Clear();
    CReferenceManager::Instance().RegistRefCommonconfig({{.ConfigKey = "AssetProcessOnOff", .ConfigValue = "1"}});
    // Both "Standard" entries go and "Solid" stays: three materials become one.
    EXPECT_EQ(shadersOf("cleaned"), "Solid ");
    // The settings live in a singleton, so later tests would otherwise see the "1".
    CReferenceManager::Instance().RegistRefCommonconfig({{.ConfigKey = "AssetProcessOnOff", .ConfigValue = "0"}});
}

}  // namespace
