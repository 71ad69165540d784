// The circle on the ground where an aimed throw will land.
#include <algorithm>
#include <cmath>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/rider/arm.h"
#include "game/foundation/utility_objects.h"
#include "game/rules/geometry.h"
#include "physics/physics.h"

static constexpr float CLEARANCE = 0.02f;  // height of the circle above the ground

// Looking up makes the camera's X angle negative, hence the minus sign. With angles 0 to 40,
// factors 1 to 2 and a camera angle of -20, the pitch is 20, the share is 20 / 40 = 0.5 and the
// result is 1.5.
float Arm::GetThrowForceMultiple() const {
    const Ref<CameraManager> camera = CameraManager::Instance_noneCreate();
    const float pitch = camera ? -camera->AngleX() : 0;
    const float angleRange = m_throwAngle.y - m_throwAngle.x;
    // An empty range would divide by zero below, and a reversed one would break the precondition
    // of `std::clamp`.
    if (angleRange <= 0) return m_throwMutiple.x;
    return Lerp(m_throwMutiple.x, m_throwMutiple.y, std::clamp(pitch, m_throwAngle.x, m_throwAngle.y) / angleRange);
}

// Measures the slope in the YZ plane and ignores X. A point 1 higher and 1 further along Z gives
// -45, so upward is negative, like the camera's angle.
float Arm::GetAngle(Vector3 start, Vector3 end) {
    return glm::degrees(std::atan2(-(end.y - start.y), end.z - start.z));
}

void Arm::HideGuideLine() {
    for (const Ref<Object>& circle : {m_targetCircle, m_targetCircleProjection, m_targetCircleEffect})
        if (circle && circle->IsActiveSelf()) circle->SetActive(false);
}

void Arm::OnLateFrame() {
    if (!m_isGuideCircle) return HideGuideLine();
    const Ref<CameraManager> camera = CameraManager::Instance_noneCreate();
    if (!m_guideOffset || !camera || !camera->CamTrans()) return;

    // The offset is multiplied on the right, so it turns about the camera's own X axis and raises
    // the throw relative to the view.
    const Quaternion aimRotation = camera->CamTrans()->Rotation() * AxisAngle({-1, 0, 0}, m_throwOffsetAngle);
    const Vector3 velocity = aimRotation * Vector3(0, 0, 1) * m_circleForce * GetThrowForceMultiple();
    const Vector3 gravity = Physics::gravity * m_circleGravityScale, start = m_guideOffset->Position();
    static const LayerMask groundMask = Layers::Mask({"Background"});
    Vector3 from = start;
    // Follows the curve as straight segments and stops at the first one that meets the ground. A
    // length of 100 tests 99 segments. If none hits, the circle keeps its last place.
    for (int32_t step = 1; step < m_circleLength; ++step) {
        const Vector3 to = Utility::GetTrajectoryPoint(start, velocity, gravity, float(step));
        const Vector3 segment = to - from;
        if (const auto hit = Physics::CastFirst(Probe::Point(from), Normalized(segment), length(segment), groundMask))
            return ShowLanding(hit->point, hit->normal);
        // The next segment starts where this one ended, which leaves no gap for the ground to slip
        // through.
        from = to;
    }
}

void Arm::ShowLanding(Vector3 point, Vector3 normal) {
    point += normal * CLEARANCE;
    const auto placeCircle = [&](const Ref<Object>& circle, const Quaternion& rotation) {
        if (!circle) return;
        circle->SetPosition(point);
        circle->SetRotation(rotation);
        circle->SetActive(true);
    };
    // Gives a direction along the ground at right angles to its normal. On level ground the normal
    // (0, 1, 0) gives (0, 0, 1), and on a slope the circle tilts with it.
    const Vector3 forward = Normalized(cross(Vector3(1, 0, 0), normal));
    const Quaternion uprightRotation = LookRotation(forward, normal);
    if (m_isProjection) {
        // The projected circle is only moved. It keeps the rotation it already has.
        if (m_targetCircleProjection) placeCircle(m_targetCircleProjection, m_targetCircleProjection->Rotation());
    } else {
        placeCircle(m_targetCircle, uprightRotation);
    }
    placeCircle(m_targetCircleEffect, LookRotation(-normal, forward));  // this model's forward axis points down
}
