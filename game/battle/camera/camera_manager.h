// The local player's camera: aims by touch, zooms, recoils, shakes, and shows full-screen effects.
//
// Nested objects move it, from the outside in: `followObject` moves the whole rig, `m_lookAtTarget` turns it,
// `bezierPath` moves it out of the dead player's head, `ShakeObject` and `m_cameraAnim` shake, and this component turns
// the camera itself.
// Several routines write the field of view; the last one wins.
#pragma once
#include <string>
#include <vector>

#include "core/flag.h"
#include "game/battle/camera/bezier3_object.h"
#include "game/battle/camera/follow_object.h"
#include "game/battle/camera/look_at_target.h"
#include "game/battle/camera/shaking_mono.h"
#include "game/foundation/mono_singleton.h"
#include "game/presentation/effects/particle_behaviours.h"
#include "game/presentation/radial_blur.h"
#include "game/refdata/common_enums.h"
#include "world/camera.h"
#include "world/clip.h"

namespace NORQ::ReferenceTable {
struct CRefWeapon;
}

class CameraManager : public MonoSingleton<CameraManager> {
public:
    // -- set in the scene
    Ref<Camera> m_camera, m_uiCamera;
    Ref<ClipPlayer> m_cameraAnim;  // its default clip shakes the camera once
    Ref<Bezier3Object> bezierPath;
    Ref<FollowObject> followObject;
    Ref<ShakingMono> ShakeObject;
    Ref<RadialBlur> radiaBlur;
    Ref<LookAtTarget> m_lookAtTarget;
    Ref<Object> invincibilityEffect, unbeatableEffect;
    std::vector<Ref<Object>> screenEffects;  // by CommonDefine::eScreenEffect
    Ref<ParticleTimeControl> screenOilEffect;
    std::vector<Ref<ParticleTimeControl>> screenTomatoEffects;
    std::vector<Ref<Object>> ScreenEffectDodges;  // left, right
    Ref<ClipPlayer> ScreenEffectDodgeAnim;
    Ref<Object> m_arm;   // the first-person weapons
    Vector3 armStretch;  // offset of `m_arm` at double zoom, so that the weapon doesn't look larger
    Rect TOMATO_POSITION{-0.3f, -0.2f, 0.3f, 0.2f};              // splashes appear between (x, y) and (width, height)
    Vector3 offsetDefault{0, 22, 0}, offsetKillCam{0, 22, -40};  // from the followed object to the rig
    float FramePerSeconds = 30;      // the frame rate for which `touchTimeMultiply` is meant
    float touchTimeMultiply = 0.9f;  // drag sensitivity
    float xRotVelocityMultiply = 0.3f, yRotVelocityMultiply = 0.5f;  // factors for the speed of pitch and yaw
    float xDampSmoothTime = 0.01f, yDampSmoothTime = 0.01f;          // smoothing time in seconds for pitch and yaw
    FIELDS(m_camera, m_uiCamera, m_cameraAnim, bezierPath, followObject, ShakeObject, radiaBlur, m_lookAtTarget,
           invincibilityEffect, unbeatableEffect, screenEffects, screenOilEffect, screenTomatoEffects,
           ScreenEffectDodges, ScreenEffectDodgeAnim, m_arm, armStretch, TOMATO_POSITION, offsetDefault, offsetKillCam,
           FramePerSeconds, touchTimeMultiply, xRotVelocityMultiply, yRotVelocityMultiply, xDampSmoothTime,
           yDampSmoothTime)

    Ref<Camera> Cam() const { return m_camera; }
    Ref<Camera> UiCam() const { return m_uiCamera; }
    Ref<Object> CamTrans() const;                      // the object of m_camera, or else of the main camera
    float AngleX() const { return m_touch.target.x; }  // target pitch in degrees, negative above the horizon
    static Vector3 OffsetDefault() { return Instance().offsetDefault; }
    static Vector3 OffsetKillCam() { return Instance().offsetKillCam; }

    // -- aiming
    void AcceptDrags(bool on) { m_touch.acceptsDrags = on; }  // false ignores drags and stops turning
    void SetYawLimit(float degrees) { m_touch.yawLimit = degrees; }
    void SetSensitive(const NORQ::ReferenceTable::CRefWeapon* refWeapon);  // null restores the scene's values
    // Lets touches turn the view, unless they already do. `speed` divides the smoothing time of the yaw.
    void StartInputCoroutine(float speed);
    void StopInputCoroutine();            // touches no longer turn the view; also stops a zoom-in without a scope
    void RotationVelocity(Vector3 drag);  // adds `drag` to the speed at which the view turns
    void ResetRotation();
    void LookAtPos(Vector3 worldPos);

    // -- field of view, in degrees
    Event<bool> onZoom;  // raised by a zoom-in without a scope: with false at its start, with true at its end
    // Zooming in takes 1 second, or 0.2 seconds with a scope. Also calls StartInputCoroutine.
    void ZoomIn(float zoomInFov, bool hasScope = false);
    void ZoomOut();
    void InitZoom() { ZoomOut(); }
    void ScopeZoomIn(float zoomInFov, float zoomOutFov);
    void ScopeZoomOut(float zoomInFov, float zoomOutFov);
    void SetFov(float degrees);

    // -- recoil and shaking
    void UpRebound();
    void BackRebound();
    void Shake();
    void StopShake();

    // -- full-screen effects
    CommonDefine::eScreenEffect LastScreenEffect() const { return m_lastScreenEffect; }
    bool IsScreenEffect() const;
    void ScreenEffects(CommonDefine::eScreenEffect effect);  // replaces the current effect; NONE also ends the blur
    void ScreenEffects(CommonDefine::eMapMaterialDustEffect ground);  // dust of this ground, if it has any
    void ActiveRadialBlur(bool on);
    void AddScreenTomatoEffect(int index, float seconds);
    void ScreenOilEffect(float seconds);
    void WipeScreen();                      // removes tomato and oil
    void PlayScreenEffect_Dodge(int side);  // 1 left, 2 right
    void ActiveInvincibilityEffect(bool on);
    void ActiveUnbeatableEffect(bool on);

    // -- position and direction
    void SetFollowTarget(Ref<Object> target, bool isFixedHeight = false);
    using Smooth = Flag<struct SmoothTag>;
    static constexpr Smooth SMOOTHLY = true;
    void SetFollowPostion(Vector3 at, Vector3 offset, Smooth isSmooth = false);
    void SetLookAt(Ref<Object> target, AtOnce immediate = false);
    void SetLookAtOffset(Vector3 offset);
    void ActiveCollider(bool on);  // enables the box that receives hits on the local player

    // -- for widgets: points in the user interface camera's space. A gap of 0.9 allows 0.1 to 0.9 of the screen.
    Vector3 WorldToScreenPos(Vector3 worldPos) const;
    Vector3 LockInScreen(Vector3 screenPos, float gapW, float gapH) const;
    bool IsOutScreen(Vector3 screenPos, float gapW, float gapH) const;

protected:
    void OnAwake() override;

private:
    struct TouchTuning {
        float dragFactor = 0, pitchFactor = 0, yawFactor = 0, pitchSeconds = 0, yawSeconds = 0;
    };
    struct TouchState {
        Vector3 speed, target;  // x pitch, y yaw
        float yawLimit = 120;
        bool isTurning = false, acceptsDrags = false;
    };
    void SetTouchTuning(const TouchTuning& tuning);
    Routine CoRotateSmoothVelocity(float speed);
    void TurnByTouch(float speed);
    Routine CoZoomIn();
    void StartScopeZoom(float start, float end);
    Routine CoScopeZoomIn(float start, float end, float currentFov);
    Routine CoUpRebound(float angle);
    Routine CoBackRebound();
    void ShowSplash(const Ref<ParticleTimeControl>& original, Vector3 at, float seconds);

    Ref<Object> m_camTrans;
    CommonDefine::eScreenEffect m_lastScreenEffect = CommonDefine::eScreenEffect::NONE;
    Vector3 m_armPosition;
    float m_orgFov = 0, m_zoomInFov = 0;
    TouchTuning m_defaultTuning;
    TouchState m_touch;
};
