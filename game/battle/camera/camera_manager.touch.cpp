// Turns the view by touch: drags add up to a speed, the speed moves a target, and the camera follows the target.
#include <algorithm>

#include "game/battle/camera/camera_manager.h"
#include "game/refdata/equipment_rows.h"
#include "game/rules/common_define.h"
#include "game/rules/geometry.h"
#include "io/preferences.h"

void CameraManager::SetTouchTuning(const TouchTuning& tuning) {
    touchTimeMultiply = tuning.dragFactor;
    xRotVelocityMultiply = tuning.pitchFactor;
    yRotVelocityMultiply = tuning.yawFactor;
    xDampSmoothTime = tuning.pitchSeconds;
    yDampSmoothTime = tuning.yawSeconds;
}

void CameraManager::SetSensitive(const NORQ::ReferenceTable::CRefWeapon* refWeapon) {
    // A single zero column discards the whole row, so values of weapon and scene don't mix. The
    // player's setting doesn't scale the scene's values.
    if (!refWeapon || !refWeapon->touchTimeMultiply || !refWeapon->xRotVelocityMultiply ||
        !refWeapon->yRotVelocityMultiply || !refWeapon->xDampSmoothTime || !refWeapon->yDampSmoothTime)
        return SetTouchTuning(m_defaultTuning);
    const float sensitivity = float(Preferences::GetInt("SENSITIVITY", 100)) * 0.01f;
    // Table values are in 1/10000: with a setting of 50, 9000 becomes 0.5 * 9000 / 10000 = 0.45.
    // The smoothing times are scaled in the same way.
    const auto scaledValue = [sensitivity](int32_t tableValue) { return sensitivity * float(tableValue) / 10000; };
    SetTouchTuning({scaledValue(refWeapon->touchTimeMultiply), scaledValue(refWeapon->xRotVelocityMultiply),
                    scaledValue(refWeapon->yRotVelocityMultiply), scaledValue(refWeapon->xDampSmoothTime),
                    scaledValue(refWeapon->yDampSmoothTime)});
}

// Returns angles from -180 to 180: thrown weapons need a negative pitch when the player aims above the horizon.
static Vector3 SignedAngles(Vector3 angles) {
    return {Utility::HalfAngle(angles.x), Utility::HalfAngle(angles.y), Utility::HalfAngle(angles.z)};
}

void CameraManager::StartInputCoroutine(float speed) {
    if (!m_camTrans || m_touch.isTurning) return;
    m_touch.isTurning = true;
    m_touch.speed = {};
    // Starts from the present direction, so that the view doesn't jump to an old target.
    m_touch.target = SignedAngles(m_camTrans->Angles());
    Restart("CoRotateSmoothVelocity", CoRotateSmoothVelocity(speed));
}

void CameraManager::StopInputCoroutine() {
    Stop("CoZoomIn");
    Stop("CoRotateSmoothVelocity");
    // StartInputCoroutine returns early while this is set, so turning couldn't start again without
    // this line.
    m_touch.isTurning = false;
}

void CameraManager::RotationVelocity(Vector3 drag) {
    if (!m_touch.acceptsDrags) {
        m_touch.speed = {};
        return;
    }
    // With FramePerSeconds at 30, this is touchTimeMultiply at 30 frames per second and half of it
    // at 60.
    const float speedPerDrag = touchTimeMultiply * WorldClock().delta * FramePerSeconds;
    // The axes swap: a drag along x turns around y. Pitch is negative above the horizon, so the
    // minus sign makes a positive drag.y look higher.
    m_touch.speed += Vector3(-drag.y * speedPerDrag, drag.x * speedPerDrag, 0);
}

void CameraManager::ResetRotation() {
    Stop("CoUpRebound");  // a recoil would turn the camera back
    if (m_camTrans) m_camTrans->SetRotation(Utility::quat_identity);
}
void CameraManager::LookAtPos(Vector3 worldPos) {
    if (m_camTrans) m_camTrans->LookAt(worldPos);
}

Routine CameraManager::CoRotateSmoothVelocity(float speed) {
    for (;;) {
        co_await NextFrame();
        TurnByTouch(speed);
    }
}

void CameraManager::TurnByTouch(float speed) {
    using namespace CommonDefine;
    if (!m_touch.acceptsDrags) {
        m_touch.speed = {};
        // While drags are refused, the target follows the camera, which other code may turn.
        // Otherwise the view would swing back to the old target once drags count again.
        m_touch.target = SignedAngles(m_camTrans->Angles());
        return;
    }
    Vector3& target = m_touch.target;
    target.x = Utility::HalfAngle(target.x + m_touch.speed.x * xRotVelocityMultiply);
    target.y = Utility::HalfAngle(target.y + m_touch.speed.y * yRotVelocityMultiply);
    // TOP is the smaller limit because pitch is negative upwards. The yaw limit counts from yaw 0,
    // not from the direction at the start: 120 allows -120 to 120.
    target.x = std::clamp(target.x, CAMERA_ROTATION_TOP_X, CAMERA_ROTATION_BOTTOM_X);
    target.y = std::clamp(target.y, -m_touch.yawLimit, m_touch.yawLimit);

    // Read from the camera instead of remembered, so a kick from the recoil is included and then
    // smoothed back towards the target.
    const Vector3 angles = m_camTrans->Angles();
    const float delta = WorldClock().delta;
    float xSpeed = 0, ySpeed = 0;  // the smoothing starts at rest in each frame
    const float pitch = SmoothDampAngle(angles.x, target.x, xSpeed, xDampSmoothTime, delta);
    const float yaw = SmoothDampAngle(angles.y, target.y, ySpeed, yDampSmoothTime / speed, delta);
    m_camTrans->SetRotation(FromAngles({pitch, yaw, 0}));
}
