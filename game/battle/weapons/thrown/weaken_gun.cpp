/*
 * Fires a bullet that sticks to what it hits. The gun shows its shell from a shot until it is idle
 * or put away. On impact the bullet takes one of two paths: on land and the like it leaves a
 * short-lived bomb object, otherwise it creates damage and passes it on.
 */
#include "game/battle/weapons/thrown/weaken_gun.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/services/vibrator_manager.h"

COMPONENT(WeakenGun, Launcher)
COMPONENT(WeakenBullet, Missile)

using namespace CommonDefine;

void WeakenGun::Ready() {
    LetTouchesTurnView();
    // Leaves out PostReady, so the display's reload ring isn't started with the ready time.
    Preparing(PreReady());
}

void WeakenGun::Idle() {
    ShowShell(false);
    Launcher::Idle();
}

Vector3 WeakenGun::Shoot() {
    m_state = State::SHOOT;
    VibratorManager::PlayImpactLight();
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->UpRebound();
    ShowShell(true);
    if (const Ref<Object> muzzle = Muzzle())
        if (const Ref<Projectile> shot = CreateShot(muzzle->Position()))
            shot->SetDirection(AimDirection()).SetWeaponType(m_weaponType).SetDamage(0).Fire();
    // This is the clip's own length, not the shooting delay from the table.
    CountUse(PlayAnim(State::SHOOT));
    return AimDirection();
}

void WeakenGun::DeactiveWeapon() {
    Launcher::DeactiveWeapon();
    ShowShell(false);
}

// -- the projectile

void WeakenBullet::OnFire(Vector3 direction) { Ignite(direction); }

void WeakenBullet::TriggerEnterImpl(Collider& other, CollisionType kind) {
    StopAll();
    StickTo(other);
    PlayOnce(m_audioExpolsion);
    if (IsLandOrOther(other, kind)) return LeaveDummyBomb(other);
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
    hit.effectPos = _position();
    CalculateDamage(other, kind, hit);
    OnDamage(kind, other, hit);
    // Handling the damage may have removed the bullet's object.
    if (!Host()) return;
    Host()->DestroyAfter(2);
    Utility::SetActive(hideObjects, false);
}

// Leaves a dummy bomb on the ground, which never explodes.
void WeakenBullet::LeaveDummyBomb(Collider& ground) {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    const Ref<Object> bombObject = battle ? battle->CreateWeaken() : Ref<Object>();
    if (bombObject) {
        bombObject->SetParent(ground.Host());
        bombObject->SetPosition(_position());
        // Starts only the growth. Init isn't called here, so this doesn't start the countdown that
        // turns a bomb red.
        if (const Ref<Weaken> bomb = bombObject->Get<Weaken>()) bomb->PlayEffect();
        bombObject->DestroyAfter(3);
    }
    Host()->DestroyAfter(3);
}
