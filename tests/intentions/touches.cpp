// A touch on the aim pad works whenever it begins, and turns the view equally far on every device.
#include "tests/intentions/duel.h"

namespace {
using State = Weapon::State;

// Checks touches on the aim pad that begin or end at awkward moments: during a stun, while the
// player is dead, during a dodge or hit, and with nothing in hand that can be drawn. The tests
// send touches and drags, let the duel run, and then compare the camera's angles or the state of
// the held weapon. Angles are compared through a remainder of 360 degrees, because they may wrap
// around between two readings.
class AimPad : public DuelTest {
protected:
    static Vector3 Angles() { return Duel::View().CamTrans()->Angles(); }
    // A turn from 350 to 10 degrees gives a difference of -340, whose remainder is 20, the true
    // turn.
    static float DegreesTurnedSince(Vector3 from) { return std::abs(std::remainder(Angles().y - from.y, 360.0f)); }
};

TEST_P(AimPad, TouchDuringStunDrawsWeaponAfterwards) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.Hit(CHAIN_GRENADE);
        duel.Run(0.3f);
        // An attempt without a stun counts as failed, since it would prove nothing about touches
        // during one.
        if (!Duel::OwnPlayer().IsStun()) return false;
        // This touch is not released, so the weapon must be drawn for a finger that was already
        // down when the stun ended.
        duel.Touch();
        duel.Until([] { return !Duel::OwnPlayer().IsStun(); }, 9);
        return duel.Until([] { return Duel::HeldWeapon().state() == State::SHOOTWAIT; }, 3);
    });
}

TEST_P(AimPad, TouchDuringStunDoesNotTurnViewAfterwards) {
    Tries tries;
    for (int attempt = 0; attempt < 20; ++attempt) {
        duel().Refresh();
        duel().PutEnemyAhead(100);
        duel().Aim();
        if (attempt % 2) {  // the touch begins before the stun
            duel().Touch();
            duel().Run(0.3f);
        }
        duel().Hit(CHAIN_GRENADE);
        duel().Run(0.3f);
        if (attempt % 2 == 0) duel().Touch();
        // The direction changes every two attempts and the kind of touch at every attempt: 0 and 1
        // drag by 150, 2 and 3 by -150. Both kinds of touch thus meet both directions.
        duel().Drag({attempt % 4 < 2 ? 150 : -150, 20}, 0.3f);
        // Read after the drag and before the stun ends, so that only a turn made up for later is
        // measured.
        const Vector3 oldAngles = Angles();
        duel().Until([] { return !Duel::OwnPlayer().IsStun(); }, 9);
        duel().Run(1);
        tries.Add(DegreesTurnedSince(oldAngles) < 3, attempt % 2 ? "older touch" : "newer touch");
    }
}

TEST_P(AimPad, TouchWhileDeadDrawsWeaponAfterRespawnOnceItMoves) {
    TryEachWeapon({CROSSBOW, AXE, MINIGUN}, [](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.KillMe();
        duel.Until([&] { return !duel.me->IsAlive(); }, 2);
        duel.Run(2);
        while (!duel.me->IsAlive() && duel.me->state != EBattlePlayerState::Rebirth) {
            duel.Release();  // taps impatiently; the last touch stays down
            duel.Touch();
            duel.Run(0.5f);
        }
        duel.Until([] { return !Duel::OwnPlayer().IsDeath; }, 6);
        duel.Run(3);  // the camera returns, and the weapon gets ready
        // The finger has stayed down since before the respawn, yet the weapon must remain idle
        // until it moves. The drag by 5 pixels below is then enough to draw it.
        const bool isWaiting = Duel::HeldWeapon().state() == State::IDLE;
        duel.Drag({5, 0}, 0.1f);
        const bool isWeaponDrawn = duel.Until([] { return Duel::HeldWeapon().state() == State::SHOOTWAIT; }, 2);
        duel.Release();
        duel.Refresh();
        return isWaiting && isWeaponDrawn;
    });
}

TEST_P(AimPad, TurnsViewEquallyFarOnEveryDevice) {
    // Static, so that it outlives the test for one device and serves the next ones.
    static std::map<int, float> s_anglesOfFirstDevice;
    for (const int dragPixels : {-120, 60, 200}) {
        duel().Refresh();
        duel().PutEnemyAhead(100);
        duel().Aim();
        const Vector3 oldAngles = Angles();
        duel().Touch();
        duel().Drag({dragPixels, 0}, 0.2f);
        duel().Run(0.3f);
        const float angle = std::remainder(Angles().y - oldAngles.y, 360.0f);
        // The product is positive only if angle and drag have the same sign.
        EXPECT_GT(angle * float(dragPixels), 0) << "the view must turn to the side of the movement";
        // Does not replace an existing entry, so the first device to run sets the reference and is
        // compared with itself. If it turned by 20 degrees, the others must turn by 17 to 23.
        const auto [firstAngle, isNew] = s_anglesOfFirstDevice.emplace(dragPixels, angle);
        EXPECT_NEAR(angle, firstAngle->second, std::abs(firstAngle->second) * 0.15f) << dragPixels;
        duel().Release();
        duel().Run(0.2f);
        const Vector3 newAngles = Angles();
        duel().Run(1);
        EXPECT_LT(DegreesTurnedSince(newAngles), 1) << "the view must stay still after the touch";
    }
}

// The camera shakes during dodges and hits. Touches set its rotation at the same time.
TEST_P(AimPad, EndDuringDodgeOrHitLeavesHorizonLevel) {
    for (const bool isDodge : {true, false})
        for (const float delay : {0.05f, 0.1f, 0.2f}) {
            duel().Refresh();
            duel().PutEnemyAhead(150);
            ASSERT_TRUE(duel().DrawWeapon());
            duel().me->dodgeGauge = 100;
            if (isDodge)
                EXPECT_TRUE(TouchSimulator().Tap(duel().Buttons().m_dodgeObjectL->Host()));
            else
                duel().Hit(CROSSBOW);
            // The touch ends at three different moments of the shake, because the two set the
            // rotation at the same time.
            duel().Run(delay);
            duel().Release();
            duel().Run(1);
            // The remainder turns an angle such as 359.95 into -0.05, which is level.
            EXPECT_NEAR(std::remainder(Angles().z, 360.0f), 0, 0.1f) << (isDodge ? "dodge " : "hit ") << delay;
        }
}

// Neither the raised shield nor the empty hand can be drawn.
TEST_P(AimPad, EachTouchTurnsViewWithoutWeapon) {
    const auto turnsAtEachTouch = [this] {
        for (int touch = 0; touch < 3; ++touch) {
            const Vector3 oldAngles = Angles();
            duel().Touch();
            // Goes left, right and left again, so that the view does not drift far to one side.
            duel().Drag({touch == 1 ? 60.f : -60.f, 0}, 0.2f);
            duel().Release();
            duel().Run(0.1f);
            if (DegreesTurnedSince(oldAngles) < 0.3f) return false;
            const Vector3 newAngles = Angles();
            duel().Run(1);
            EXPECT_LT(DegreesTurnedSince(newAngles), 1) << "the view must stay still after the touch";
        }
        return true;
    };
    // The shield may still be cooling down from earlier use, and raising it must succeed in the
    // next line.
    duel().Until([] { return Duel::Game().ShieldCooldown() <= 0; }, 30);
    ASSERT_TRUE(Duel::Game().ChangeCombat(Duel::SHIELD));
    EXPECT_TRUE(turnsAtEachTouch()) << "with a raised shield";
    const auto disableWeapons = [](bool isDisabled) {
        for (const auto slot : {Duel::WEAPON_1, Duel::WEAPON_2, Duel::WEAPON_3})
            Duel::Game().hands.m_weaponSystem->GetWeapon(slot)->NotUse(isDisabled);
    };
    disableWeapons(true);
    // With all three weapons disabled, the game needs a moment to switch to the empty hand.
    EXPECT_TRUE(duel().Until([] { return Duel::HeldWeapon().CombatType() == Duel::DEATH_VIEW; }, 5));
    EXPECT_TRUE(turnsAtEachTouch()) << "with an empty hand";
    // The duel may be used again by later tests, which need their weapons.
    disableWeapons(false);
}

ON_BOTH_TEAMS(AimPad);

}  // namespace
