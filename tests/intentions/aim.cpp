// A shot aimed at an enemy who stands still hits, also after dodges, stuns and other interruptions.
#include "tests/intentions/duel.h"

namespace {

// Adds nothing to DuelTest but a suite name, under which these tests share a match. SetUp
// refreshes that match before each test, not before each weapon, so a try starts with whatever the
// one before it has left behind.
class StandingEnemy : public DuelTest {};

TEST_P(StandingEnemy, IsHitByEachWeapon) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(100);
        return duel.Shoot() > 0;
    });
}
TEST_P(StandingEnemy, IsHitByEachThrownWeapon) {
    TryEachWeapon(
        [](Duel& duel) {
            duel.PutEnemyAhead(220);
            return duel.Shoot() > 0;
        },
        THROWN_WEAPONS);
}

// The distances between the two teams range from 120 to 400.
TEST_P(StandingEnemy, IsHitByThrownWeaponsFromNearAndFar) {
    for (const float distance : {120.0f, 380.0f}) {
        SCOPED_TRACE(distance);
        TryEachWeapon(
            [&](Duel& duel) {
                duel.PutEnemyAhead(distance);
                return duel.Shoot() > 0;
            },
            THROWN_WEAPONS);
    }
}

TEST_P(StandingEnemy, IsHitAfterPlayerDodged) {
    // The lambda keeps its state through the whole loop over the weapons, so the side changes with
    // each try: left first, then right. A weapon that is tried again therefore dodges to the other
    // side.
    TryEachWeapon([isLeft = false](Duel& duel) mutable {
        duel.PutEnemyAhead(100);
        isLeft = !isLeft;
        // Each try spends some of the gauge, but Refresh fills it only once per test.
        duel.me->dodgeGauge = 100;
        duel.home.touch.Tap((isLeft ? duel.Buttons().m_dodgeObjectL : duel.Buttons().m_dodgeObjectR)->Host());
        duel.Run(0.1f * float(Random::Int(0, 6)));
        return duel.Shoot() > 0;
    });
}

TEST_P(StandingEnemy, IsHitBySecondShotSoonAfterFirst) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.Shoot();
        duel.WaitForIdle();
        duel.Run(0.1f * float(Random::Int(0, 6)));
        return duel.Shoot() > 0;
    });
}

struct Disturbance {
    const char* name;
    int32_t weapon;
    int hitCount;
};
TEST_P(StandingEnemy, IsHitAfterPlayerWasStunned) {
    for (const Disturbance& cause : {Disturbance{"knockback", SPRING_PUNCH, 1}, Disturbance{"stun", CHAIN_GRENADE, 1},
                                     Disturbance{"shock", MJOLLNIR, 4}}) {
        SCOPED_TRACE(cause.name);
        TryEachWeapon([&](Duel& duel) {
            duel.PutEnemyAhead(150);
            for (int hit = 0; hit < cause.hitCount; ++hit) duel.Hit(cause.weapon);
            // Until checks its condition before the first frame, so without this half second it
            // could return before the hit has made the player immobile.
            duel.Run(0.5f);
            duel.Until([] { return !Duel::OwnPlayer().IsImmobile(); }, 8);
            duel.Run(0.1f * float(Random::Int(0, 10)));
            duel.WaitForIdle();
            return duel.Shoot() > 0;
        });
    }
}

// While the vehicle returns to its lane, it may cross the line of aim, so the player aims until the end.
TEST_P(StandingEnemy, IsHitWhilePlayerReturnsFromPull) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(150);
        duel.Hit(HARPOON);
        duel.Run(0.5f);
        duel.Until([] { return !Duel::OwnPlayer().IsImmobile(); }, 8);
        if (duel.IsMelee()) return duel.Shoot() > 0;
        // Read before the weapon is drawn, since a gun that fires while held can hit during the
        // loop.
        const int32_t oldHealth = duel.enemy->hp;
        duel.DrawWeapon();
        // 14 turns take 0.7 s and 6 take 0.3 s. A turn is three frames at 60 frames per second and
        // one at 20.
        for (int turn = 0; turn < (duel.FiresWhileHeld() ? 14 : 6); ++turn) {
            duel.Run(0.05f);
            duel.Aim();
        }
        duel.Release();
        return duel.Until([&] { return duel.enemy->hp < oldHealth; }, 2);
    });
}

ON_BOTH_TEAMS(StandingEnemy);

class Throw : public DuelTest {};

TEST_P(Throw, LandsInCircleShownWhileAiming) {
    TryEachWeapon(
        [](Duel& duel) {
            // The enemy stands at a slope of 140 / 400 = 0.35 to the right, while the random aim
            // goes no farther right than 0.2, so the throw is aimed past it.
            duel.PutEnemyAhead(400, 140);
            const Vector3 eye = Duel::View().CamTrans()->Position();
            duel.Touch();
            duel.AimAt(eye + Vector3(Random::Float(-0.6f, 0.2f), Random::Float(-0.15f, 0.3f), 1));
            duel.Run(1);
            const Vector3 circlePosition = Duel::Game().hands.m_arm->m_targetCircleEffect->Position();
            duel.Release();
            Ref<Projectile> bomb;
            for (const Ref<Object>& root : duel.home.world->Roots())
                if (const Ref<Projectile> shot = root->Get<Projectile>(); shot && shot->IsMy()) bomb = shot;
            if (!bomb) return false;
            Vector3 position = bomb->_position();
            duel.Until(
                [&] {
                    // The reference turns empty when the bomb is gone, so its last known position
                    // is kept for the comparison.
                    if (bomb) position = bomb->_position();
                    return !bomb || bomb->m_rdbody->isKinematic;  // the bomb has landed
                },
                6);
            return std::abs(position.z - circlePosition.z) < 10;  // x isn't compared: the ground moves sideways
        },
        THROWN_WEAPONS);
}

ON_BOTH_TEAMS(Throw);

}  // namespace
