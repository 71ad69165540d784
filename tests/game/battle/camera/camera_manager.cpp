/*
 * Checks how the battle camera turns with touches, zooms, recoils, follows and looks at objects,
 * travels along a path, shakes and shows screen effects. The tests call `rig`, advance time with
 * `world.Step` or `Run`, and then compare the position, angles or field of view of `View()`.
 * Checks in the middle of a movement show that it is gradual, and checks at its end show where it
 * stops. At rest the camera is at (0, 22, 0) and looks along +z, which many expected coordinates
 * rely on.
 */
#include "game/battle/camera/camera_manager.h"

#include "core/flag.h"
#include "game/refdata/equipment_rows.h"
#include "game/rules/geometry.h"
#include "io/preferences.h"
#include "rig.h"

using CommonDefine::eMapMaterialDustEffect, CommonDefine::eScreenEffect;

namespace {
// Angles above 180 become negative, so 340 is returned as -20 and can be compared with a limit.
// Roll is left out and reported as 0.
Vector3 AnglesOf(const Ref<Object>& camera) {  // pitch and yaw, -180 to 180 degrees
    return {Utility::HalfAngle(camera->Angles().x), Utility::HalfAngle(camera->Angles().y), 0};
}

TEST_F(CameraRig, TouchTurnsTheViewWithinItsLimits) {
    AllowInput();
    rig.StartInputCoroutine(1);
    world.Step(FRAME);
    Drag({10, 0, 0});
    const float firstYaw = AnglesOf(View()).y;
    EXPECT_GT(firstYaw, 0);
    rig.StartInputCoroutine(1);  // ignored: the view keeps turning
    Run(0.2f);
    EXPECT_GT(AnglesOf(View()).y, firstYaw * 3);
    Drag({100, 100, 0}, 60);
    // Pitch is negative when looking up, so dragging up ends at -20 and dragging down at 10. Yaw
    // stops at 120 to either side. The drags are far longer than needed, to show that the limits
    // hold.
    ExpectNear(AnglesOf(View()), {-20, 120, 0}, 0.5f);
    Drag({-200, -200, 0}, 120);
    ExpectNear(AnglesOf(View()), {10, -120, 0}, 0.5f);
    EXPECT_FLOAT_EQ(rig.AngleX(), 10);
    rig.StopInputCoroutine();
    rig.ResetRotation();
    Run(0.1f);
    ExpectNear(AnglesOf(View()), {});
}

TEST_F(CameraRig, IgnoresDragsWhileInputIsDisabled) {
    AllowInput();
    InputController::Instance().SetEnabled(false);
    rig.StartInputCoroutine(1);
    Drag({50, 50, 0}, 10);
    // Enabled again before time passes, so a drag that was merely postponed would still turn the
    // view and fail the test.
    InputController::Instance().SetEnabled(true);
    Run(0.2f);
    ExpectNear(AnglesOf(View()), {});
}

TEST_F(CameraRig, UsesTheSensitivityOfEachWeapon) {
    NORQ::ReferenceTable::CRefWeapon row;
    row.touchTimeMultiply = row.xRotVelocityMultiply = row.yRotVelocityMultiply = 10000;
    row.xDampSmoothTime = row.yDampSmoothTime = 1000;
    Preferences::Set("SENSITIVITY", 50);
    rig.SetSensitive(&row);
    // The row's values are in ten-thousandths and are scaled by the sensitivity: 10000 at 50%
    // gives 0.5, and a smoothing time of 1000 gives 0.1 * 0.5 = 0.05.
    EXPECT_FLOAT_EQ(rig.touchTimeMultiply, 0.5f);
    EXPECT_FLOAT_EQ(rig.yDampSmoothTime, 0.05f);
    // A zero here replaces the other values too: the row's `touchTimeMultiply` and
    // `yDampSmoothTime` are unchanged, yet the results are now 0.9 and 0.01.
    row.xDampSmoothTime = 0;
    rig.SetSensitive(&row);
    EXPECT_FLOAT_EQ(rig.touchTimeMultiply, 0.9f);
    EXPECT_FLOAT_EQ(rig.yDampSmoothTime, 0.01f);
}

TEST_F(CameraRig, DragTurnsTheViewByTheChosenSensitivity) {
    AllowInput();
    NORQ::ReferenceTable::CRefWeapon row;
    row.touchTimeMultiply = row.yRotVelocityMultiply = 10000;
    row.xRotVelocityMultiply = 5000;
    row.xDampSmoothTime = row.yDampSmoothTime = 100;
    const auto turnWith = [&](int sensitivity) {
        Preferences::Set("SENSITIVITY", sensitivity);
        rig.SetSensitive(&row);
        // Without the stop, the next start would be ignored; without the reset, the second turn
        // would add to the first.
        rig.StopInputCoroutine();
        rig.ResetRotation();
        rig.StartInputCoroutine(1);
        Drag({0.5f, 0.5f, 0}, 4);
        Run(0.3f);
        return AnglesOf(View());
    };
    const Vector3 fullTurn = turnWith(100), halfTurn = turnWith(50);
    // The drag is equally long in both directions, but the row's x velocity is half its y
    // velocity, so the pitch is half the yaw. It is negative because the drag goes up.
    ExpectNear(fullTurn, {fullTurn.y * -0.5f, fullTurn.y, 0});
    // Half the sensitivity gives a quarter of the turn, not half: 0.5 * 0.5 = 0.25.
    ExpectNear(halfTurn, fullTurn * 0.25f, 0.2f);
}

TEST_F(CameraRig, AimingNarrowsTheViewWithinASecond) {
    EXPECT_FLOAT_EQ(Fov(), 40);
    rig.ZoomIn(25);
    Run(0.5f);
    // Halfway through the second, the angle is halfway between 40 and 25.
    EXPECT_NEAR(Fov(), 32.5f, 0.5f);
    Run(0.6f);
    EXPECT_FLOAT_EQ(Fov(), 25);
    ExpectNear(rig.m_arm->LocalPosition(), {0.26f, -0.5f, 2.05f}, 0.02f);  // farther away, to hide less of the view
    // Unlike zooming in, this takes effect at once, without a frame.
    rig.ZoomOut();
    EXPECT_FLOAT_EQ(Fov(), 40);
    ExpectNear(rig.m_arm->LocalPosition(), {0.33f, -0.47f, 1.38f}, 0.001f);
    rig.ZoomIn(25);
    Run(0.5f);
    rig.StopInputCoroutine();  // as when a shot is cancelled
    rig.ZoomOut();
    // Long enough for the interrupted zoom to finish, had it kept running.
    Run(1);
    EXPECT_FLOAT_EQ(Fov(), 40);
}

TEST_F(CameraRig, InterruptedScopeZoomReversesWithoutAJump) {
    rig.ScopeZoomIn(10, 40);
    Run(0.1f);
    const float zoomedFov = Fov();
    EXPECT_NEAR(zoomedFov, 25, 4);
    rig.ScopeZoomOut(10, 40);
    world.Step(FRAME);
    // The way back has to begin at the current angle. Starting from the full zoom of 10 would show
    // a drop here instead of a small rise.
    EXPECT_NEAR(Fov(), zoomedFov + 4, 3);
    Run(0.2f);
    EXPECT_FLOAT_EQ(Fov(), 40);
    rig.ScopeZoomIn(40, 40);  // nothing to zoom: both angles are 40°
    EXPECT_FLOAT_EQ(Fov(), 40);
}

TEST_F(CameraRig, HeavyGunsKickTheViewUp) {
    rig.UpRebound();
    Run(0.3f);
    rig.UpRebound();  // replaces the first kick, starting at the current angle
    const float oldPitch = AnglesOf(View()).x;
    EXPECT_LT(oldPitch, -1);
    Run(0.7f);
    // Kicks add up: the second one ends about 3 degrees above the angle where it began, not above
    // the level view.
    EXPECT_NEAR(AnglesOf(View()).x, oldPitch - 3, 0.1f);
    EXPECT_NEAR(Utility::HalfAngle(View()->Angles().z), 0, 2);
}

TEST_F(CameraRig, FollowsItsTargetWithoutTakingItsScale) {
    const Ref<Object> car = Object::Create("car");
    car->SetLocalScale({2, 2, 2});
    car->SetPosition({30, 0, -90});
    rig.SetFollowTarget(car);
    Run(0.1f);
    // The camera is 22 above the car. If it took over the car's scale of 2, it would be 44 above
    // it.
    ExpectNear(View()->Position(), {30, 22, -90});
    EXPECT_EQ(View()->WorldScale(), Vector3(1, 1, 1));
    rig.SetFollowPostion({0, 0, 0}, rig.offsetKillCam, CameraManager::SMOOTHLY);  // a new offset from the car
    Run(0.2f);
    // Still on its way: the bounds exclude both the old place at z = -90 and a jump to the new
    // offset.
    EXPECT_LT(View()->Position().z, -120);
    EXPECT_GT(View()->Position().z, -200);
    Run(3);
    ExpectNear(View()->Position(), Vector3(30, 0, -90) + rig.offsetKillCam);
    car->Destroy();
    Run(0.1f);
    // Losing the target leaves the camera where it was.
    ExpectNear(View()->Position(), Vector3(30, 0, -90) + rig.offsetKillCam);
}

TEST_F(CameraRig, MovesAtFullSpeedDuringSlowMotion) {
    bool hasArrived = false;
    rig.bezierPath->Play(1, {nullptr, [&] { hasArrived = true; }});
    // On the slowed clock, these 65 frames would cover a tenth of their time and the path couldn't
    // end.
    world.clock.scale = 0.1f;
    for (int i = 0; i < 30; ++i) world.Step(FRAME);
    EXPECT_FALSE(hasArrived);
    EXPECT_LT(View()->Position().z, -40);
    for (int i = 0; i < 35; ++i) world.Step(FRAME);
    EXPECT_TRUE(hasArrived);
    ExpectNear(View()->Position(), {0, 28, -115});
    rig.bezierPath->PlayInverse(1);
    world.Step(FRAME);
    EXPECT_LT(View()->Position().z, -90);
    rig.bezierPath->Stop();
    world.Step(FRAME);
    // Stopping a path puts the camera back at its resting place, even in the middle of the way.
    ExpectNear(View()->Position(), {0, 22, 0});
}

TEST_F(CameraRig, PathCanBePlayedBackwardFromItsEndCallback) {
    // The first argument is a speed, not a duration. At 2, each direction takes half a second, so
    // both fit into the 1.5 seconds below. The second function of the pair is the one called at
    // the end.
    rig.bezierPath->Play(2, {nullptr, [&] { rig.bezierPath->PlayInverse(2); }});
    Run(1.5f);
    ExpectNear(View()->Position(), {0, 22, 0});
}

TEST_F(CameraRig, PutsTheLookAtTargetInTheMiddle) {
    const Ref<Object> killer = Object::Create("killer");
    killer->SetPosition({100, 22, 100});
    rig.SetLookAt(killer, AT_ONCE);
    world.Step(FRAME);
    ExpectNear(View()->Forward(), Normalized(Vector3(1, 0, 1)));
    const Vector3 at = rig.Cam()->WorldToViewport(killer->Position());
    EXPECT_NEAR(at.x, 0.5f, 0.01f);
    killer->SetPosition({-100, 22, 100});
    rig.SetLookAt(killer);
    Run(0.1f);
    // Without AT_ONCE the view turns gradually: the final x is about -0.71, and it must not be
    // near that after 0.1 seconds.
    EXPECT_GT(View()->Forward().x, -0.6f);
    Run(1);
    ExpectNear(View()->Forward(), Normalized(Vector3(-1, 0, 1)));
}

TEST_F(CameraRig, LookAtTargetHasNoEffectOnceCleared) {
    const Ref<Object> first = Object::Create("first"), killer = Object::Create("killer");
    first->SetPosition({100, 22, 100});
    killer->SetPosition({0, 22, 300});
    rig.SetLookAt(first, AT_ONCE);
    world.Step(FRAME);
    rig.SetLookAt({});
    ExpectNear(View()->Forward(), Normalized(Vector3(1, 0, 1)));  // the view doesn't turn back
    rig.ResetRotation();
    rig.bezierPath->Play(1);
    Run(1.1f);
    ExpectNear(View()->Position(), {0, 28, -115});
    rig.bezierPath->Stop();
    rig.SetLookAt(killer, AT_ONCE);
    world.Step(FRAME);
    // The stopped path has returned the camera to x = 0 at the target's height, so the direction
    // is exactly +z.
    ExpectNear(View()->Forward(), {0, 0, 1});
}

TEST_F(CameraRig, ShakesBrieflyOrUntilStopped) {
    const Vector3 restPosition = View()->Position();
    // Returns the greatest distance over all frames, because a single sample could catch the
    // shaking camera as it passes its resting place.
    const auto maxDistance = [&](float seconds) {
        float farthest = 0;
        for (float passed = 0; passed < seconds; passed += FRAME) {
            world.Step(FRAME);
            farthest = std::max(farthest, distance(View()->Position(), restPosition));
        }
        return farthest;
    };
    rig.Shake();
    EXPECT_GT(maxDistance(0.3f), 0.3f);
    EXPECT_LT(maxDistance(0.3f), 0.01f);
    rig.ShakeObject->Play(1000, 1, LOOPING);
    // Called just to let ten seconds pass, long after a single shake would have ended.
    maxDistance(10);
    EXPECT_GT(maxDistance(1), 0.3f);
    rig.ShakeObject->Stop();
    maxDistance(0.1f);
    EXPECT_LT(maxDistance(0.1f), 0.01f);
}

TEST_F(CameraRig, ShowsOneOverlayAtATime) {
    // Returns -1 if no overlay is shown and 99 if several are, so comparing with an index also
    // proves that the others are hidden.
    const auto shownOverlay = [&] {
        int shownIndex = -1;
        for (int i = 0; i < 7; ++i)
            if (rig.screenEffects.at(size_t(i))->IsActiveSelf()) shownIndex = shownIndex < 0 ? i : 99;
        return shownIndex;
    };
    EXPECT_EQ(shownOverlay(), -1);
    rig.ScreenEffects(eScreenEffect::FORWARD);
    EXPECT_EQ(shownOverlay(), 1);
    EXPECT_FALSE(rig.radiaBlur->IsEnabled());
    rig.ActiveRadialBlur(true);
    rig.ScreenEffects(eMapMaterialDustEffect::GRASS);
    EXPECT_EQ(shownOverlay(), 5);
    // NONE as a dust effect changes nothing, whereas NONE as a screen effect, further below,
    // removes the overlay and the blur.
    rig.ScreenEffects(eMapMaterialDustEffect::NONE);
    EXPECT_EQ(shownOverlay(), 5);
    EXPECT_EQ(rig.LastScreenEffect(), eScreenEffect::BACKWARD_GRASS);
    EXPECT_TRUE(rig.radiaBlur->IsEnabled());
    rig.ScreenEffects(eScreenEffect::NONE);
    EXPECT_EQ(shownOverlay(), -1);
    EXPECT_FALSE(rig.IsScreenEffect());
    EXPECT_FALSE(rig.radiaBlur->IsEnabled());
}

TEST_F(CameraRig, RemovesOilAndTomatoStainsAfterAWhile) {
    const int oldCount = View()->Count();
    rig.AddScreenTomatoEffect(2, 1);  // there are only two tomatoes, 0 and 1
    EXPECT_EQ(View()->Count(), oldCount);
    // The second argument is the lifetime in seconds. The tomato lasts 1 and the oil 2, so both
    // exist at 0.9 s, one is left at 1.1 s and none at 2.1 s.
    rig.AddScreenTomatoEffect(1, 1);
    rig.ScreenOilEffect(2);
    Run(0.9f);
    EXPECT_EQ(View()->Count(), oldCount + 2);
    int playingEffects = 0;
    for (const Ref<ParticleSystem>& system : View()->AllBelow<ParticleSystem>(ONLY_SHOWN))
        playingEffects += system->IsPlaying();
    EXPECT_GE(playingEffects, 3);
    Run(0.2f);
    EXPECT_EQ(View()->Count(), oldCount + 1);
    Run(1);
    EXPECT_EQ(View()->Count(), oldCount);
}

TEST_F(CameraRig, MovesSidewaysDuringADodge) {
    rig.PlayScreenEffect_Dodge(1);
    Run(0.06f);
    EXPECT_TRUE(rig.ScreenEffectDodges.at(0)->IsActiveSelf());
    EXPECT_LT(View()->Position().x, -1);
    // Direction 1 moves the view left and 2 moves it right. The second dodge starts before the
    // first is over and must replace its overlay.
    rig.PlayScreenEffect_Dodge(2);
    Run(0.06f);
    EXPECT_FALSE(rig.ScreenEffectDodges.at(0)->IsActiveSelf());
    EXPECT_GT(View()->Position().x, 1);
}

TEST_F(CameraRig, ConvertsWorldPositionsToScreenPositions) {
    const Ref<Camera> interfaceCamera = Object::Create("interface")->Add<Camera>();
    interfaceCamera->isOrthographic = true;
    interfaceCamera->nearClip = -10;
    rig.m_uiCamera = interfaceCamera;
    // The point is straight ahead at the camera's height, so it belongs in the middle of the
    // screen.
    const Vector3 middle = rig.WorldToScreenPos({0, 22, 300});
    EXPECT_NEAR(middle.x, 0, 0.01f);
    EXPECT_NEAR(middle.y, 0, 0.01f);
    EXPECT_GT(rig.WorldToScreenPos({50, 22, 300}).x, 0.1f);
    EXPECT_TRUE(rig.IsOutScreen({5, 0, 0}, 0.95f, 0.95f));
    const Vector3 lockedPoint = rig.LockInScreen({5, 0.2f, 0}, 0.95f, 0.95f);
    // The locked point lies on the border itself, so the limit is slightly wider here to allow for
    // rounding. The lock changes x and keeps y, which was already inside.
    EXPECT_FALSE(rig.IsOutScreen(lockedPoint, 0.951f, 0.951f));
    EXPECT_NEAR(lockedPoint.y, 0.2f, 0.01f);
}
}  // namespace
