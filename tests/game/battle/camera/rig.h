// The battle's camera rig from its template, in a small world without a battle.
#pragma once
#include <gtest/gtest.h>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/camera/camera_option.h"
#include "game/battle/input_controller.h"
#include "physics/physics.h"
#include "render/render.h"
#include "tests/game/built_content.h"
#include "tests/platform/scratch.h"
#include "world/template.h"
#include "world/world.h"

class CameraRig : public testing::Test, public BuiltContent {
protected:
    static constexpr float FRAME = 1 / 60.f;

    CameraRig() { world.Step(FRAME); }
    void Run(float seconds) { world.Run(Seconds(seconds), FRAME); }
    Ref<Object> CameraObject() { return rig.CamTrans(); }
    float Fov() { return rig.Cam()->fieldOfView; }
    void AllowInput() {  // enables the input, as at the beginning of a fight
        InputController::Instance();
        Run(0.1f);
        InputController::Instance().SetEnabled(true);
    }
    // Reports the same drag in each frame, as a moving touch does.
    void Drag(Vector3 step, int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            rig.RotationVelocity(step);
            world.Step(FRAME);
        }
    }
    static void ExpectNear(Vector3 a, Vector3 b, float tolerance = 0.05f) {
        EXPECT_LT(length(a - b), tolerance)
            << testing::PrintToString(a) << " must be near " << testing::PrintToString(b);
    }

    TemporaryDataFolder device;
    World world;
    CameraManager& rig = CreateRig(world);

private:
    static CameraManager& CreateRig(World& world) {
        Physics::Attach(world);
        Render::Attach(world);
        return *FindTemplate("Battle/Rig")->Copy()->Get<CameraManager>();
    }
};
