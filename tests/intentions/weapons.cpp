// Each weapon reacts to touches correctly at any moment of its cycle.
#include "game/battle/display/damage_numbers.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/lobby/equipment/cards/equip_stats.h"
#include "render/effects.h"
#include "tests/intentions/duel.h"
#include "tests/intentions/sound_log.h"

namespace {
using State = Weapon::State;

// Plays duels with one weapon after another and judges how each copes with badly timed touches. A
// test hands TryEachWeapon a lambda that drives the duel by simulated touches and returns whether
// the weapon behaved; a weapon that the test does not concern returns true early. TapWeapon(0)
// selects the weapon under test, and TapWeapon(1) the one to switch to. Random waits in steps of
// 0.1 s vary the moment of the cycle at which the critical tap comes. The classes further down use
// the same duel for explosions, card values and the peculiarities of single weapons.
class EveryWeapon : public DuelTest {};

// The cooldown is in milliseconds, so 1500 becomes 1.5 s. It belongs to the weapon in hand, so ask
// before another weapon is tapped.
float ReloadSeconds() { return Duel::HeldWeapon().GetRefReloadCooltime(&Duel::OwnPlayer()) * 0.001f; }

TEST_P(EveryWeapon, CannotSkipReloadByBeingPutAway) {
    TryEachWeapon([](Duel& duel) {
        if (duel.IsMelee()) return true;
        const float reloadSeconds = ReloadSeconds();
        duel.EmptyMagazine();
        // For weapons that fire while held, the start is dated 0.4 s back. That loosens the lower
        // bound below: with a reload of 2 s, such a weapon may be ready 1.5 s after this line, the
        // others only after 1.9 s.
        const double reloadStart = WorldClock().now - (duel.FiresWhileHeld() ? 0.4 : 0);
        duel.Run(0.1f * float(Random::Int(0, 12)));
        duel.TapWeapon(1);
        duel.Run(0.1f);
        duel.TapWeapon(0);
        // WaitForIdle must come first, because the clock has to be read after the weapon has
        // become ready. The filled magazine proves that the reload has really happened and was not
        // just dropped by the change of weapons.
        return duel.WaitForIdle() && WorldClock().now - reloadStart > reloadSeconds - 0.1f &&
               Duel::HeldWeapon().UsingMagazine() > 0;
    });
}

TEST_P(EveryWeapon, ReloadsWhilePutAway) {
    TryEachWeapon([](Duel& duel) {
        if (duel.IsMelee() || Duel::ReloadsOnlyInHand()) return true;
        const float reloadSeconds = ReloadSeconds();
        duel.EmptyMagazine();
        duel.Run(0.1f * float(Random::Int(0, 12)));
        duel.TapWeapon(1);
        // The whole reload time passes while the other weapon is in hand, on top of the random
        // wait before it. Nothing should be left to reload when the weapon returns.
        duel.Run(reloadSeconds);
        const double tapTime = WorldClock().now;
        duel.TapWeapon(0);
        // The 1.2 s count from the tap and leave time only for taking the weapon out. A weapon
        // that resumed a long reload at this point would exceed them, and one that had not
        // reloaded would show an empty magazine.
        return duel.WaitForIdle() && WorldClock().now - tapTime < 1.2 && Duel::HeldWeapon().UsingMagazine() > 0;
    });
}

TEST_P(EveryWeapon, IsDrawnByTouchThatBeganDuringReload) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.Shoot();
        // Only 0.1 s lies between the shot and the new touch, so the touch begins while the weapon
        // is still busy with the last shot or its reload.
        duel.Run(0.1f);
        duel.AimAt(duel.PlayerOf(*duel.enemy)->Character->BodyObject->Position());
        duel.Touch();
        // The finger stays down, and no second touch is made. The weapon must reach SHOOTWAIT by
        // itself once it is ready, so 12 s have to cover the rest of the reload and the drawing.
        return duel.Until([] { return Duel::HeldWeapon().state() == State::SHOOTWAIT; }, 12);
    });
}

TEST_P(EveryWeapon, DoesNotFireWhenReleasedTooEarly) {
    TryEachWeapon([](Duel& duel) {
        if (duel.FiresWhileHeld()) return true;  // these weapons shoot during the touch
        const int ammo = Duel::HeldWeapon().UsingMagazine();
        duel.Touch();
        // Only a weapon that is still in PULL can be released too early. For one that has passed
        // this state, the release would be a regular shot.
        if (Duel::HeldWeapon().state() != State::PULL) return true;  // a quick weapon is already drawn
        duel.Release();
        duel.Run(0.2f);
        // The magazine is compared as well as the state, because a shot that was fired and
        // finished within 0.2 s would also end in IDLE.
        return Duel::HeldWeapon().state() == State::IDLE && Duel::HeldWeapon().UsingMagazine() == ammo;
    });
}

TEST_P(EveryWeapon, CanBePutAwayAtAnyMoment) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.AimAt(duel.PlayerOf(*duel.enemy)->Character->BodyObject->Position());
        duel.Touch();
        // The touch lasts at least 0.1 s, whereas the wait after the release may be zero. So the
        // change of weapons can hit the drawing, the shot itself or the reload.
        duel.Run(0.1f * float(Random::Int(1, 12)));
        duel.Release();
        duel.Run(0.1f * float(Random::Int(0, 12)));
        duel.TapWeapon(1);
        // The type is checked directly after the tap, so the change must take effect at once and
        // not wait for the old weapon's cycle. Only then may the new weapon take up to 2 s to
        // become idle.
        return Duel::HeldWeapon().CombatType() == Duel::WEAPON_2 && duel.WaitForIdle(2);
    });
}

TEST_P(EveryWeapon, IsReadyAfterShieldIsLowered) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(100);
        const Ref<Object> shieldButton = duel.Buttons().m_shieldObject->Host();
        // Earlier use of the shield may have left a cooldown. The result is not checked here: if
        // the button is still disabled after 30 s, the shield does not rise and wasShieldUp
        // reports the failure.
        duel.Until([&] { return Duel::Game().ShieldCooldown() <= 0 && duel.Buttons().m_shieldObject->IsEnabled(); },
                   30);
        duel.home.touch.Hold(shieldButton);
        duel.Run(0.5f);
        // Has to be read while the finger is still down, since the release in the next line lowers
        // the shield.
        const bool wasShieldUp = duel.me->isShieldUp;
        duel.home.touch.Release();
        duel.Run(0.2f);
        // Shoot returns the health that the enemy has lost, so a positive value proves that the
        // weapon not only looks ready but also hits.
        return wasShieldUp && !duel.me->isShieldUp && duel.WaitForIdle(2) && duel.Shoot() > 0;
    });
}

// These weapons drain their victim, hold on to it or fly back. An impatient player taps another weapon meanwhile.
TEST_P(EveryWeapon, StaysInHandUntilItsShotIsOver) {
    TryEachWeapon({VAMPIRE, MINDGUN, MJOLLNIR}, [](Duel& duel) {
        duel.PutEnemyAhead(250);
        const auto shots = [&] {  // also those that stick in vehicles since earlier tests
            return std::ranges::count_if(duel.home.world->All<Projectile>(),
                                         [](const Ref<Projectile>& shot) { return shot->IsMy(); });
        };
        // Taken before the first shot, so that projectiles left over from earlier are not mistaken
        // for this one. With two old ones, the count must be back to two after the change.
        const auto oldShots = shots();
        // The first shot must hurt and its cycle must end before the second one is drawn. Each
        // step depends on the one before, so the attempt is given up at the first failure.
        if (duel.Shoot() <= 0 || !duel.WaitForIdle() || !duel.DrawWeapon()) return false;
        duel.Release();  // the mind gun's first beam still holds the enemy
        duel.Run(0.1f);
        // The check has a side effect: it taps the other weapon each time it is polled. Together
        // with Until, it imitates the impatient player and ends with the first tap that works.
        const auto hasOtherWeapon = [&] {
            duel.home.touch.Tap(duel.Buttons().m_buttons[1].button);  // has no effect while the button is hidden
            return Duel::HeldWeapon().CombatType() == Duel::WEAPON_2;
        };
        // The change may be refused for a while, but not for longer than 9 s.
        if (!duel.Until(hasOtherWeapon, 9)) return false;
        duel.Run(0.1f);
        // Recorded before the long wait below, because the shot must be gone as soon as the weapon
        // has left the hand, not just a second later.
        const bool isShotGone = shots() <= oldShots;
        const int32_t oldHealth = duel.enemy->hp;
        duel.Run(1);
        // A full second without loss of health shows that the victim is no longer drained once the
        // weapon has been put away.
        return isShotGone && duel.enemy->hp == oldHealth;
    });
}

TEST_P(EveryWeapon, ShowsNoShotWhenTakenOutAgain) {
    TryEachWeapon([](Duel& duel) {
        // Finds effects below the arm that play once, such as the flash of a shot. Looping effects
        // are left out, since they may play at any time without a shot.
        const auto hasFlash = [] {
            return std::ranges::any_of(Duel::Game().hands.m_arm->Host()->AllBelow<ParticleSystem>(),
                                       [](const auto& effect) { return !effect->isLooping && effect->IsPlaying(); });
        };
        duel.DrawWeapon();
        duel.Release();
        duel.Run(0.1f * float(Random::Int(0, 12)));
        // The comma operator taps first and then yields the comparison, so the tap is repeated at
        // each poll until the other weapon is in hand. A single tap could be ignored while the
        // shot is still going on.
        duel.Until([&] { return duel.TapWeapon(1), Duel::HeldWeapon().CombatType() == Duel::WEAPON_2; }, 9);
        duel.Run(0.5f);
        duel.TapWeapon(0);
        // The look at the arm comes only 0.05 s after the tap, while a short effect that started
        // again with the weapon would still be playing.
        duel.Run(0.05f);
        return !hasFlash();
    });
}

// The stun interrupts the clip of a shot or reload, which moves or hides parts of the weapon.
TEST_P(EveryWeapon, IsCompleteAfterStun) {
    // Lists two vectors for each drawn part, its position and its scale, so three parts give six
    // values. They are local, so movements of the hand or the player don't count. Rotation is not
    // compared.
    const auto placements = [] {
        std::vector<Vector3> values;
        for (const Ref<Renderer>& part : Duel::HeldWeapon().Host()->AllBelow<Renderer>())
            for (const Vector3& value : {part->Host()->LocalPosition(), part->Host()->LocalScale()})
                values.push_back(value);
        return values;
    };
    TryEachWeapon([&](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.Run(0.3f);
        // Taken after a pause of 0.3 s, and the weapon gets the same pause before the second
        // measurement, so that both show it at rest.
        const std::vector<Vector3> oldPlacements = placements();
        duel.DrawWeapon();
        duel.Release();
        duel.Run(0.1f * float(Random::Int(0, 12)));
        duel.Hit(CHAIN_GRENADE);
        // Waits for the stun to begin, then for it to end. Without the first wait, the second one
        // would return at once, because the player is not yet stunned right after the hit.
        duel.Until([] { return Duel::OwnPlayer().IsStun(); }, 1);
        duel.Until([] { return !Duel::OwnPlayer().IsStun(); }, 9);
        duel.WaitForIdle();
        duel.Run(0.3f);
        // Also fails if the number of parts has changed. The tolerance of 0.03 allows for small
        // movements of the idle weapon.
        return std::ranges::equal(oldPlacements, placements(),
                                  [](Vector3 a, Vector3 b) { return distance(a, b) < 0.03f; });
    });
}

// The player changes weapons in the middle of a swing, then attacks again.
TEST_P(EveryWeapon, SwingsAtOnceAfterAnInterruptedSwing) {
    TryEachWeapon({AXE, BASEBALL_BAT}, [](Duel& duel) {
        duel.Touch();
        duel.Run(0.1f * float(Random::Int(1, 18)));
        // The other weapon is tapped while the finger is still down, so the swing is cut off in
        // the middle. The release comes only after the change and must not disturb the new weapon.
        duel.TapWeapon(1);
        duel.Release();
        duel.WaitForIdle();
        duel.TapWeapon(0);
        duel.WaitForIdle();
        // The log begins only now, so the sound of the interrupted swing can't be counted as that
        // of the new one.
        const SoundLog sounds(*duel.home.world);
        duel.Touch();
        return duel.Until([&] { return sounds.Count("shoot") > 0; }, 0.3f);
    });
}

TEST_P(EveryWeapon, StunsWithGloveOnTheHead) {
    // Both cases are needed: a hit above the neck must stun, and one below it must hurt without
    // stunning.
    for (const bool aimsAtHead : {false, true})
        TryEachWeapon({SPRING_PUNCH}, [&](Duel& duel) {
            duel.PutEnemyAhead(100);
            const Ref<NetworkPlayer> enemy = duel.PlayerOf(*duel.enemy);
            const int32_t oldHealth = duel.enemy->hp;
            duel.DrawWeapon();
            const Vector3 neck = enemy->Character->BipHead->Position();
            // Aims 8 units above the neck for the head and 5 units below it for the body.
            duel.AimAt(neck + Vector3(0, aimsAtHead ? 8 : -5, 0));
            duel.Release();
            // For the body, this waits the whole second and must yield false, which also rules out
            // a late stun.
            const bool isStunned = duel.Until([&] { return enemy->IsStun(); }, 1);
            return duel.enemy->hp < oldHealth && isStunned == aimsAtHead;
        });
}

// The glove is wider than the crosshair. On slow devices, it reaches the tyre and the ground behind it in the same
// frame.
TEST_P(EveryWeapon, PunchesTyreInFrontOfTheGround) {
    duel().Equip(SPRING_PUNCH);
    Tries tries;
    // Covers twelve distances, from 90 to 200, because the distance decides where the glove is in
    // the frame in which it meets the tyre.
    for (float distance = 90; distance < 210; distance += 10) {
        duel().KillAndRespawn(*duel().enemy);  // repairs the tyre
        duel().PutEnemyAhead(distance);
        duel().DrawWeapon();
        const int32_t oldHealth = duel().enemy->hp;
        // Looked up anew for each distance, after the respawn and the move, so that the aim
        // follows the vehicle as it stands now.
        const Ref<Collider> tyre = duel().PlayerOf(*duel().enemy)->Vehicle->FindCollider("car tire front");
        duel().AimAt(tyre->WorldBounds().center);
        duel().Release();
        // Each result is recorded with its distance, so one failure doesn't stop the loop and the
        // report names the distances concerned.
        tries.Add(duel().Until([&] { return duel().enemy->hp < oldHealth; }, 1), Format("{0}", distance));
        duel().WaitForIdle();
    }
}

ON_BOTH_TEAMS(EveryWeapon);

class Explosion : public DuelTest {};

// The hit breaks a part of the vehicle or kills the enemy, and everything that sticks to them is removed.
TEST_P(Explosion, IsHeardWhateverItDestroys) {
    // Maps each weapon to the sound that its explosion must make.
    const std::map<int32_t, std::string> explosions{{GRENADE, "Shot/glassFire"},
                                                    {CHAIN_GRENADE, "Shot/chainWrap"},
                                                    {OIL_GRENADE, "Shot/oilSplat"},
                                                    {ROCKET_LAUNCHER, "Shot/rocketBurst"}};
    for (const auto& [weapon, explosion] : explosions)
        TryEachWeapon({weapon}, [&](Duel& duel) {
            duel.Refresh();
            duel.PutEnemyAhead(duel.IsThrown() ? 220 : 100);
            // With a single point of health left, a hit that hurts is enough to destroy the
            // victim.
            duel.enemy->hp = 1;
            const SoundLog log(*duel.home.world);
            if (duel.Shoot() <= 0) return false;
            duel.Run(1);
            // The sound must be there exactly once and play to its end. If its source went away
            // together with the destroyed target, the sound would be logged but marked as cut off.
            return log.Count(explosion) == 1 && std::ranges::none_of(log.sounds, [&](const SoundLog::Sound& sound) {
                       return sound.name == explosion && sound.isCutOff;
                   });
        });
}

ON_BOTH_TEAMS(Explosion);

// Measures how long shots and reloads take and compares this with the values on the weapon's card.
// IsRight relies on an unbroken sequence: each measurement ends at the moment when the next state
// begins.
class WeaponCard : public DuelTest {
protected:
    // Shoots the last projectile of the magazine, and compares the times with those on the card.
    static bool IsRight(Duel& duel) {
        const int32_t id = Duel::HeldWeapon().ID();
        float shotSeconds = 0;
        if (CommonDefine::FiresWhileHeld(id)) {
            shotSeconds = SecondsPerShotWhileHeld(duel);
        } else {
            duel.EmptyMagazine();
            shotSeconds = SecondsIn(duel, State::SHOOT);
        }
        // Must follow directly. In both branches above, the weapon has just left the shot and
        // begun to reload, and time lost in between would be missing from the result.
        const float reloadSeconds = SecondsIn(duel, State::RELOAD);
        // A shot of 0.4 s and a reload of 1.6 s thus make 2 s between two shots.
        if (Duel::HeldWeapon().Row()->Magazine == 1) shotSeconds += reloadSeconds;  // reloads after each shot
        const bool finishesSpinFirst = id == FLAIL;
        // The flail is exempt from the check of the delay only. Its reload is compared like that
        // of the others.
        return (finishesSpinFirst || IsOnCard(id, "StatDelay", shotSeconds)) &&
               IsOnCard(id, "StatReload", reloadSeconds);
    }

private:
    // Measures from now until the weapon leaves the state, so the state must have just begun. If
    // the weapon isn't in it, the result is close to zero; after 9 s the wait is given up.
    static float SecondsIn(Duel& duel, State state) {
        const double start = WorldClock().now;
        duel.Until([=] { return Duel::HeldWeapon().state() != state; }, 9);
        return float(WorldClock().now - start);
    }
    // Takes the average over 3 s: 30 rounds fewer in the magazine mean 0.1 s per shot. The
    // magazine must last for the whole time, since a reload in between would spoil the difference.
    static float SecondsPerShotWhileHeld(Duel& duel) {
        constexpr float SECONDS = 3;
        duel.DrawWeapon();
        const int oldShots = Duel::HeldWeapon().UsingMagazine();
        duel.Run(SECONDS);
        const int shots = oldShots - Duel::HeldWeapon().UsingMagazine();
        // Leaves one round, so that the next shot starts the reload. The function returns just as
        // RELOAD begins, which is what the caller's next measurement needs.
        Duel::HeldWeapon().UsingMagazine(1);
        duel.Until([] { return Duel::HeldWeapon().state() == State::RELOAD; }, 2);
        return SECONDS / float(shots);
    }
    static bool IsOnCard(int32_t id, std::string_view name, float seconds) {  // also true if the card has no such line
        return std::ranges::all_of(StatsOf(id, Duel::LEVEL), [&](const CommonDefine::CEquipStat& stat) {
            // The card's value is in milliseconds. For 1500, measured times between about 1.39 and
            // 1.61 s are accepted, as the clock advances in frames.
            return stat.IconName != name || std::abs(float(stat.Value) * 0.001f - seconds) < 0.11f;
        });
    }
};

TEST_P(WeaponCard, ShowsTheTimesThatThePlayerWaits) {
    TryEachWeapon(&IsRight);
    TryEachWeapon(&IsRight, THROWN_WEAPONS);
}

ON_BOTH_TEAMS(WeaponCard);

class Revolver : public DuelTest {};

TEST_P(Revolver, IsGoldenForAWhileAfterThreeHitsInARow) {
    // The golden revolver is a weapon with an ID of its own, so the change shows in the ID of the
    // weapon in hand.
    const auto isGolden = [] { return Duel::HeldWeapon().ID() == GOLDEN_REVOLVER; };
    duel().Equip(REVOLVER);
    duel().PutEnemyAhead(100);
    for (int hit = 0; hit < 3; ++hit) {
        // Asked before each hit, so the revolver must still be the normal one after none, one and
        // two hits.
        EXPECT_FALSE(isGolden()) << "after hit " << hit;
        duel().Hit(*duel().me, *duel().enemy);
        duel().Run(0.2f);
    }
    EXPECT_TRUE(isGolden());
    EXPECT_TRUE(duel().WaitForIdle());
    int32_t healthLoss = 0;
    // The shot is fired inside ShownDamage, which sets healthLoss. EXPECT_EQ takes both values by
    // reference and compares them only after that, so the number on the screen is held against the
    // real loss.
    EXPECT_EQ(duel().ShownDamage([&] { healthLoss = duel().Shoot(); }), healthLoss);
    EXPECT_GT(healthLoss, 0);
    EXPECT_TRUE(duel().Until([&] { return !isGolden(); }, 8));
    EXPECT_TRUE(duel().WaitForIdle());
    // The return to the normal revolver must leave a weapon that still shoots.
    EXPECT_GT(duel().Shoot(), 0);
}

ON_BOTH_TEAMS(Revolver);

class Gauntlet : public DuelTest {};

TEST_P(Gauntlet, SendsVictimFlyingAlthoughItHasEvadedTheFirstPunch) {
    TryEachWeapon({SHOTGUN_GAUNTLET}, [](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.DrawWeapon();
        duel.Run(0.5f);  // rushes to the enemy
        const int32_t oldHealth = duel.enemy->hp;
        const float oldX = duel.enemy->x;
        duel.Release();
        // The enemy is moved aside on the server right after the release, so that the first punch
        // meets nobody.
        duel.Battle().Move(*duel.enemy, oldX + 100, duel.enemy->z);
        duel.Run(0.3f);
        // Without this proof that the first punch has missed, the knockback below could come from
        // it, and the test would say nothing about evading.
        const bool hasEvaded = duel.enemy->hp == oldHealth;
        // Brings the enemy back to where the attack was aimed.
        duel.Battle().Move(*duel.enemy, oldX, duel.enemy->z);
        const auto isFlying = [&] { return duel.enemy->status.Has(EEffectType::Knockback, duel.home.now); };
        return hasEvaded && duel.Until(isFlying, 2);
    });
}

ON_BOTH_TEAMS(Gauntlet);

class TimeBomb : public DuelTest {
protected:
    // The player's bomb hits this item of the enemy.
    Ref<Weaken> Attach(EEquipSlot slot) {
        duel().PutEnemyAhead(100);
        duel().HitWith(WEAKENGUN, *duel().me, *duel().enemy, slot);
        duel().Run(0.5f);
        return duel().home.world->Find<Weaken>();
    }
    // Returns the explosion's damage, without that of earlier shots.
    int32_t WaitForExplosion(const Ref<Weaken>& bomb) {
        // The health is read only when less than 0.1 s is left, so that damage by shots at the
        // bomb has already been deducted. The second that follows covers the explosion.
        duel().Until([&] { return bomb->TimeRange() < 0.1f; }, 9);
        const int32_t oldHealth = duel().enemy->hp;
        duel().Run(1);
        EXPECT_TRUE(bomb->IsBoom);
        return oldHealth - duel().enemy->hp;
    }
};

// Shots at the bomb make its explosion stronger, so the player must see where it is.
TEST_P(TimeBomb, IsNotHiddenByTheVehicle) {
    const Ref<Weaken> bomb = Attach(EEquipSlot::Vehicle);
    const Vector3 eye = Duel::View().CamTrans()->Position(), toBomb = bomb->mesh->Host()->Position() - eye;
    // Casts a ray from the camera exactly as far as the bomb. Something of the enemy on that
    // stretch would hide it.
    EXPECT_FALSE(Physics::CastFirst(Probe::Point(eye), Normalized(toBomb), length(toBomb), Layers::Mask({"Enemies"})));
    // Lets the bomb go off, so that it can't be found by the next Attach.
    WaitForExplosion(bomb);
}

TEST_P(TimeBomb, IsHitWhereThePlayerSeesIt) {
    // The first bomb explodes without being shot at and gives the value for comparison.
    const int32_t normalDamage = WaitForExplosion(Attach(EEquipSlot::Vehicle));
    EXPECT_GT(normalDamage, 0);
    duel().Refresh();
    const Ref<Weaken> bomb = Attach(EEquipSlot::Vehicle);
    duel().DrawWeapon();
    duel().AimAt(bomb->mesh->Host()->Position());
    duel().Release();
    // The shot at the visible mesh must have reached the bomb, since only that makes this
    // explosion stronger than the first.
    EXPECT_GT(WaitForExplosion(bomb), normalDamage);
}

TEST_P(TimeBomb, IsOnTheHelmetThatItHit) {
    const Ref<Weaken> bomb = Attach(EEquipSlot::Helmet);
    const Vector3 helmet = duel().PlayerOf(*duel().enemy)->Character->HeadObject->Position();
    EXPECT_LT(distance(bomb->mesh->Host()->Position(), helmet), 5);
    WaitForExplosion(bomb);
}

ON_BOTH_TEAMS(TimeBomb);

}  // namespace
