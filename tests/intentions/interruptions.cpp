// Interruptions between touch and hit cost the player nothing: enemies' hits, a phone call, other touches, the target's
// death.
#include "game/battle/weapons/melee/harpoon.h"
#include "game/battle/weapons/melee/harpoon_chain.h"
#include "tests/intentions/duel.h"

namespace {
using State = Weapon::State;

// Disturbs a touch or a shot halfway and then checks that the player still gets the expected
// result. Most tests put the enemy in place, draw the weapon, let the interruption happen, and
// finish with ReleasedShotHits, which continues the touch already held. Waits of random length
// spread the interruption over different moments of drawing, flight or reload. The battle's
// fighters and the game's own objects are separate states, so some tests set or check both.
class Interruptions : public DuelTest {
protected:
    static bool IsLoaded() { return Duel::HeldWeapon().UsingMagazine() > 0; }
    static Vector2 ScreenMiddle() { return {Screen::Width() * 0.5f, Screen::Height() * 0.5f}; }
    // Aims once more and releases. True if the enemy is hit.
    static bool ReleasedShotHits(Duel& duel) {
        // The caller must already be holding a touch. Health is read here, so losses during the
        // interruption don't count as a hit.
        const int32_t oldHealth = duel.enemy->hp;
        const auto hasHit = [&] { return duel.enemy->hp < oldHealth; };
        duel.Aim();
        // A melee weapon can strike while it is held, and the strike moves the vehicle, so the aim
        // is renewed up to ten times until a hit lands. Other weapons just need a moment with the
        // aim at rest, longer if they fire during it.
        if (duel.IsMelee())
            for (int attempt = 0; attempt < 10 && !duel.Until(hasHit, 0.3f); ++attempt) duel.Aim();
        else
            duel.Run(duel.FiresWhileHeld() ? 0.7f : 0.3f);
        duel.Release();
        // Ends at once if the enemy was already hit before the release.
        return duel.Until(hasHit, 2);
    }
};

TEST_P(Interruptions, AimedShotHitsAlthoughPlayerIsHit) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(150);
        duel.DrawWeapon();
        // Spreads the hits over the time in which the weapon is held ready.
        for (int hit = 0; hit < 3; ++hit) {
            duel.Hit(CROSSBOW);
            duel.Run(0.1f);
        }
        return ReleasedShotHits(duel);
    });
}

TEST_P(Interruptions, PlayerCanChangeWeaponWhileBeingHit) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(150);
        duel.Hit(CROSSBOW);
        // The index counts from 0, so 1 selects WEAPON_2. The hits before and after the tap
        // enclose the change of weapon.
        duel.TapWeapon(1);
        duel.Hit(CROSSBOW);
        return Duel::HeldWeapon().CombatType() == Duel::WEAPON_2 && duel.WaitForIdle(2);
    });
}

TEST_P(Interruptions, PlayerCanRaiseShieldWhileShotFlies) {
    TryEachWeapon([](Duel& duel) {
        if (duel.IsMelee()) return true;
        const Ref<Object> shieldButton = duel.Buttons().m_shieldObject->Host();
        duel.Until([&] { return Duel::Game().ShieldCooldown() <= 0 && duel.Buttons().m_shieldObject->IsEnabled(); },
                   30);
        duel.PutEnemyAhead(100);
        const int32_t oldHealth = duel.enemy->hp;
        duel.DrawWeapon();
        duel.Aim();
        duel.Run(0.3f);
        duel.Release();
        // Raises the shield at different moments after the release: a draw of 3 waits 0.15
        // seconds.
        duel.Run(0.05f * float(Random::Int(0, 4)));
        if (Duel::HeldWeapon().IsLocked()) return true;              // some shots lock the weapon
        const bool isTethered = Duel::HeldWeapon().ID() == VAMPIRE;  // its bolt disappears when the shield is raised
        duel.home.touch.Hold(shieldButton);
        const bool isShieldUp = duel.Until([&] { return duel.me->isShieldUp; }, 0.3f);
        // The shield button is still held here, so the shot has to land while the shield is up.
        const bool isHit = duel.Until([&] { return duel.enemy->hp < oldHealth; }, 1);
        duel.home.touch.Release();
        duel.Run(0.3f);
        // The exception for the tethered bolt excuses only the missing hit; the shield must rise
        // in any case.
        return isShieldUp && (isHit || isTethered);
    });
}

TEST_P(Interruptions, PhoneCallEndsTouch) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.DrawWeapon();
        // The loss of focus reaches the game in two ways, as an input event and as a call to the
        // world, and the test sends both.
        Input::Feed({.What = InputEvent::Kind::FocusLost});
        duel.home.world->OnFocus(false);
        duel.Run(0.5f);
        duel.home.world->OnFocus(true);
        // Read while the simulated finger is still down. A weapon in SHOOTWAIT would mean that the
        // touch has survived the call.
        const bool isDrawn = Duel::HeldWeapon().state() == State::SHOOTWAIT;
        duel.Run(0.5f);
        // Lifts the finger that the game should have forgotten, then waits so that the new shot
        // starts from an idle weapon.
        duel.Release();
        duel.WaitForIdle();
        return !isDrawn && duel.Shoot() > 0;
    });
}

TEST_P(Interruptions, SecondTouchNeitherFiresNorTurnsView) {
    TryEachWeapon([](Duel& duel) {
        if (duel.IsMelee()) return true;
        duel.PutEnemyAhead(100);
        duel.DrawWeapon();
        duel.Aim();
        const Vector3 aim = Duel::View().CamTrans()->Angles();
        TouchSimulator secondTouch;
        secondTouch.Touch(ScreenMiddle() + Vector2(120, 60));
        duel.Run(0.1f);
        // Moves 320 to the left, far enough to turn the view clearly if the game took this touch
        // for the aiming one.
        secondTouch.MoveTo(ScreenMiddle() + Vector2(-200, 60));
        duel.Run(0.1f);
        secondTouch.Release();
        duel.Run(0.1f);
        const Vector3 newAim = Duel::View().CamTrans()->Angles();
        // A weapon that fires while held leaves SHOOTWAIT by itself, so its state proves nothing
        // here.
        const bool isWeaponDrawn = duel.FiresWhileHeld() || Duel::HeldWeapon().state() == State::SHOOTWAIT;
        // The remainder compares angles across the wrap: from 359.8 to 0.3 the plain difference is
        // -359.5, but the remainder is 0.5.
        return isWeaponDrawn && std::abs(std::remainder(newAim.y - aim.y, 360.0f)) < 1 && ReleasedShotHits(duel);
    });
}

TEST_P(Interruptions, TouchReleasedOffScreenFires) {
    TryEachWeapon([isLeft = false](Duel& duel) mutable {
        if (duel.IsMelee()) return true;
        duel.PutEnemyAhead(100);
        duel.DrawWeapon();
        isLeft = !isLeft;
        // More than half the width, so a touch from the middle leaves the screen: at a width of
        // 1000 it goes from 500 to -50 or 1050. The sides alternate from call to call.
        duel.Drag({float(Screen::Width()) * (isLeft ? -0.55f : 0.55f), 0}, 0.3f);
        duel.Aim();  // the vehicle then drives along the line of aim, so the aim stays on the enemy
        duel.Run(0.6f);
        return ReleasedShotHits(duel);
    });
}

TEST_P(Interruptions, CurrentTouchDrawsNewlySelectedWeapon) {
    TryEachWeapon([](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.Touch();
        duel.Run(0.05f * float(Random::Int(1, 12)));
        // The weapon can't be changed while it is locked, so there is nothing to test.
        if (Duel::HeldWeapon().IsLocked()) return true;
        TouchSimulator secondTouch;
        const BtnEquip& button = duel.Buttons().m_buttons[1];
        duel.Until([&] { return button.root->IsActive(); }, 9);
        secondTouch.Tap(button.button);
        // The first touch is neither lifted nor repeated, so if the new weapon reaches SHOOTWAIT,
        // it was drawn by that same touch.
        const bool isWeaponDrawn = duel.Until(
            [] {
                return Duel::HeldWeapon().CombatType() == Duel::WEAPON_2 &&
                       Duel::HeldWeapon().state() == State::SHOOTWAIT;
            },
            3);
        duel.Release();
        // Lets the shot finish before the next weapon is tried.
        duel.Until([] { return Duel::HeldWeapon().state() == State::IDLE; }, 9);
        return isWeaponDrawn;
    });
}

TEST_P(Interruptions, PlayerCanThrowBombWhileWeaponReloads) {
    duel().Equip(GRENADE);
    TryEachWeapon([](Duel& duel) {
        if (duel.IsMelee()) return true;
        duel.PutEnemyAhead(220);
        // Each round throws a grenade, so the supply is refilled. The battle's fighter and the
        // game's weapon count separately and must agree.
        duel.me->FindEquip(GRENADE)->UsableCount = 3;
        Duel::Game().hands.m_weaponSystem->GetWeapon(Duel::WEAPON_3)->UsingLimitCount(3);
        // An empty magazine starts the reload that the throw interrupts at a random moment.
        duel.EmptyMagazine();
        duel.Run(0.1f * float(Random::Int(0, 10)));
        duel.TapWeapon(2);
        // Leaves before the throw if the grenade isn't in hand, since Shoot would then test
        // another weapon.
        if (Duel::HeldWeapon().CombatType() != Duel::WEAPON_3 || !duel.WaitForIdle(1.5f)) return false;
        const int32_t healthLoss = duel.Shoot();
        duel.TapWeapon(0);
        // Being idle isn't enough: the first weapon must also have rounds again, so the throw may
        // not have cost it the reload.
        return healthLoss > 0 && duel.WaitForIdle(4) && IsLoaded();
    });
}

TEST_P(Interruptions, ReloadRingDisappearsWithReloadingWeapon) {
    duel().Equip(GRENADE);
    TryEachWeapon([](Duel& duel) {
        duel.me->FindEquip(GRENADE)->UsableCount = 3;
        Duel::Game().hands.m_weaponSystem->GetWeapon(Duel::WEAPON_3)->UsingLimitCount(3);
        duel.TapWeapon(2);
        duel.WaitForIdle();
        // The throw is written out, so that the search for the ring begins right after the
        // release.
        duel.Touch();
        duel.Until([] { return Duel::HeldWeapon().state() == State::SHOOTWAIT; }, 3);
        duel.Release();
        const Ref<Object> ring = duel.Buttons().m_reloadSprite->Host();
        const bool isShown = duel.Until([&] { return ring->IsActive(); }, 2);
        // Changes weapon while the ring is still shown for the grenade.
        duel.TapWeapon(0);
        const bool isReady = duel.WaitForIdle(2);
        // Gives the display a moment to follow the change.
        duel.Run(0.1f);
        return isShown && isReady && !ring->IsActive();
    });
}

TEST_P(Interruptions, ShotHitsEnemyWhoDodgedWhileWeaponWasDrawn) {
    TryEachWeapon([isLeft = false](Duel& duel) mutable {
        if (duel.IsMelee()) return true;
        duel.PutEnemyAhead(120);
        duel.DrawWeapon();
        isLeft = !isLeft;
        const float from = duel.enemy->x;
        for (int step = 1; step <= 4; ++step) {
            // Four steps of 20 take the enemy 80 to the side within 0.4 seconds. Each is counted
            // from the starting place, and the side alternates between calls.
            duel.Battle().Move(*duel.enemy, from + float(step) * (isLeft ? -20.0f : 20.0f), duel.enemy->z);
            duel.Run(0.1f);
        }
        duel.Run(0.3f);
        return ReleasedShotHits(duel);
    });
}

TEST_P(Interruptions, SameTouchHitsNextEnemyWhenFirstDies) {
    TryEachWeapon({CROSSBOW, AXE, PHOTONCANNON, MINIGUN}, [](Duel& duel) {
        duel.PutEnemyAhead(130, 60);
        Duel::Fighter& firstEnemy = *duel.otherEnemy;
        // The round before has killed this enemy, so its respawn must be complete both in the
        // battle and on the screen.
        duel.Until([&] { return firstEnemy.IsAlive() && !duel.PlayerOf(firstEnemy)->IsDeath; }, 20);
        duel.Battle().Move(firstEnemy, duel.enemy->x - 60, duel.enemy->z);  // its wreck must not hide the next enemy
        duel.Run(1);
        duel.AimAt(duel.PlayerOf(firstEnemy)->Character->BodyObject->Position());
        duel.Touch();
        duel.Run(0.5f);
        // The teammate makes the kill, so the player's own touch and weapon stay as they are.
        duel.Kill(*duel.mate, firstEnemy);
        duel.Run(0.5f);
        // Counts the health of the second enemy only, and it is hit with the touch that began on
        // the first.
        return ReleasedShotHits(duel);
    });
}

// Unless the weapon burns, drains or leaves a bomb, the damage number on the screen equals the health that the server
// subtracts.
TEST_P(Interruptions, ShownDamageIsWhatEnemyLoses) {
    const auto isShownDamageCorrect = [](Duel& duel) {
        duel.PutEnemyAhead(duel.IsThrown() ? 220 : 100);
        const int32_t oldHealth = duel.EnemyHealth();  // of all enemies, since arrows that fan out hit several
        // The wait belongs inside the callback, so that numbers which appear after the shot are
        // included.
        const int32_t shownDamage = duel.ShownDamage([&] {
            duel.Shoot();
            duel.Run(duel.IsThrown() ? 2 : 0.5f);  // a firework's sparks fall slowly
        });
        const int32_t healthLoss = oldHealth - duel.EnemyHealth();
        // With later damage, the number shown may be too small but not too large: 300 shown for
        // 420 lost passes, 0 shown does not. For other weapons both must be equal.
        return duel.HasLaterDamage(duel.HeldWeapon().ID()) ? 0 < shownDamage && shownDamage <= healthLoss
                                                           : shownDamage == healthLoss;
    };
    TryEachWeapon(isShownDamageCorrect);
    TryEachWeapon(isShownDamageCorrect, THROWN_WEAPONS);
}

TEST_P(Interruptions, StunNeitherSkipsNorProlongsReload) {
    TryEachWeapon([](Duel& duel) {
        if (duel.IsMelee()) return true;
        // The cooltime is in milliseconds, the clock in seconds: 2500 becomes 2.5.
        const float reloadSeconds = Duel::HeldWeapon().GetRefReloadCooltime(&Duel::OwnPlayer()) * 0.001f;
        duel.PutEnemyAhead(150);
        duel.EmptyMagazine();
        if (Duel::HeldWeapon().IsLocked()) return true;  // the shot is still flying
        const double reloadStart = WorldClock().now;
        duel.Run(0.1f * float(Random::Int(0, 8)));
        duel.Hit(CHAIN_GRENADE);
        duel.Run(0.2f);
        duel.Until([] { return !Duel::OwnPlayer().IsStun(); }, 9);
        const double stunEnd = WorldClock().now;
        const bool isReady = duel.WaitForIdle() && IsLoaded();
        const double now = WorldClock().now;
        // A weapon that reloads only in hand starts over after the stun; the others keep reloading
        // through it. With 3 seconds of reload from time 0 and a stun until 5, the first kind ends
        // at 8, the second at 3.
        const double reloadEnd = Duel::ReloadsOnlyInHand() ? stunEnd + reloadSeconds : reloadStart + reloadSeconds;
        // The lower bound catches a skipped reload, the upper one a prolonged one. The stun's end
        // counts too, because the player can't be ready before it: in the example above the limits
        // are 9.5 and 6.5.
        return isReady && now - reloadStart > reloadSeconds - 0.5 && now < std::max(stunEnd, reloadEnd) + 1.5;
    });
}

TEST_P(Interruptions, EndOfDrainDoesNotFreePlayerFromHarpoon) {
    // Returns nothing, as ASSERT_TRUE requires of the function around it. The locked weapon is the
    // sign that the drain has begun.
    const auto drain = [&] {
        duel().PutEnemyAhead(150);
        duel().DrawWeapon();
        duel().Aim();
        duel().Run(0.2f);
        duel().Release();
        ASSERT_TRUE(duel().Until([] { return Duel::HeldWeapon().IsLocked(); }, 3));
    };
    const auto hasDrainEnded = [] { return !Duel::HeldWeapon().IsLocked(); };
    duel().Equip(VAMPIRE);
    drain();
    // The first drain runs undisturbed to measure its length, so that the harpoon can be timed
    // against the second.
    const double start = WorldClock().now;
    ASSERT_TRUE(duel().Until(hasDrainEnded, 9));
    const double drainSeconds = WorldClock().now - start;
    duel().WaitForIdle();
    drain();
    // Stops half a second before the expected end: for a drain of 3 seconds, after 2.5. The
    // harpoon therefore takes hold while the drain still lasts.
    duel().Run(float(drainSeconds) - 0.5f);
    duel().Hit(HARPOON);
    duel().Run(0.2f);
    ASSERT_TRUE(duel().Until(hasDrainEnded, 1));
    duel().Run(0.5f);
    // The drain has been over for half a second, and the vehicle must still be dragged.
    EXPECT_EQ(Duel::Vehicle().MoveLevel, VehicleObject::eLevel::Dragging);
    // Lets the dragging end, because the next test uses the duel too.
    duel().Run(3);
}

TEST_P(Interruptions, PlayerKeepsHarpoonedEnemyWhenOthersUseTheirHarpoonsToo) {
    duel().Equip(HARPOON);
    duel().PutEnemyAhead(150);
    duel().DrawWeapon();
    duel().Aim();
    duel().Run(0.2f);
    duel().Release();
    const auto isPulling = [] { return Duel::OwnPlayer().State() == CommonDefine::eState::PULL; };
    ASSERT_TRUE(duel().Until(isPulling, 1));
    // Refers to the rope of the player's own harpoon, found before the others fire theirs. The
    // reference turns false once the rope is gone.
    const Ref<Harpoon> rope = duel().home.world->Find<Harpoon>();
    // One harpoon competes for the same enemy, the other aims at the player who is pulling.
    // Neither may break the pull.
    duel().HitWith(HARPOON, *duel().mate, *duel().enemy);
    duel().HitWith(HARPOON, *duel().otherEnemy, *duel().me);
    duel().Run(1.5f);
    EXPECT_TRUE(rope);
    EXPECT_TRUE(isPulling());
    EXPECT_NE(Duel::Vehicle().MoveLevel, VehicleObject::eLevel::Dragging);
    // The pull must also end by itself and take its rope along.
    duel().Run(1);
    EXPECT_FALSE(rope);
    EXPECT_FALSE(isPulling());
}

TEST_P(Interruptions, StunShortenedByTapsAlsoEndsForOthers) {
    duel().Hit(CHAIN_GRENADE);
    ASSERT_TRUE(duel().Until([] { return Duel::OwnPlayer().IsStun(); }, 1));
    const double stunStart = WorldClock().now;
    // Each round is one tap of 0.1 seconds. The limit of 5 ends the loop if tapping has no effect.
    while (Duel::OwnPlayer().IsStun() && WorldClock().now - stunStart < 5) {
        duel().Touch();
        duel().Run(0.05f);
        duel().Release();
        duel().Run(0.05f);
    }
    EXPECT_LT(WorldClock().now - stunStart, 1.2);
    duel().Run(0.2f);
    // The battle keeps its own record of the stun, which is what other players depend on, and gets
    // a moment to hear of the early end.
    EXPECT_FALSE(duel().me->status.Has(EEffectType::MakeStun, duel().Battle().Now()));
}

// During the outage, the player dies on foot and respawns, and the effects on other players end.
TEST_P(Interruptions, NothingRemainsOfWhatEndsDuringAnOutage) {
    duel().HitWith(HARPOON, *duel().enemy, *duel().mate);
    duel().HitWith(CHAIN_GRENADE, *duel().mate, *duel().otherEnemy);
    // With so little health left, the next hit produces the running arm and the shaking view that
    // are expected below.
    duel().me->hp = Duel::FULL_HEALTH / 5;
    duel().Hit(CROSSBOW);
    duel().Run(0.3f);
    const Ref<Object> stars = duel().PlayerOf(*duel().otherEnemy)->Character->BipHead->Find("StunStar");
    // Names every effect that is present, so a failed comparison tells which one was left or
    // missing.
    const auto traces = [&] {
        return std::string(Duel::View().ShakeObject->IsPlay() ? "shaking view, " : "") +
               (Duel::Game().hands.m_arm->IsRunning ? "running arm, " : "") + (stars->IsActive() ? "stars, " : "") +
               (duel().home.world->Find<HarpoonChain>() ? "harpoon's rope" : "");
    };
    // Without this check, the empty result at the end would also pass if the effects had never
    // started.
    EXPECT_EQ(traces(), "shaking view, running arm, stars, harpoon's rope");
    duel().home.connection->StartOutage();
    duel().Run(0.1f);
    // The death comes after the outage has begun, so the game can't follow it as it happens.
    duel().KillMe();
    // Asks the battle's fighter, as the game hears nothing of the respawn until the connection
    // returns.
    ASSERT_TRUE(duel().Until([&] { return duel().me->IsAlive(); }, 20));
    // The session is lost, so the game has to drop old effects on its return without having been
    // told of their end.
    duel().home.connection->EndOutage(LocalConnection::SESSION_LOST);
    duel().Run(2);
    EXPECT_EQ(traces(), "");
}

ON_BOTH_TEAMS(Interruptions);

}  // namespace
