/*
 * Throws a hammer that turns back after a hit or after two seconds and then flies to its owner.
 * The hammer is a state machine driven by OnFrame, from SHOT through HIT and RETURN to ARRIVAL. It
 * talks to the weapon through two callbacks that Shoot sets before the launch: onStartReturn
 * schedules the sounds, and onReturn starts the reload when the hammer is close. OnReload and
 * Reload are empty, so the reload depends on that second call.
 */
#include "game/battle/weapons/melee/mjollnir.h"

#include <algorithm>

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/sound_switch.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/sound/audio_mixer_manager.h"

COMPONENT(Mjollnir, Launcher)
COMPONENT(MjollnirBullet, Projectile)

using namespace CommonDefine;

static constexpr float RETURN_SPEED = 1200, HAMMER_FORCE = 44000;

// -- the weapon

void Mjollnir::Idle() {
    EnableEffects(true);
    Launcher::Idle();
}

Vector3 Mjollnir::Shoot() {
    ZoomOut();
    m_state = State::SHOOT;
    const Ref<Object> muzzle = GetArm() ? Muzzle() : Ref<Object>();
    const Ref<Projectile> shot = muzzle ? CreateShot(muzzle->Position()) : Ref<Projectile>();
    if (const Ref<MjollnirBullet> hammer = shot.As<MjollnirBullet>()) {
        hammer->onReturn = {this, &Mjollnir::Return};
        hammer->onStartReturn = {this, &Mjollnir::StartReturn};
        hammer->isActiveDamage = true;
    }
    if (shot) Launch(shot, AimDirection());
    PostFire();
    if (!shot) DelayState(GetAnimLength(State::SHOOT), [this] { Return(0); });  // no hammer returns to start the reload
    return AimDirection();
}

// Replaces the usual steps after a shot: it plays the clip and takes off one shot, but starts no
// reload. Delay and callback are ignored.
void Mjollnir::PostFire(float, RandomClip isRandom, OnDone) {
    if (m_rows.weapon)
        PlayAnimByTime(State::SHOOT, GetRefShootingDelay(Player()) * 0.001f, 0, isRandom);
    else
        PlayAnim(State::SHOOT, 1, 0, isRandom);
    --m_ammo.shotsLeft;
}

// After the throw, this only ends the zoom: the hammer still comes back, and its return starts the reload.
void Mjollnir::Cancel() {
    if (m_lastShot)
        ZoomOut();
    else
        Launcher::Cancel();
}

// Times catchSound to end delayCatchSound seconds before the arrival. For a flight of 1.5 s, a
// clip of 0.6 s and a delay of 0.2 s, it starts after 0.7 s, and flySound fills the wait. For a
// flight of 0.5 s the result is -0.3, so catchSound starts at once and flySound is left out.
void Mjollnir::StartReturn(float flightTime) {
    if (!flySound || !catchSound) return;
    const float catchStart = flightTime - (catchSound->Length() + delayCatchSound);
    if (catchStart > 0.4f) PlayReloadSound(flySound, 0);
    PlayReloadSound(catchSound, std::max(catchStart, 0.f));
}

void Mjollnir::PlayReloadSound(Ref<AudioClip> clip, float delay) {
    const auto playClip = [clip] {
        AudioMixerManager::Instance().PlayAudioClip(clip, AudioType::Effect, AudioMixerType::Background);
    };
    if (delay > 0)
        Start(After(delay, playClip));
    else
        playClip();
}

void Mjollnir::Return(float startTime) {
    // If PreReload returns 2 and startTime is 0.1, 1.9 seconds are left. The lower limit covers a
    // start time beyond the whole reload.
    const float timeLeft = std::max(PreReload(FIRST_CLIP, startTime) - startTime, 0.f);
    Reloading(timeLeft);
    PostReload(timeLeft);
}

// -- the hammer

Vector3 MjollnirBullet::ReturnPosition() const {
    // Without an owner the target is the turning point itself. The distance is then 0, so the
    // hammer reports its return and disappears instead of waiting.
    if (!m_ownPlayer) return m_hitPosition;
    return m_ownPlayer->_position() + (m_ownPlayer->IsMy() ? Vector3(5, 17.5f, 0) : Vector3(3, 10, 0));
}

void MjollnirBullet::OnFire(Vector3 direction) {
    StartFlight(direction, HAMMER_FORCE);
    if (rotationAnimation) rotationAnimation->Play();
    if (trailObject) trailObject->SetLocalPosition(shotTrailPosition);
    m_isCallback = false;
    m_step = Step::SHOT;
    if (m_audioSource) m_audioSource->clip = shotSound;
    PlayAudio();
    Restart("return", After(2, [this] { EndOutwardFlight(); }));
}

void MjollnirBullet::EndOutwardFlight() {
    if (trailObject) trailObject->SetLocalPosition(returnTrailPosition);
    m_step = Step::HIT;
}

void MjollnirBullet::TriggerEnterImpl(Collider& other, CollisionType kind) {
    // Otherwise the timer could fire on the way back and set the step to HIT, which would begin
    // the return again.
    Stop("return");
    if (m_rdbody) m_rdbody->Freeze();
    if (m_trailRenderer) m_trailRenderer->SetEnabled(false);
    if (m_trigger) m_trigger->SetEnabled(false);
    PlayIfSoundOn(m_audioSource, returnSound);
    // Comes before the check below, so that the hammer also returns from the ground and from hits
    // that deal no damage.
    EndOutwardFlight();
    if (IsLandOrOther(other, kind) || (!isActiveDamage && !m_isLocalShot)) return;
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
    CalculateDamage(other, kind, hit);
    OnDamage(kind, other, hit);
}

void MjollnirBullet::OnFrame() {
    switch (m_step) {
        case Step::SHOT: return Projectile::OnFrame();
        case Step::HIT: return BeginReturn();
        case Step::RETURN: return FlyBack();
        // The hammer is destroyed one frame after it arrives.
        case Step::ARRIVAL: m_step = Step::NONE; return Host()->Destroy();
        default: return;
    }
}

void MjollnirBullet::BeginReturn() {
    // Repeated here because a flight that ends by the timer hasn't been through TriggerEnterImpl.
    if (m_rdbody) m_rdbody->Freeze();
    if (m_trigger) m_trigger->SetEnabled(false);
    // Must be set before ReturnPosition is called, which falls back on it.
    m_hitPosition = _position();
    m_time = 0;
    // At 1200 units per second, 600 units take 0.5 s. The duration stays fixed even if the owner
    // moves, so the real speed varies.
    m_maxTime = distance(m_hitPosition, ReturnPosition()) / RETURN_SPEED;
    if (rotationAnimation) {
        rotationAnimation->Stop();
        rotationAnimation->Host()->SetLocalAngles(returnRotation);
    }
    if (onStartReturn) onStartReturn(m_maxTime);
    m_step = Step::RETURN;
}

void MjollnirBullet::FlyBack() {
    const Vector3 to = ReturnPosition(), offset = m_hitPosition - to;
    if (trailObject) trailObject->SetRotation({1, 0, 0, 0});
    // The offset points back to the turning point, so the hammer flies with its forward axis away
    // from the owner.
    if (offset != Vector3(0)) Host()->SetForward(offset);
    m_time += WorldClock().delta;
    _position(Lerp(m_hitPosition, to, m_maxTime > 0 ? std::min(m_time / m_maxTime, 1.f) : 1));
    const float distanceLeft = distance(_position(), to);
    if (!m_isCallback && distanceLeft < reloadDistance) {
        m_isCallback = true;
        // Makes up for the part of the reload distance already flown: with 170 of 200 units left,
        // 30 / 1200 = 0.025 s of the reload are skipped.
        if (onReturn) onReturn((reloadDistance - distanceLeft) / RETURN_SPEED);
    }
    // Checked after the callback, so that a long frame that jumps right to the owner still starts
    // the reload.
    if (distanceLeft < hideDistance) m_step = Step::ARRIVAL;
}
