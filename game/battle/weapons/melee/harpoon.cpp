/*
 * Shoots a bolt on a rope, attaches it to the player it hits and keeps it there during the pull.
 * The bow passes the start of the rope and the time limit before the launch. A bolt that hits
 * nothing in time, or hits the ground or a supply box, is destroyed. On a player, only the local
 * player's bolt with a pull effect goes through Pull, which reports the damage and may set
 * m_victim; the others just stay for the duration of the effect. The bolt moves nobody: dragging
 * an object is the work of HarpoonLink.
 */
#include "game/battle/weapons/melee/harpoon.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/melee/rope.h"
#include "game/foundation/sound_switch.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"

COMPONENT(HarpoonBow, Launcher)
COMPONENT(Harpoon, Projectile)
COMPONENT(HarpoonLink, MonoBehaviourObject)

using namespace CommonDefine;
using NORQ::ReferenceTable::DataManager;

// -- the bow

void HarpoonBow::Preparing(float seconds) {
    Launcher::Preparing(seconds);
    // The bolt on the bow is hidden after a shot, so preparing, reloading and cancelling each have
    // to show it again.
    Utility::SetActive(objHarpoon, true);
}

void HarpoonBow::Idle() {
    Launcher::Idle();
    PlaySound(State::IDLE);
    PlayVOXSound(State::IDLE);
}

void HarpoonBow::Pull() {
    Launcher::Pull();
    PlayVOXSound(State::PULL);
}

Vector3 HarpoonBow::Shoot() {
    ZoomOut();
    m_state = State::SHOOT;
    // Without a player or an aim centre there is no bolt, but the use still goes through PostFire.
    if (const Ref<Projectile> bolt = Player() && m_aimCenter ? CreateShot(m_aimCenter->Position()) : nullptr) {
        bolt->SetShootTrans(m_aimCenter);
        // Limits the flight: if the function returns 2, a bolt that hits nothing disappears after
        // 3 seconds. OnFire starts the countdown, so this must be set before Launch.
        bolt->SetShootingDelay(GetShootingDelayPlusAniTime(Player()) + 1);
        Launch(bolt, AimDirection());
    }
    PostFire([this] { Utility::SetActive(objHarpoon, false); }, 1);
    return AimDirection();
}

void HarpoonBow::Reloading(float seconds) {
    Launcher::Reloading(seconds);
    Utility::SetActive(objHarpoon, true);
}

void HarpoonBow::Cancel() {
    Launcher::Cancel();
    // Destroys a bolt that is still out, and so ends the pull it is timing.
    if (m_lastShot) m_lastShot->Clear();
    Utility::SetActive(objHarpoon, true);
}

// -- the bolt on its rope

void Harpoon::OnFire(Vector3 direction) {
    m_fireTime = m_shootingDelay;
    StartFlight(direction, ARROW_FORCE);
}

// Has three phases after drawing the rope: a victim means a pull, m_fireTime from 0 up means a
// flight, and a negative m_fireTime without a victim means that the bolt is stuck and waits for
// its delayed removal.
void Harpoon::OnLateFrame() {
    StretchRope(m_harpoonLine, LineRootTrans);
    if (m_victim) return UpdatePull();
    if (m_fireTime < 0) return;
    m_fireTime -= WorldClock().delta;
    if (m_fireTime < 0) Clear();
}

void Harpoon::TriggerEnterImpl(Collider& other, CollisionType kind) {
    // Ends the countdown, which would otherwise destroy the bolt while it is stuck to its target.
    m_fireTime = -1;
    if (m_rdbody) m_rdbody->Freeze();
    // One bolt makes one hit, so further contacts are switched off.
    if (m_trigger) m_trigger->SetEnabled(false);
    if (IsLandOrOther(other, kind)) return Clear();
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
    if (!hit.Victim) return HitSupplyBox(other, kind, hit);
    CalculateDamage(other, kind, hit);
    AttachTo(other, hit);

    const auto pullEffect = GetWeaponEffectValue(int32_t(m_weaponType), m_weaponLevel, EEffectType::InPull);
    // Duration is in milliseconds: 3000 gives 3 seconds. Without a pull effect the time is 0, and
    // the bolt is removed without a stay.
    m_pullTime = pullEffect ? float(pullEffect->Duration) * 0.001f : 0;
    if (hit.isSendProtocol && m_ownPlayer && m_ownPlayer->IsMy() && pullEffect)
        Pull(other, kind, hit);
    else
        Host()->DestroyAfter(m_pullTime);
}

// Takes every hit without a victim. Only a supply box gets damage, but the bolt is destroyed in
// any case.
void Harpoon::HitSupplyBox(Collider& other, CollisionType kind, const Damage& hit) {
    if (kind == CollisionType::SupplyBox) {
        if (const Ref<GameManager> battle = GameManager::Instance_noneCreate()) battle->EffectHitCar(hit.effectPos);
        OnDamage(kind, other, hit);
    }
    Clear();
}

// Attaches to the hit part of the rider, else to the vehicle's body, since other parts can break off.
void Harpoon::AttachTo(Collider& other, const Damage& hit) {
    const Ref<CharacterObject> rider = hit.Victim->Character;
    const bool isHead = hit.damageParts == eDamageParts::CHAR_HEAD;
    if (const Ref<Object> part = rider && hit.isChar ? (isHead ? rider->HeadObject : rider->BodyObject) : nullptr) {
        Host()->SetParent(part);
        return _localPosition({0, 0, 0});
    }
    const Ref<VehicleObject> vehicle = hit.Victim->Vehicle;
    if (const Ref<Collider> body = vehicle ? vehicle->FindCollider("car body") : nullptr) {
        // Takes the point on the body before the parent changes and sets it as a world position
        // afterwards, so that the new parent can't shift the bolt.
        const Vector3 at = body->ClosestPoint(_position());
        Host()->SetParent(body->Host());
        return _position(at);
    }
    // Reached without a body collider. A part that belongs to the vehicle is replaced by the
    // player's object.
    Host()->SetParent(vehicle && vehicle->IsParts(other.Host()) ? hit.Victim->Host() : other.Host());
}

void Harpoon::Pull(Collider& other, CollisionType kind, Damage hit) {
    // The damage was passed by value, so this change stays within this method.
    hit.weaponType = eWeaponType::HARPOON;
    const Ref<NetworkPlayer> victim = hit.Victim;
    // Read before OnDamage, so that the effects of this very hit can't change the answer.
    const bool canPull =
        !victim->IsShield && !victim->IsInvincibility() && !victim->IsRunning && victim->State() != eState::PULL;
    OnDamage(kind, other, hit);
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate()) battle->EffectHitCar(hit.effectPos);
    PlayOnce(m_audioSmash);
    // The damage counts even if no pull follows; the bolt then stays for half a second.
    if (!canPull) return Host()->DestroyAfter(0.5f);
    AudioMixerManager::Instance().PlayAudioClip(AudioClipManager::Instance().Get("VOX_SMASH"), AudioType::Voice,
                                                AudioMixerType::Background);
    PlayOnce(m_audioPull);
    // From the next late frame on, this makes OnLateFrame run the pull.
    m_victim = victim;
}

void Harpoon::UpdatePull() {
    // Repeats the clip for as long as the pull lasts.
    if (m_audioSource && !m_audioSource->IsPlaying()) PlayOnce(m_audioPull);
    m_pullTime -= WorldClock().delta;
    const auto hasEscapedOrDied = [](const Ref<NetworkPlayer>& player) {
        return !player || player->IsRunning || player->IsDeath;
    };
    if (m_pullTime > 0 && !hasEscapedOrDied(m_victim) && !hasEscapedOrDied(m_ownPlayer)) return;
    if (m_audioSource) m_audioSource->Stop();
    Clear();
}

void Harpoon::PlayOnce(const Ref<AudioClip>& clip) const { PlayIfSoundOn(m_audioSource, clip); }

// -- dragging

void HarpoonLink::Exec_HarpoonLink(Ref<Object> shooter, Ref<Object> victim, Ref<Object> linker) {
    m_shooter = std::move(shooter);
    m_victim = std::move(victim);
    m_linker = std::move(linker);
    // The name makes a new call replace a drag that is still running.
    Restart("coBeDragged", coBeDragged(m_victim, m_linker, {}));
}

Routine HarpoonLink::coBeDragged(Ref<Object> from, Ref<Object> to, std::function<void()> callback) {
    if (!from) co_return;
    const Vector3 start = from->Position();
    Vector3 at = start;
    for (const double startTime = WorldClock().now; from && to; co_await NextFrame()) {
        // Share of the time that has passed: with a MoveTime of 5, it is 0.5 after 2.5 seconds.
        const float rate = float(WorldClock().now - startTime) / MoveTime;
        Vector3 offset = at - to->Position();
        offset.y = 0;
        // The goal lies 30 units from the target, on the side where the object is now, and 16
        // units above it. It is computed again each frame, so it follows a moving target.
        const Vector3 goal = to->Position() + Normalized(offset) * 30.f + Vector3(0, 16, 0);
        // Interpolates from the start, not from the last position, so progress is even. From rate
        // 1 on, the object sits at the goal.
        at = Lerp(start, goal, std::min(rate, 1.f));
        from->SetPosition(at);
        // The exchange empties the callback, so it runs once, while the loop goes on until either
        // object is gone.
        if (rate >= 1 && callback) std::exchange(callback, nullptr)();
    }
}
