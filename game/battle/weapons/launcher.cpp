/*
 * Supplies the steps that weapons with a held touch share. Pull waits for the PULL animation and
 * then calls OnPullEnd, which enters SHOOTWAIT, the state in which subclasses charge or fire. Idle
 * closes the cycle. The delay calls the virtual OnPullEnd, so a subclass can change that step and
 * keep Pull.
 */
#include "game/battle/weapons/launcher.h"

#include "game/battle/game_manager.h"
#include "game/battle/rider/arm.h"
#include "game/foundation/utility_objects.h"

COMPONENT(Launcher, Weapon)

void Launcher::Idle() {
    Weapon::Idle();
    m_state = State::IDLE;
    if (m_ammo.reloadEnd <= WorldClock().now) RestorePose();  // otherwise an interrupted reload continues
    PlayAnim(State::IDLE);
}

void Launcher::Pull() {
    Weapon::Pull();
    LetTouchesTurnView();
    DelayState(AnimationSpeed(State::PULL), [this] { OnPullEnd(); });
}

void Launcher::OnPullEnd() {
    m_state = State::SHOOTWAIT;
    PlayAnim(State::SHOOTWAIT);
}

void Launcher::ShowShell(bool on) const {
    if (const Ref<Arm> arm = GetArm()) arm->ActiveShotgunEffect(on);
}

void Launcher::HoldInHand(bool on) const {
    if (!m_object) return;
    const Ref<GameManager> battle = Battle();
    if (!on)
        m_object->SetParent(Host(), Keep::Local);
    else if (battle)
        battle->ArmAttachAxeChild(m_object);
    Utility::Reset(m_object);
}

void Launcher::CountUse(float seconds) {
    --m_ammo.usesLeft;
    // The use is already subtracted at this point. Only the follow-up waits for the delay.
    DelayState(seconds, [this] { AfterShot(MAGAZINE_EMPTY); });
}

// Empty without a camera, even if m_aimCenter is set, so the result must be tested. Otherwise
// m_aimCenter goes before the camera.
Ref<Object> Launcher::Muzzle() const { return !CamTrans() ? Ref<Object>() : m_aimCenter ? m_aimCenter : CamTrans(); }
