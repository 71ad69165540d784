/*
 * Shoots a bolt that sticks to a player and drains health over time. The bow keeps one bolt in
 * play and delays its reload until that bolt is gone. In the bolt, OnFire starts a timed flight, a
 * trigger hit ends it, and BeginDrain fills m_drain and starts the routine that sends damage
 * packets. From then on OnLateFrame checks whether the drain must stop, and EndDrain sends the
 * release and clears the bolt. Drops that run along the line are separate objects that destroy
 * themselves.
 */
#include "game/battle/weapons/melee/vampire.h"

#include "core/flag.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/melee/rope.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/presentation/audio_manager.h"

COMPONENT(VampireBow, Launcher)
COMPONENT(VampireBall, MonoBehaviourObject)
COMPONENT(Vampire, Projectile)
COMPONENT(VampireLink, MonoBehaviourObject)

using namespace CommonDefine;

static constexpr float BOLT_SECONDS = 1;  // from the end of the shot's clip to the reload, unless the bolt stays longer

// -- the bow

void VampireBow::Ready() {
    LetTouchesTurnView();
    m_state = State::READY;
    Utility::SetActive(objVampire, true);  // still hidden if the player changed weapons before the reload
    Preparing(PlayAnim(State::READY));
}

void VampireBow::Idle() {
    StopSound(State::HIT);
    Launcher::Idle();
    PlaySound(State::IDLE);
    PlayVOXSound(State::IDLE);
}

void VampireBow::Pull() {
    Launcher::Pull();
    PlayVOXSound(State::PULL);
}

Vector3 VampireBow::Shoot() {
    m_state = State::SHOOT;
    if (m_lastShot) m_lastShot->Clear();  // only one bolt at a time
    // Without a player or an aim centre no bolt is made, but the use is still spent and the reload
    // still follows.
    if (const Ref<Projectile> bolt = Player() && m_aimCenter ? CreateShot(m_aimCenter->Position()) : nullptr) {
        bolt->SetShootTrans(m_aimCenter);
        // The bolt is an object of its own and reports later, so the callback checks that the bow
        // is still there.
        bolt->SetHitCallback([bow = Ref<VampireBow>(this)](CollisionType kind, int) {
            if (bow) bow->OnHit(kind);
        });
        Launch(bolt, AimDirection());
    }
    --m_ammo.usesLeft;
    // Starts the reload time now, so that it also passes if the player changes weapons.
    m_ammo.reloadEnd = WorldClock().now + BOLT_SECONDS + GetRefReloadCooltime(Player()) * 0.001f;
    PlaySound(State::SHOOT);
    PlayVOXSound(State::SHOOT);
    DelayState(PlayAnim(State::SHOOT), [this] {
        Utility::SetActive(objVampire, false);
        DelayState(BOLT_SECONDS, [this] {
            // If no further shot is possible, the bow leaves its own cycle and hands over to
            // ChangeCombat.
            if (IsPossible()) return void(Restart("ReloadWhenBoltIsGone", ReloadWhenBoltIsGone()));
            StopAll();
            ChangeCombat();
        });
    });
    return AimDirection();
}

Routine VampireBow::ReloadWhenBoltIsGone() {
    // A drain can keep the bolt alive far beyond BOLT_SECONDS. The wait lasts one frame at least,
    // even if the bolt is already gone.
    do co_await NextFrame();
    while (m_lastShot);
    OnReload();
}

void VampireBow::Reload() {
    m_state = State::RELOAD;
    StopSound(State::HIT);
    PlaySound(State::RELOAD);
    PlayVOXSound(State::RELOAD);
    const Ref<GameManager> battle = Battle();
    const float seconds = PlayAnim(State::RELOAD, battle ? battle->RELOAD_SPEED : 1);
    m_ammo.reloadEnd = WorldClock().now + seconds;
    Reloading(seconds);
    Utility::SetActive(objVampire, true);
    PostReload(seconds);
}

void VampireBow::OnHit(CollisionType kind) {
    // Ground and shields give the shooter no hit clip or sound.
    if (kind == CollisionType::Land || kind == CollisionType::Shield) return;
    PlayAnim(State::HIT);
    PlaySound(State::HIT);
}

void VampireBow::Cancel() {
    // A bolt that is still out would go on without its bow, so it is removed first.
    if (m_lastShot) m_lastShot->Clear();
    Utility::SetActive(objVampire, true);
    Launcher::Cancel();
}

void VampireBow::DeactiveWeapon() {
    if (m_lastShot) m_lastShot->Clear();
    Launcher::DeactiveWeapon();
}

// -- the bolt

void Vampire::OnFire(Vector3 direction) {
    // Seconds of flight before a bolt that hits nothing is cleared.
    m_fireTime = 3;
    StartFlight(direction, ARROW_FORCE);
}

void Vampire::OnLateFrame() {
    // Points the bolt along its path. A zero velocity has no direction, so the last one is kept.
    if (m_rdbody && !m_rdbody->isKinematic && m_rdbody->velocity != Vector3(0)) Host()->SetForward(m_rdbody->velocity);
    StretchRope(m_vampireLine, LineRootTrans);
    if (!m_isLocalShot && Host()->Parent()) _localPosition({0, -3, 10});
    if (m_isOnlyPosLink && m_colliderTrans) _position(m_colliderTrans->Position());
    // A negative value means that the timer is off. A hit sets it to -1, so a drain may last
    // longer than the flight limit.
    if (m_fireTime >= 0 && (m_fireTime -= WorldClock().delta) < 0) return Clear();
    if (m_drain) CheckDrainEnd();
}

void Vampire::TriggerEnterImpl(Collider& other, CollisionType kind) {
    m_fireTime = -1;
    if (m_rdbody) m_rdbody->Freeze();
    // The first contact decides; with the trigger off, the bolt cannot pick up a second target.
    if (m_trigger) m_trigger->SetEnabled(false);
    if (IsLandOrOther(other, kind)) return Clear();
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
    const Ref<NetworkPlayer> victim = hit.Victim;
    // Something that takes damage but is no player gets a single hit and no drain.
    if (!victim) {
        OnDamage(kind, other, hit);
        return Clear();
    }
    m_colliderTrans = victim->Host();
    // The bolt now travels with the victim, and the line stretches after it.
    Host()->SetParent(victim->Host());
    CalculateDamage(other, kind, hit);
    // The shooter's own game reports the hit. Where this does not apply, the bolt goes straight on
    // to the drain.
    if (hit.isSendProtocol && m_ownPlayer && m_ownPlayer->IsMy()) {
        hit.weaponType = eWeaponType::VAMPIRE;
        // Read before OnDamage, which could change the victim's state. A blocked hit leaves the
        // bolt in place for half a second and starts no drain.
        const bool isHitBlocked = victim->IsShield || victim->IsInvincibility();
        OnDamage(kind, other, hit);
        if (isHitBlocked) return Host()->DestroyAfter(0.5f);
    }
    BeginDrain(hit);
}

// -- draining the victim's health

void Vampire::BeginDrain(const Damage& hit) {
    const auto drainEffect = GetWeaponEffectValue(int32_t(m_weaponType), m_weaponLevel, EEffectType::DotDamage);
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    if (!drainEffect || !m_ownPlayer || !battle) return Clear();
    const float seconds = float(drainEffect->Duration);  // in seconds, unlike other effects
    // The running state of both players is stored, because CheckDrainEnd ends the drain as soon as
    // either one differs from it.
    m_drain = Drain{hit, seconds, m_ownPlayer->IsRunning, hit.Victim->IsRunning};
    Restart("coVampierChain", coVampierChain(hit, seconds, float(drainEffect->Value1) * 0.001f));
}

Routine Vampire::coVampierChain(Damage hit, float seconds, float interval) {
    float nextDamageTime = 0;
    for (float time = 0; time < seconds; co_await NextFrame()) {
        time += WorldClock().delta;
        // The first packet goes out in the first frame. With an interval of 0.5 seconds the next
        // ones are due at 0.5, 1.0 and so on; adding to the due time and not to the current time
        // keeps late frames from shifting the rhythm.
        if (nextDamageTime > time) continue;
        nextDamageTime += interval;
        Send(ePacket::VAMPIRE_DOT, hit);
        // The damage does not depend on the drops, which are skipped if their template or the line
        // is missing.
        if (!m_VampireBall || !m_vampireLine) continue;
        const Ref<Object> bloodDrop = m_VampireBall->Host()->Copy(m_vampireLine->Host());
        bloodDrop->SetActive(true);
        bloodDrop->Get<VampireBall>()->Init(LineRootTrans, m_vampireLine->Host());
    }
}

void Vampire::CheckDrainEnd() {
    Drain& drain = *m_drain;
    drain.secondsLeft -= WorldClock().delta;
    const auto isGone = [](const Ref<NetworkPlayer>& player, bool wasRunning) {
        return !player || player->IsDeath || player->IsRunning != wasRunning;
    };
    const bool isVictimGone = isGone(drain.hit.Victim, drain.isVictimRunning);
    // The release is sent if the time runs out or the owner is gone, but not if the victim is.
    if (drain.secondsLeft <= 0 || isVictimGone || isGone(m_ownPlayer, drain.isOwnerRunning)) EndDrain(!isVictimGone);
}

void Vampire::EndDrain(bool sendsRelease) {
    // Needs a running drain, since the value is read without a check. Emptying m_drain first keeps
    // OnLateFrame from ending the same drain twice.
    const Drain drain = *std::exchange(m_drain, std::nullopt);
    // Stopped before the release, so that no damage packet follows it.
    Stop("coVampierChain");
    if (sendsRelease) Send(ePacket::VAMPIRE_RELEASE, drain.hit);
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    // A harpoon that is pulling the player must not let go.
    if (m_ownPlayer && m_ownPlayer->State() != eState::PULL) m_ownPlayer->ChangeState(eState::IDLE);
    if (const Ref<NetworkPlayer> attacker = battle ? battle->FindPlayer(drain.hit.id) : nullptr)
        attacker->StopContinutyDamage();
    if (m_audioSource) m_audioSource->Stop();
    Clear();
}

void Vampire::Send(ePacket type, const Damage& hit) const {
    UnitControl packet = QueltoNetwork::Packet(type);
    packet.sender = packet.refID = hit.id;
    packet.receiver = hit.Victim ? hit.Victim->ID : 0;
    // The answer may arrive after the bolt is destroyed, so the callback holds the victim itself
    // and nothing of the bolt.
    QueltoNetworkExtension::SendMessage(packet, [victim = hit.Victim](const UnitControl& answer) {
        if (victim) victim->OnPacket(answer, AT_ONCE);
    });
}

// -- a drop of blood on the line

void VampireBall::Init(Ref<Object> from, Ref<Object> to) {
    m_from = std::move(from);
    m_to = std::move(to);
    m_time = 0;
    // Placed on the line at once, so that the drop does not show elsewhere before its first frame.
    if (m_to) _position(m_to->Position());
}

void VampireBall::OnLateFrame() {
    m_time += WorldClock().delta;
    // Also keeps the division below from meeting a duration of 0.
    if (!m_from || !m_to || m_time >= m_maxTime) return Host()->Destroy();
    const Vector3 line = m_from->Position() - m_to->Position();
    // The drop runs from m_to towards m_from: at half its time it is in the middle. Both ends are
    // read anew in each frame, so it stays on the line while they move.
    _position(m_to->Position() + line * (m_time / m_maxTime));
    if (line != Vector3(0)) Host()->SetForward(line);
}

// A further call replaces all three references.
void VampireLink::Exec_VampireLink(Ref<Object> shooter, Ref<Object> victim, Ref<Object> linker) {
    m_shooter = std::move(shooter);
    m_victim = std::move(victim);
    m_linker = std::move(linker);
}
