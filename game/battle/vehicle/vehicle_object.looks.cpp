// Effects of a vehicle: shadow, dust, fire, shield and protection. Also the engine's sound.
#include <algorithm>

#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/foundation/object_pool_manager.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "render/effects.h"
#include "world/clip.h"

using EType = QueltoVehicle::EType;

// -- scale and position of effects

const VehicleObject::EffectTransform* VehicleObject::GetEffectTransform(EType kind) const {
    // A linear search in which the first entry of a kind wins. The pointer leads into
    // m_listEffectTransform, so it must not be kept across a change of that list; null means that
    // the kind has no entry.
    const auto found = std::find_if(m_listEffectTransform.begin(), m_listEffectTransform.end(),
                                    [&](const EffectTransform& transform) { return transform.eType == kind; });
    return found == m_listEffectTransform.end() ? nullptr : &*found;
}
void VehicleObject::SetEffectTransform(const Ref<Object>& effect, EType kind, RotatePosition rotatesPosition) const {
    const EffectTransform* const transform = GetEffectTransform(kind);
    // Without an entry, the effect keeps the scale and position it already has.
    if (!effect || !transform) return;
    effect->SetLocalScale(transform->scale);
    // With ROTATE_POSITION, the offset turns with the effect: after a half turn about y, an offset
    // of (1, 0, 0) becomes (-1, 0, 0), on the other side. The effect's rotation must therefore be
    // set before this call.
    effect->SetLocalPosition(rotatesPosition ? effect->LocalRotation() * transform->position : transform->position);
}
Ref<Object> VehicleObject::EffectParent() const {
    return Motion && Motion->Host()->Count() > 0 ? Motion->Host()->Child(0) : Ref<Object>();
}

void VehicleObject::SetDefaultObjects() {
    // Does nothing once there is a shadow, so repeated calls don't add its renderer to
    // allRendererList twice.
    if (ShadowVehicle || !MotionOrigin) return;
    ShadowVehicle = ObjectPoolManager::Get("Shadow_car", MotionOrigin->Host(), ObjectPoolManager::KEEP_PLACEMENT);
    if (!ShadowVehicle) return;
    SetEffectTransform(ShadowVehicle, EType::SHADOW);
    ShadowVehicle->SetActive(true);
    // From here on, SetAlpha and ActiveAllRenderer treat the shadow like the rest of the vehicle.
    if (const Ref<Renderer> renderer = ShadowVehicle->Below<Renderer>()) allRendererList.push_back(renderer);
}

// -- the engine; only the driver hears it

void VehicleObject::PlayEngineSound(AbnormalEngine isAbnormal) {
    if (!Player || !Player->IsMy()) return;
    const Ref<AudioClip> engineClip = isAbnormal && AudioEngineAbnormal ? AudioEngineAbnormal : AudioEngine;
    // If the same clip is already playing, it goes on instead of starting again from its
    // beginning.
    if (engineClip && !(engineClip == m_engineSound.Clip()))
        m_engineSound = AudioMixerManager::Instance().PlayLoop(engineClip, AudioMixerType::Background);
}
void VehicleObject::StopEngineSound() { m_engineSound = {}; }

// -- dust

void VehicleObject::SetMapMaterial(eGround kind) {
    // A kind reported while IsRunning is set isn't remembered either, so it has to be reported
    // again afterwards.
    if (!Player || Player->IsRunning || kind == m_curDustEffectState) return;
    // The order matters: PlayMapMaterial reuses an effect that still exists, so the old one must
    // go first, and CreateGroundDust reads the kind from m_curDustEffectState.
    StopMapMaterial();
    m_curDustEffectState = kind;
    PlayMapMaterial();
}

void VehicleObject::CreateGroundDust() {
    if (m_curDustEffectState == eGround::NONE || m_curDustEffectState == eGround::COUNT || !m_landManager) return;
    MapMaterialDustEffect dust{.type = m_curDustEffectState};
    dust.root = m_landManager->GetDust(dust.type, {}, Motion ? Ref<Object>(Motion->Host()) : Ref<Object>());
    if (dust.root) {
        SetEffectTransform(dust.root, EType::DUST);
        dust.parSteamMobile = dust.root->Below<ParticleSystem>();
    }
    if (Player && Player->IsMy())
        dust.sound = AudioMixerManager::Instance().PlayLoop(m_landManager->GetAudio(dust.type, m_vehicleParts.VcType),
                                                            AudioMixerType::Background);
    // Stored even if GetDust gave no object. The record then holds just the sound, and
    // PlayMapMaterial doesn't ask for the dust again.
    m_mapMaterialDustEffect = std::move(dust);
}
void VehicleObject::PlayMapMaterial() {
    if (!m_mapMaterialDustEffect) CreateGroundDust();
    if (!m_mapMaterialDustEffect) return;
    const bool isSeenByDriver = IsLocal() && m_billboard == EBillboard::None;
    ActiveAllParticles(!isSeenByDriver);  // it would fly past the driver's eyes
    if (m_mapMaterialDustEffect->parSteamMobile) m_mapMaterialDustEffect->parSteamMobile->Play();
}
void VehicleObject::StopMapMaterial() {
    if (!m_mapMaterialDustEffect) return;
    // Empties the field first, so that the next PlayMapMaterial creates new dust. The sound's
    // handle stays in the local record and is dropped with it on return.
    const MapMaterialDustEffect dust = *std::exchange(m_mapMaterialDustEffect, std::nullopt);
    if (dust.parSteamMobile) dust.parSteamMobile->Stop();
    // Uses the kind stored with the dust rather than m_curDustEffectState, so the object goes back
    // under the kind it was requested with.
    if (m_landManager) m_landManager->RecycleDust(dust.type, dust.root);
}
void VehicleObject::ActiveAllParticles(bool isActive) {
    if (m_mapMaterialDustEffect) Utility::SetActive(m_mapMaterialDustEffect->root, isActive);
}
void VehicleObject::HideDust() { ActiveAllParticles(false); }

void VehicleObject::PlayDodgeEffect(bool toTheRight) {
    if (!m_landManager || !Motion) return;
    const Ref<Object> dust = m_landManager->GetDodgeDust(m_curDustEffectState, {}, Motion->Host());
    if (!dust) return;
    // Must come before SetEffectTransform, which turns the offset by this rotation and so puts the
    // dust on the other side too.
    if (toTheRight) dust->SetLocalRotation(dust->LocalRotation() * AxisAngle({0, 1, 0}, 180));
    SetEffectTransform(dust, EType::DODGE, ROTATE_POSITION);
}

// -- effects from the pool

void VehicleObject::PlayPooledEffect(Ref<Object> effect, EType kind) const {
    if (!effect) return;
    SetEffectTransform(effect, kind);
    // The duration that PlayParticles returns is the delay before the effect goes back to the
    // pool, so callers needn't keep or recycle it.
    const float seconds = Utility::PlayParticles(effect, {}, Utility::Space::Self);
    ObjectPoolExtensions::Recycle_GameObject_Self(effect, seconds);
}

void VehicleObject::FadeEffect(const Ref<Object>& effect) const {
    if (!effect || !Player) return;
    // Below an alpha of 1, each particle system gets its own "_Alpha", for example 0.4. From 1
    // upward the override is removed, and the material's own value counts again.
    for (const Ref<ParticleSystem>& particles : effect->AllBelow<ParticleSystem>()) {
        if (Player->ShownAlpha() < 1)
            particles->Overrides().Set("_Alpha", Player->ShownAlpha());
        else
            particles->Overrides().Clear();
    }
}
void VehicleObject::FadeEffects() const {
    for (const Ref<Object>& effect : {Shield, m_burningEffect, m_shieldEffect, m_regenEffect, m_unbeatableEffect})
        FadeEffect(effect);
}

// The caller must return the effect to the pool. If the pool gives nothing, both helpers skip the
// null and the caller receives it.
Ref<Object> VehicleObject::TakeEffect(std::string_view pool, const Ref<Object>& parent, EType kind) const {
    const Ref<Object> effect = ObjectPoolManager::Get(pool, parent);
    SetEffectTransform(effect, kind);
    FadeEffect(effect);  // also makes it opaque again if its last user was translucent
    return effect;
}
// The reference itself records whether the effect is on: switching on twice keeps the first
// object, and switching off empties the reference before the object is recycled.
void VehicleObject::ShowPooledEffect(Ref<Object>& effect, std::string_view pool, EType kind, bool isActive) {
    if (!isActive)
        ObjectPoolManager::Recycle(std::exchange(effect, {}));
    else if (!effect && Motion)
        effect = TakeEffect(pool, Motion->Host(), kind);
}
void VehicleObject::PlayRegenEffect(bool on) { ShowPooledEffect(m_regenEffect, "Regen_Shield", EType::REGEN, on); }
void VehicleObject::PlayUnbeatable(bool on) {
    ShowPooledEffect(m_unbeatableEffect, "unbeatable_Short", EType::UNBEATABLE, on);
}

// -- burning vehicle

void VehicleObject::ActiveEffectBurning(bool isActive) {
    if (!m_burningEffect) {
        if (!isActive) return;
        m_burningEffect = TakeEffect("Effect_Burning", EffectParent(), EType::BURNING);
        if (!m_burningEffect) return;
        // Set just when the effect is taken; flames that are lit again before they have burnt out
        // keep this angle.
        m_burningEffect->SetLocalAngles({0, 0, 180});
    }
    const Ref<ParticleSystem> flames = m_burningEffect->Below<ParticleSystem>();
    // Ends a burn-out still in progress. Otherwise, a vehicle set on fire again during it would
    // lose its new flames when that routine reached HideBurningEffect.
    Stop("CoRemoveEffectBurning");
    if (isActive) {
        if (flames) flames->Play();
    } else if (flames && Host()->IsActive()) {
        // Used only with flames present and an active vehicle; in the other cases the effect goes
        // back to the pool at once.
        Start("CoRemoveEffectBurning", CoRemoveEffectBurning());
    } else {
        HideBurningEffect();
    }
}
Routine VehicleObject::CoRemoveEffectBurning() {  // lets the last flames burn out
    // Relies on ActiveEffectBurning having checked both the effect and its flames. The loop tests
    // the flames again, since they may vanish while it waits.
    const Ref<ParticleSystem> flames = m_burningEffect->Below<ParticleSystem>();
    flames->Stop();
    while (flames && flames->IsPlaying()) co_await NextFrame();
    HideBurningEffect();
}
void VehicleObject::HideBurningEffect() { ObjectPoolManager::Recycle(std::exchange(m_burningEffect, {})); }

// -- the shield

void VehicleObject::EquipShield(bool on) {
    if (!Shield) return;
    // Every local value is set anew, so nothing remains of the placement at the other mount. The
    // raised shield is turned by 90 degrees about x, the lowered one not at all.
    Shield->SetParent(on ? ShieldPosition : UnShieldPosition, Keep::Local);
    Shield->SetLocalPosition({});
    Shield->SetLocalAngles({on ? 90.0f : 0.0f, 0, 0});
    Shield->SetLocalScale({1, 1, 1});
}
void VehicleObject::ActiveShieldEffect(bool isActive) {
    if (!isActive) {
        // The routine would otherwise wake after the effect has gone back to the pool and switch
        // off an object that may have a new user.
        Stop("CoPlayHitShield");
        if (EffectHitShield) EffectHitShield->Host()->SetActive(false);  // otherwise the pool's next user would show it
    }
    // Cleared before the effect changes, so that PlayHitShieldEffect does nothing if no effect or
    // no "Hit_once" child is found below.
    EffectHitShield = {};
    ShowPooledEffect(m_shieldEffect, "Shield_Using_3rd", EType::SHIELD, isActive);
    if (!m_shieldEffect) return;
    const Ref<Object> hit = Utility::FindChildByName(m_shieldEffect, "Hit_once");
    EffectHitShield = hit ? hit->Get<ClipPlayer>() : Ref<ClipPlayer>();
}
void VehicleObject::PlayHitShieldEffect() {
    if (!EffectHitShield || !Host()->IsActive()) return;
    // Switched off here and on again by the routine, so a second hit during the first flash starts
    // a new one.
    EffectHitShield->Host()->SetActive(false);
    Restart("CoPlayHitShield", CoPlayHitShield());
}
Routine VehicleObject::CoPlayHitShield() {
    // Kept in a local variable because ActiveShieldEffect may replace EffectHitShield during the
    // wait.
    const Ref<Object> hit = EffectHitShield->Host();
    hit->SetActive(true);
    const Ref<ClipState> state = EffectHitShield->Play("Shield_Hit");
    // Without the clip the wait is 0 seconds, and the object is switched off again right after it.
    const float seconds = state ? state->Length() : 0;
    co_await Seconds(seconds);
    Utility::SetActive(hit, false);
}

// -- visibility and colliders of the whole vehicle

void VehicleObject::SetAlpha(float alpha) {
    for (const Ref<Renderer>& renderer : allRendererList) {
        if (!renderer) continue;
        // Three cases: 0 or less disables the renderer, 0.5 enables it with an "_Alpha" of 0.5,
        // and 1 or more enables it without an override. Pooled effects aren't covered here;
        // FadeEffects handles them.
        renderer->SetEnabled(alpha > 0);
        if (alpha >= 1)
            renderer->Overrides().Clear();
        else if (alpha > 0)
            renderer->Overrides().Set("_Alpha", alpha);
    }
}
// Leaves "_Alpha" untouched. A later SetAlpha decides anew whether each renderer is enabled.
void VehicleObject::ActiveAllRenderer(bool isActive) { Utility::SetEnabled(allRendererList, isActive); }
void VehicleObject::ActiveAllCollider(bool isActive) { Utility::SetEnabled(allColliderList, isActive); }
