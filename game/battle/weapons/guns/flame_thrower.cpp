/*
 * Runs a stream of fire from the touch to the reload. Pull waits for OnPullEnd, which starts the
 * particles and the burning m_flame; UpdatePull then uses up fuel and asks the GameManager to
 * shoot once none is left. Shoot stops the stream and goes on to Reload, which returns to Idle,
 * refills an empty magazine or changes the weapon. m_state carries the current step between these
 * methods and also drives the glow in OnFrame. On the weapons of other players, ShowAiming and
 * NpcAim show the stream without starting m_flame.
 */
#include "game/battle/weapons/guns/flame_thrower.h"

#include <algorithm>

#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/foundation/object_pool_manager.h"
#include "game/foundation/utility_objects.h"
#include "render/effects.h"

COMPONENT(FlameThrower, Gun)

using namespace CommonDefine;

void FlameThrower::OnWake() {
    if (frontBurn) frontBurnMaterial = frontBurn->OwnMaterial();
}

void FlameThrower::DeactiveWeapon() {
    ShowOilGauge(false);
    ShowShell(false);
    if (m_shotFirst) m_shotFirst->Host()->SetActive(false);  // would flash again when the weapon is taken out
    StopSound(State::SHOOTWAIT);
    StopAll();
}

// The conversion to float before the division keeps the fraction: 30 of 120 units give 0.25. A
// missing row or a magazine size of 0 gives 0, which also avoids a division by zero.
float FlameThrower::OilRage() const {
    return Row() && Row()->Magazine > 0 ? float(UsingMagazine()) / float(Row()->Magazine) : 0;
}

void FlameThrower::ShowOilGauge(bool on) const {
    const Ref<NetworkPlayer> player = Player();
    if (const Ref<UIIngameProfile> badge = player ? player->UiProfile() : nullptr) badge->SetOilGauge(OilRage(), on);
}

// -- steps from aiming to reloading

void FlameThrower::Preparing(float seconds) { IdleOrReload(seconds); }

void FlameThrower::Idle() {
    Launcher::Idle();
    ShowShell(false);
    if (m_flame) m_flame->Stop();
    Utility::SetActive(m_idleEffect, true);
}

void FlameThrower::OnPull() {
    PlaySound(State::SHOOT);
    Pull();
}

void FlameThrower::Pull() {
    Launcher::Pull();
    Utility::SetActive(m_idleEffect, false);
}

// The object is activated first, because DeactiveWeapon and RemoveEffects switch such objects off.
// Stop before Play restarts an effect that is still running.
static void Show(const Ref<ParticleSystem>& effect) {
    if (!effect) return;
    effect->Host()->SetActive(true);
    effect->Stop();
    effect->Play();
}

void FlameThrower::OnPullEnd() {
    Launcher::OnPullEnd();
    PlayLoop(State::SHOOTWAIT);
    Show(m_shotParticle);
    Show(m_shotFirst);
    if (!m_flame || BaseDamage() <= 0) return;
    m_flame->SetOwnPlayer(Player());
    m_flame->Play(BaseDamage(), Level(), serverWeaponID);
}

void FlameThrower::UpdatePull() {
    // True only in a frame that used up a unit, so the test for an empty magazine follows directly
    // on the loss of a unit.
    if (!UseAmmoWhileHeld()) return;
    const Ref<GameManager> battle = Battle();
    if (m_ammo.shotsLeft == 0 && battle) battle->Shoot();  // as if the touch had ended
}

void FlameThrower::StopStream() {
    HoldTimer = 0;
    if (m_shotParticle) m_shotParticle->Stop();
    if (m_flame) m_flame->Stop();
    StopSound(State::SHOOTWAIT);
}

Vector3 FlameThrower::Shoot() {
    m_state = State::SHOOT;
    StopStream();
    // m_state has already left SHOOTWAIT, so UseAmmoWhileHeld takes no more fuel during this short
    // wait.
    DelayState(0.1f, [this] { Reload(); });
    return AimDirection();
}

void FlameThrower::Reload() {
    ZoomOut();
    StopSound(State::SHOOTWAIT);
    m_state = State::RELOAD;
    ShowShell(true);
    // With fuel left nothing is refilled: the weapon only returns to Idle and keeps the rest for
    // the next touch.
    if (UsingMagazine() > 0) {
        PlaySound(State::SHOOTEND);
        return DelayState(AnimationSpeed(State::PULL, -1), [this] { Idle(); });
    }
    if (!IsPossible()) {
        StopAll();
        return ChangeCombat();
    }
    const float seconds = PlayReloadAndGetTime();
    PlaySound(State::RELOAD);
    // The fuel is added only when the delay has passed. A reload that is stopped earlier leaves
    // the magazine as it was.
    DelayState(seconds, [this] {
        RefillMagazine();
        Idle();
    });
    PostReload(seconds);
}

void FlameThrower::Cancel() {
    if (const Ref<PanelIngame> display = GetDisplay()) display->EnableCrossHair(false);
    StopAll();
    StopStream();
    // Comes after StopAll, so that the new delay isn't among the things that are stopped. If the
    // cancelled touch used the last unit, this leads to a reload instead of Idle.
    Preparing(AnimationSpeed(State::PULL, -1));
}

void FlameThrower::RemoveEffects() {
    StopAll();
    StopStream();
    if (m_shotParticle) m_shotParticle->Host()->SetActive(false);
}

void FlameThrower::OnFrame() {
    if (!frontBurnMaterial) return;
    // The glow rises by 1.5 and falls by 0.7 per second, so it is full after about 0.67 seconds
    // and gone after about 1.43. The clamp keeps a long touch from storing up glow that would
    // delay the fading.
    const float burnSpeed = m_state == State::SHOOTWAIT ? 1.5f : -0.7f;
    m_frontBurnValue = std::clamp(m_frontBurnValue + WorldClock().delta * burnSpeed, 0.f, 1.f);
    frontBurnMaterial->values.Set("_TintColor", Color{0.5f, 0.5f, 0.5f, 0.588f * m_frontBurnValue});
}

// -- third person

void FlameThrower::NpcAim() {
    Show(m_shotParticle);
    PlayShotOfOthers();
    PlayLoop(State::SHOOTWAIT);
}

// Called repeatedly while the player aims. The stream of fire ends at most HoldLifeTime seconds after the last call.
void FlameThrower::ShowAiming(CharacterObject& rider, bool isFirstAim) {
    // Only the first call starts the stream. Later calls just move its end, so the particles don't
    // restart each time.
    if (isFirstAim) {
        rider.SetAnimation(CharacterObject::EAnimation::ShootWait);
        NpcAim();
    }
    HoldTimer = float(WorldClock().now) + HoldLifeTime;
}

void FlameThrower::ShowStain(NetworkPlayer&, bool, Vector3 at) const {
    constexpr float BURNING_SECONDS = 5;  // until the effect returns to its pool
    ObjectPoolExtensions::Recycle_GameObject_Self(ObjectPoolManager::Get("Hit_Fire", {}, at, Quaternion(1, 0, 0, 0)),
                                                  BURNING_SECONDS);
}

void FlameThrower::SetRotation(Vector3 angles) {
    // Only the x angle is used. The stream tilts with the aim and otherwise follows its parent.
    if (m_shotParticle) m_shotParticle->Host()->SetLocalAngles({angles.x, 0, 0});
}
