/*
 * Lands a series of punches with one projectile object that is fired again and again. Shoot only
 * starts the clip and the effects and holds the rush; OnDamage and OnKnockBackDamage deal the
 * hits. Both call PrepareShot first, which updates position, direction and damage. m_value numbers
 * the hits of a series, selects the effect that OnHit shows, and returns to 0 after the knockback
 * or in Idle.
 */
#include "game/battle/weapons/melee/shotgun_gauntlet.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/audio_manager.h"

COMPONENT(ShotgunGauntlet, Launcher)

using namespace CommonDefine;

void ShotgunGauntlet::ShowShotEffect(bool on) const {
    if (shotEffect) shotEffect->Host()->SetActive(on);
}
void ShotgunGauntlet::HideSwingEffect() const {
    if (const Ref<Arm> arm = GetArm()) arm->ActiveAxeEffect(false);
}

void ShotgunGauntlet::Idle() {
    StopAll();
    Utility::SetActive(m_hitEffect, false);
    m_value = 0;
    HideSwingEffect();
    ShowShotEffect(false);
    if (const Ref<GameManager> battle = Battle()) battle->HoldRush(false);  // also if a stun has interrupted the shot
    Launcher::Idle();
}

void ShotgunGauntlet::Pull() {
    Weapon::Pull();
    LetTouchesTurnView(2);
    if (const Ref<GameManager> battle = Battle()) battle->Rush(true);
    DelayState(AnimationSpeed(State::PULL), [this] { m_state = State::SHOOTWAIT; });
}

Vector3 ShotgunGauntlet::Shoot() {
    m_state = State::SHOOT;
    ShowShotEffect(true);
    // A clip of 0.5 s with a delay of 1000 ms gets the speed 0.5 and so lasts 1 s.
    if (const Ref<ClipState> rings = shotEffect ? shotEffect->Play() : Ref<ClipState>())
        rings->speed = rings->Length() * 1000 / GetRefShootingDelay(Player());  // as fast as the punch
    if (const Ref<GameManager> battle = Battle()) battle->HoldRush(true, GameManager::STOP_VEHICLE);
    PostFire([this] { HideSwingEffect(); });
    return AimDirection();
}

void ShotgunGauntlet::Reloading(float seconds) {
    DelayState(seconds, [this] { Idle(); });
}

void ShotgunGauntlet::Cancel() {
    AudioManager::Instance().StopAudioClip(m_axeReady, AudioType::Effect);
    Launcher::Cancel();
}

void ShotgunGauntlet::ActiveWeapon() {
    AudioManager::Instance().PlayAudioClip(m_axeReady);
    Utility::SetActive(m_hitEffect, false);
    ShowShotEffect(false);
}

void ShotgunGauntlet::DeactiveWeapon() {
    // Releases the hold set by Shoot here as well, so that it doesn't depend on Idle.
    if (const Ref<GameManager> battle = Battle()) battle->HoldRush(false);
    HideSwingEffect();
    StopAll();
}

// -- hits

bool ShotgunGauntlet::PrepareShot() {
    const Ref<Object> camera = CamTrans();
    if (!camera) return false;
    // Created for the first hit only; later hits reuse the object while the reference is set.
    if (!m_projectile) m_projectile = CreateShot(camera->Position());
    if (!m_projectile) return false;
    m_projectile->SetWeaponType(eWeaponType::SHOTGUN_GAUNTLET)
        .SetDamage(BaseDamage())
        .SetServerWeaponID(serverWeaponID)
        .SetPosion(camera->Position())
        .SetDirection(camera->Forward())
        .SetHitCallback(
            [self = Ref(this)](CollisionType, int index) {
                // The callback can outlive the weapon, so it checks its reference first.
                if (self) self->OnHit(index);
            },
            m_value);
    return true;
}

void ShotgunGauntlet::OnDamage() {
    if (PrepareShot()) m_projectile->Fire();
    // Counts even if nothing was fired, so the number follows the punches. It rises after the
    // shot, so the first punch has number 0.
    ++m_value;
}

void ShotgunGauntlet::OnKnockBackDamage() {
    if (PrepareShot())
        m_projectile->Fire([player = Player()](Projectile&, CommonDefine::Damage& hit) {
            hit.restriction = eRestriction::KNOCKBACK_WITH_WHITEOUT;
            // Read when the hit is processed, not when the shot is fired, so it is the player's
            // position at that moment.
            hit.restrictionPos = player ? player->_position() : Vector3(0);
            hit.restrictionValue = 200;
        });
    m_value = 0;
}

void ShotgunGauntlet::OnHit(int index) {
    // The cast turns a negative index into a huge one, so this check rejects it too. Hits beyond
    // the end of the list show no effect.
    if (size_t(index) >= m_hitEffect.size()) return;
    const Ref<Object> effect = m_hitEffect[size_t(index)];
    Utility::SetActive(effect, false);
    Start(After(0, [effect] { Utility::SetActive(effect, true); }));
}
