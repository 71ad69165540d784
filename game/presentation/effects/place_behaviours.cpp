/*
 * Adjusts the rotation, position or scale of objects, mostly anew in each frame. Some components
 * hold a placement captured on waking, others derive it from a camera, a fixed direction or the
 * distance to a target. Those working in the late frame override what was set earlier in the same
 * frame. The distance components share FractionBetween, which turns a distance into a blend from 0
 * to 1.
 */
#include "game/presentation/effects/place_behaviours.h"

#include <algorithm>

#include "core/bundle_rules.h"
#include "game/rules/geometry.h"
#include "world/camera.h"
#include "world/clip.h"
#include "world/screen.h"

COMPONENT(BillboardCamera, MonoBehaviourObject)
COMPONENT(LookAtCameraYonly, MonoBehaviourObject)
COMPONENT(FixedLocalRotation, MonoBehaviourObject)
COMPONENT(FixedWorldRotation, MonoBehaviourObject)
COMPONENT(FixedWorldRotation2, MonoBehaviourObject)
COMPONENT(FixedWorldDirection, MonoBehaviourObject)
COMPONENT(LookAtRotation, MonoBehaviourObject)
COMPONENT(FollowToPos, MonoBehaviourObject)
COMPONENT(TransformControl, MonoBehaviourObject)
COMPONENT(RotationObjectFromDistance, MonoBehaviourObject)
COMPONENT(ScaleObjectFromDistance, MonoBehaviourObject)
FOR_BUNDLES(BillboardCamera)
FOR_BUNDLES(LookAtCameraYonly)
FOR_BUNDLES(FixedLocalRotation)
FOR_BUNDLES(FixedWorldRotation)
FOR_BUNDLES(FixedWorldRotation2)
FOR_BUNDLES(FixedWorldDirection)
FOR_BUNDLES(FollowToPos)
FOR_BUNDLES(TransformControl)

// -- rotation

static Ref<Object> MainCamera() {
    const Ref<Camera> camera = Camera::Main();
    return camera ? camera->Host() : nullptr;
}

void BillboardCamera::OnWake() { m_camera = MainCamera(); }

void BillboardCamera::OnFrame() {
    // There may have been no main camera yet in OnWake, so the search goes on until one is found.
    if (!m_camera) m_camera = MainCamera();
    if (!m_camera) return;
    const Vector3 dir = m_camera->Position() - _position();
    // Each angle is measured in a plane without the other axis and has no sign; the next two lines
    // add it. For a camera at (-1, 1, 1) from here, both angles are 45 and become -45.
    float pitch = X ? Angle({0, 0, 1}, {0, dir.y, dir.z}) : 0, yaw = Y ? Angle({0, 0, 1}, {dir.x, 0, dir.z}) : 0;
    if (dir.y > 0) pitch = -pitch;
    if (dir.x < 0) yaw = -yaw;
    _rotation(FromAngles({pitch, yaw, 0}));
}

void LookAtCameraYonly::OnFrame() {
    // Aims at a point at this object's own height, so it turns only around the vertical axis.
    if (cameraToLookAt) Host()->LookAt(Utility::Y(cameraToLookAt->Host()->Position(), _position().y));
}

void FixedLocalRotation::OnWake() { m_rotation = Host()->LocalRotation(); }
void FixedLocalRotation::OnFrame() { Host()->SetLocalRotation(m_rotation); }
void FixedWorldRotation::OnWake() { m_rotation = _rotation(); }
void FixedWorldRotation::OnFrame() { _rotation(m_rotation); }
void FixedWorldRotation2::OnWake() { m_rotation = _rotation(); }
void FixedWorldRotation2::OnLateFrame() { _rotation(m_rotation); }

void FixedWorldDirection::OnLateFrame() {
    if (m_vec3Direction != Vector3()) Host()->SetForward(m_vec3Direction);
}

void LookAtRotation::OnWake() {
    // Takes a first rotation now, so that PivotRotation has a value before a clip starts.
    OnStartAnim();
    if (!m_animation) return;
    for (Ref<Clip>& clip : m_animation->clips) {
        if (!clip) continue;
        auto copy = std::make_unique<Clip>(*clip);  // the original is shared, and must not get this event
        // The event calls the operation of that name at time 0, before the clip's own events, so
        // each start of the clip captures the pivot again.
        copy->events.insert(copy->events.begin(), ClipEvent{0, "OnStartAnim", {}});
        // Must be compared before the entry is replaced. Otherwise the default clip would stay the
        // original, which lacks the event.
        const bool isDefault = m_animation->defaultClip == clip;
        clip = Own(std::move(copy));
        if (isDefault) m_animation->defaultClip = clip;
    }
}
void LookAtRotation::OnStartAnim() {
    if (Pivot) m_pivotRotation = Pivot->Rotation();
}

// -- position and scale

void FollowToPos::OnLateFrame() {
    // The offset is the whole position in the chosen space, not a distance from some other object.
    if (isLocal)
        _localPosition(m_offset);
    else
        _position(m_offset);
}

void TransformControl::OnWake() { m_start.Store(Host(), Utility::Space::World); }
void TransformControl::Reset() { m_start.Set(Host(), Utility::Space::World); }

static float FractionBetween(float distance, float from, float to) {
    // From 20 to 100, a distance of 60 gives 0.5. If the range is empty or reversed, the result
    // jumps from 0 to 1 beyond `from`, which also avoids a division by zero.
    return to > from ? std::clamp((distance - from) / (to - from), 0.f, 1.f) : distance > from ? 1.f : 0.f;
}

void RotationObjectFromDistance::OnWake() { maxDistance = float(Screen::Width()) + 150; }  // overrides the template

void RotationObjectFromDistance::OnFrame() {
    if (!targetTransform || !m_MoveObject) return;
    // A list moved to x = -300 shows its own x = 300 in the middle. Negating its position thus
    // gives the middle in the coordinates that its children use.
    const Vector3 viewCenter = -targetTransform->LocalPosition();
    const float targetDistance = distance(Utility::Y(viewCenter, 0), Utility::Y(_localPosition(), 0));
    const float fraction = FractionBetween(targetDistance, minDistance, maxDistance);
    m_MoveObject->SetLocalPosition(Utility::Y(m_MoveObject->LocalPosition(), fraction * m_yPos));
    // Objects on either side of world x = 0 tilt in opposite directions, and the tilt grows with
    // the same fraction as the height.
    const float roll = m_MoveObject->Position().x < 0 ? m_zRotate : -m_zRotate;
    m_MoveObject->SetLocalAngles(Utility::Z(m_MoveObject->LocalAngles(), fraction * roll));
}

void ScaleObjectFromDistance::OnFrame() {
    // Must come first, because the scale below builds on m_fittedScale. It returns early while the
    // screen size is unchanged.
    FitToScreen();
    if (!targetTransform) return;
    const float targetDistance = isParentTarget ? distance(-targetTransform->LocalPosition(), _localPosition())
                                                : distance(targetTransform->Position(), _position());
    // Blends from targetScale when near to farScale when far. With 1.2 and 0.8, a fraction of 0.5
    // gives 1.
    const float scale =
        targetScale + FractionBetween(targetDistance, minDistance, maxDistance) * (farScale - targetScale);
    Host()->SetLocalScale({m_fittedScale.x * scale, m_fittedScale.y * scale, m_fittedScale.z});
}

void ScaleObjectFromDistance::FitToScreen() {
    const int width = Screen::Width(), height = Screen::Height();
    if (width < 1 || height < 1 || (width == m_screenWidth && height == m_screenHeight)) return;
    // A width of 0 marks the first call. The original scale is read only then, before this
    // component changes it; reading it later would multiply the factors with each new screen size.
    if (m_screenWidth == 0) m_defaultScale = Host()->LocalScale();
    m_screenWidth = width;
    m_screenHeight = height;
    // Relative to a 2:3 portrait screen, where height / width is 1.5. A screen of 1080 x 1920
    // gives about 1.19, one of 1080 x 1350 about 0.83.
    const float aspectFactor = float(height) / float(width) / 1.5f;
    const bool keepsScale = (aspectFactor > 1 && !isSizeUp) || (aspectFactor < 1 && !isSizeDown);
    m_fittedScale = keepsScale ? m_defaultScale : m_defaultScale * aspectFactor;
}
