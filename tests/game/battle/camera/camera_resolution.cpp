/*
 * Checks the battle camera's fit to the window, the lookup of named camera options and the fading
 * of a shake. The screen size is global and outlives a test, so the first test ends by setting
 * 1136 x 640. Components react to a new size in the world's next step, hence a step follows each
 * change that is checked.
 */
#include "game/battle/camera/camera_resolution.h"

#include <gtest/gtest.h>

#include "core/flag.h"
#include "game/battle/camera/camera_option.h"
#include "game/battle/camera/shaking.h"
#include "world/camera.h"
#include "world/screen.h"
#include "world/world.h"

using Fit = CameraResolution::CameraOption;

TEST(CameraResolution, CameraPositionDependsOnlyOnTheCurrentWindowSize) {
    World world;
    const Ref<Object> object = Object::Create("camera");
    const Ref<Camera> camera = object->Add<Camera>();
    camera->fieldOfView = 60;
    Screen::Set(1920, 1080);
    const Ref<CameraResolution> resolution = object->Add<CameraResolution>();
    EXPECT_FLOAT_EQ(camera->fieldOfView, 60);
    EXPECT_EQ(object->Position(), Vector3());

    resolution->cameraOption = Fit::WIDTH_BASE_UP;
    resolution->UpdateCamera();
    EXPECT_FLOAT_EQ(camera->fieldOfView, 60 * 0.375f);
    const Vector3 movedPosition = object->Position();
    EXPECT_GT(movedPosition.y, 1);
    // The sizes end where they began, so an adjustment that built on the previous size, or divided
    // by the zero height, would leave another position.
    for (const auto& [width, height] : {std::pair(640, 960), {800, 600}, {0, 0}, {1920, 1080}}) {  // a resized window
        Screen::Set(width, height);
        world.Step(0.01f);
    }
    EXPECT_EQ(object->Position(), movedPosition);
    EXPECT_FLOAT_EQ(camera->fieldOfView, 60 * 0.375f);
    Screen::Set(640, 960);
    world.Step(0.01f);
    EXPECT_LT(length(object->Position()), 1e-4f);
    EXPECT_FLOAT_EQ(camera->fieldOfView, 60);
    Screen::Set(1136, 640);
}

TEST(CameraOption, ReturnsZeroForUnknownNames) {
    World world;
    EXPECT_EQ(CameraOption::Get("LookAtSpeed"), 10);
    EXPECT_EQ(CameraOption::Get("DefaultFOV"), 0);
    EXPECT_EQ(CameraOption::Get("Nothing"), 0);
}

TEST(CameraShake, FadesOutWithinItsTime) {
    Shaking shaking;
    shaking.Play(10, 1, !LOOPING);
    int steps = 0;
    while (shaking.Update(0.01f)) ++steps;
    // One second in steps of 0.01 gives about 100 updates; the tolerance allows for rounding in
    // the summed time.
    EXPECT_NEAR(steps, 100, 1);
    EXPECT_LE(std::abs(shaking.currStrength), std::pow(0.5f, 9.9f));
}
