// A touch on the aim pad works whenever it begins, and turns the view equally far on every device.
#include "tests/intentions/duel.h"

namespace {
using State = Weapon::State;

class AimPad : public Intention {
protected:
    static Vector3 Angles() { return Duel::View().CamTrans()->Angles(); }
    static float Turn(Vector3 from) { return std::abs(std::remainder(Angles().y - from.y, 360.0f)); }
};

TEST_P(AimPad, TouchDuringStunDrawsWeaponAfterwards) {
    Try([](Duel& duel) {
        duel.Face(100);
        duel.Hit(CHAIN_GRENADE);
        duel.Run(0.3f);
        if (!Duel::Me().IsStun()) return false;
        duel.Touch();
        duel.Until([] { return !Duel::Me().IsStun(); }, 9);
        return duel.Until([] { return Duel::Held().state() == State::SHOOTWAIT; }, 3);
    });
}

TEST_P(AimPad, TouchDuringStunDoesNotTurnViewAfterwards) {
    Tries tries;
    for (int turn = 0; turn < 20; ++turn) {
        duel().Refresh();
        duel().Face(100);
        duel().Aim();
        if (turn % 2) {  // the touch begins before the stun
            duel().Touch();
            duel().Run(0.3f);
        }
        duel().Hit(CHAIN_GRENADE);
        duel().Run(0.3f);
        if (turn % 2 == 0) duel().Touch();
        duel().Drag({turn % 4 < 2 ? 150 : -150, 20}, 0.3f);
        const Vector3 before = Angles();
        duel().Until([] { return !Duel::Me().IsStun(); }, 9);
        duel().Run(1);
        tries.Add(Turn(before) < 3, turn % 2 ? "older touch" : "newer touch");
    }
}

TEST_P(AimPad, TouchWhileDeadDrawsWeaponAfterRespawn) {
    Try({CROSSBOW, AXE, MINIGUN}, [](Duel& duel) {
        duel.Face(100);
        duel.KillMe();
        duel.Until([&] { return !duel.me->IsAlive(); }, 2);
        duel.Run(2);
        while (!duel.me->IsAlive() && duel.me->state != EBattlePlayerState::Rebirth) {
            duel.Release();  // taps impatiently; the last touch stays down
            duel.Touch();
            duel.Run(0.5f);
        }
        const bool isDrawn = duel.Until([] { return Duel::Held().state() == State::SHOOTWAIT; }, 6);
        duel.Release();
        duel.Refresh();
        return isDrawn;
    });
}

TEST_P(AimPad, TurnsViewEquallyFarOnEveryDevice) {
    static std::map<int, float> s_first;
    for (const int pixels : {-120, 60, 200}) {
        duel().Refresh();
        duel().Face(100);
        duel().Aim();
        const Vector3 before = Angles();
        duel().Touch();
        duel().Drag({pixels, 0}, 0.2f);
        duel().Run(0.3f);
        const float turned = std::remainder(Angles().y - before.y, 360.0f);
        EXPECT_GT(turned * float(pixels), 0) << "the view must turn to the side of the movement";
        const auto [first, isNew] = s_first.emplace(pixels, turned);
        EXPECT_NEAR(turned, first->second, std::abs(first->second) * 0.15f) << pixels;
        duel().Release();
        duel().Run(0.2f);
        const Vector3 after = Angles();
        duel().Run(1);
        EXPECT_LT(Turn(after), 1) << "the view must stay still after the touch";
    }
}

ON_BOTH_TEAMS(AimPad);

}  // namespace
