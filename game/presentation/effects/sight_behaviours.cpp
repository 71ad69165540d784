/*
 * Hides objects by the distance to a target, by the operating system, or when a clip asks for it.
 * The distance check runs in each frame but switches its objects only when the state changes; the
 * system check runs once on start.
 */
#include "game/presentation/effects/sight_behaviours.h"

#include "core/bundle_rules.h"
#include "game/foundation/utility_objects.h"
#include "game/rules/geometry.h"

COMPONENT(ActiveObjectFromDistance, MonoBehaviourObject)
COMPONENT(ActiveObjectFromPlatform, MonoBehaviourObject)
COMPONENT(OnDisableAnimation, MonoBehaviourObject)
FOR_BUNDLES(ActiveObjectFromPlatform)
FOR_BUNDLES(OnDisableAnimation)

void ActiveObjectFromDistance::OnFrame() {
    if (!targetTransform || m_ActiveObj.empty()) return;
    const Vector3 targetPosition = targetTransform->Position(), ownPosition = _position();
    // The limit is tighter while this object is above the target.
    const float maxDistance = ownPosition.y > targetPosition.y ? 0.7f : 1.f;
    // Both x values are set to 0, so a sideways distance doesn't count.
    const bool isFar = distance(Utility::X(targetPosition, 0), Utility::X(ownPosition, 0)) >= maxDistance;
    if (isFar == m_isFar) return;
    m_isFar = isFar;
    Utility::SetActive(m_ActiveObj, !isFar);
}

void ActiveObjectFromPlatform::OnStart() {
    using enum CommonDefine::EOperatingSystem;
    if (eActiveOSType == CommonDefine::GetOS() || eActiveOSType == All) SetActive(false);
}
