/*
 * Launches bullets and counts ammunition for guns. FireBullet creates one projectile, Scatter
 * tilts its direction, and UseAmmoWhileHeld sets the pace of guns that fire during the touch. The
 * Shoot methods of Revolver, Rifle and ShotGun follow one order: enter SHOOT, fire, subtract the
 * shot, then call AfterShot when the animation has ended. The revolver subtracts from shotsLeft
 * and checks its magazine, while the rifle and the shotgun subtract from usesLeft and report an
 * empty magazine after each shot.
 */
#include "game/battle/weapons/guns/guns.h"

#include "core/random.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/camera/camera_option.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/projectile.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/managers/services/vibrator_manager.h"

COMPONENT(Gun, Launcher)
COMPONENT(Revolver, Gun)
COMPONENT(Rifle, Gun)
COMPONENT(ShotGun, Gun)

using namespace CommonDefine;

// Fires nothing without a camera, even if m_aimCenter is set. Otherwise the bullet starts at
// m_aimCenter, or at the camera if there is none.
void Gun::FireBullet(Vector3 direction, RemovedByHit isRemovedByHit) {
    if (!CamTrans()) return;
    const Ref<Projectile> bullet = CreateShot(m_aimCenter ? m_aimCenter->Position() : CamTrans()->Position());
    if (!bullet) return;
    bullet->SetHitAndRemove(isRemovedByHit);
    Launch(bullet, direction);
}

// With tenths = 40, each angle lies between -4.0 and 4.0 degrees in steps of 0.1. The direction is
// turned around the up axis of from first, then around its right axis, which keeps its length.
Vector3 Gun::Scatter(Vector3 direction, const Ref<Object>& from, int tenths) {
    const float yaw = float(Random::Int(-tenths, tenths)) * 0.1f, pitch = float(Random::Int(-tenths, tenths)) * 0.1f;
    return AxisAngle(from->Right(), pitch) * (AxisAngle(from->Up(), yaw) * direction);
}

// The player's equipment goes before the table row. If neither is found, the last known value
// stays in use. The stored value is in milliseconds, the result in seconds: 150 gives 0.15.
float Gun::GetDamageDelay() {
    const Ref<NetworkPlayer> player = Player();
    if (const CBattleEquipInfo* item = FindEquip(player, ID())) {
        const auto* stats = QueltoNetworkExtension::GetStats(player->EquipInfos, item->Slot, serverWeaponID);
        m_damageDelay = float(QueltoNetworkExtension::GetValue(stats, EEquipStat::TouchHoldConsecutiveDelay));
    } else if (Row()) {
        m_damageDelay = float(Row()->TouchHoldConsecutiveDelay);
    }
    return m_damageDelay * 0.001f;
}

// Uses at most one shot per call, and none outside SHOOTWAIT, where the time doesn't advance
// either.
bool Gun::UseAmmoWhileHeld() {
    if (m_state != State::SHOOTWAIT) return false;
    m_damageDelayTime += WorldClock().delta;
    const float delay = GetDamageDelay();
    if (m_damageDelayTime < delay) return false;
    // Keeps the remainder instead of starting at 0: with a delay of 0.1 and 0.13 seconds passed,
    // 0.03 counts towards the next shot. Otherwise the rate of fire would drop with the frame
    // rate.
    m_damageDelayTime -= delay;
    m_ammo.shotsLeft = std::max(0, m_ammo.shotsLeft - 1);
    ShowMagazine();
    return true;
}

void Gun::IdleOrReload(float seconds) {
    // The magazine is checked when the delay ends, not when it starts, so a refill in between
    // counts.
    DelayState(seconds, [this] { UsingMagazine() > 0 ? Idle() : OnReload(); });
}

// -- revolver

void Revolver::Preparing(float seconds) { IdleOrReload(seconds); }

void Revolver::Idle() {
    ShowShell(false);
    EnableEffects(false);
    Launcher::Idle();
}

void Revolver::Pull() {
    // Skips Launcher::Pull, which would start the delay at the normal speed of the animation. The
    // steps it adds to Weapon::Pull are repeated here with a faster draw.
    Weapon::Pull();
    LetTouchesTurnView();
    DelayState(AnimationSpeed(State::PULL, 10), [this] { OnPullEnd(); });
}

Vector3 Revolver::Shoot() {
    ZoomOut();
    VibratorManager::PlayImpactLight();
    m_state = State::SHOOT;
    ShowShell(true);
    FireBullet(AimDirection());
    --m_ammo.shotsLeft;
    ShowMagazine();
    // The magazine is read inside the delay, thus after the shot has been subtracted, so the last
    // round is seen as leaving it empty.
    DelayState(PlayAnim(State::SHOOT), [this] { AfterShot(UsingMagazine() <= 0); });
    return AimDirection();
}

void Revolver::DeactiveWeapon() {
    ShowShell(false);
    EnableEffects(false);
    StopSound();
}

// -- rifle

bool Rifle::IsLocked() const { return m_state == State::PULL || m_state == State::SHOOTWAIT || Launcher::IsLocked(); }

void Rifle::DeactiveWeapon() {
    hasScope = false;
    ShowShell(false);
}

void Rifle::Idle() {
    if (m_reloadEffect) m_reloadEffect->Stop();
    ShowShell(false);
    Launcher::Idle();
}

Vector3 Rifle::Shoot() {
    // Runs beside the shot and doesn't hold it up: the scope view stays for half a second after
    // the bullet has left. The camera and the row are looked up after the wait, as they may have
    // changed by then.
    Start(After(0.5f, [this] {
        const Ref<CameraManager> cameraManager = GetCameraManager();
        if (cameraManager && Row())
            cameraManager->ScopeZoomOut(float(Row()->ZoomFactor), CameraOption::Get("DefaultFOV"));
    }));
    VibratorManager::PlayImpactLight();
    m_state = State::SHOOT;
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->UpRebound();
    ShowShell(true);
    FireBullet(AimDirection());
    --m_ammo.usesLeft;
    // The shell effect starts when the shot animation ends, before AfterShot goes on. Idle stops
    // it again.
    DelayState(PlayAnim(State::SHOOT), [this] {
        EjectShell();
        AfterShot(MAGAZINE_EMPTY);
    });
    return AimDirection();
}

void Rifle::EjectShell() {
    if (!m_reloadEffect) return;
    m_reloadEffect->Stop();
    m_reloadEffect->Play();
}

void Rifle::Reloading(float seconds) {
    ZoomOut();
    Launcher::Reloading(seconds);
}

// -- shotgun

void ShotGun::ShowFlash(bool on) const {
    if (!m_effectList.empty()) Utility::SetActive(m_effectList[0], on);
}

void ShotGun::DeactiveWeapon() {
    ShowShell(false);
    ShowFlash(false);  // would flash again when the shotgun is taken out
}

void ShotGun::Idle() {
    ShowShell(false);
    Launcher::Idle();
}

void ShotGun::OnPullEnd() {
    Launcher::OnPullEnd();
    // The flash of the last shot stays active until here. Switching it off lets the next Shoot
    // activate it anew.
    ShowFlash(false);
}

Vector3 ShotGun::Shoot() {
    ZoomOut();
    VibratorManager::PlayImpactLight();
    m_state = State::SHOOT;
    ShowFlash(true);
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->Shake();
    ShowShell(true);
    // Each bullet gets its own scatter of up to 4 degrees per axis around the muzzle's forward
    // direction. A ShootingCount of 8 launches 8 bullets but costs one use. The camera is tested
    // before each bullet, because the muzzle may fall back to it.
    if (Row())
        for (int i = 0; i < Row()->ShootingCount && CamTrans(); ++i) {
            const Ref<Object> muzzle = m_aimCenter ? m_aimCenter : CamTrans();
            FireBullet(Scatter(muzzle->Forward(), muzzle, 40), REMOVED_BY_HIT);
        }
    --m_ammo.usesLeft;
    DelayState(PlayAnim(State::SHOOT), [this] { AfterShot(MAGAZINE_EMPTY); });
    return AimDirection();
}
