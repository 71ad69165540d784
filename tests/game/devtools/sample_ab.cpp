#include "game/devtools/sample_ab.h"

#include "game/content/asset_manager.h"
#include "tests/game/devtools/workshop_world.h"
#include "tests/platform/until.h"
#include "ui/layer.h"
#include "world/template.h"

TEST(BundleSample, ShowsAModelThatShipsWithTheGame) {
    WorkshopWorld workshop("test_bundle");
    const auto count = [&] {
        return std::ranges::count_if(workshop.world->All<MeshRenderer>(), [](const Ref<MeshRenderer>& renderer) {
            const Object* top = renderer->Host();
            while (top->Owner()) top = top->Owner();
            return top->name.starts_with("buggy");
        });
    };
    EXPECT_TRUE(Until(*workshop.world, [&] { return count() > 0; }));
    const auto parts = count();
    const Ref<Object> screen = workshop.Find<Root>()->Host();
    EXPECT_TRUE(workshop.touch.Tap(screen->Find("Load")));
    EXPECT_TRUE(Until(*workshop.world, [&] { return count() == 2 * parts; }));
    EXPECT_TRUE(workshop.touch.Tap(screen->Find("Clear")));
    EXPECT_FALSE(AssetManager::Instance().GetLoadedData<Template>("buggy", SaveFlag::Global));
    EXPECT_TRUE(workshop.log.empty());
}
