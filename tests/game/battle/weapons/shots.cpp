// What bows and guns hit, and how shots of other players look.
#include "game/battle/weapons/cross_bow.h"
#include "game/battle/weapons/guns/bullet.h"
#include "game/battle/weapons/guns/mini_gun.h"
#include "render/effects.h"
#include "tests/game/battle/weapons/shooting_range.h"

using CommonDefine::eDamageParts;

// A weapon and the number of hits on the enemy that one pull and release must report. Hits on the
// ground don't count.
struct Case {
    const char* weapon;
    int hits;  // reported within a second
};
// Repeating bows and the twin bow hit with several arrows. A three-way bow counts one, because its
// outer arrows pass the enemy: 15 degrees off, for example, an arrow would be about 45 units aside
// at a distance of 170, while the vehicle reaches just 8 to each side.
static const Case CASES[] = {{"crossbow", 1},
                             {"golden_crossbow", 1},
                             {"bow", 1},
                             {"hanzo_bow", 1},
                             {"repeating_crossbow", 3},
                             {"repeating_crossbow_2", 5},
                             {"twinbow", 2},
                             {"three_way_bow", 1},
                             {"golden_threewaybow", 1},
                             {"revolver", 1},
                             {"golden_revolver", 1},
                             {"rifle", 1},
                             {"photoncannon", 1},
                             {"mindgun", 1}};

TEST(Shots, HitTheEnemy) {
    for (const Case& test : CASES) {
        // A new range for each weapon keeps hits and projectiles of the previous one out of the
        // count.
        ShootingRange range;
        const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 170});
        const Ref<Weapon> weapon = range.Equip(test.weapon);
        range.AimAt(enemy->_position() + Vector3(0, 17, 0));
        range.Hold(1);
        // Release fires from this state alone, so without this check a weapon that is slow to pull
        // would look like one that misses.
        ASSERT_EQ(weapon->state(), Weapon::State::SHOOTWAIT) << test.weapon;
        Look(*range.world, std::string(test.weapon) + "1");
        range.Release();
        range.Run(0.05f);
        Look(*range.world, std::string(test.weapon) + "2");
        range.Run(1);
        int hits = 0;
        for (const CPData_NotifyHitInfo& hit : range.Take<CPData_NotifyHitInfo>()) {
            if (hit.HitTarget == EHitTarget::Ground) continue;  // ignores a fan's outer arrows, which miss the enemy
            ++hits;
            EXPECT_EQ(hit.VictimPID, enemy->ID) << test.weapon;
            EXPECT_EQ(hit.WeaponID, weapon->ID()) << test.weapon;
        }
        EXPECT_EQ(hits, test.hits) << test.weapon;
    }
}

TEST(Shots, OfOtherPlayersAreVisibleButReportNothing) {
    for (const Case& test : CASES) {
        ShootingRange range;
        const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 170});
        const Ref<Weapon> weapon = range.GiveWeapon(enemy, test.weapon);
        // The direction leads from the enemy at z = 170 back towards the local player at the
        // origin.
        enemy->NetFire(weapon->ID(), {0, 0, -1});
        range.Step();
        EXPECT_TRUE(range.world->Find<Projectile>()) << test.weapon;
        // Twice the time in which the local player's own shots report their hits in the test
        // above.
        range.Run(2);
        EXPECT_TRUE(range.Take<CPData_NotifyHitInfo>().empty()) << test.weapon;
    }
}

TEST(Shots, ReportHitsOnTheGround) {
    ShootingRange range;
    range.Equip("crossbow");
    range.AimAt({0, 0, 120});
    range.Hold(1), range.Release(), range.Run(1);
    const auto hits = range.Take<CPData_NotifyHitInfo>();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].HitTarget, EHitTarget::Ground);
    EXPECT_TRUE(range.world->Find<Arrow>()) << "the arrow must stick there for three seconds";
    // The arrow landed at some moment of the first second, so three more seconds exceed its time
    // whenever that was.
    range.Run(3);
    EXPECT_FALSE(range.world->Find<Arrow>());
}

TEST(Shots, RaiseDustFromTheGround) {
    for (const char* weapon : {"crossbow", "mindgun"}) {
        ShootingRange range;
        range.Equip(weapon);
        range.AimAt({0, 0, 120});
        range.Hold(1), range.Release();
        const auto isDustVisible = [&] {
            return std::ranges::any_of(range.world->Roots(), [](const Ref<Object>& object) {
                // Hidden objects don't count as visible dust, even if their name fits.
                return object->IsActive() && object->name.starts_with("Hit_BG_Sand");
            });
        };
        // Stops at the first step that shows dust, so the test needs to know neither the flight
        // time nor how long the dust lasts. After 60 steps it gives up.
        for (int i = 0; i < 60 && !isDustVisible(); ++i) range.Step();
        EXPECT_TRUE(isDustVisible()) << weapon;
    }
}

TEST(ShotGun, ScattersItsPellets) {
    ShootingRange range;
    const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 60});
    range.Equip("shotgun");
    // A height of 10 is just below the edge between vehicle and rider at 11, so pellets that
    // scatter up or down still meet a box.
    range.AimAt(enemy->_position() + Vector3(0, 10, 0));
    range.Hold(1), range.Release(), range.Run(0.5f);
    EXPECT_GE(range.Take<CPData_NotifyHitInfo>().size(), 5u)
        << "nearly all of the seven pellets must hit at this distance";
}

TEST(MiniGun, FiresWhileHeldUntilItIsEmpty) {
    ShootingRange range;
    const Ref<Weapon> gun = range.Equip("minigun");
    range.Hold(0.5f);
    ASSERT_EQ(gun->state(), Weapon::State::SHOOTWAIT);
    // Read once the gun is ready, so that the time it needs to get there doesn't count. The next
    // second must use about ten rounds, give or take one at the edges of the interval.
    const int oldMagazine = gun->UsingMagazine();
    range.Hold(1);
    EXPECT_NEAR(oldMagazine - gun->UsingMagazine(), 10, 1);
    Look(*range.world, "minigun1");
    // Long enough to empty the magazine, but it must end during the reload: once idle again, the
    // gun would be pulled anew by Hold.
    range.Hold(7);
    EXPECT_EQ(gun->state(), Weapon::State::RELOAD) << "the gun must reload although the touch continues";
}

TEST(MiniGun, SlowsDownWhenReleasedTooSoon) {
    ShootingRange range;
    const Ref<Weapon> gun = range.Equip("minigun");
    // Released before it is ready, the gun is cancelled instead of fired. It is idle at once, but
    // the barrels run down: they still turn after 0.1 seconds and rest after 0.6.
    range.Hold(0.2f), range.Release(), range.Run(0.1f);
    EXPECT_EQ(gun->state(), Weapon::State::IDLE);
    EXPECT_TRUE(gun->m_animaion->IsPlaying("aim")) << "the barrels must still turn";
    range.Run(0.5f);
    EXPECT_TRUE(gun->m_animaion->IsPlaying("idle"));
}

TEST(MiniGun, SmokesAfterEachBurst) {
    ShootingRange range;
    const Ref<MiniGun> gun = range.Equip("minigun").As<MiniGun>();
    const Ref<ParticleSystem> smoke = gun->smokeEffect->Get<ParticleSystem>();
    for (int burst = 1; burst <= 3; ++burst) {
        range.Hold(1), range.Release(), range.Run(0.2f);
        // A time below 0.3 shows that the smoke started anew with this release 0.2 seconds ago.
        // Smoke left from an earlier burst would be further on.
        EXPECT_TRUE(smoke->IsPlaying() && smoke->Time() < 0.3f) << burst;
        range.Run(0.5f);
        // The cancelled pull comes before the third burst, which must smoke like the others.
        if (burst == 2) range.Hold(0.1f), range.Release();  // too short for a burst
    }
}

TEST(PhotonCannon, DealsMoreDamageTheLongerItCharges) {
    ShootingRange range;
    const Ref<Weapon> cannon = range.Equip("photoncannon");
    const int fullDamage = cannon->BaseDamage();
    // The seconds count from the end of the pull, for which Hold adds 0.4. The damage doesn't grow
    // along one straight line: at 0.25 per second, 2.5 seconds would give 0.875, which is outside
    // the tolerance.
    for (const auto& [seconds, damageRatio] : {std::pair(0.f, 0.25f), {1.f, 0.5f}, {2.5f, 1.f}}) {
        range.Hold(0.4f + seconds), range.Release();
        // There is no step after the release, so the shot must exist as soon as OnShoot returns.
        const Ref<Projectile> shot = range.world->Find<Projectile>();
        ASSERT_TRUE(shot);
        EXPECT_NEAR(float(shot->BaseDamage()) / float(fullDamage), damageRatio, 0.06f) << seconds;
        // Lets the shot disappear, so that the next lookup can't find it, and gives the cannon
        // time to reload.
        range.Run(4);
    }
}

// A shot's line goes from the muzzle to the hit point and disappears soon.
TEST(Shots, OfRiflesAndRevolversDrawALine) {
    for (const char* name : {"rifle", "revolver", "golden_revolver"}) {
        ShootingRange range;
        const Ref<NetworkPlayer> enemy = range.AddEnemy({0, 0, 170});
        range.Equip(name);
        range.AimAt(enemy->_position() + Vector3(0, 17, 0));
        range.Hold(1), range.Release(), range.Run(0.08f);
        const Ref<HitScan> hitScan = range.world->Find<HitScan>();
        ASSERT_TRUE(hitScan) << name;
        // The enemy is 170 away, so this length rules out a short stub at the muzzle.
        EXPECT_GT(distance(hitScan->line->points[0], hitScan->line->points[1]), 100) << name;
        range.Run(0.2f);
        EXPECT_FALSE(range.world->Find<HitScan>()) << name;
    }
}

TEST(Shots, OfHeavyGunsKickTheCamera) {
    for (const auto& [name, isHeavy] : {std::pair("rifle", true),
                                        {"weakengun", true},
                                        {"rocket_launcher", true},
                                        {"shotgun", true},
                                        {"crossbow", false}}) {
        ShootingRange range;
        const Ref<Weapon> weapon = range.Equip(name);
        range.Hold(2);
        // Taken after the pull, so that camera movement during the pull isn't mistaken for a kick.
        const Vector3 oldPosition = range.camera->Position(), oldDirection = range.camera->Forward();
        range.Release();
        float maxCameraChange = 0;
        for (int i = 0; i < 60; ++i) {
            range.Step();
            // Adds the shift and the turn of the camera and keeps the largest sum, because a kick
            // may have swung back by the last step. For small turns, the distance between two unit
            // directions is nearly the angle in radians, so 0.04 is a bit more than 2 degrees.
            maxCameraChange = std::max(maxCameraChange, distance(range.camera->Position(), oldPosition) +
                                                            distance(range.camera->Forward(), oldDirection));
        }
        EXPECT_EQ(maxCameraChange > 0.04f, isHeavy) << name << " " << maxCameraChange;
    }
}

TEST(Rifle, KeepsItsZoomForAMomentAfterAShot) {
    ShootingRange range;
    range.Equip("rifle");
    const auto viewAngle = [] { return CameraManager::Instance().Cam()->fieldOfView; };
    const float normalAngle = viewAngle();
    range.Hold(1);
    const float zoomedAngle = viewAngle();
    EXPECT_LT(zoomedAngle, normalAngle / 2);
    range.Release();
    // The zoom must be unchanged after 0.45 seconds and completely gone after 0.8.
    range.Run(0.45f);
    EXPECT_FLOAT_EQ(viewAngle(), zoomedAngle);
    range.Run(0.35f);
    EXPECT_FLOAT_EQ(viewAngle(), normalAngle);
}

TEST(HitScan, LineOfAnEnemysShotEndsInFrontOfTheCamera) {
    ShootingRange range;
    // Levels the camera along the z axis, so that a difference in z is the distance in front of
    // it.
    range.AimAt(range.camera->Position() + Vector3(0, 0, 100));
    const Ref<HitScan> hitScan = FindTemplate("Prefab/Shot/Bullet")->Find("scan")->Copy()->Get<HitScan>();
    Hit hitBehind;
    hitBehind.point = range.camera->Position() + Vector3(5, -5, -100);
    // The shot starts 150 in front of the camera and hits 100 behind it. Its line must stop 15 in
    // front instead of passing through the view.
    hitScan->Init(range.camera->Position() + Vector3(0, 0, 150), {0, 0, -1}, hitBehind);
    range.Run(0.1f);
    EXPECT_NEAR(hitScan->line->points[1].z - range.camera->Position().z, 15, 0.1f);
}

TEST(HitScan, LineWithoutAnAnimationDisappearsAtOnce) {
    ShootingRange range;
    const Ref<HitScan> hitScan = FindTemplate("Prefab/Shot/Bullet")->Find("scan")->Copy()->Get<HitScan>();
    const Ref<ClipPlayer> player = hitScan->Host()->Get<ClipPlayer>();
    // With neither clips nor a default clip, no animation can end the line. The player belongs to
    // the copy, so the template keeps its clips.
    player->clips.clear();
    player->defaultClip = nullptr;
    hitScan->Init({0, 20, 0}, {0, 0, 1}, {});
    range.Step(), range.Step();
    // The reference becomes false when its object is destroyed, though nothing resets it here.
    EXPECT_FALSE(hitScan);
}
