// The flame thrower, harpoon, vampire bow and hammer.
#include "core/flag.h"
#include "game/battle/weapons/guns/flame_thrower.h"
#include "game/battle/weapons/melee/harpoon.h"
#include "game/battle/weapons/melee/vampire.h"
#include "render/effects.h"
#include "tests/game/battle/weapons/shooting_range.h"

using State = Weapon::State;

TEST(FlameThrower, HitsEnemiesInItsFlameRepeatedly) {
    ShootingRange range;
    // Both enemies stand in one line, so that just the reach of the flame decides who is hit.
    const Ref<NetworkPlayer> nearEnemy = range.AddEnemy({0, 0, 120}, 9), farEnemy = range.AddEnemy({0, 0, 220}, 10);
    const Ref<Weapon> thrower = range.Equip("flame_thrower");
    range.AimAt(nearEnemy->_position() + Vector3(0, 8, 0));
    range.Hold(0.6f);
    ASSERT_EQ(thrower->state(), State::SHOOTWAIT);
    // Drops the hits of the start, so that the next second is counted alone.
    range.Take<CPData_NotifyHitInfo>();
    Look(*range.world, "flame_thrower1");
    const int fuel = thrower->UsingMagazine();
    range.Hold(1);
    // One unit of fuel lasts a quarter of a second, which makes four in a second. The tolerance
    // covers a unit at either end.
    EXPECT_NEAR(fuel - thrower->UsingMagazine(), 4, 1);
    int hitCount = 0;
    for (const CPData_NotifyHitInfo& hit : range.Take<CPData_NotifyHitInfo>()) {
        EXPECT_EQ(hit.VictimPID, nearEnemy->ID) << "the stream must not reach the enemy behind";
        ++hitCount;
    }
    EXPECT_NEAR(hitCount, 4, 1) << "the stream must hit each quarter of a second";
    range.Release();
    // Flames already in the air may still hit for half a second. Those hits are dropped, and the
    // second after them must be silent.
    range.Run(0.5f);
    range.Take<CPData_NotifyHitInfo>();
    range.Run(1);
    EXPECT_TRUE(range.Take<CPData_NotifyHitInfo>().empty());
    EXPECT_FALSE(farEnemy->IsDeath);
}

TEST(FlameThrower, StopsWhenItsFuelIsEmpty) {
    ShootingRange range;
    const Ref<Weapon> thrower = range.Equip("flame_thrower");
    // 0.5 seconds to start, 18 units of a quarter second each, and 0.4 to spare: 5.4 in all. The
    // spare time must stay shorter than the reload, or the magazine would be full again.
    range.Hold(0.5f + 18 * 0.25f + 0.4f);
    EXPECT_EQ(thrower->UsingMagazine(), 0);
    EXPECT_EQ(thrower->state(), State::RELOAD);
    range.Run(3);
    EXPECT_EQ(thrower->UsingMagazine(), 18);
}

TEST(Harpoon, StaysOnItsVictimDuringThePull) {
    ShootingRange range;
    const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 170});
    range.Equip("harpoon");
    range.AimAt(enemy->_position() + Vector3(0, 17, 0));
    range.Hold(1), range.Release();
    range.Run(0.5f);
    Look(*range.world, "harpoon1");
    const Ref<Harpoon> bolt = range.world->Find<Harpoon>();
    ASSERT_TRUE(bolt);
    // The bolt hangs below its victim in the hierarchy, which is how it moves along with it.
    EXPECT_TRUE(bolt->Host()->Above<NetworkPlayer>());
    enemy->IsDeath = true;
    range.Run(0.1f);
    EXPECT_FALSE(bolt) << "the harpoon must not pull dead players";
}

TEST(Harpoon, DisappearsAfterAMiss) {
    ShootingRange range;
    range.Equip("harpoon");
    // This point is high above the ground, so the bolt meets nothing. It must still fly after one
    // second and be gone after three.
    range.AimAt({0, 200, 400});
    range.Hold(1), range.Release();
    range.Run(1);
    EXPECT_TRUE(range.world->Find<Harpoon>());
    range.Run(2);
    EXPECT_FALSE(range.world->Find<Harpoon>());
}

TEST(Vampire, ReloadsWhenItsVictimLeavesTheVehicle) {
    ShootingRange range;
    const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 170});
    const Ref<Weapon> bow = range.Equip("vampire");
    range.AimAt(enemy->_position() + Vector3(0, 17, 0));
    range.Hold(1), range.Release();
    range.Run(1.9f);
    Look(*range.world, "vampire1");
    EXPECT_TRUE(range.world->Find<Vampire>()) << "the bolt must stay and drain health";
    // The bow stays in this state while the bolt drains, so the reload can't begin until the
    // victim is released.
    EXPECT_EQ(bow->state(), State::SHOOT);
    enemy->IsRunning = true;
    range.Run(0.2f);
    EXPECT_FALSE(range.world->Find<Vampire>()) << "the bolt must release victims who leave their vehicle";
    EXPECT_EQ(bow->state(), State::RELOAD);
}

// The flame is hidden with its weapon, and then isn't notified when an enemy leaves it.
TEST(FlameThrower, ForgetsItsTargetsWhenPutAway) {
    ShootingRange range;
    const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 120});
    range.Equip("flame_thrower");
    // The crossbow waits hidden in the second slot, as the flame thrower is already in the hand.
    range.Equip("crossbow", CommonDefine::eCombatType::WEAPON_2);
    range.AimAt(enemy->_position() + Vector3(0, 8, 0));
    range.Hold(1);
    EXPECT_FALSE(range.Take<CPData_NotifyHitInfo>().empty());
    range.weaponSystem->ChangeWeapon(CommonDefine::eCombatType::WEAPON_2, AT_ONCE, !WeaponSystem::MUTE);
    // Moves the enemy out of the flame while the flame is hidden. A target remembered from before
    // would still be hit in the last hold, although the stream no longer touches it.
    enemy->_position({300, 0, 120});
    range.Run(1);
    range.weaponSystem->ChangeWeapon(CommonDefine::eCombatType::WEAPON_1, AT_ONCE, !WeaponSystem::MUTE);
    range.Run(1);
    // Drops earlier messages, so that the last check sees just the second burst.
    range.Take<CPData_NotifyHitInfo>();
    range.Hold(1);
    EXPECT_TRUE(range.Take<CPData_NotifyHitInfo>().empty());
}

// After an outage, the server repeats which weapon each player holds. The player may have stopped aiming meanwhile.
TEST(FlameThrower, OfAnotherPlayerStopsBurningAfterAnOutage) {
    ShootingRange range;
    const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 120});
    const Ref<Weapon> thrower = range.GiveWeapon(enemy, "flame_thrower");
    const Ref<ParticleSystem> stream = thrower->Host()->Find("stream")->Get<ParticleSystem>();
    thrower->NpcAim();
    range.Step();
    ASSERT_TRUE(stream->IsPlaying());
    // Repeats the weapon that the enemy already holds, as the server does. This must end the
    // aiming begun by NpcAim, although the weapon doesn't change.
    enemy->ChangeWeapon(thrower->ID());
    range.Run(2);
    EXPECT_FALSE(stream->IsPlaying());
}

TEST(Vampire, BoltDisappearsAfterAMiss) {
    ShootingRange range;
    const Ref<Weapon> bow = range.Equip("vampire");
    // The bolt hits the ground, where there is nobody to drain, so it must be gone within half a
    // second.
    range.AimAt({0, 0, 120});
    range.Hold(1), range.Release(), range.Run(0.5f);
    EXPECT_FALSE(range.world->Find<Vampire>());
    range.Run(2);
    EXPECT_EQ(bow->state(), State::IDLE) << "the bow must have reloaded";
}

TEST(Mjollnir, ReloadsEvenIfItsProjectileIsMissing) {
    ShootingRange range;
    const Ref<Weapon> hammer = range.Equip("mjollnir");
    // Without a template there is nothing to throw, and no returning projectile can end the shot.
    hammer->m_orgProjectile = nullptr;
    range.Hold(1), range.Release();
    EXPECT_EQ(hammer->state(), State::SHOOT);
    range.Run(3);
    EXPECT_EQ(hammer->state(), State::IDLE);
    // The single round must be back, which shows that the reload was completed and not skipped.
    EXPECT_EQ(hammer->UsingMagazine(), 1);
}
