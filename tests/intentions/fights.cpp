// Shots hit what they are aimed at, and shield, dodge and respawn work at any moment of a fight.
#include "game/foundation/utility_objects.h"
#include "tests/intentions/duel.h"

namespace {
using State = Weapon::State;

// Drives real touches through a duel and judges each weapon by the health that the enemy loses.
// The tests hand a lambda to TryEachWeapon; it returns true when the behaviour holds, and also
// when the weapon is of a kind that the test doesn't concern. ShootAt is for shots whose aim point
// is off the enemy or moves; the other tests use the duel's own Shoot or spell out touch, wait and
// release. The duel outlives a single test, so what one leaves behind, such as a locked weapon or
// a lowered gauge, can reach the next.
class Fight : public DuelTest {
protected:
    static Ref<Object> Shield(Duel& duel) { return duel.Buttons().m_shieldObject->Host(); }
    // Both conditions are needed, because the button can still be disabled after the cooldown has
    // run out. The result of the wait isn't passed on, so a shield that never gets ready shows up
    // as a failure in the calling test.
    static void WaitForShield(Duel& duel) {
        duel.Until([&] { return Duel::Game().ShieldCooldown() <= 0 && duel.Buttons().m_shieldObject->IsEnabled(); },
                   30);
    }
    // Draws, aims at the point and releases. Returns the health that the enemy has lost.
    static int32_t ShootAt(Duel& duel, const std::function<Vector3()>& point) {
        const int32_t oldHealth = duel.enemy->hp;
        // The point is asked for anew at every aim, so a caller can pass one that moves, or one
        // that moves the enemy as a side effect.
        duel.AimAt(point());
        duel.Touch();
        // A release before the weapon has reached SHOOTWAIT would test an unfinished draw instead
        // of the aim.
        duel.Until([] { return Duel::HeldWeapon().state() == State::SHOOTWAIT; }, 3);
        // Ten steps of 0.05 follow the point for half a second.
        for (int step = 0; step < 10; ++step) {
            duel.AimAt(point());
            duel.Run(0.05f);
        }
        // The last step has let time pass, so the aim is renewed right before the release.
        duel.AimAt(point());
        duel.Release();
        // A miss waits out the full limit and then yields 0, which is the result that
        // ShotNextToEnemyMisses needs.
        duel.Until([&] { return duel.enemy->hp < oldHealth; }, 2);
        return oldHealth - duel.enemy->hp;
    }
};

TEST_P(Fight, ShotReachesDistantEnemy) {
    TryEachWeapon([](Duel& duel) {
        if (duel.IsMelee()) return true;
        duel.PutEnemyAhead(280);
        return duel.Shoot() > 0;
    });
}

TEST_P(Fight, ShotReachesEnemyAtTheSide) {
    // The flag lives in the mutable lambda and flips with each call: the first call places the
    // enemy at -90 degrees, the next at 90.
    TryEachWeapon([isLeft = false](Duel& duel) mutable {
        isLeft = !isLeft;
        duel.PutEnemyAhead(120, isLeft ? -90 : 90);
        return duel.Shoot() > 0;
    });
}

TEST_P(Fight, ShotNextToEnemyMisses) {
    TryEachWeapon({CROSSBOW, RIFLE, REVOLVER, BOW, HANZO_BOW, GOLDEN_CROSSBOW}, [](Duel& duel) {
        duel.PutEnemyAhead(100);
        const auto pointNextToEnemy = [&] {
            const Vector3 at = duel.PlayerOf(*duel.enemy)->_position(), direction = at - Duel::Vehicle().CurrPos();
            // (z, 0, -x) is the direction turned by a right angle on the ground. With the enemy at
            // direction (0, 0, 100), the point lies 60 to the side along x, and 25 above the
            // enemy's position.
            return at + Normalized(Vector3(direction.z, 0, -direction.x)) * 60.0f + Vector3(0, 25, 0);
        };
        return ShootAt(duel, pointNextToEnemy) == 0;
    });
}

TEST_P(Fight, ShotAimedAtSlowlyDrivingEnemyHits) {
    TryEachWeapon({CROSSBOW, RIFLE, REVOLVER, BOW, HANZO_BOW, SHOTGUN, ROCKET_LAUNCHER}, [](Duel& duel) {
        duel.PutEnemyAhead(100, -30);
        const double startTime = WorldClock().now;
        double lastMoveTime = startTime;
        const float startX = duel.enemy->x;
        const auto moveAndLocateEnemy = [&] {
            // Aiming asks for the point every 0.05 seconds, but the enemy moves only once more
            // than 0.2 seconds have passed, so it advances in small hops.
            if (WorldClock().now - lastMoveTime > 0.2) {
                lastMoveTime = WorldClock().now;
                // The place is computed from the start and not from the last hop, so uneven hops
                // don't add up to a wrong speed. At 15 per second, the enemy is 6 from its start
                // after 0.4 seconds. ShootAt no longer asks for the point after the release, so
                // the enemy then stays where the last hop put it.
                duel.Battle().Move(*duel.enemy, startX + float(lastMoveTime - startTime) * 15, duel.enemy->z);
            }
            return duel.PlayerOf(*duel.enemy)->Character->BodyObject->Position();
        };
        return ShootAt(duel, moveAndLocateEnemy) > 0;
    });
}

TEST_P(Fight, TwoQuickShotsBothHit) {
    TryEachWeapon([](Duel& duel) {
        // Skips slow weapons. Their second shot misses, because the vehicle moves again one second after the first.
        const auto& row = *Duel::HeldWeapon().Row();
        // With fewer than two rounds in the magazine, a reload would come between the shots.
        if (duel.FiresWhileHeld() || row.Magazine < 2 || row.ShootingDelay >= 1000) return true;
        duel.PutEnemyAhead(100);
        const bool hasFirstShotHit = duel.Shoot() > 0;
        duel.WaitForIdle();
        // Read only after the wait, so that damage from the first shot that arrives meanwhile
        // doesn't count as a hit of the second.
        const int32_t oldHealth = duel.enemy->hp;
        duel.Touch();  // without aiming again
        duel.Until([] { return Duel::HeldWeapon().state() == State::SHOOTWAIT; }, 3);
        duel.Release();
        return hasFirstShotHit && duel.Until([&] { return duel.enemy->hp < oldHealth; }, 2);
    });
}

// A touch that waits for the weapon keeps the aim, however long that takes.
TEST_P(Fight, SecondShotHitsWhenNextTouchBeginsAtOnce) {
    TryEachWeapon([](Duel& duel) {
        if (duel.FiresWhileHeld() || duel.IsMelee()) return true;
        if (Duel::HeldWeapon().ID() == HARPOON) return true;  // pulls the enemy out of the aim
        duel.PutEnemyAhead(100);
        const bool hasFirstShotHit = duel.Shoot() > 0;
        const int32_t oldHealth = duel.enemy->hp;
        duel.Touch();
        // The state may still be SHOOTWAIT from the first shot. Without this wait, the next one
        // could end at once and the release would come before the second draw.
        duel.Until([] { return Duel::HeldWeapon().state() != State::SHOOTWAIT; }, 1);
        // The long limit leaves time for a reload before the weapon is drawn again.
        duel.Until([] { return Duel::HeldWeapon().state() == State::SHOOTWAIT; }, 12);
        duel.Run(0.1f);
        duel.Release();
        return hasFirstShotHit && duel.Until([&] { return duel.enemy->hp < oldHealth; }, 2);
    });
}

TEST_P(Fight, ShotHitsAfterLongAim) {
    TryEachWeapon([](Duel& duel) {
        // Such a weapon would hit during the hold and say nothing about a shot released after it.
        if (duel.FiresWhileHeld()) return true;
        duel.PutEnemyAhead(150);
        const int32_t oldHealth = duel.enemy->hp;
        duel.AimAt(duel.PlayerOf(*duel.enemy)->Character->BodyObject->Position());
        duel.Touch();
        duel.Run(4);  // without moving the touch
        duel.Release();
        return duel.Until([&] { return duel.enemy->hp < oldHealth; }, 2);
    });
}

TEST_P(Fight, ShotHitsAfterRespawn) {
    TryEachWeapon({CROSSBOW, AXE, ROCKET_LAUNCHER, MINIGUN}, [](Duel& duel) {
        duel.KillMe();
        // Death has to be seen first, otherwise the next wait would end at once on the fighter who
        // is still alive.
        duel.Until([&] { return !duel.me->IsAlive(); }, 2);
        // The battle's fighter and the game's own player are separate states, and a shot needs
        // both to be alive.
        duel.Until([&] { return duel.me->IsAlive() && !Duel::OwnPlayer().IsDeath; }, 20);
        duel.Run(1);
        duel.PutEnemyAhead(100);
        const bool isHit = duel.Shoot() > 0;
        duel.Refresh();
        return isHit;
    });
}

TEST_P(Fight, ShieldRisesWhileAiming) {
    TryEachWeapon([](Duel& duel) {
        WaitForShield(duel);
        duel.PutEnemyAhead(150);
        duel.Touch();
        // A random hold lets the shield come at different stages of drawing and aiming: a draw of
        // 4 gives 0.4 seconds.
        duel.Run(0.1f * float(Random::Int(1, 10)));
        if (Duel::HeldWeapon().IsLocked())
            return true;  // no change to the shield while the player aims through a scope
        // The first touch goes on aiming, so the shield button needs a finger of its own.
        TouchSimulator secondTouch;
        secondTouch.Hold(Shield(duel));
        duel.Run(0.2f);
        // Stored before the release, since the test asks for both: the shield rises while held and
        // drops afterwards.
        const bool wasShieldUp = duel.me->isShieldUp;
        secondTouch.Release();
        duel.Run(0.2f);
        return wasShieldUp && !duel.me->isShieldUp;
    });
}

TEST_P(Fight, ShieldRisesRightAfterDodge) {
    ASSERT_TRUE(
        duel().Until([] { return !Duel::HeldWeapon().IsLocked(); }, 12));  // the previous test's shot may lock it
    Tries tries;
    for (int attempt = 0; attempt < 10; ++attempt) {
        WaitForShield(duel());
        // Each attempt dodges, so the gauge is refilled to keep the previous dodge from preventing
        // this one.
        duel().me->dodgeGauge = 100;
        duel().home.touch.Tap(duel().Buttons().m_dodgeObjectL->Host());
        // The gap between dodge and shield grows from 0 in the first attempt to 0.45 seconds in
        // the last.
        duel().Run(0.05f * float(attempt));
        duel().home.touch.Hold(Shield(duel()));
        duel().Run(0.2f);
        tries.Add(duel().me->isShieldUp, std::to_string(attempt));
        duel().home.touch.Release();
        duel().Run(0.5f);
    }
}

TEST_P(Fight, DodgeWorksAtAnyMomentOfShot) {
    TryEachWeapon([](Duel& duel) {
        if (duel.IsMelee()) return true;  // melee attacks also move the vehicle, which would look like a dodge
        duel.PutEnemyAhead(150);
        duel.Touch();
        duel.Run(0.1f * float(Random::Int(1, 12)));
        duel.Release();
        // Together with the random hold above, this puts the dodge before, during or after the
        // weapon's recovery.
        duel.Run(0.1f * float(Random::Int(0, 8)));
        duel.me->dodgeGauge = 100;
        const Vector3 oldPlace = Duel::Vehicle().CurrPos();
        duel.Until([&] { return duel.Buttons().m_dodgeObjectL->IsEnabled() && !Duel::OwnPlayer().IsImmobile(); }, 3);
        // Dodges towards x = 0, where there is room: a vehicle at x = 40 goes left, one at x = -40
        // goes right.
        const bool hasRoomOnLeft = oldPlace.x > 0;
        duel.home.touch.Tap((hasRoomOnLeft ? duel.Buttons().m_dodgeObjectL : duel.Buttons().m_dodgeObjectR)->Host());
        duel.Run(0.4f);
        return distance(oldPlace, Duel::Vehicle().CurrPos()) > 30;
    });
}

TEST_P(Fight, VehicleReturnsToItsLaneAfterMeleeAttack) {
    TryEachWeapon({AXE, BASEBALL_BAT, FLAIL, GOLDEN_AXE, SHOTGUN_GAUNTLET}, [](Duel& duel) {
        duel.PutEnemyAhead(200);
        // Looked up before the attack, so that it is the area in which the vehicle started.
        const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(Duel::Vehicle().AreaName);
        duel.Shoot();
        return duel.Until([&] { return lane->Inside(Duel::Vehicle().CurrPos()); }, 5);
    });
}

// Teammates who aim at the same enemy meet in front of it.
TEST_P(Fight, TeammatesRaisedShieldDoesNotCoverTheView) {
    const auto alphaOfRaisedShield = [&](Duel::Fighter& fighter) {
        // The view points at the teammate even when the enemy's shield is measured, so both
        // measurements are made with a faded teammate.
        duel().AimAt(duel().PlayerOf(*duel().mate)->_position());
        duel().Run(0.1f);  // the teammate fades before the shield is raised
        duel().Battle().SetShieldUp(fighter, true);
        duel().Run(0.1f);
        // If no glow is shown, the result stays 0. The enemy's expected value of 1 therefore also
        // proves that a raised shield has a visible glow.
        float alpha = 0;
        const Ref<VehicleObject> vehicle = duel().PlayerOf(fighter)->Vehicle;
        for (const Ref<Object>& effect :
             {vehicle->Shield, Utility::FindChildByName(vehicle->Host(), "Shield_Using_3rd")})
            for (const Ref<ParticleSystem>& glow : effect->AllBelow<ParticleSystem>(ONLY_SHOWN)) {
                const ShaderValues::Entry* entry = glow->Overrides().Find("_Alpha");
                // The most opaque glow decides, as one is enough to cover the view. A glow without
                // an override for _Alpha counts as fully opaque.
                alpha = std::max(alpha, entry ? entry->value.x : 1);
            }
        duel().Battle().SetShieldUp(fighter, false);
        // Gives the effect time to go away before the next measurement.
        duel().Run(0.5f);
        return alpha;
    };
    duel().Battle().Move(*duel().mate, duel().me->x + 90, duel().me->z);
    duel().Run(1);
    // The teammate comes first, so that an alpha left on the shared effect would show in the
    // enemy's measurement.
    EXPECT_LT(alphaOfRaisedShield(*duel().mate), 0.3f);
    EXPECT_EQ(alphaOfRaisedShield(*duel().enemy), 1) << "although it uses the same effect from the pool";
}

ON_BOTH_TEAMS(Fight);

}  // namespace
