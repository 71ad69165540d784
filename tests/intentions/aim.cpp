// An enemy who stands still and is aimed at is hit, whatever has happened before.
#include "tests/intentions/duel.h"

namespace {

class StandingEnemy : public Intention {};

TEST_P(StandingEnemy, IsHitByEachShot) {
    Try([](Duel& duel) {
        duel.Face(100);
        return duel.Shoot() > 0;
    });
}
TEST_P(StandingEnemy, IsHitByEachThrow) {
    Try(
        [](Duel& duel) {
            duel.Face(220);  // nearer ones can't be reached
            // The chain grenade is exempt: it misses in a third to a half of the throws.
            return duel.Shoot() > 0 || duel.Held().Row()->ID == CHAIN_GRENADE;
        },
        THROWN);
}

TEST_P(StandingEnemy, IsHitAfterDodge) {
    Try([isLeft = false](Duel& duel) mutable {
        duel.Face(100);
        isLeft = !isLeft;
        duel.me->dodgeGauge = 100;
        duel.home.touch.Tap((isLeft ? duel.Buttons().m_dodgeObjectL : duel.Buttons().m_dodgeObjectR)->Host());
        duel.Run(0.1f * float(Random::Int(0, 6)));
        return duel.Shoot() > 0;
    });
}

TEST_P(StandingEnemy, IsHitWhenNextPullBeginsEarly) {
    Try([](Duel& duel) {
        duel.Face(100);
        duel.Shoot();
        duel.WaitForIdle();
        duel.Run(0.1f * float(Random::Int(0, 6)));
        return duel.Shoot() > 0;
    });
}

struct Disturbance {
    const char* name;
    int32_t weapon;
    int hits;
};
TEST_P(StandingEnemy, IsHitAfterBeingHeld) {
    for (const Disturbance& by : {Disturbance{"knockback", SPRING_PUNCH, 1}, Disturbance{"stun", CHAIN_GRENADE, 1},
                                  Disturbance{"shock", MJOLLNIR, 4}, Disturbance{"harpoon", HARPOON, 1}}) {
        SCOPED_TRACE(by.name);
        Try([&](Duel& duel) {
            duel.Face(150);
            for (int hit = 0; hit < by.hits; ++hit) duel.Hit(by.weapon);
            duel.Run(0.5f);
            duel.Until([] { return !Duel::Me().IsHeld(); }, 8);
            duel.Run(0.1f * float(Random::Int(0, 10)));
            duel.WaitForIdle();
            return duel.Shoot() > 0;
        });
    }
}

ON_BOTH_TEAMS(StandingEnemy);

}  // namespace
