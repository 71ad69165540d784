#include "game/battle/weapons/melee/shotgun_gauntlet.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/audio_manager.h"

COMPONENT(ShotgunGauntlet, Launcher)

using namespace CommonDefine;

void ShotgunGauntlet::ShowShot(bool on) const {
    if (shotEffect) shotEffect->Host()->SetActive(on);
}
void ShotgunGauntlet::HideSwing() const {
    if (const Ref<Arm> hand = Hand()) hand->ActiveAxeEffect(false);
}

void ShotgunGauntlet::Idle() {
    StopAll();
    Utility::SetActive(m_hitEffect, false);
    m_value = 0;
    HideSwing();
    ShowShot(false);
    Launcher::Idle();
}

void ShotgunGauntlet::Pull() {
    Weapon::Pull();
    TurnView(2);
    if (const Ref<GameManager> battle = Battle()) battle->Rush(true);
    DelayState(AnimationSpeed(State::PULL), [this] { m_state = State::SHOOTWAIT; });
}

Vector3 ShotgunGauntlet::Shoot() {
    m_state = State::SHOOT;
    ShowShot(true);
    if (shotEffect) shotEffect->Play();
    if (const Ref<GameManager> battle = Battle()) battle->HoldRush(true, GameManager::AND_STOP);
    PostFire([this] { HideSwing(); });
    return Aim();
}

void ShotgunGauntlet::Reloading(float seconds) {
    DelayState(seconds, [this] {
        if (const Ref<GameManager> battle = Battle()) battle->HoldRush(false);
        Idle();
    });
}

void ShotgunGauntlet::Cancel() {
    AudioManager::Instance().StopAudioClip(m_axeReady, AudioType::Effect);
    Launcher::Cancel();
}

void ShotgunGauntlet::ActiveWeapon() {
    AudioManager::Instance().PlayAudioClip(m_axeReady);
    Utility::SetActive(m_hitEffect, false);
    ShowShot(false);
}

void ShotgunGauntlet::DeactiveWeapon() {
    if (const Ref<GameManager> battle = Battle()) battle->HoldRush(false);
    HideSwing();
    StopAll();
}

// -- blows

bool ShotgunGauntlet::Raise() {
    const Ref<Object> lens = Lens();
    if (!lens) return false;
    if (!m_projectile) m_projectile = NewShot(lens->Position());
    if (!m_projectile) return false;
    m_projectile->SetWeaponType(eWeaponType::SHOTGUN_GAUNTLET)
        .SetDamage(BaseDamage())
        .SetServerWeaponID(serverWeaponID)
        .SetPosion(lens->Position())
        .SetDirection(lens->Forward())
        .SetHitCallback(
            [self = Ref(this)](CollisionType, int blow) {
                if (self) self->OnHit(blow);
            },
            m_value);
    return true;
}

void ShotgunGauntlet::OnDamage() {
    if (Raise()) m_projectile->Fire();
    ++m_value;
}

void ShotgunGauntlet::OnKnockBackDamage() {
    if (Raise())
        m_projectile->Fire([player = Player()](Projectile&, CommonDefine::Damage& hit) {
            hit.restriction = eRestriction::KNOCKBACK_WITH_WHITEOUT;
            hit.restrictionPos = player ? player->_position() : Vector3(0);
            hit.restrictionValue = 200;
        });
    m_value = 0;
}

void ShotgunGauntlet::OnHit(int blow) {
    if (size_t(blow) >= m_hitEffect.size()) return;
    const Ref<Object> effect = m_hitEffect[size_t(blow)];
    Utility::SetActive(effect, false);
    Start(After(0, [effect] { Utility::SetActive(effect, true); }));
}
