// The eyes of the local player: aims by the thumb, zooms, kicks and shakes, and carries what hangs before the lens.
//
// Five things move it, each an object of its own, one below the other: `followObject` the whole rig, `m_lookAtTarget`
// its direction, `bezierPath` the flight out of the dead player's eyes, `ShakeObject` the shaking, and here the lens.
// Of the routines that write the field of view the last one wins.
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
    // -- set in the scene; what is missing is not seen
    Ref<Camera> m_camera, m_uiCamera;
    Ref<ClipPlayer> m_cameraAnim;  // its default clip shakes once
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
    Ref<Object> m_arm;   // what the player holds
    Vector3 armStretch;  // how far he stretches it out when the view is twice as narrow, so that it covers no more
    Rect TOMATO_POSITION{-0.3f, -0.2f, 0.3f, 0.2f};                  // from x to width, from y to height
    Vector3 offsetDefault{0, 22, 0}, offsetKillCam{0, 22, -40};      // of the rig from whom it follows
    float FramePerSeconds = 30;                                      // the rate for which the next five are meant
    float touchTimeMultiply = 0.9f;                                  // how far a drag leads
    float xRotVelocityMultiply = 0.3f, yRotVelocityMultiply = 0.5f;  // of that, up and down; to the sides
    float xDampSmoothTime = 0.01f, yDampSmoothTime = 0.01f;          // seconds by which the view trails behind
    FIELDS(m_camera, m_uiCamera, m_cameraAnim, bezierPath, followObject, ShakeObject, radiaBlur, m_lookAtTarget,
           invincibilityEffect, unbeatableEffect, screenEffects, screenOilEffect, screenTomatoEffects,
           ScreenEffectDodges, ScreenEffectDodgeAnim, m_arm, armStretch, TOMATO_POSITION, offsetDefault, offsetKillCam,
           FramePerSeconds, touchTimeMultiply, xRotVelocityMultiply, yRotVelocityMultiply, xDampSmoothTime,
           yDampSmoothTime)

    Ref<Camera> Cam() const { return m_camera; }
    Ref<Camera> UiCam() const { return m_uiCamera; }
    Ref<Object> CamTrans() const;                      // the main camera's, where the scene has set none
    float AngleX() const { return m_touch.target.x; }  // the pitch aimed at; above the horizon it is negative
    static Vector3 OffsetDefault() { return Instance().offsetDefault; }
    static Vector3 OffsetKillCam() { return Instance().offsetKillCam; }

    // -- aiming
    void AcceptThumb(bool on) { m_touch.isAccepted = on; }  // else its steps are lost, and the view rests
    void SetYawLimit(float degrees) { m_touch.yawLimit = degrees; }
    void SetSensitive(const NORQ::ReferenceTable::CRefWeapon* refWeapon);  // none: as the scene has it
    void StartInputCoroutine(float speed);                                 // ignored while the thumb turns the view
    void StopInputCoroutine();                                             // ends a zoom on its way in, too
    void RotationVelocity(Vector3 drag);                                   // one step of the thumb
    void ResetRotation();
    void LookAtPos(Vector3 worldPos);

    // -- field of view, in degrees
    Event<bool> onZoom;  // false: it begins, true: it has come to its end
    // Within a second, through a scope at once. The thumb turns the view from then on.
    void ZoomIn(float zoominFov, bool hasScope = false);
    void ZoomOut();
    void InitZoom() { ZoomOut(); }
    void ScopeZoomIn(float zoomInValue, float zoomOutValue);
    void ScopeZoomOut(float zoomInValue, float zoomOutValue);
    void SetFov(float degrees);

    // -- kicks
    void UpRebound();
    void BackRebound();
    void Shake();
    void StopShake();

    // -- before the lens
    CommonDefine::eScreenEffect LastScreenEffect() const { return m_lastEffect; }
    bool IsScreenEffect() const;
    void ScreenEffects(CommonDefine::eScreenEffect one);              // it alone; NONE ends the blur as well
    void ScreenEffects(CommonDefine::eMapMaterialDustEffect ground);  // dust thrown back; nothing for no ground
    void ActiveRadialBlur(bool on);
    void AddScreenTomatoEffect(int index, float seconds);
    void ScreenOilEffect(float seconds);
    void WipeScreen();                      // of both
    void PlayScreenEffect_Dodge(int side);  // 1 left, 2 right
    void ActiveInvincibilityEffect(bool on);
    void ActiveUnbeatableEffect(bool on);

    // -- where it stands
    void SetFollowTarget(Ref<Object> target, bool isFixedHeight = false);
    using Smooth = Flag<struct SmoothTag>;
    static constexpr Smooth SMOOTHLY = true;
    void SetFollowPostion(Vector3 at, Vector3 offset, Smooth isSmooth = false);
    void SetLookAt(Ref<Object> target, AtOnce immediate = false);
    void SetLookAtOffset(Vector3 offset);
    void ActiveCollider(bool on);  // of the box that takes the hits meant for the player

    // -- for widgets: points in the interface camera's space. Gaps are the share of the screen kept: 0.9 is 0.1 to 0.9.
    Vector3 WorldToScreenPos(Vector3 world) const;
    Vector3 LockInScreen(Vector3 screenPos, float gapW, float gapH) const;
    bool IsOutScreen(Vector3 screenPos, float gapW, float gapH) const;

protected:
    void OnAwake() override;

private:
    struct Tuning {
        float drag = 0, xVelocity = 0, yVelocity = 0, xSmooth = 0, ySmooth = 0;
    };
    struct Touch {
        Vector3 speed, target;  // degrees; x pitch, y yaw
        float yawLimit = 120;
        bool isOn = false, isAccepted = false;
    };
    void SetTuning(const Tuning& to);
    Routine CoRotateSmoothVelocity(float speed);
    void TurnByThumb(float speed);
    Routine CoZoomIn();
    void StartScopeZoom(float start, float end);
    Routine CoScopeZoomIn(float start, float end, float now);
    Routine CoUpRebound(float angle);
    Routine CoBackRebound();
    void Splash(const Ref<ParticleTimeControl>& original, Vector3 at, float seconds);

    Ref<Object> m_camTrans;
    CommonDefine::eScreenEffect m_lastEffect = CommonDefine::eScreenEffect::NONE;
    Vector3 m_armPlace;
    float m_orgFov = 0, m_zoomInFov = 0;
    Tuning m_defaults;
    Touch m_touch;
};
