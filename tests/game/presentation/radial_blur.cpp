/*
 * Checks that the blur is off until Play(), widens evenly from 0 to 0.2 in one second, and goes
 * back to 0 on Stop() or a new Play().
 */
#include "game/presentation/radial_blur.h"

#include <gtest/gtest.h>

#include "world/world.h"

TEST(RadialBlur, WidensDuringItsFirstSecond) {
    World world;
    Render::Attach(world);
    Ref<Object> camera = Object::Create("camera");
    camera->Add<Camera>();
    Ref<RadialBlur> blur = camera->Add<RadialBlur>();
    EXPECT_FALSE(blur->IsEnabled());
    // Reads the width from the material, since that is what gets drawn.
    const auto shownWidth = [&] { return blur->GetMaterial()->values.GetFloat("_BlurWidth"); };
    world.Run(Seconds(0.5f));
    EXPECT_EQ(shownWidth(), 0);

    blur->Play();
    world.Run(Seconds(0.5f));
    EXPECT_NEAR(shownWidth(), 0.1f, 0.01f);
    world.Run(Seconds(2));
    EXPECT_FLOAT_EQ(shownWidth(), 0.2f);
    blur->Play();
    EXPECT_EQ(blur->blurWidth, 0);
    world.Run(Seconds(0.5f));
    blur->Stop();
    EXPECT_EQ(blur->GetMaterial()->values.GetFloat("_BlurStrength"), 3);
    EXPECT_EQ(blur->blurWidth, 0);
}
