// Swung weapons, harpoon and vampire bow, the hammer and the spring punch.
#include "game/battle/camera/camera_manager.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/melee/harpoon.h"
#include "game/battle/weapons/melee/mjollnir.h"
#include "game/battle/weapons/melee/spring_punch.h"
#include "game/battle/weapons/melee/swings.h"
#include "game/battle/weapons/melee/vampire.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"

namespace {
using CommonDefine::eCombatType;

// Counts the hits on the enemy with this weapon. It takes all hit messages out of the queue, also
// those it doesn't count, so a second call only sees what was sent since the first.
int TakeHitCount(BattleWorld& battle, int weapon) {
    int count = 0;
    for (const CPData_NotifyHitInfo& info : battle.Take<CPData_NotifyHitInfo>())
        count += info.VictimPID == battle.enemy->ID && info.WeaponID == weapon;
    return count;
}
// Compares the clip as well, so that other sounds playing at the same time don't matter.
bool IsHeard(const BattleWorld& battle, const Ref<AudioClip>& clip) {
    return std::ranges::any_of(battle.world->All<AudioSource>(),
                               [&](const Ref<AudioSource>& one) { return one->IsPlaying() && one->clip == clip; });
}

TEST(Swings, HitNearEnemies) {
    for (const int weapon : {AXE, BASEBALL_BAT, FLAIL, SHOTGUN_GAUNTLET}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({.weapon = weapon});
        ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.PlaceEnemy(40);
        battle.AimAt(battle.enemy->Character->BodyObject->Position());
        // Holds long enough for weapons that strike while the button is pressed; the release and
        // the 2 s after it serve those that strike later.
        battle.Hold(2);
        battle.Release();
        battle.Run(2);
        EXPECT_GT(TakeHitCount(battle, weapon), 0);
    }
}

// The server knocks the enemy back at the third hit.
TEST(Gauntlet, PunchesThreeTimesPerAttack) {
    BattleWorld battle({.weapon = SHOTGUN_GAUNTLET});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.PlaceEnemy(40);
    battle.ShootAt(battle.enemy->Character->BodyObject->Position());
    // Waits longer than the three punches need, so that a fourth would be noticed too.
    battle.Run(2);
    EXPECT_EQ(TakeHitCount(battle, SHOTGUN_GAUNTLET), 3);
}

TEST(Flail, HitsAsOftenAsItsCardSays) {
    BattleWorld battle({.weapon = FLAIL});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.PlaceEnemy(40);
    battle.AimAt(battle.enemy->Character->BodyObject->Position());
    // The reference data gives the delay in milliseconds: 500 would mean a hit every 0.5 s.
    const float secondsPerHit = float(DataManager::GetRefWeapon(FLAIL)->ShootingDelay) / 1000;
    battle.Hold(secondsPerHit);
    (void)TakeHitCount(battle, FLAIL);  // not tested: the first hit's time depends on the distance to the enemy
    // The button is still held. Whenever the first hit came, a window of four intervals contains
    // four hits, so the result doesn't depend on where the window starts.
    battle.Run(secondsPerHit * 4);
    EXPECT_EQ(TakeHitCount(battle, FLAIL), 4);
}

// The counterpart of the tests at a distance of 40: at 300, the swing must not reach the enemy.
TEST(Swings, MissDistantEnemies) {
    BattleWorld battle({.weapon = FLAIL});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.PlaceEnemy(300);
    battle.Hold(1);
    battle.Release();
    battle.Run(1);
    EXPECT_EQ(TakeHitCount(battle, FLAIL), 0);
}

TEST(Ropes, StayOnTheirVictimUntilItDies) {
    for (const int weapon : {HARPOON, VAMPIRE}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({.weapon = weapon});
        ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.ShootAt(battle.enemy->Character->BodyObject->Position());
        battle.Run(0.8f);
        // One hit although the rope stays on the victim: holding on must not be reported again and
        // again.
        EXPECT_EQ(TakeHitCount(battle, weapon), 1);
        const auto ropes = battle.world->All<Projectile>();
        ASSERT_EQ(ropes.size(), 1u);
        // The projectile is still there and close to its victim, so it neither flew on nor went
        // back after the hit.
        EXPECT_LT(distance(ropes[0]->_position(), battle.enemy->_position()), 60);
        // The death is announced by a state message, without a change of hit points. This alone
        // must remove the rope.
        battle.Deliver(CPData_NotifyBattlePlayerStateInfo{
            .BattlePlayerStateInfo = {.PlayerPID = battle.enemy->ID, .State = EBattlePlayerState::Dead}});
        battle.Run(1);
        EXPECT_TRUE(battle.world->All<Projectile>().empty());
    }
}

TEST(Mjollnir, ReturnsAndIsReadyAgain) {
    BattleWorld battle({.weapon = MJOLLNIR});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.ShootAt(battle.enemy->Character->BodyObject->Position());
    // The hammer is on its way now, and the weapon stays in SHOOT until it is back.
    battle.Run(0.2f);
    EXPECT_EQ(battle.Battle().m_weapon->state(), Weapon::State::SHOOT);
    battle.Run(1.2f);
    EXPECT_EQ(TakeHitCount(battle, MJOLLNIR), 1);
    EXPECT_FALSE(battle.world->Find<MjollnirBullet>());
    // The hammer is already gone; this second is for the weapon to finish and become idle.
    battle.Run(1);
    EXPECT_EQ(battle.Battle().m_weapon->state(), Weapon::State::IDLE);
}

// The thrower aims from the head, but others see the hammer leave the hand.
TEST(Mjollnir, OfATeammateReturnsFromTheEnemyItHits) {
    BattleWorld battle(101, {{}, {.weapon = MJOLLNIR}}, {{}});
    const NetworkPlayer& mate = *battle.Battle().TeamList[1];
    const Vector3 at = mate._position() + Vector3(0, 0, 110);
    // PosZ is in hundredths again: a z of 110 is sent as 11000.
    battle.Deliver(CPData_NotifyMoveInfo4BS{.PlayerPID = battle.enemy->ID, .PosX = at.x, .PosZ = int16_t(at.z * 100)});
    battle.Run(2);
    // A point 22 units above the teammate's position serves as the eye. The direction is measured
    // from there, as the thrower's device would report it.
    const Vector3 eye = mate._position() + Vector3(0, 22, 0);
    battle.DeliverFire(mate, MJOLLNIR, Normalized(battle.enemy->Character->BodyObject->Position() - eye));
    battle.Step();
    EXPECT_TRUE(battle.world->Find<MjollnirBullet>());
    // One second is enough for the way to the enemy and back. A hammer that missed would still be
    // flying.
    battle.Run(1);
    EXPECT_FALSE(battle.world->Find<MjollnirBullet>()) << "it must not fly past the enemy";
}

TEST(Mjollnir, PlaysTheCatchSoundWhenItReturns) {
    BattleWorld battle({.weapon = MJOLLNIR});
    AudioManager::Instance().Init();
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    const Ref<AudioClip> catchSound = battle.Battle().m_weapon.As<Mjollnir>()->catchSound;
    battle.ShootAt(battle.me->_position() + Vector3(0, 300, 1000));  // the hammer misses and has a long way back
    // 0 means "not yet" for both times.
    double sound = 0, arrival = 0;  // times at which the sound starts and the hammer arrives
    // Stops at the arrival, or after 600 frames if the hammer never returns.
    for (int i = 0; i < 600 && !arrival; ++i) {
        battle.Step();
        if (!sound && IsHeard(battle, catchSound)) sound = WorldClock().now;
        // The hammer counts as back once it no longer exists, so it must already be in flight
        // after the first step.
        if (!battle.world->Find<MjollnirBullet>()) arrival = WorldClock().now;
    }
    // The sound has to end at the moment of the arrival, so it starts early by its own length.
    // With a sound of 0.4 s and an arrival at 3.0 s, it must start at about 2.6 s.
    EXPECT_NEAR(sound + catchSound->Length(), arrival, 0.1);
}

TEST(SpringPunch, HitsOnceAndReturns) {
    BattleWorld battle({.weapon = SPRING_PUNCH});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    // From close by to far away, in one battle. A launcher that did not become ready after one
    // shot would fail the next.
    for (const float far : {80.f, 200.f, 330.f}) {
        SCOPED_TRACE(far);
        battle.PlaceEnemy(far);
        battle.ShootAt(battle.enemy->Character->BodyObject->Position());
        battle.Run(1);
        EXPECT_EQ(TakeHitCount(battle, SPRING_PUNCH), 1);
        EXPECT_FALSE(battle.world->Find<SpringPunch>());
        battle.Run(2);
        EXPECT_EQ(battle.Battle().m_weapon->state(), Weapon::State::IDLE);
    }
}

TEST(SpringPunch, HitsWhatThePlayerAimsAt) {
    using enum CommonDefine::eDamageParts;
    BattleWorld battle({.weapon = SPRING_PUNCH});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    // Pairs the name of a collider on the enemy with the part that a hit on it must report.
    for (const auto& [name, part] : {std::pair("head coll", CHAR_HEAD), {"car body", CAR_BODY}})
        for (float distance = 80; distance < 330; distance += 20) {
            SCOPED_TRACE(Format("{0} at {1}", name, distance));
            battle.PlaceEnemy(distance);
            // Aims at the centre of the collider itself, so that a glove that strays only a little
            // already hits another part.
            battle.ShootAt(battle.enemy->Host()->Find(name)->Get<Collider>()->WorldBounds().center);
            battle.Run(3);
            const auto hits = battle.Take<CPData_NotifyHitInfo>();
            ASSERT_EQ(hits.size(), 1u);
            EXPECT_EQ(hits[0].PartsID, int(part));
        }
}

TEST(SpringPunch, ReturnsAtOnceFromWhatItHits) {
    BattleWorld battle({.weapon = SPRING_PUNCH});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    // Shoots and measures the time until the glove is gone. The 3 s afterwards make the launcher
    // ready for the next call and are not part of the result.
    const auto secondsOut = [&](Vector3 target) {
        battle.ShootAt(target);
        const double shotTime = WorldClock().now;
        while (battle.world->Find<SpringPunch>()) battle.Step();
        const double returnTime = WorldClock().now;
        battle.Run(3);
        return returnTime - shotTime;
    };
    battle.PlaceEnemy(80);
    const double fromEnemy = secondsOut(battle.enemy->Character->BodyObject->Position());
    // Moves the enemy far away, so that the next two shots can only meet the ground or nothing.
    battle.PlaceEnemy(3000);
    const Vector3 me = battle.me->_position();
    // The ground shot runs first, then the one into the air. The latter hits nothing, so it gives
    // the time for the full way out and back.
    const double fromGround = secondsOut(me + Vector3(0, 0, 80)), fromAir = secondsOut(me + Vector3(0, 300, 1000));
    EXPECT_LT(fromEnemy, fromAir * 0.6);
    EXPECT_LT(fromGround, fromEnemy) << "even faster";
}

TEST(SpringPunch, StaysOnItsLauncherWhileTheVehicleDrives) {
    BattleWorld battle({.weapon = SPRING_PUNCH});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.ShootAt(battle.me->_position() + Vector3(0, 300, 1000));
    // Read after the shot, so that only the distance driven while the glove is out is measured.
    const Vector3 start = battle.me->_position();
    battle.Run(0.3f);
    const Ref<SpringPunch> glove = battle.world->Find<SpringPunch>();
    ASSERT_TRUE(glove);
    // If the vehicle stood still, the glove would be near the launcher anyway and the next check
    // would prove nothing.
    EXPECT_GT(distance(start, battle.me->_position()), 4) << "the vehicle must drive";
    EXPECT_LT(distance(glove->_position(), battle.Battle().m_weapon->m_aimCenter->Position()), 2);
}

TEST(SpringPunch, PlaysTheCatchSoundBeforeItIsReady) {
    BattleWorld battle({.weapon = SPRING_PUNCH});
    AudioManager::Instance().Init();
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    const Ref<Weapon> launcher = battle.Battle().m_weapon;
    battle.ShootAt(battle.me->_position() + Vector3(0, 300, 1000));
    bool isCatchHeard = false;
    // Ends as soon as the launcher is idle, so a sound that starts later is not noticed and the
    // test fails. The limit of 600 frames keeps a launcher that never gets ready from blocking the
    // run.
    for (int i = 0; i < 600 && launcher->state() != Weapon::State::IDLE; ++i) {
        battle.Step();
        isCatchHeard |= IsHeard(battle, launcher.As<SpringPunchLauncher>()->audioCatch);
    }
    EXPECT_TRUE(isCatchHeard);
}

TEST(SpringPunch, ShowsItsVictimAHitEffect) {
    BattleWorld battle({}, {.weapon = SPRING_PUNCH});
    // Only the damage message is delivered, with no shot before it: the effect must depend on this
    // message alone.
    battle.Deliver(CPData_NotifyDamageInfo{.AttackerPID = battle.enemy->ID,
                                           .VictimPID = battle.me->ID,
                                           .VictimState = EBattlePlayerState::Battle,
                                           .WeaponID = SPRING_PUNCH,
                                           .HitEquipID = BUGGY});
    // The effect must hang below the camera, as it is shown to the victim's own eyes.
    EXPECT_TRUE(CameraManager::Instance().CamTrans()->Find("EffectPuchVehicleMe"));
}

// The server announces the last swing. The swing's animation and then the broken bat's must play to the end.
TEST(BaseballBat, PlaysItsFinalSwingBeforeTheWeaponChanges) {
    BattleWorld battle({.weapon = BASEBALL_BAT});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.PlaceEnemy(40);
    battle.AimAt(battle.enemy->Character->BodyObject->Position());
    battle.Hold(1);
    const Ref<BaseballBat> bat = battle.Battle().m_weapon.As<BaseballBat>();
    battle.Deliver(CPData_NotifyEffectEvent{.Action = EEffectAction::Invoke,
                                            .Type = EEffectType::NotUsed,
                                            .FirePID = battle.me->ID,
                                            .FireWeaponID = BASEBALL_BAT});
    // Keeps the button pressed frame by frame until the condition holds and returns the seconds
    // this took. It gives up after 9 s, and such a result is far off the lengths expected below.
    const auto secondsUntil = [&](const std::function<bool()>& isDone) {
        const double begin = WorldClock().now;
        while (!isDone() && WorldClock().now < begin + 9) battle.Hold(BattleWorld::FRAME);
        return WorldClock().now - begin;
    };
    // The result is ignored: this only waits for the moment when the bat's last state is shown,
    // from which the final swing is timed.
    secondsUntil([&] { return bat->brokenFinal->IsActive(); });
    EXPECT_FALSE(bat->broken1->IsActive() || bat->broken2->IsActive() || bat->broken3->IsActive());
    using State = Weapon::State;
    // The lengths come from the animations themselves, so the test still holds if these are
    // changed.
    const float swingSeconds = bat->GetAnimLength(State::SHOOTCRITICAL),
                endSeconds = bat->GetAnimLength(State::SHOOTEND);
    // An animation that is missing or far too short would otherwise make the timing check below
    // meaningless.
    EXPECT_GT(swingSeconds, 0.2f);
    // Each measurement starts where the one before it ended, so nothing that takes time may come
    // between these calls. The first covers the swing, the second the broken bat until another
    // weapon is in hand.
    EXPECT_NEAR(secondsUntil([&] { return bat->state() == State::SHOOTEND; }), swingSeconds, 0.1);
    EXPECT_NEAR(secondsUntil([&] { return battle.Battle().m_weapon != bat; }), endSeconds, 0.1);
}

TEST(Swings, OfOtherPlayersAreVisibleButReportNothing) {
    for (const int weapon : {AXE, HARPOON, SPRING_PUNCH, SHOTGUN_GAUNTLET, VAMPIRE, BASEBALL_BAT, FLAIL, MJOLLNIR}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({}, {.weapon = weapon});
        const Vector3 direction = battle.me->_position() - battle.enemy->_position();
        battle.DeliverFire(*battle.enemy, weapon, Normalized(direction));
        // Long enough for the projectile to appear, short enough that it can't have returned yet.
        battle.Run(0.05f);
        EXPECT_FALSE(battle.world->All<Projectile>().empty());
        battle.Run(4);
        EXPECT_TRUE(battle.Take<CPData_NotifyHitInfo>().empty());
        // This includes harpoon and vampire bow, whose ropes stay on a living victim when the
        // local player shoots. From another player, nothing may remain after 4 s.
        EXPECT_TRUE(battle.world->All<Projectile>().empty());
    }
}

}  // namespace
