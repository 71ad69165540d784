// A dodge saves the player from what can be seen coming, and all others see where the vehicle is.
#include "tests/intentions/duel.h"

namespace {

class Driving : public Intention {
protected:
    static constexpr float FLIGHT = 0.3f, MISSED = 16;  // seconds and units, as for the shots of bots
    Ref<Object> Button(bool isLeft) {
        return (isLeft ? duel().Buttons().m_dodgeObjectL : duel().Buttons().m_dodgeObjectR)->Host();
    }
    // How far the vehicle is from where a shot was aimed at, once it arrives.
    float Escape(float reaction, bool isLeft) {
        const Vector2 aimed(duel().me->x, duel().me->z);
        duel().Run(reaction);
        EXPECT_TRUE(duel().home.hand.Tap(Button(isLeft)));
        duel().Run(FLIGHT - reaction - 2 / 60.0f);
        return distance(aimed, Vector2(duel().me->x, duel().me->z));
    }
};

TEST_P(Driving, DodgeSavesFromShotSeenComing) {
    Tries tries;
    for (int turn = 0; turn < 24; ++turn) {
        duel().Refresh();
        duel().Face(150);
        duel().Run(0.1f * float(Random::Int(0, 10)));
        const bool isAiming = turn % 3 == 0;
        if (isAiming) duel().Aim(), duel().Touch(), duel().Run(0.5f), duel().Release();
        const float reaction = turn % 2 ? 0.2f : 0.15f;
        tries.Add(Escape(reaction, turn % 4 < 2) > MISSED, Format("after {0:0.00} s", reaction));
    }
}

TEST_P(Driving, DodgeGoesToPressedSide) {
    for (const bool isLeft : {true, false}) {
        duel().Refresh();
        duel().Face(150);
        duel().AimAt(Duel::Vehicle().CurrPos() + Vector3(0, 20, 100));
        const float before = Duel::Vehicle().CurrPos().x;
        duel().home.hand.Tap(Button(isLeft));
        duel().Run(0.6f);
        EXPECT_GT((Duel::Vehicle().CurrPos().x - before) * (isLeft ? -1.0f : 1.0f), 40);
    }
}

TEST_P(Driving, DodgeLeavesDrawnWeaponDrawn) {
    Try([isLeft = false, this](Duel& duel) mutable {
        if (duel.IsMelee()) return true;
        duel.Face(150);
        duel.AimAt(duel.Shown(*duel.enemy)->Character->BodyObject->Position());
        duel.Touch();
        duel.Until([] { return Duel::Held().state() == Weapon::State::SHOOTWAIT; }, 3);
        Hand other;
        duel.me->dodgeGauge = 100;
        if (!other.Tap(Button(isLeft = !isLeft))) return false;
        duel.Run(0.6f);
        if (Duel::Held().state() != Weapon::State::SHOOTWAIT && !duel.IsHeldDown()) return false;
        duel.Aim();
        duel.Run(0.3f);
        const int32_t before = duel.enemy->hp;
        duel.Release();
        return duel.Until([&] { return duel.enemy->hp < before; }, 2);
    });
}

// A teammate's vehicle follows the player's reports here, as it would on another device.
TEST_P(Driving, OthersSeeVehicleWhereItIs) {
    Tries tries;
    const auto follow = [&](float seconds, const std::string& name) {
        const float frame = 1.0f / float(duel().device.framesPerSecond);
        for (float passed = 0; passed < seconds; passed += frame) {
            duel().Run(frame);
            const Duel::Fighter& me = *duel().me;
            Duel::Fighter& mate = *duel().mate;
            if (mate.x != me.x || mate.z != me.z) duel().Battle().Move(mate, me.x, me.z);
            const Vector3 seen = duel().Shown(mate)->Vehicle->CurrPos(), real = Duel::Vehicle().CurrPos();
            tries.Add(distance(Vector2(seen.x, seen.z), Vector2(real.x, real.z)) < 9, name);
        }
    };
    duel().Face(150);
    follow(30, "driving");
    for (int turn = 0; turn < 8; ++turn) {
        duel().Aim();
        duel().Touch();
        follow(2, "aiming");
        duel().Release();
        follow(3, "driving on");
    }
}

ON_BOTH_TEAMS(Driving);

}  // namespace
