// Each weapon does what the thumb asks of it, at any moment of its cycle.
#include "tests/intentions/duel.h"

namespace {
using State = Weapon::State;

class EveryWeapon : public Intention {};

// Melee weapons and those that load when their shot is back have no reload to skip.
bool HasReload(const Duel& duel) {
    const int32_t id = Duel::Held().ID();
    return !duel.IsMelee() && id != MJOLLNIR && id != SPRING_PUNCH && id != VAMPIRE && id != PHOTONCANNON;
}
float ReloadSeconds() { return Duel::Held().GetRefReloadCooltime(&Duel::Me()) * 0.001f; }

// Uses up the magazine. The reload has just begun.
bool Empty(Duel& duel) {
    Duel::Held().UsingMagazine(1);
    duel.Touch();
    duel.Until([] { return Duel::Held().state() == State::SHOOTWAIT; }, 3);
    if (duel.IsHeldDown()) duel.Run(0.4f);
    duel.Release();
    return duel.Until([] { return Duel::Held().state() == State::RELOAD; }, 6);
}

TEST_P(EveryWeapon, CannotSkipItsReload) {
    Try([](Duel& duel) {
        if (!HasReload(duel)) return true;
        if (!Empty(duel)) return false;
        const double begin = GameTime().now;
        duel.home.hand.Tap(duel.Buttons().m_buttons[1].button);
        duel.Run(0.1f);
        duel.home.hand.Tap(duel.Buttons().m_buttons[0].button);
        return duel.WaitForIdle() && GameTime().now - begin > ReloadSeconds() - 0.2f &&
               Duel::Held().UsingMagazine() == Duel::Held().Row()->Magazine;
    });
}

TEST_P(EveryWeapon, ReloadsWhilePutAway) {
    Try([](Duel& duel) {
        if (!HasReload(duel)) return true;
        if (!Empty(duel)) return false;
        const double begin = GameTime().now;
        const float reload = ReloadSeconds();
        duel.home.hand.Tap(duel.Buttons().m_buttons[1].button);
        duel.Until([&] { return GameTime().now - begin > reload; }, 9);
        const double before = GameTime().now;
        duel.home.hand.Tap(duel.Buttons().m_buttons[0].button);
        return duel.WaitForIdle() && GameTime().now - before < 1.2 &&
               Duel::Held().UsingMagazine() == Duel::Held().Row()->Magazine;
    });
}

TEST_P(EveryWeapon, IsDrawnByTouchThatBeganDuringReload) {
    Try([](Duel& duel) {
        duel.Face(100);
        duel.Shoot();
        duel.Run(0.1f);
        duel.AimAt(duel.Shown(*duel.enemy)->Character->BodyObject->Position());
        duel.Touch();
        return duel.Until([] { return Duel::Held().state() == State::SHOOTWAIT; }, 12);
    });
}

TEST_P(EveryWeapon, KeepsItsShotWhenReleasedTooEarly) {
    Try([](Duel& duel) {
        const int loaded = Duel::Held().UsingMagazine();
        duel.Touch();
        if (Duel::Held().state() != State::PULL) return true;  // drawn within a frame
        duel.Release();
        duel.Run(0.2f);
        return Duel::Held().state() == State::IDLE && Duel::Held().UsingMagazine() == loaded;
    });
}

TEST_P(EveryWeapon, IsPutAwayByButtonAtAnyMoment) {
    Try([](Duel& duel) {
        duel.Face(100);
        duel.AimAt(duel.Shown(*duel.enemy)->Character->BodyObject->Position());
        duel.Touch();
        duel.Run(0.1f * float(Random::Int(1, 12)));
        duel.Release();
        duel.Run(0.1f * float(Random::Int(0, 12)));
        const Ref<Object> button = duel.Buttons().m_buttons[1].root;
        if (!button->IsActive()) duel.Until([&] { return button->IsActive(); }, 8);  // hidden while a shot holds on
        duel.home.hand.Tap(duel.Buttons().m_buttons[1].button);
        return Duel::Held().CombatType() == Duel::WEAPON_2 && duel.WaitForIdle(2);
    });
}

TEST_P(EveryWeapon, IsReadyAgainAfterShield) {
    Try([](Duel& duel) {
        duel.Face(100);
        const Ref<Object> shield = duel.Buttons().m_shieldObject->Host();
        duel.Until([&] { return Duel::Me().IsPossibleShield() && shield->IsActive(); }, 12);
        duel.home.hand.Hold(shield);
        duel.Run(0.5f);
        const bool isUp = duel.me->isShieldUp;
        duel.Release();
        duel.Run(0.2f);
        return isUp && !duel.me->isShieldUp && duel.WaitForIdle(2) && duel.Shoot() > 0;
    });
}

ON_BOTH_TEAMS(EveryWeapon);

}  // namespace
