// Full-screen effects in front of the camera.
#include "game/battle/camera/camera_manager.h"
#include "core/random.h"
#include "game/foundation/utility_objects.h"

using CommonDefine::eMapMaterialDustEffect, CommonDefine::eScreenEffect;

bool CameraManager::IsScreenEffect() const { return Utility::ActiveSelf(screenEffects); }

void CameraManager::ScreenEffects(eScreenEffect effect) {
    // Hides all of them first, so that at most one effect shows.
    Utility::SetActive(screenEffects, false);
    m_lastScreenEffect = effect;
    // NONE and other values without an entry in the list end here: nothing is shown and the blur
    // stops. An effect from the list leaves the blur as it is.
    if (effect < eScreenEffect{} || size_t(effect) >= screenEffects.size()) return ActiveRadialBlur(false);
    Utility::SetActive(screenEffects[size_t(effect)], true);
}

void CameraManager::ScreenEffects(eMapMaterialDustEffect ground) {
    switch (ground) {
        case eMapMaterialDustEffect::SAND: return ScreenEffects(eScreenEffect::BACKWARD_SAND);
        case eMapMaterialDustEffect::WATER: return ScreenEffects(eScreenEffect::BACKWARD_WATER);
        case eMapMaterialDustEffect::SNOW: return ScreenEffects(eScreenEffect::BACKWARD_SNOW);
        case eMapMaterialDustEffect::ASPHALT: return ScreenEffects(eScreenEffect::BACKWARD_ASPHALT);
        case eMapMaterialDustEffect::GRASS: return ScreenEffects(eScreenEffect::BACKWARD_GRASS);
        // Ground without dust keeps the current effect on the screen.
        default: return;
    }
}

void CameraManager::ActiveRadialBlur(bool on) {
    if (!radiaBlur) return;
    if (on)
        radiaBlur->Play();
    else
        radiaBlur->Stop();
}

// -- splashes

void CameraManager::AddScreenTomatoEffect(int index, float seconds) {
    if (index < 0 || index >= int(screenTomatoEffects.size())) return;
    const Rect& range = TOMATO_POSITION;
    // In the camera's own space, since ShowSplash uses it as a local position: with the default
    // range, x lies between -0.3 and 0.3.
    const Vector3 at(Random::Float(range.x, range.width), Random::Float(range.y, range.height), 0);
    ShowSplash(screenTomatoEffects[size_t(index)], at, seconds);
}
void CameraManager::ScreenOilEffect(float seconds) { ShowSplash(screenOilEffect, {}, seconds); }

void CameraManager::ShowSplash(const Ref<ParticleTimeControl>& original, Vector3 at, float seconds) {
    if (!original || !CamTrans()) return;
    // A copy below the camera moves with the view, leaves the original ready for the next call and
    // lets several splashes overlap.
    const Ref<Object> copy = original->Host()->Copy(CamTrans());
    copy->SetLocalPosition(at);
    copy->SetLocalRotation(Utility::quat_identity);
    copy->SetActive(true);
    copy->Get<ParticleTimeControl>()->Play(seconds);
    // The copy goes when its time is up, unless WipeScreen destroys it earlier.
    copy->DestroyAfter(seconds);
}

void CameraManager::WipeScreen() {
    if (!CamTrans()) return;
    // ShowSplash keeps no list of its copies, so they are found by their component. Other
    // ParticleTimeControl objects found below the camera would go too.
    for (const Ref<ParticleTimeControl>& splash : CamTrans()->AllBelow<ParticleTimeControl>())
        splash->Host()->Destroy();
}

// -- flashes

void CameraManager::PlayScreenEffect_Dodge(int side) {
    for (size_t i = 0; i < ScreenEffectDodges.size(); ++i) {
        Utility::SetActive(ScreenEffectDodges[i], false);  // restarts an effect that is still visible
        // Sides count from 1, the list from 0: side 2 shows entry 1. A side without an entry, such
        // as 0, leaves all hidden.
        Utility::SetActive(ScreenEffectDodges[i], int(i) == side - 1);
    }
    if (!ScreenEffectDodgeAnim) return;
    ScreenEffectDodgeAnim->Stop();
    ScreenEffectDodgeAnim->Play(side == 1 ? "Dodge_ToLeft_camera" : "Dodge_ToRight_camera");
}

void CameraManager::ActiveInvincibilityEffect(bool on) { Utility::SetActive(invincibilityEffect, on); }
void CameraManager::ActiveUnbeatableEffect(bool on) { Utility::SetActive(unbeatableEffect, on); }
