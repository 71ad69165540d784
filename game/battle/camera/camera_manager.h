// The battle's lens: it rides on the own vehicle, looks where the thumb points, and shows what happens to its owner.
#pragma once
#include <string_view>

#include "core/maths.h"
#include "game/foundation/mono_singleton.h"
#include "game/refdata/common_enums.h"

class Camera;
class Object;
namespace NORQ::ReferenceTable {
struct CRefWeapon;
}

class CameraManager : public MonoSingleton<CameraManager> {
public:
    Ref<Camera> Cam() const;  // the scene's main one when the rig has none
    Ref<Camera> UiCam() const;
    Ref<Object> CamTrans() const;
    float AngleX() const;
    Vector3 WorldToScreenPos(Vector3 world) const;  // in the interface's space
    bool IsOutScreen(Vector3 at, float gapW, float gapH) const;
    Vector3 LockInScreen(Vector3 at, float gapW, float gapH) const;

    void ZoomIn(float degrees);
    void ZoomOut();
    void InitZoom();
    void ScopeZoomOut(float from, float to);                             // degrees
    void SetSensitive(const NORQ::ReferenceTable::CRefWeapon* weapon);  // none: as by default
    void SetFov(float degrees);
    void StartInputCoroutine(float speed);
    void StopInputCoroutine();
    void RotationVelocity(Vector3 drag);
    void ResetRotation();
    void UpRebound();
    void Shake();
    void StopShake();
    void ActiveCollider(bool on);  // the box around the lens that takes hits

    void SetFollowTarget(Ref<Object> target, bool isFixedHeight);
    void SetFollowPostion(Vector3 at, Vector3 offset, bool isSmooth);
    void SetLookAt(Ref<Object> target, bool immediate);
    void SetLookAtOffset(Vector3 offset);

    void ActiveRadialBlur(bool on);
    void ActiveInvincibilityEffect(bool on);
    void ActiveUnbeatableEffect(bool on);
    void ScreenEffects(CommonDefine::eScreenEffect one);
    void ScreenEffects(CommonDefine::eMapMaterialDustEffect dust);
    CommonDefine::eScreenEffect LastScreenEffect() const { return m_lastEffect; }
    void ScreenOilEffect(float seconds);
    void AddScreenTomatoEffect(int index, float seconds);
    void PlayScreenEffect_Dodge(int side);  // 1 left, 2 right

private:
    CommonDefine::eScreenEffect m_lastEffect = CommonDefine::eScreenEffect::NONE;
};
