/*
 * Fires scattered bullets as long as the touch lasts. Pull spins the gun up, OnPullEnd starts the
 * effects and the looped sound, and UpdatePull launches a bullet for each shot that
 * UseAmmoWhileHeld takes. Shoot launches none: it ends the burst and lets the gun run down to
 * Idle, while an empty magazine leads straight to Reload. ShowAiming, NpcAim and NpcFire show the
 * gun of another player with separate effects.
 */
#include "game/battle/weapons/guns/mini_gun.h"

#include <algorithm>

#include "game/battle/display/panel_ingame.h"
#include "game/battle/rider/character_object.h"
#include "game/foundation/utility_objects.h"
#include "render/effects.h"

COMPONENT(MiniGun, Gun)

void MiniGun::OnWake() { Utility::SetActive(smokeEffect, false); }

void MiniGun::DeactiveWeapon() {
    ActiveShootEffect(false);
    // Hides the smoke directly, since StopAll below would also end the timer that hides it later.
    ActiveSmokeEffect(false);
    StopSound(State::SHOOTWAIT);
    StopAll();
}

void MiniGun::Ready() {
    LetTouchesTurnView();
    m_state = State::READY;
    // A gun that is taken out empty starts its reload by itself after the READY animation.
    IdleOrReload(PlayAnim(State::READY));
}

void MiniGun::Idle() {
    ShowShell(false);
    Launcher::Idle();
}

void MiniGun::Pull() {
    Launcher::Pull();
    PlaySound(State::PULL);
}

void MiniGun::OnPullEnd() {
    Launcher::OnPullEnd();
    ActiveShootEffect(true);
    PlayLoop(State::SHOOTWAIT);
}

void MiniGun::UpdatePull() {
    if (!UseAmmoWhileHeld()) return;
    // Each bullet strays by up to 2 degrees per axis, and is removed by its hit.
    if (CamTrans()) FireBullet(Scatter(AimDirection(), m_aimCenter ? m_aimCenter : CamTrans(), 20), REMOVED_BY_HIT);
    // Tested after the bullet is launched, so the last round is still fired: when shotsLeft goes
    // from 1 to 0, the bullet and the reload fall in the same frame.
    if (m_ammo.shotsLeft > 0) return;
    ActiveShootEffect(false);
    ActiveSmokeEffect(true);
    Reload();
}

Vector3 MiniGun::Shoot() {
    ActiveShootEffect(false);
    ActiveSmokeEffect(true);
    StopSound(State::SHOOTWAIT);
    // Leaving SHOOTWAIT stops UseAmmoWhileHeld from taking more shots while the barrels run down.
    m_state = State::SHOOTEND;
    PlaySound(State::SHOOTEND);
    DelayState(PlayAnim(State::SHOOTEND), [this] { Idle(); });
    return AimDirection();
}

void MiniGun::Reload() {
    ZoomOut();
    StopSound(State::SHOOTWAIT);
    m_state = State::RELOAD;
    if (UsingMagazine() > 0) return DelayState(AnimationSpeed(State::PULL, -1), [this] { Idle(); });
    if (!IsPossible()) {
        StopAll();
        return ChangeCombat();
    }
    const float seconds = PlayReloadAndGetTime();
    // Kept as a point in time, not a duration: 3 seconds at clock 100 give 103. Launcher::Idle
    // compares it with the clock to see whether a reload is still running.
    m_ammo.reloadEnd = WorldClock().now + seconds;
    PlaySound(State::RELOAD);
    PostReload(seconds);
    DelayState(seconds, [this] {
        RefillMagazine();
        Idle();
    });
}

void MiniGun::Cancel() {
    if (const Ref<PanelIngame> display = GetDisplay()) display->EnableCrossHair(false);
    StopAll();
    StopSound(State::SHOOTWAIT);
    ActiveShootEffect(false);
    for (const Ref<ParticleSystem>& effect : {eff3rdFire, eff3rdCartridge})
        if (effect) effect->Stop();
    // Sets the IDLE state at once. The IDLE animation is started a second time below, after the
    // run-down has been shown.
    Idle();
    DelayState(AnimationSpeed(State::PULL, -1), [this] { PlayAnim(State::IDLE); });  // the barrels slow down
}

void MiniGun::RemoveEffects() { StopSound(State::SHOOTWAIT); }

void MiniGun::ActiveShootEffect(bool on) const {
    for (const Ref<ParticleSystem>& effect : shootEffect) {
        if (effect && on) effect->Play();
        if (effect && !on) effect->Stop();
    }
}

void MiniGun::ActiveSmokeEffect(bool on) {
    Utility::SetActive(smokeEffect, false);  // the smoke of the previous shots may still be shown
    Utility::SetActive(smokeEffect, on);
    // Ends the timer of an earlier call, which would hide the new smoke too soon: with smoke at 0
    // and again at 1.5 seconds, it would vanish at 2 instead of 3.5.
    Stop("HideSmoke");
    if (on && _activeInHierarchy()) Start("HideSmoke", After(2, [this] { Utility::SetActive(smokeEffect, false); }));
}

void MiniGun::NpcAim() {
    for (const Ref<ParticleSystem>& effect : {eff3rdFire, eff3rdCartridge}) {
        if (!effect) continue;
        effect->Stop();  // restarts the effect, so that it lasts until the next aiming message
        effect->Play();
    }
}

void MiniGun::NpcFire() {
    StopSound(State::SHOOTWAIT);
    Gun::NpcFire();
}

void MiniGun::ShowAiming(CharacterObject& rider, bool isFirstAim) {
    rider.SetAnimation(CharacterObject::EAnimation::ShootWait);
    NpcAim();
    // The loop is started once, whereas NpcAim above restarts its effects at each call.
    if (isFirstAim) PlayLoop(State::SHOOTWAIT);
    WhenAimingEnds([this] { StopSound(State::SHOOTWAIT); });
}
