// Damage of a vehicle: lost parts, burst tyres, its destruction, and the repair after it.
#include <algorithm>

#include "game/battle/display/panel_death.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/vehicle/vehicle_shader_control.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/object_pool_manager.h"
#include "game/foundation/utility_objects.h"
#include "game/screens/prefab_manager.h"
#include "world/clip.h"

using VehicleKind = VehicleParts::VehicleType;
using CommonDefine::eDamageParts;

// -- breaking parts

void VehicleObject::BreakParts(eDamageParts part) {
    const Ref<Renderer> mesh = m_vehicleParts.GetParts(part);
    // Once IsExplosion is set, nothing more breaks until Reset clears it. Otherwise a late hit on
    // a tyre would go through PlayThenIdle and interrupt the death clip.
    if (!mesh || IsExplosion) return;
    const bool isFront = part == eDamageParts::CAR_TIRE_FRONT;
    if (isFront || part == eDamageParts::CAR_TIRE_BACK) {
        BreakTire(isFront);
    } else {
        PlayHitMotion();
        // DamageRenderer is read in the order of eDamageParts, counted from the front tyre, so a
        // part two places after CAR_TIRE_FRONT takes its debris material from DamageRenderer[2]. A
        // part with no entry there skips the debris effect but still breaks below.
        const int index = int(part) - int(eDamageParts::CAR_TIRE_FRONT);  // -1 for the body, which doesn't fly off
        if (index >= 0 && size_t(index) < DamageRenderer.size() && m_gameManager) {
            const Ref<Renderer>& source = DamageRenderer[size_t(index)];
            m_gameManager->EffectBreakCarPart(
                mesh->Host(), source && !source->materials.empty() ? source->materials[0] : Ref<Material>());
        }
        m_vehicleParts.BreakParts(part);
    }
    if (Player && Player->SoundControl)
        Player->SoundControl->PlayVehiclePartsEffect(m_vehicleParts.GetBreakPartsSound(part));
}

// Bikes and helicopters lose the tyre. Other vehicles keep it, flat.
void VehicleObject::BreakTire(bool isFront) {
    const VehicleKind kind = m_vehicleParts.VcType;
    const bool isTireLost = kind == VehicleKind::Bike || kind == VehicleKind::Heli;
    PlayPunture(isFront);
    if (isFront) PlayEngineSound(ABNORMAL_ENGINE);
    // Set before any clip starts, because IdleName reads State when the clip ends. Vehicles that
    // keep the flat tyre leave State alone, and a second lost tyre overwrites the first.
    if (isTireLost)
        m_vehicleParts.State = isFront ? VehicleParts::BreakState::TireFront : VehicleParts::BreakState::TireBack;
    // A running ExplosionJump isn't cut short. For a bike, its own callback asks IdleName at the
    // end and so still finds the lost tyre.
    if (!Motion || !Motion->IsPlaying("ExplosionJump")) {
        const std::string clip = isTireLost ? (isFront ? "broken_front" : "broken_back")
                                 : isFront  ? "front tire"
                                            : "rear tire";
        // An empty idle name leaves the choice to IdleName at the end of the clip. Helicopters
        // name their idle clip here instead.
        PlayThenIdle(clip, kind != VehicleKind::Heli ? "" : isFront ? "idle 3" : "idle");
    }
    m_vehicleParts.BreakParts(isFront ? eDamageParts::CAR_TIRE_FRONT : eDamageParts::CAR_TIRE_BACK, isTireLost);
}

// Any callback still pending is stopped first, so that the idle of an earlier clip can't cut into
// the new one. The callback holds references and checks them when it runs, since the vehicle or
// its player may be gone by then.
void VehicleObject::PlayThenIdle(const std::string& clip, const std::string& idleClip) {
    if (!Motion) return;
    Utility::StopCallback(Motion);
    Utility::PlayCallback(Motion, clip, [motion = Motion, self = Ref<VehicleObject>(this), idleClip] {
        if (self && motion) motion->Play(idleClip.empty() ? self->IdleName() : idleClip);
    });
}

std::string VehicleObject::IdleName() const {
    switch (m_vehicleParts.State) {
        case VehicleParts::BreakState::TireFront: return "idle_back";  // drives on the back wheel
        case VehicleParts::BreakState::TireBack: return "idle_front";
        default: return "idle";
    }
}
void VehicleObject::PlayIdle() {
    if (!IsExplosion && Motion) Motion->Play(IdleName());
}

void VehicleObject::PlayPunture(bool isFront) {
    // Bound by reference so that the pooled effect is stored in the field for this tyre, where
    // Reset finds it to switch it off.
    Ref<Object>& effect = isFront ? EffectTireFrontPuncture : EffectTireBackPuncture;
    effect = ObjectPoolManager::Get("FX_puncture", isFront ? TireFront : TireBack);
    PlayPooledEffect(effect, QueltoVehicle::EType::PUNCTURE);
}
void VehicleObject::PlayDying() {
    EffectDying = ObjectPoolManager::Get("Effect_Dying", EffectParent());
    PlayPooledEffect(EffectDying, QueltoVehicle::EType::DYING);
}

void VehicleObject::PlayHitMotion() {
    // The shake runs on its own player, so it doesn't interrupt a tyre clip on Motion or drop the
    // callback waiting there.
    if (IsExplosion || !MotionOrigin) return;
    MotionOrigin->Stop();
    MotionOrigin->Play("hit_car");
}
void VehicleObject::PlayExplosionJump() {
    if (!IsExplosion) PlayThenIdle("ExplosionJump", "");
}

bool VehicleObject::IsParts(const Ref<Object>& object) const {
    return const_cast<VehicleParts&>(m_vehicleParts).IsParts(object);
}
// If several colliders share a name, the first in the list wins. An unknown name gives an empty
// reference, which the caller must check.
Ref<Collider> VehicleObject::FindCollider(const std::string& name) const {
    for (const Ref<Collider>& collider : allColliderList)
        if (collider && collider->Host()->name == name) return collider;
    return {};
}

// -- the damage flash

void VehicleObject::PlayDamage() {
    // A new hit restarts the flash under the same name instead of running a second one beside it,
    // so two loops never write opposite values.
    if (IsEnabled() && Host()->IsActive()) Restart("CoDamage", CoDamage());
}
// Each flash is one interval on and one off: with a count of 1 and 0.06 s it lasts 0.12 s, with a
// count of 3 it lasts 0.36 s. The last value written is 0, so a flash that runs to its end leaves
// the paint normal.
Routine VehicleObject::CoDamage() {
    for (int i = 0; i < DmgEffectCount; ++i)
        for (const int value : {1, 0}) {
            SetDamageRenders(value);
            co_await Seconds(DmgEffectLifeTime);
        }
}
void VehicleObject::StopDamageRender() {
    // A flash stopped halfway may have left "_Damage" at 1, hence the explicit 0 once the routine
    // can no longer write.
    Stop("CoDamage");
    SetDamageRenders(0);
}
void VehicleObject::SetDamageRenders(int value) {
    for (const Ref<Renderer>& renderer : DamageRenderer)
        if (renderer && !renderer->materials.empty() && renderer->materials[0])
            renderer->materials[0]->values.Set("_Damage", float(value));
}

// -- overlays on the paint

void VehicleObject::SetShaderControl(SuperPowerOverlay isSuperPower) {
    const Ref<Renderer> body = m_vehicleParts.Body.Mesh;
    if (!body) return;
    // The control is taken from the pool on first use and kept. If that fails, the field stays
    // empty and the next call tries again, so callers check it before playing an overlay.
    if (!m_shaderControl) {
        const Ref<Object> controlObject =
            ObjectPoolManager::Get("VehicleShaderControl", body->Host(), ObjectPoolManager::KEEP_PLACEMENT);
        m_shaderControl = controlObject ? controlObject->Get<VehicleShaderControl>() : Ref<VehicleShaderControl>();
        if (m_shaderControl) {
            m_shaderControl->bodyRenderer = body;
            m_shaderControl->Stop();
            // From here on the overlay is hidden by PlayDeathVehicle and shown again by Reset.
            // Being inside the creation branch keeps it from being listed twice.
            DeathHideList.push_back(controlObject);
        }
    }
    // Runs on every call that finds a body, so a dirt overlay also switches off the glow left by
    // an earlier PlaySuperPower.
    SetGlow(isSuperPower);
}
void VehicleObject::SetGlow(bool on) {
    const Ref<Renderer> body = m_vehicleParts.Body.Mesh;
    if (body && !body->materials.empty() && body->materials[0])
        body->materials[0]->values.Set("_SuperPower", on ? 1.0f : 0.0f);
}
void VehicleObject::PlaySuperPower() {
    SetShaderControl(SUPER_POWER_OVERLAY);
    if (!m_shaderControl) return;
    m_shaderControl->cutoff = 0;
    m_shaderControl->Play(VehicleShaderControl::SUPER_POWER);
}
void VehicleObject::HitTomatoEffect() {
    SetShaderControl(DIRT_OVERLAY);
    if (m_shaderControl) m_shaderControl->Play(VehicleShaderControl::TOMATO);
}
void VehicleObject::HitOilEffect() {
    SetShaderControl(DIRT_OVERLAY);
    if (m_shaderControl) m_shaderControl->Play(VehicleShaderControl::OIL);
}
void VehicleObject::StopShaderControl() {
    SetGlow(false);
    if (m_shaderControl) m_shaderControl->Stop();
}
float VehicleObject::GetCutOffValue() const { return m_shaderControl ? m_shaderControl->cutoff : 1; }

// -- destruction

void VehicleObject::PlayDeathVehicle(DriverEscaped hasEscaped) {
    if (IsExplosion) return;
    IsExplosion = true;
    // OnDeathGround reads m_isLive later to choose between a wreck and a vehicle that just
    // disappears.
    if (!hasEscaped) m_isLive = false;
    HideDust();
    ActiveEffectBurning(false);
    Utility::SetActive(DeathHideList, false);
    // Without this, the idle clip queued by PlayThenIdle could replace the death clip.
    Utility::StopCallback(Motion);
    StopMove();
    // Must be set before the clip starts or OnDeathGround is called, as OnDeathGround does nothing
    // while it is false.
    m_isWreckFalling = true;
    if (Motion && Motion->State("death")) {
        Motion->Stop();
        Motion->Play("death");
    } else {
        // Without a death clip there is no fall to wait for, so the landing is handled at once.
        OnDeathGround();
    }
    StopEngineSound();
    StopMapMaterial();  // stops the wheels' dust and sound
}

void VehicleObject::OnDeathGround() {
    // Reads and clears the flag in one step, so a landing reported twice by the clip is handled
    // once.
    if (!std::exchange(m_isWreckFalling, false)) return;
    if (m_isLive) return ExplosionSettings();  // the driver has escaped and continues on foot
    if (m_landManager && m_trans) {
        m_currPos.y = 1000;
        // As a child of the ground object, the player's object and the wreck with it are carried
        // along when that ground moves.
        if (const Ref<Object> ground = m_landManager->RayHitObject(m_currPos)) m_trans->SetParent(ground);
    }
    PlayDeathEffect();
}

void VehicleObject::PlayDeathEffect() {
    if (Player && Player->IsMy())
        if (const Ref<PanelDeath> deathScreen = PrefabManager::Get<PanelDeath>()) deathScreen->FadeIn();
    // The death screen is for the local player only, but this delayed hiding applies to every
    // player's vehicle.
    if (Host()->IsActive()) Restart("CoDeathEffect", CoDeathEffect());
}
// Calling StopDeathEffect within this second keeps the player's object active.
Routine VehicleObject::CoDeathEffect() {
    co_await Seconds(1);
    if (Player) Player->SetActive(false);
}
void VehicleObject::StopDeathEffect() { Stop("CoDeathEffect"); }

// The vehicle vanishes instead of leaving a wreck. Reset turns the parts, colliders, renderers and
// UnShieldPosition back on, so anything else hidden here needs its counterpart there.
void VehicleObject::ExplosionSettings() {
    m_vehicleParts.Clear();
    Utility::SetActive(UnShieldPosition, false);
    EquipShield(false);
    ActiveAllCollider(false);
    ActiveAllRenderer(false);
    HideDust();
}

void VehicleObject::EffectExplosion(WithCoins withCoins, WithParticles withParticles) {
    if (!IsEnabled() || !Host()->IsActive()) return;
    // The flags go in the opposite order to this method's own parameters: particles first, then
    // coins.
    if (m_gameManager && m_trans) m_gameManager->EffectExpolsionCar(m_trans->Position(), withParticles, withCoins);
    if (!Player || !Player->SoundControl) return;
    Player->SoundControl->PlayExplosion();
    Player->SoundControl->PlayCharacterVoice("VOX_DIE");
}

void VehicleObject::Reset() {
    IsSync = IsExplosion = false;
    m_isLive = true;
    if (Motion) {
        // Clips may have moved or tilted the model, so it goes back to the origin of its parent
        // with the identity rotation (w comes first).
        Motion->Host()->SetLocalPosition({});
        Motion->Host()->SetLocalRotation({1, 0, 0, 0});
    }
    Utility::SetActive(UnShieldPosition, true);
    StopDamageRender();
    ActiveAllRenderer(true);
    ActiveAllCollider(true);
    HideDust();
    m_vehicleParts.Refresh();
    Utility::SetActive(DeathHideList, true);
    ClearMapMaterial();
    ActiveEffectBurning(false);
    for (const Ref<Object>& effect : {EffectTireFrontPuncture, EffectTireBackPuncture})
        // The pool may have given the effect to another vehicle meanwhile.
        if (effect && effect->Above<VehicleObject>() == Ref(this)) effect->SetActive(false);
    // Drops the destination of an earlier mode by heading for the place where the player's object
    // already stands.
    if (m_trans) m_newPos = m_trans->Position();
    m_transMapMaterial = {};
    StopEngineSound();
    EquipShield(false);
    StopMove();
    // StopMove alone would leave the old level in place, and a high one such as Knockback would
    // make lower modes be refused.
    ClearMoveLevel();
    // Comes after StopEngineSound, so the normal engine replaces the abnormal sound started by a
    // burst front tyre.
    PlayEngineSound();
}
