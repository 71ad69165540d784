/*
 * Zooms, kicks and shakes the local player's camera and places the rig that carries it. Zooms and
 * the backward recoil are named routines that work out a field of view in each frame and pass it
 * to SetFov, which also moves the weapons. Restart replaces the running routine of the same name,
 * so a scope zoom-out takes over from a zoom-in. OnAwake has to run first: it stores the camera's
 * object, the normal field of view and the arm's position, from which later calls calculate.
 */
#include "game/battle/camera/camera_manager.h"

#include <algorithm>
#include <cmath>

#include "game/battle/camera/camera_option.h"
#include "game/foundation/mono_behaviour_object.h"
#include "physics/physics.h"

COMPONENT(CameraManager, Component)

void CameraManager::OnAwake() {
    // In the order of TouchTuning's fields. SetTouchTuning overwrites these public values later,
    // so this copy is the way back to the scene's settings.
    m_defaultTuning = {touchTimeMultiply, xRotVelocityMultiply, yRotVelocityMultiply, xDampSmoothTime, yDampSmoothTime};
    if (m_camera) {
        m_camTrans = m_camera->Host();
        m_orgFov = m_camera->fieldOfView = CameraOption::Get("DefaultFOV");
    }
    if (m_arm) m_armPosition = m_arm->LocalPosition();
}

Ref<Object> CameraManager::CamTrans() const {
    if (m_camTrans) return m_camTrans;
    const Ref<Camera> mainCamera = Camera::Main();
    return mainCamera ? mainCamera->Host() : nullptr;
}

// -- field of view

void CameraManager::ZoomIn(float zoomInFov, bool hasScope) {
    m_zoomInFov = zoomInFov;
    if (hasScope)
        ScopeZoomIn(zoomInFov, CameraOption::Get("DefaultFOV"));
    else
        Start("CoZoomIn", CoZoomIn());
    StartInputCoroutine(1);
}

void CameraManager::ZoomOut() {
    // Both zoom routines have to end first, or they would write their own field of view over this
    // one in the next frame.
    Stop("CoZoomIn");
    Stop("CoScopeZoomIn");
    SetFov(m_orgFov);
}

void CameraManager::SetFov(float degrees) {
    if (!m_camera) return;
    m_camera->fieldOfView = degrees;
    const auto viewWidth = [](float angle) { return std::tan(glm::radians(angle / 2)); };
    // Compares view widths, not angles: from 60 to 40 degrees it is 0.577 / 0.364 = 1.59, so the
    // arm moves by 0.59 of armStretch. From double zoom on it moves by the whole offset, and not
    // at all if the view is wider than normal.
    const float zoom = degrees > 0 ? viewWidth(m_orgFov) / viewWidth(degrees) : 1;
    if (m_arm) m_arm->SetLocalPosition(m_armPosition + armStretch * std::clamp(zoom - 1, 0.f, 1.f));
}

Routine CameraManager::CoZoomIn() {
    if (!m_camera) co_return;
    onZoom(false);
    const double startTime = WorldClock().now;
    for (float rate = 0; rate < 1; rate = float(WorldClock().now - startTime)) {
        SetFov(Lerp(m_orgFov, m_zoomInFov, rate));
        co_await NextFrame();
    }
    SetFov(m_zoomInFov);
    onZoom(true);
}

void CameraManager::ScopeZoomIn(float zoomInFov, float zoomOutFov) {
    StartScopeZoom(zoomOutFov, zoomInFov);
    StartInputCoroutine(1);
}
void CameraManager::ScopeZoomOut(float zoomInFov, float zoomOutFov) { StartScopeZoom(zoomInFov, zoomOutFov); }

void CameraManager::StartScopeZoom(float start, float end) {
    if (m_camera) Restart("CoScopeZoomIn", CoScopeZoomIn(start, end, m_camera->fieldOfView));
}

// An interrupted zoom takes less time: from 60 to 20 degrees with the view at 40, progress starts
// at 0.5 and 0.1 seconds remain.
Routine CameraManager::CoScopeZoomIn(float start, float end, float currentFov) {
    constexpr float SPEED = 5;  // full zooms per second
    // Continues from the current field of view.
    float progress = start == end ? 1 : std::abs((start - currentFov) / (start - end));
    while (progress < 1) {
        progress += WorldClock().delta * SPEED;
        SetFov(Lerp(start, end, progress));
        if (progress < 1) co_await NextFrame();
    }
    SetFov(end);
}

// -- recoil and shaking

void CameraManager::UpRebound() { Restart("CoUpRebound", CoUpRebound(3)); }
void CameraManager::BackRebound() { Restart("CoBackRebound", CoBackRebound()); }

// Degrees of roll: rises from 0 to 1 at t = 0.475, jumps to -0.5, falls towards -1 at 0.95 and is
// 0 from there on.
static float RecoilRoll(float t) { return t < 0.475f ? t / 0.475f : t < 0.95f ? -t / 0.95f : 0; }

Routine CameraManager::CoUpRebound(float angle) {
    constexpr float SPEED = 3;  // the recoil takes 1 / SPEED seconds
    if (!m_camTrans) co_return;
    co_await Seconds(0.1f);
    // Read after the delay, so that turns made during it are kept. A smaller pitch looks higher.
    const Vector3 start = m_camTrans->Angles(), end = start - Vector3(angle, 0, 0);
    for (float t = 0; t < 1;) {
        t += WorldClock().delta * SPEED;
        const float fractionLeft = 1 - std::min(t, 1.f);
        // Fast at first, then slower: at t = 0.5 the cube leaves 0.125, so 2.625 of 3 degrees are
        // done.
        Vector3 angles = Lerp(start, end, 1 - fractionLeft * fractionLeft * fractionLeft);
        angles.z += RecoilRoll(t);
        m_camTrans->SetAngles(angles);
        co_await NextFrame();
    }
    m_camTrans->SetAngles(end);
    co_await NextFrame();
}

Routine CameraManager::CoBackRebound() {
    constexpr float SPEED = 8, END_FOV = 30;
    co_await Seconds(0.1f);
    if (!m_camera) co_return;
    const float from = m_camera->fieldOfView;
    for (float t = 0; t < 1;) {
        t += WorldClock().delta * SPEED;
        SetFov(Lerp(from, END_FOV, t));
        co_await NextFrame();
    }
}

void CameraManager::Shake() {
    if (!m_cameraAnim) return;
    m_cameraAnim->Stop();
    m_cameraAnim->Play();
}
void CameraManager::StopShake() {
    if (m_cameraAnim) m_cameraAnim->Stop();
    if (ShakeObject) ShakeObject->Stop();  // ShakeObject shakes the camera while the local player is on foot
}

// -- position and direction

void CameraManager::SetFollowTarget(Ref<Object> target, bool isFixedHeight) {
    if (!followObject) return;
    followObject->Target = std::move(target);
    followObject->isFixedHeight = isFixedHeight;
}
void CameraManager::SetFollowPostion(Vector3 at, Vector3 offset, Smooth isSmooth) {
    if (!followObject) return;
    followObject->SetPosition(at + offset, isSmooth);
    // FollowObject adds this offset in each late frame; with the old one it would pull the rig
    // away from the position just set.
    followObject->offset = offset;
}
void CameraManager::SetLookAt(Ref<Object> target, AtOnce immediate) {
    if (!m_lookAtTarget) return;
    // Turns the rig to the camera's direction, or resets it if there is no target. The view itself doesn't change yet.
    if (const Ref<Object> camera = CamTrans()) {
        // The camera hangs below the rig and turns with it, so its own direction is saved here and
        // put back afterwards.
        const Quaternion cameraRotation = camera->Rotation();
        m_lookAtTarget->_rotation(target ? cameraRotation : Quaternion(1, 0, 0, 0));
        camera->SetRotation(cameraRotation);
    }
    m_lookAtTarget->SetTarget(std::move(target), immediate);
}
void CameraManager::SetLookAtOffset(Vector3 offset) {
    if (m_lookAtTarget) m_lookAtTarget->offset = offset;
}
void CameraManager::ActiveCollider(bool on) {
    if (const Ref<Collider> collider = followObject ? followObject->_collider() : nullptr) collider->SetEnabled(on);
}

// -- screen positions for widgets

Vector3 CameraManager::WorldToScreenPos(Vector3 worldPos) const {
    return m_camera && m_uiCamera ? m_uiCamera->ViewportToWorld(m_camera->WorldToViewport(worldPos)) : Vector3();
}
Vector3 CameraManager::LockInScreen(Vector3 screenPos, float gapW, float gapH) const {
    if (!m_uiCamera) return screenPos;
    Vector3 at = m_uiCamera->WorldToViewport(screenPos);
    // With a gap of 0.9, x = 1.3 becomes 0.9 and x = -0.2 becomes 0.1. Gaps have to be at least
    // 0.5, or the lower limit would lie above the upper one.
    at.x = std::max(1 - gapW, std::min(at.x, gapW));
    at.y = std::max(1 - gapH, std::min(at.y, gapH));
    return m_uiCamera->ViewportToWorld(at);
}
bool CameraManager::IsOutScreen(Vector3 screenPos, float gapW, float gapH) const {
    if (!m_uiCamera) return false;
    const Vector3 at = m_uiCamera->WorldToViewport(screenPos);
    return at.x < 1 - gapW || at.x > gapW || at.y < 1 - gapH || at.y > gapH;
}
