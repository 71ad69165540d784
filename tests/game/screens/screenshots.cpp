#include "game/screens/shots.h"

#include <gtest/gtest.h>

#include "render/render.h"
#include "tests/platform/render/context.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

TEST(Shots, OnePictureASecondAndOneOfEachScreen) {
    ASSERT_TRUE(HasContext());
    const struct Drawing {  // the other tests of this program needn't draw each frame
        ~Drawing() { Render::Close(); }
    } drawing;
    Scratch scratch;
    World world;
    Render::Attach(world);
    Shots::Begin(world, scratch.folder / "shots");
    for (int i = 0; i < 25; ++i) {
        if (i == 5) Shots::ScreenOpened("PanelShop");
        if (i == 6) Shots::ScreenOpened("../PanelShop");  // names reach no other folder
        world.Step(0.1f);
    }
    std::vector<std::string> names;
    for (const Path& file : Files::List(scratch.folder / "shots")) names.push_back(file.filename().string());
    EXPECT_EQ(names, (std::vector<std::string>{"000.png", "001.png", "002.png", "PanelShop.png"}));
    EXPECT_FALSE(Files::Exists(scratch.folder / "PanelShop.png"));
}
