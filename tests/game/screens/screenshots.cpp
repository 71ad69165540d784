/*
 * Steps a world through 2.5 simulated seconds and checks, by file names alone, which pictures
 * Screenshots leaves in its folder.
 */
#include "game/screens/screenshots.h"

#include <gtest/gtest.h>

#include "render/render.h"
#include "tests/platform/render/context.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

TEST(Screenshots, AreSavedEachSecondAndForEachScreen) {
    ASSERT_TRUE(EnsureContext());
    // Declared before the world, so it is destroyed after it.
    const struct RendererCloser {  // closes the renderer, which other tests don't need
        ~RendererCloser() { Render::Close(); }
    } closer;
    TemporaryDataFolder scratch;
    World world;
    Render::Attach(world);
    Screenshots::Begin(world, scratch.folder / "shots");
    // 25 steps of 0.1 s pass the start, second 1 and second 2, hence 000 to 002.
    for (int i = 0; i < 25; ++i) {
        if (i == 5) Screenshots::OnScreenOpened("PanelShop");
        if (i == 6) Screenshots::OnScreenOpened("../PanelShop");  // names can't lead to another folder
        world.Step(0.1f);
    }
    std::vector<std::string> names;
    for (const Path& file : Files::List(scratch.folder / "shots")) names.push_back(file.filename().string());
    // The whole list is compared, so an unexpected extra file fails too.
    EXPECT_EQ(names, (std::vector<std::string>{"000.png", "001.png", "002.png", "PanelShop.png"}));
    EXPECT_FALSE(Files::Exists(scratch.folder / "PanelShop.png"));
}
