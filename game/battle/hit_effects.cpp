// Visual effects and sounds of hits. An empty template switches its effect off.
#include <algorithm>

#include "core/random.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/effect_break_car_part.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/melee/harpoon_chain.h"
#include "game/battle/weapons/melee/vampire_chain.h"
#include "game/battle/weapons/thrown/shock_cloud.h"
#include "game/battle/weapons/weapon.h"
#include "game/foundation/for_a_while.h"
#include "game/foundation/object_pool_manager.h"
#include "game/foundation/utility_shapes.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/rules/utility.h"

using CommonDefine::eWeaponType, CommonDefine::Team;

static constexpr float LIFE_SECONDS = 5, PARTICLE_SECONDS = 2, MARK_SECONDS = 3, COIN_SECONDS = 3;
// Only ShowAt tests for this value. TakeFromPool hands its seconds on as they are.
static constexpr float UNLIMITED_LIFE = 0;          // the lifetime of effects that ShowAt doesn't remove
static constexpr float HIT_DELAY = 0.1f;            // seconds until a vehicle, body or head shows the hit
static constexpr float SEEN_BOX_SIZE = 20;          // edge length of the box around a hit that IsSeen checks
static constexpr float MIN_LAND_SOUND_GAP = 0.06f;  // seconds between two sounds of shots that hit the ground

// -- creating effects

static bool IsSeen(Vector3 at) { return Utility::Inside(CameraManager::Instance().Cam(), at, SEEN_BOX_SIZE); }

// Gives the copy the template's own local rotation and switches it on, so that the template itself
// can stay inactive. An empty template yields null, which callers that use the result must test.
// With UNLIMITED_LIFE nothing here removes the copy.
static Ref<Object> ShowAt(const Ref<Object>& original, Vector3 at, float seconds = LIFE_SECONDS) {
    if (!original) return {};
    Ref<Object> copy = original->Copy(at, original->LocalRotation());
    copy->SetActive(true);
    if (seconds != UNLIMITED_LIFE) copy->DestroyAfter(seconds);
    return copy;
}
// Checks the view once, at the moment of the hit. An effect that was skipped doesn't appear later
// when the camera turns towards it.
static void ShowIfSeen(const Ref<Object>& original, Vector3 at) {
    if (original && IsSeen(at)) ShowAt(original, at);
}
static Ref<Object> ShowOnScreen(const Ref<Object>& original) {
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    if (!original || !camera) return {};
    Ref<Object> copy = original->Copy(camera);
    copy->SetLocalPosition({});
    copy->SetActive(true);
    copy->DestroyAfter(LIFE_SECONDS);
    return copy;
}
// Returns null if the pool gives no object. The effect goes back to the pool after `seconds` and
// can then serve another hit, so callers set it up at once and shouldn't keep the reference beyond
// that time.
static Ref<Object> TakeFromPool(std::string_view pool, const Ref<Object>& parent, Vector3 at,
                                float seconds = LIFE_SECONDS) {
    const Ref<Object> effect = ObjectPoolManager::Get(pool, parent, at);
    if (!effect) return {};
    effect->SetActive(true);
    ObjectPoolExtensions::Recycle_GameObject_Self(effect, seconds);
    return effect;
}

// -- vehicles

void HitEffects::EffectExpolsionCar(Vector3 at, bool withParticle, bool withCoin) {
    // The template is just the switch and the source of the pool's name; the object shown comes
    // from the pool. EnableCoin is called with either value, because a reused object may still
    // have the setting of its last explosion.
    if (effects.m_effectExplosionCar)
        if (const Ref<Object> effect = TakeFromPool(effects.m_effectExplosionCar->name, {}, at))
            if (const auto burst = effect->Get<::EffectExpolsionCar>()) burst->EnableCoin(withCoin);
    // Doesn't depend on the template above: the particles also appear if that one is empty.
    if (withParticle && effects.m_effectExplosionCarParticle)
        TakeFromPool(effects.m_effectExplosionCarParticle->name, {}, at, PARTICLE_SECONDS);
}

void HitEffects::EffectHitCar(Vector3 at) { ShowDelayed(effects.m_effectHitCar, at); }
void HitEffects::EffectHitMan(Vector3 at) { ShowDelayed(effects.m_effectHitMan, at); }

// Looks at the view now but shows the effect HIT_DELAY later. The routine keeps the pool's name
// and the position by value, so it needs neither the template nor the object that was hit. Calls
// don't replace each other: two hits within 0.1 seconds show two effects.
void HitEffects::ShowDelayed(const Ref<Object>& original, Vector3 at) {
    if (original && IsSeen(at))
        Me().Start(After(HIT_DELAY, [pool = original->name, at] { TakeFromPool(pool, {}, at); }));
}

void HitEffects::EffectHitHead(const Ref<Object>& parent) {
    if (!effects.m_effectHitHead || !parent || !IsSeen(parent->Position())) return;
    Me().Start(After(HIT_DELAY, [pool = effects.m_effectHitHead->name, parent] {
        // The parent can disappear during the delay, so it is tested again, and its position is
        // read now rather than at the hit.
        const Ref<Object> effect = parent ? TakeFromPool(pool, parent, parent->Position()) : Ref<Object>();
        if (!effect) return;
        // A pooled effect can bring along the pose of its last use. Clearing position and rotation
        // relative to the parent puts it right on the head.
        effect->SetLocalPosition({});
        effect->SetLocalRotation({1, 0, 0, 0});
    }));
}

void HitEffects::EffectBreakParts(Vector3 at) {
    for (const Ref<Object>& part : effects.m_effectBreakParts) ShowIfSeen(part, at);
}

void HitEffects::EffectBreakCarPart(const Ref<Object>& part, const Ref<Material>& material) {
    // An empty m_breakCarPart switches off the whole method, including the second effect below,
    // whereas an empty m_effectBreakCarPart drops only that second one.
    if (!effects.m_breakCarPart || !part) return;
    if (const Ref<Object> flyingPart = ShowAt(effects.m_breakCarPart, part->Position(), UNLIMITED_LIFE))
        if (const auto component = flyingPart->Get<::EffectBreakCarPart>()) component->Play(part, material);
    ShowAt(effects.m_effectBreakCarPart, part->Position());
}

// -- riders, armour, shields

void HitEffects::EffectHitArmor(Vector3 at) {
    if (IsSeen(at)) TakeFromPool("Hit_Armor", {}, at);
}
void HitEffects::EffectBreakArmor(Vector3 at) {
    if (IsSeen(at)) TakeFromPool("ArmorBreak_Effect", {}, at);
}
void HitEffects::EffectHitShield(Vector3 at) { ShowIfSeen(effects.m_effectHitShield, at); }
void HitEffects::EffectBreakShield(Vector3 at) { ShowIfSeen(effects.m_effectBreakShield, at); }
// Created even out of view, as is EffectHitBloodSuck, because ShowAt doesn't ask the camera.
void HitEffects::EffectHitSoul(Vector3 at) { ShowAt(effects.m_effectSoulHit, at); }
void HitEffects::EffectHitBloodSuck(Vector3 at) { ShowAt(effects.m_effectBloodSuck, at); }

// The copy isn't made a child of the target: it starts at the target's position and learns of the
// target through messages, so it is up to the copy to follow it.
static Ref<Object> AttachMark(const Ref<Object>& original, const Ref<Object>& target, float seconds) {
    const Ref<Object> copy = target ? ShowAt(original, target->Position(), seconds) : Ref<Object>();
    if (!copy) return {};
    copy->Send("SetTarget", target);
    copy->Send("SetOffset", Vector3());
    return copy;
}
void HitEffects::EffectExclamationMark(const Ref<Object>& target) {
    AttachMark(effects.m_effectExclamationMark, target, MARK_SECONDS);
}
// Has no time limit, so the caller needs the returned object to remove the stars. Null without a
// target or template.
Ref<Object> HitEffects::EffectStunStar(const Ref<Object>& target) {
    return AttachMark(effects.m_effectStunStar, target, UNLIMITED_LIFE);
}

// -- explosions and splashes

void HitEffects::EffectExplosion(Vector3 at) { ShowIfSeen(effects.m_effectExplosion, at); }
void HitEffects::EffectExpolsionFirebomb(Vector3 at) { ShowIfSeen(effects.m_effectExplosionFirebomb, at); }
void HitEffects::EffectExpolsionPoison(Vector3 at) { ShowAt(effects.m_effectExplosionPoison, at); }
// Takes no position: the template's local position becomes the place of the copy. The result is
// removed after LIFE_SECONDS, so a caller that keeps it must expect it to be gone.
Ref<Object> HitEffects::EffectExpolsionPoisonDot() {
    const Ref<Object>& original = effects.m_effectExplosionPoisonDot;
    return original ? ShowAt(original, original->LocalPosition()) : Ref<Object>();
}
Ref<Object> HitEffects::EffectHitFire(Vector3 at) { return ShowAt(effects.m_effectHitFire, at); }
void HitEffects::EffectHitOil(Vector3 at) { ShowAt(effects.m_effectHitOil, at); }
void HitEffects::EffectHitLandOil(Vector3 at) { ShowIfSeen(effects.m_effectLandHitOil, at); }
void HitEffects::EffectHitTomato(Vector3 at) { ShowIfSeen(effects.m_effectHitTomato, at); }
void HitEffects::EffectHitLandTomato(Vector3 at) { ShowIfSeen(effects.m_effectLandHitTomato, at); }
void HitEffects::EffectFireworkFail(Vector3 at) { ShowIfSeen(effects.m_effectFireworkFail, at); }
void HitEffects::EffectFireworkSpark(Vector3 at) { ShowIfSeen(effects.m_effectFireworkSpark, at); }

void HitEffects::EffectHitPhoton(Vector3 at, Vector3 scale) {
    if (!effects.m_effectHitPhoton || !IsSeen(at)) return;
    // Only x of the scale counts and it becomes the size on each axis, with 1.5 as the minimum: x
    // = 0.8 gives 1.5, x = 2 gives 2. ShowAt can't return null here because the template was
    // tested above.
    ShowAt(effects.m_effectHitPhoton, at)->SetLocalScale(Vector3(std::max(1.5f, scale.x)));
}

Ref<Object> HitEffects::EffectHitLand(Vector3 at, CommonDefine::eMapMaterialDustEffect ground) {
    if (!IsSeen(at)) return {};
    const Ref<Object> dust = LandManager::Instance().GetDustEffect(ground, at, {}, CommonDefine::eLandDustType::Hit);
    const Ref<AudioSource> source = dust ? dust->Get<AudioSource>() : Ref<AudioSource>();
    if (!source) return dust;
    // Mutes this impact if the last audible one began less than 0.06 seconds ago; its dust stays.
    // A muted source isn't remembered, so the gap counts from the last audible impact: with hits
    // at 0, 0.04 and 0.08 seconds, the second is silent and the third sounds again.
    if (m_newestLandSource && m_newestLandSource->IsPlaying() && m_newestLandSource->Time() < MIN_LAND_SOUND_GAP)
        source->Stop();
    else
        m_newestLandSource = source;
    AudioMixerManager::Instance().SettingMixer(source, AudioMixerType::Background);
    return dust;
}

// -- in front of the local player's camera

void HitEffects::EffectHitMe() { ShowOnScreen(effects.m_effectHitMe); }
void HitEffects::EffectHitCarMe() { ShowOnScreen(effects.m_effectHitCarMe); }
void HitEffects::EffectHItMePunch() {
    if (const Ref<Object> effect = ShowOnScreen(effects.m_effectPuchVehicleMe)) effect->SetLocalRotation({1, 0, 0, 0});
}
// Tests the range before the cast to size_t, which would turn a negative index into a huge one. An
// index without an entry shows nothing.
void HitEffects::EffectWeaponPrivate(int32_t index) {
    if (!Utility::IsOutOfRange(effects.m_effectWeaponPrivate, index))
        ShowOnScreen(effects.m_effectWeaponPrivate[size_t(index)]);
}

// -- effects with their own components

template <class Chain>
static Ref<Chain> AttachChain(const Ref<Object>& original, NetworkPlayer& firer, NetworkPlayer& target) {
    if (!original || !target.Character) return {};
    const Ref<Object> copy = original->Copy();
    target.Character->SetMeleeWeapon(copy);
    const Ref<Chain> chain = copy->Get<Chain>();
    // A copy without the expected component is destroyed, so that callers get either an
    // initialised chain or null.
    if (!chain) return copy->Destroy(), Ref<Chain>();
    chain->Init(&firer, &target);
    if (firer.Character) chain->SetShootTrans(firer.Character->BodyObject);
    return chain;
}
Ref<HarpoonChain> HitEffects::EffectHitChain(NetworkPlayer& firer, NetworkPlayer& target) {
    return AttachChain<HarpoonChain>(effects.m_effectHitChain, firer, target);
}
Ref<VampireChain> HitEffects::EffectHitBloodStraw(NetworkPlayer& firer, NetworkPlayer& target) {
    return AttachChain<VampireChain>(effects.m_effectHitBloodStraw, firer, target);
}
// Sets no position, owner or time limit on the cloud. A copy without a ShockCloud is destroyed and
// gives null.
Ref<ShockCloud> HitEffects::EffectShockCloud() {
    const Ref<Object> cloudObject = effects.m_effectShockCloud ? effects.m_effectShockCloud->Copy() : Ref<Object>();
    if (!cloudObject) return {};
    const Ref<ShockCloud> cloud = cloudObject->Get<ShockCloud>();
    if (!cloud) cloudObject->Destroy();
    return cloud;
}
Ref<Object> HitEffects::CreateWeaken() { return effects.m_objectWeaken ? effects.m_objectWeaken->Copy() : nullptr; }
Ref<Object> HitEffects::CreateFireworkBullet() {
    return effects.m_objectFireworkBullet ? effects.m_objectFireworkBullet->Copy() : nullptr;
}

void HitEffects::PlayEffectCoin_1st(bool on) {
    // Stops the previous run first, so that the old routine can't hide the coins too early: after
    // calls at 0 and 2 seconds they are shown until 5, not until 3.
    Me().Stop("coins");
    if (on)
        Me().Start("coins", ForAWhile(COIN_SECONDS, [coin = effects.m_effectCoin](bool shown) { Show(coin, shown); }));
}

// -- sounds

void HitEffects::PlayAudio(const Ref<AudioClip>& clip, float volume) {
    if (clip) AudioManager::Instance().PlayAudioClip(clip, volume, AudioType::Effect);
}
// Relies on Random::Int leaving out its upper bound: with three clips the index is 0, 1 or 2. An
// empty list plays nothing.
void HitEffects::PlayAudio(const std::vector<Ref<AudioClip>>& clips, float volume) {
    if (!clips.empty()) PlayAudio(clips[size_t(Random::Int(0, int(clips.size())))], volume);
}
void HitEffects::PlayAudioHeal() {
    // Starts over instead of letting two heal sounds overlap. Playing and stopping both go through
    // AudioMixerManager with the same clip, whereas PlayAudio uses AudioManager.
    StopAudioHeal();
    AudioMixerManager::Instance().PlayAudioClip(effects.m_audioHeal, AudioType::Effect, AudioMixerType::Background);
}
void HitEffects::StopAudioHeal() {
    AudioMixerManager::Instance().StopAudioClip(effects.m_audioHeal, AudioType::Effect);
}
void HitEffects::PlayAudioRebirth() { PlayAudio(effects.m_audioRebirth, 1); }
void HitEffects::PlayAudioThunder() { PlayAudio(effects.m_thunder, 1); }

// -- confirmed hits

void HitEffects::PlayEffectAndSound(const CPData_NotifyDamageInfo& data) {
    const Ref<NetworkPlayer> victim = Me().FindPlayer(data.VictimPID), attacker = Me().FindPlayer(data.AttackerPID);
    if (!victim || !attacker) return;
    const CBattleEquipInfo* item = victim->FindEquip(data.HitEquipID);
    if (!item) return;
    const EEquipType hitItemType = item->Type;
    // Comes before the test for the local attacker, so a player who hits himself still gets the
    // screen effects but not PlayEffectSound.
    if (victim->IsMy()) ShowHitOnLocalPlayer(*victim, data, hitItemType);

    // Null if the attacker has no such weapon. PlayEffectSound then receives the null weapon.
    const Ref<Weapon> weapon = attacker->FindWeapon(eWeaponType(data.WeaponID));
    if (victim->IsMy() && weapon) weapon->ShowHitOnLocalPlayer(Me());
    if (data.AttackerPID == AccountManager::Instance().PID()) return;
    victim->PlayEffectSound(hitItemType, weapon, float(victim->CharHP.HP));
}

void HitEffects::ShowHitOnLocalPlayer(NetworkPlayer& me, const CPData_NotifyDamageInfo& data, EEquipType hitItemType) {
    me.actionHitDamageForTutorial(me.ID);
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->PlayDamageIndicator(data.AttackerPID);
    display->PlaySideDamage(data.AttackerPID);

    int32_t hitEffect = -1, animation = 0;
    CommonDefine::GetWeaponValues(data.WeaponID, hitEffect, animation);
    const bool isHeadHit = hitItemType == EEquipType::Helmet,
               isRiderHit = isHeadHit || hitItemType == EEquipType::Armor;
    const Ref<UIIngameProfile> badge = me.UiProfile();
    if (isHeadHit && badge) badge->PlayHeadshot();
    // The weapon's own effect replaces the general one: with hitEffect 2 a helmet hit shows entry
    // 2 and no HitChar, with -1 it calls HitChar(true). An ID beyond the list shows nothing, since
    // EffectWeaponPrivate has no fallback.
    if (hitEffect >= 0)
        EffectWeaponPrivate(hitEffect);
    else if (isRiderHit)
        display->HitChar(isHeadHit);
    else
        EffectHitCarMe();
    if (Me().m_weapon) Me().m_weapon->Damage();
    CameraManager::Instance().Shake();
    const Ref<NetworkPlayer> attacker = Me().FindPlayer(data.AttackerPID);
    const Ref<Weapon> weapon = attacker ? attacker->FindWeapon(eWeaponType(data.WeaponID)) : Ref<Weapon>();
    // A weapon that moves its victim rules out the dodge, which would be a second movement on top.
    // An unknown attacker or weapon counts as one that doesn't.
    if (!weapon || !weapon->MovesVictim()) DodgeAfterHit(me);
}

void HitEffects::DodgeAfterHit(NetworkPlayer& me) {
    const Ref<VehicleObject> vehicle = me.Vehicle;
    if (me.IsMelee() || me.IsFetter() || me.IsStun() || !vehicle || !vehicle->IsDodgePossible()) return;
    // Depends on the order of eLevel: a level placed before Fixed would also permit the dodge.
    if (vehicle->MoveLevel <= VehicleObject::eLevel::Fixed) vehicle->PlayMoveHitDeodge({});
}
