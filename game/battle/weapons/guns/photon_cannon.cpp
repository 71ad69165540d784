/*
 * Charges during the touch and fires one shot whose size and damage follow the charge.
 * ActiveWeapon loads the time for a full charge, and OnPullEnd enters SHOOTWAIT, in which
 * UpdatePull adds up m_delayTime and finally sets b_pullMax. Shoot turns the charge into a
 * projectile and calls PostFire, which counts the shot and picks the animation. Idle and Shoot
 * clear the charge for the next touch. The photon object is shown by NpcAim for the weapons of
 * other players.
 */
#include "game/battle/weapons/guns/photon_cannon.h"

#include <algorithm>

#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/services/vibrator_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"
#include "game/rules/weapon_cycle.h"

COMPONENT(PhotonCannon, Launcher)

void PhotonCannon::OnWake() { Utility::SetActive(objEffect, false); }
void PhotonCannon::OnDisable() { HidePhoton(); }

void PhotonCannon::ActiveWeapon() {
    // The setting is in milliseconds: 1500 gives 1.5 seconds. Until this has run, m_maxDelay is 0
    // and the first frame of UpdatePull would count as fully charged.
    m_maxDelay = NORQ::ReferenceTable::DataManager::GetRefCommonconfigValueToFloat("TouchAndAimingTimeMax") * 0.001f;
    Utility::SetActive(pipe, true);
}

void PhotonCannon::DeactiveWeapon() {
    Utility::SetActive(pipe, false);
    Launcher::DeactiveWeapon();
}

void PhotonCannon::Ready() {
    LetTouchesTurnView();
    m_state = State::READY;
    const float seconds = PlayAnim(State::READY);
    Preparing(seconds);
    PostReady(seconds);
}

void PhotonCannon::Idle() {
    Utility::SetActive(objEffect, true);
    b_pullMax = false;
    m_delayTime = 0;
    HidePhoton();
    Launcher::Idle();
}

void PhotonCannon::OnPullEnd() {
    AnimationSpeed(State::SHOOTWAIT);
    m_state = State::SHOOTWAIT;
}

void PhotonCannon::UpdatePull() {
    if (m_state != State::SHOOTWAIT) return;
    // The time may pass the limit by less than one frame: with a limit of 1.5 and frames of 0.02
    // seconds, 1.49 becomes 1.51 and then stays. The sound for the full charge follows in the next
    // frame, once per touch thanks to b_pullMax.
    if (m_delayTime < m_maxDelay) {
        m_delayTime += WorldClock().delta;
    } else if (!b_pullMax) {
        b_pullMax = true;
        AudioMixerManager::Instance().PlayAudioClip(audioStateMax, AudioType::Effect, AudioMixerType::Weapon);
        PlayLoop(State::PULLMAX);  // replaces the charging sound
    }
    // Adds to the current rotation in each frame, so the body turns faster as the charge grows:
    // 2.5 degrees per frame after 1 second, 5 after 2.
    if (cannonBody)
        cannonBody->SetLocalRotation(cannonBody->LocalRotation() * AxisAngle({0, 1, 0}, m_delayTime * 2.5f));
}

float PhotonCannon::ChargeFraction() const { return CommonDefine::ChargeFraction(m_delayTime); }

Vector3 PhotonCannon::Shoot() {
    StopSound(State::PULL);
    StopSound(State::PULLMAX);
    ZoomOut();
    VibratorManager::PlayImpactLight();
    m_state = State::SHOOT;
    const Ref<Object> camera = CamTrans();
    const Ref<Arm> arm = GetArm();
    // Without a camera or an arm no projectile is created, but PostFire below still runs and
    // counts the shot.
    if (const Ref<Projectile> shot = camera && arm ? CreateShot(camera->Position() - Vector3(0, 2, 0)) : nullptr) {
        const int32_t attack = CommonDefine::BoostedDamage(BaseDamage(), FindEquip(Player(), serverWeaponID));
        // An attack of 200 at a charge of 0.25 gives 50. A very short touch at 0.001 gives 0.2,
        // which is cut to 0 and raised to 1, so a hit has at least some damage.
        const int32_t damage = std::max(1, int(ChargeFraction() * float(attack)));
        shot->SetShootTrans(arm->m_dummyAxeTrans);
        // The cannon may be gone when the shot lands, so the reference is tested before OnHit is
        // called.
        shot->SetHitAndRemove(true).SetHitCallback([self = Ref<PhotonCannon>(this)](CollisionType kind, int) {
            if (self) self->OnHit(kind);
        });
        // The scale is 3 at full charge. Below a sixth of the charge it stays at 0.5: a charge of
        // 0.1 would give only 0.3.
        shot->Host()->SetLocalScale(Vector3(std::max(0.5f, ChargeFraction() * 3)));
        shot->Fire(AimDirection(), m_weaponType, Level(), serverWeaponID, damage, m_slot);
    }
    // Must come before the two resets below, because PostFire reads both values.
    PostFire();
    b_pullMax = false;
    m_delayTime = 0;
    return AimDirection();
}

void PhotonCannon::PostFire(float delay, RandomClip, OnDone onDone) {
    PlaySound(State::SHOOT);
    // Copied for the delayed steps, since Shoot clears b_pullMax as soon as this method returns.
    const bool isFullyCharged = b_pullMax;
    // Starts the reload time now, so that it also passes if the player changes weapons.
    if (isFullyCharged) m_ammo.reloadEnd = WorldClock().now + GetRefReloadCooltime(Player()) * 0.001f;
    const float seconds = PlayAnim(m_delayTime >= m_maxDelay ? State::SHOOTCRITICAL : State::SHOOT);
    // A use is taken only when the magazine runs out: going from 3 to 2 shots costs no use, going
    // from 1 to 0 costs one.
    if (--m_ammo.shotsLeft <= 0) --m_ammo.usesLeft;
    // Two waits in a row: the animation, then the caller's delay, with onDone between them.
    DelayState(seconds, [this, delay, isFullyCharged, onDone = std::move(onDone)] {
        if (onDone) onDone();
        DelayState(delay, [this, isFullyCharged] { AfterShot(isFullyCharged && UsingMagazine() <= 0); });
    });
}

void PhotonCannon::OnHit(CollisionType kind) {
    if (kind != CollisionType::Land && kind != CollisionType::Shield) PlaySound(State::HIT);
}

void PhotonCannon::Cancel() {
    StopSound(State::PULL);
    StopSound(State::PULLMAX);
    Launcher::Cancel();
}

void PhotonCannon::HidePhoton() const {
    if (!photon) return;
    // The size is reset along with hiding, so that the ball starts from nothing when it is
    // activated again.
    photon->SetLocalScale({0, 0, 0});
    photon->SetActive(false);
}

void PhotonCannon::NpcAim() {
    HidePhoton();
    Utility::SetActive(photon, true);  // restarts its growth
}

void PhotonCannon::NpcFire() {
    Launcher::NpcFire();
    // Idle also hides the ball that NpcAim has shown.
    Idle();
}

void PhotonCannon::ShowAiming(CharacterObject& rider, bool isFirstAim) {
    if (isFirstAim) {
        rider.SetAnimation(CharacterObject::EAnimation::ShootWait);
        NpcAim();
    }
    WhenAimingEnds([this] { HidePhoton(); });
}
