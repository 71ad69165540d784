// Saves a picture of a test's world if LOOK is set: LOOK=folder test_... --gtest_filter=...
// LOOK_SIZE=2160x1080 sets its size, LOOK_LANGUAGE=German its language (then the test's expected texts fail).
#pragma once
#include <cstdlib>

#include "core/text.h"
#include "device/application.h"
#include "io/files.h"
#include "render/render.h"
#include "tests/game/models.h"
#include "world/world.h"

inline void Look(World& world, const std::string& name) {
    const char* folder = std::getenv("LOOK");
    if (!folder) return;
    static const bool hasWindow = [] {
        const char* size = std::getenv("LOOK_SIZE");
        const auto dimensions = Split(size ? size : "1136x640", "x");
        return Application::OpenWindow("look", std::atoi(dimensions[0].c_str()), std::atoi(dimensions.back().c_str()));
    }();
    if (!hasWindow) return;
    WaitForModels(world);
    Render::Open();
    Render::Attach(world);
    world.Step(0);
    world.Step(0);
    (void)Files::Replace(Path(folder) / (name + ".png"), Render::TakePicture());
    Render::Close();  // stops drawing until the next picture, since it is slow without a graphics card
}
