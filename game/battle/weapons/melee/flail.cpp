/*
 * Damages everything within a radius, once per spin, while the weapon is held in SHOOTWAIT.
 * OnPullEnd creates the first projectile and UpdatePull one more after each full spin; Shoot
 * creates none and only lets the current spin run out. A projectile applies all its hits at launch
 * by comparing distances, so it needs no flight and no collisions. The methods for the
 * third-person view only play clips and sounds.
 */
#include "game/battle/weapons/melee/flail.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/player/network_player.h"
#include "game/battle/supply_box.h"
#include "game/battle/weapons/splash.h"
#include "game/foundation/utility_objects.h"
#include "render/effects.h"

COMPONENT(Flail, Launcher)
COMPONENT(SplashMelee, Projectile)

using namespace CommonDefine;

void Flail::Idle() {
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->StopInputCoroutine();
    StopAll();
    StopSound(State::PULL);  // this sound loops
    ActiveWindEffect(false);
    Utility::SetActive(headEffect, false);
    Launcher::Idle();
}

void Flail::OnPull() {
    PlayLoop(State::PULL);
    ClearScreenEffects();
    Pull();
}

// Skips Launcher::Pull, because this weapon times the draw itself and goes on to its own
// OnPullEnd.
void Flail::Pull() {
    Weapon::Pull();
    LetTouchesTurnView(2);
    if (const Ref<GameManager> battle = Battle()) battle->Rush(true);
    DelayState(AnimationSpeed(State::PULL), [this] { OnPullEnd(); });
}

void Flail::OnPullEnd() {
    ActiveWindEffect(true);
    Utility::SetActive(headEffect, true);
    m_state = State::SHOOTWAIT;
    // Drops what the previous hold left over, which would shorten the first spin.
    m_time = 0;
    m_shootWaitMaxTime = AnimationSpeed(State::SHOOTWAIT);
    CreateProjectile();
}

void Flail::UpdatePull() {
    // With a duration of 0, every frame would create a projectile.
    if (m_state != State::SHOOTWAIT || m_shootWaitMaxTime <= 0) return;
    m_time += WorldClock().delta;
    if (m_time < m_shootWaitMaxTime) return;
    // Keeps the excess, so that the rhythm doesn't drift: if a spin takes 0.5 s and m_time is
    // 0.52, the next spin starts at 0.02.
    m_time -= m_shootWaitMaxTime;
    m_shootWaitMaxTime = AnimationSpeed(State::SHOOTWAIT, 1, 0, LENGTH_ONLY);
    CreateProjectile();
}

Vector3 Flail::Shoot() {
    m_state = State::SHOOT;
    ActiveWindEffect(false);
    // Passes on the rest of the spin: 0.2 s into a spin of 0.5 s, that is 0.3 s. The looping sound
    // is stopped by the callback rather than here.
    PostFire(m_shootWaitMaxTime - m_time, RANDOM_CLIP, [this] { StopSound(State::PULL); });
    return AimDirection();
}

void Flail::Reloading(float seconds) {
    DelayState(seconds, [this] {
        Utility::SetActive(headEffect, false);
        const Ref<InputController> input = InputController::Instance_noneCreate();
        // A touch that is still down leads straight to the next draw, without Idle in between. A
        // missing controller counts as no touch.
        if (input && input->IsPressed())
            OnPull();
        else
            Idle();
    });
}

void Flail::ActiveWeapon() {
    HoldInHand(true);
    ActiveWindEffect(false);
    Utility::SetActive(headEffect, false);
}

void Flail::DeactiveWeapon() {
    Launcher::DeactiveWeapon();
    HoldInHand(false);
}

void Flail::RemoveEffects() {
    StopSound(State::PULL);
    ActiveWindEffect(false);
}

void Flail::ActiveWindEffect(bool on) const {
    for (const Ref<ParticleSystem>& effect : windEffectList) {
        if (effect && on) effect->Play();
        if (effect && !on) effect->Stop();
    }
}

void Flail::CreateProjectile() {
    const Ref<Object> camera = CamTrans();
    const Ref<Projectile> shot = camera ? CreateShot(camera->Position()) : Ref<Projectile>();
    if (!shot) return;
    // Has to precede Launch, since OnFire compares distances with this radius. Without a weapon
    // row the projectile keeps its own value, and a radius of 0 hits nothing.
    if (const Ref<SplashMelee> splashShot = shot.As<SplashMelee>(); splashShot && m_rows.weapon)
        splashShot->splash = float(m_rows.weapon->DamageRange);
    Launch(shot, AimDirection());
}

// -- third person

void Flail::AttachWeapon() {
    const Ref<Object> hand = Host()->Children().empty() ? nullptr : Utility::FindParentByName(Host(), "Bip002 L Hand");
    if (!hand) return;
    Host()->SetParent(hand, Keep::Local);
    Utility::Reset(Host());
}

void Flail::PlayFromStart(const char* clip) const {
    if (!m_animaion) return;
    Utility::Reset(m_animaion, clip);
    m_animaion->Play(clip);
}

void Flail::NpcIdle() {
    PlayFromStart("idle");
    StopSound(State::SHOOTWAIT);
}

void Flail::NpcAim() {
    PlayFromStart("shoot");
    if (m_animaion) PlaySound(State::PULL);
    PlayLoop(State::SHOOTWAIT);
}

void Flail::ShowAiming(CharacterObject& rider, bool isFirstAim) {
    Launcher::ShowAiming(rider, isFirstAim);
    // NpcIdle stops the SHOOTWAIT loop that NpcAim starts.
    WhenAimingEnds([this] { NpcIdle(); });
}

void Flail::NpcFire() {
    PlayFromStart("idle");
    StopSound(State::SHOOTWAIT);
    PlayShotOfOthers(State::RELOAD);
}

// -- hits of a swing

void SplashMelee::OnFire(Vector3 direction) {
    if (direction != Vector3(0)) Host()->SetForward(direction);
    // Scheduled before the early return, so that the object also disappears without a battle.
    Host()->DestroyAfter(1);
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    if (!battle) return;
    // Loops over a copy, so that a hit may change the enemy list. The same goes for the boxes
    // below.
    for (const Ref<NetworkPlayer>& victim : std::vector(battle->EnemyList)) {
        // The limit itself is outside: with a radius of 50, an enemy at exactly 50 isn't hit.
        if (!victim || distance(victim->_position(), _position()) >= splash) continue;
        Damage hit = CreateDamage(victim);
        hit.effectPos = victim->_position() + Vector3(0, 20, 0);
        Splash::ApplyBlastHit(hit);
    }
    for (const Ref<SupplyBox>& box : std::vector(battle->GetSupplyBoxes()))
        if (box && box->_activeInHierarchy() && box->IsEnabled() && distance(box->finishPosition, _position()) < splash)
            box->Hit_Local(box->finishPosition, m_ownPlayer);
}
