#include "game/battle/camera/camera_manager.h"

COMPONENT(CameraManager, Component)

Ref<Camera> CameraManager::Cam() const { return {}; }
Ref<Camera> CameraManager::UiCam() const { return {}; }
Ref<Object> CameraManager::CamTrans() const { return {}; }
float CameraManager::AngleX() const { return {}; }
Vector3 CameraManager::WorldToScreenPos(Vector3) const { return {}; }
bool CameraManager::IsOutScreen(Vector3, float, float) const { return {}; }
Vector3 CameraManager::LockInScreen(Vector3, float, float) const { return {}; }
void CameraManager::ZoomIn(float) {}
void CameraManager::ZoomOut() {}
void CameraManager::InitZoom() {}
void CameraManager::ScopeZoomOut(float, float) {}
void CameraManager::SetSensitive(const NORQ::ReferenceTable::CRefWeapon*) {}
void CameraManager::SetFov(float) {}
void CameraManager::StartInputCoroutine(float) {}
void CameraManager::StopInputCoroutine() {}
void CameraManager::RotationVelocity(Vector3) {}
void CameraManager::ResetRotation() {}
void CameraManager::UpRebound() {}
void CameraManager::Shake() {}
void CameraManager::StopShake() {}
void CameraManager::ActiveCollider(bool) {}
void CameraManager::SetFollowTarget(Ref<Object>, bool) {}
void CameraManager::SetFollowPostion(Vector3, Vector3, bool) {}
void CameraManager::SetLookAt(Ref<Object>, bool) {}
void CameraManager::SetLookAtOffset(Vector3) {}
void CameraManager::ActiveRadialBlur(bool) {}
void CameraManager::ActiveInvincibilityEffect(bool) {}
void CameraManager::ActiveUnbeatableEffect(bool) {}
void CameraManager::ScreenEffects(CommonDefine::eScreenEffect) {}
void CameraManager::ScreenEffects(CommonDefine::eMapMaterialDustEffect) {}
void CameraManager::ScreenOilEffect(float) {}
void CameraManager::AddScreenTomatoEffect(int, float) {}
void CameraManager::PlayScreenEffect_Dodge(int) {}
