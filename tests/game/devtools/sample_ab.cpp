/*
 * Checks that the bundle sample shows a model, that Load adds a second one and that Clear releases
 * the loaded template. Models are counted by their mesh renderers, and each change is waited for
 * because it may take some frames.
 */
#include "game/devtools/sample_ab.h"

#include "game/content/asset_manager.h"
#include "tests/game/devtools/developer_scene.h"
#include "tests/platform/until.h"
#include "ui/layer.h"
#include "world/template.h"

TEST(BundleSample, ShowsAShippedModel) {
    DeveloperScene scene("test_bundle");
    const auto count = [&] {
        return std::ranges::count_if(scene.world->All<MeshRenderer>(), [](const Ref<MeshRenderer>& renderer) {
            // The model's name is on its topmost object, while renderers may sit anywhere below.
            const Object* top = renderer->Host();
            while (top->ParentPointer()) top = top->ParentPointer();
            return top->name.starts_with("buggy");
        });
    };
    EXPECT_TRUE(Until(*scene.world, [&] { return count() > 0; }));
    // One model can have several renderers, so a second model has to double whatever number was
    // found here.
    const auto parts = count();
    const Ref<Object> interfaceRoot = scene.Find<Root>()->Host();
    EXPECT_TRUE(scene.touch.Tap(interfaceRoot->Find("Load")));
    EXPECT_TRUE(Until(*scene.world, [&] { return count() == 2 * parts; }));
    EXPECT_TRUE(scene.touch.Tap(interfaceRoot->Find("Clear")));
    EXPECT_TRUE(Until(*scene.world,
                      [] { return !AssetManager::Instance().GetLoadedData<Template>("buggy", SaveFlag::Global); }));
    EXPECT_TRUE(scene.log.empty());
}
