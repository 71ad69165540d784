// Bombs, rockets, fireworks and time bombs: the local player's hits, and what is visible when enemies use them.
#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/rider/char_shader_control.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/thrown/firework.h"
#include "game/battle/weapons/thrown/grenades.h"
#include "game/battle/weapons/thrown/rocket.h"
#include "game/battle/weapons/thrown/shock_cloud.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/battle/weapons/thrown/weaken_gun.h"
#include "game/net/protocol/battle_messages.h"
#include "game/rules/positions.h"
#include "game/rules/throws.h"
#include "render/effects.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "world/template.h"

namespace {
using CommonDefine::eCombatType, CommonDefine::eWeaponType;

bool IsThrown(int weapon) {
    return weapon == GRENADE || weapon == CHAIN_GRENADE || weapon == OIL_GRENADE || weapon == TOMATO_GRENADE;
}

std::vector<CPData_NotifyHitInfo> TakeHitsOn(BattleWorld& battle, int64_t victim) {
    std::vector<CPData_NotifyHitInfo> hits = battle.Take<CPData_NotifyHitInfo>();
    std::erase_if(hits, [&](const CPData_NotifyHitInfo& hit) { return hit.VictimPID != victim; });
    return hits;
}

std::vector<CPData_NotifyHitInfo> ShootAtEnemy(int weapon, float aimY, float distance = 250) {
    BattleWorld battle({.weapon = weapon});
    EXPECT_TRUE(battle.SelectWeapon(IsThrown(weapon) ? eCombatType::WEAPON_3 : eCombatType::WEAPON_1));
    battle.PlaceEnemy(distance);
    battle.ShootAt(battle.enemy->Character->BodyObject->Position() + Vector3(0, aimY, 0));
    EXPECT_EQ(battle.Take<CPData_NotifyFireInfo>().size(), 1u);
    battle.Run(3);
    return TakeHitsOn(battle, battle.enemy->ID);
}

TEST(ThrownWeapons, EachReachesTheEnemyAndReportsTheHit) {
    for (const int weapon : {GRENADE, OIL_GRENADE, TOMATO_GRENADE, ROCKET_LAUNCHER, WEAKENGUN, FIREWORK}) {
        SCOPED_TRACE(weapon);
        std::vector<CPData_NotifyHitInfo> hits;
        for (float aimY = IsThrown(weapon) ? 12 : 0; hits.empty() && aimY < 80; aimY += 4)  // higher after each miss
            hits = ShootAtEnemy(weapon, aimY);
        ASSERT_FALSE(hits.empty());
        EXPECT_EQ(hits[0].WeaponID, weapon == WEAKENGUN ? 0 : weapon);  // the server knows which bomb gun was fired
    }
}

TEST(ThrownWeapons, LeaveTheHandAfterTheLastThrow) {
    for (const int weapon : {GRENADE, CHAIN_GRENADE, OIL_GRENADE, TOMATO_GRENADE}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({.weapon = weapon});
        ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_3));
        const Ref<Weapon> thrownWeapon = battle.Battle().m_weapon;
        const auto count = [&] { return Read(battle.Battle().PanelIngameUI()->buttons.m_buttons[2].count->Host()); };
        thrownWeapon->UsingLimitCount(2);
        battle.ShootAt(battle.enemy->_position());
        battle.Run(4);
        EXPECT_EQ(battle.Battle().m_weapon, thrownWeapon);
        EXPECT_EQ(count(), "x1");
        battle.ShootAt(battle.enemy->_position());
        battle.Run(4);
        EXPECT_EQ(battle.Battle().m_weapon->CombatType(), eCombatType::WEAPON_1);
        EXPECT_EQ(battle.Battle().m_weapon->state(), Weapon::State::IDLE);
        EXPECT_EQ(count(), "");
    }
}

TEST(ThrownWeapons, TimeBombsStayWhereTheyLand) {
    BattleWorld battle({.weapon = WEAKENGUN});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.PlaceEnemy(600);
    const Vector3 cameraPosition = CameraManager::Instance().CamTrans()->Position();
    battle.ShootAt({cameraPosition.x, 0, cameraPosition.z + 150});
    Ref<Weaken> bomb;
    for (int i = 0; i < 60 && !bomb; ++i) battle.Run(0.03f), bomb = battle.world->Find<Weaken>();
    ASSERT_TRUE(bomb);
    for (int i = 0; i < 10; ++i) {  // the bomb and its bullet move away with the ground
        const Ref<WeakenBullet> shot = battle.world->Find<WeakenBullet>();
        ASSERT_TRUE(shot);
        EXPECT_LT(distance(bomb->_position(), shot->_position()), 5);
        battle.Run(0.1f);
    }
}

Ref<Object> SparksOnVehicle(const BattleWorld& battle) {
    for (const Ref<ParticleSystem>& effect : battle.world->All<ParticleSystem>())
        if (effect->Host()->name == "EffectHitCar") return effect->Host();
    return {};
}

// Time bombs report hit positions relative to the enemy, fireworks relative to the shooter.
TEST(ThrownWeapons, TimeBombsAndFireworksSparkWhereTheyHit) {
    for (const int weapon : {WEAKENGUN, FIREWORK}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({.weapon = weapon});
        ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.PlaceEnemy(150);
        battle.ShootAt(battle.enemy->_position() + Vector3(0, 10, 0));
        Ref<Object> sparks;
        for (int i = 0; i < 60 && !sparks; ++i) battle.Run(0.05f), sparks = SparksOnVehicle(battle);
        const auto hits = TakeHitsOn(battle, battle.enemy->ID);
        ASSERT_EQ(hits.size(), 1u);
        ASSERT_TRUE(sparks);
        EXPECT_LT(distance(sparks->Position(), battle.enemy->_position()), 50);
        const Vector3 origin = weapon == WEAKENGUN ? battle.enemy->_position() : battle.me->_position();
        EXPECT_LT(distance(origin + Utility::ToVector3(hits[0].HitPos), sparks->Position()), 10);
    }
}

TEST(ThrownWeapons, EachCanHitANearbyEnemy) {
    for (const int weapon : {GRENADE, CHAIN_GRENADE, OIL_GRENADE, TOMATO_GRENADE}) {
        std::vector<CPData_NotifyHitInfo> hits;
        for (float aimY = 4; hits.empty() && aimY <= 30; aimY += 2) hits = ShootAtEnemy(weapon, aimY, 150);
        EXPECT_FALSE(hits.empty()) << weapon;
    }
}

TEST(ThrownWeapons, OilAndTomatoesColourTheRider) {
    for (const int weapon : {OIL_GRENADE, TOMATO_GRENADE}) {
        bool isColoured = false;
        for (float aimY = 4; !isColoured && aimY <= 30; aimY += 2) {
            BattleWorld battle({.weapon = weapon});
            battle.SelectWeapon(eCombatType::WEAPON_3);
            battle.PlaceEnemy(150);
            const CharacterObject& rider = *battle.enemy->Character;
            battle.ShootAt(rider.BodyObject->Position() + Vector3(0, aimY, 0));
            for (int i = 0; i < 20; ++i) battle.Run(0.1f), isColoured |= rider.charShaderControl->_activeInHierarchy();
        }
        EXPECT_TRUE(isColoured) << weapon;
    }
}

TEST(ThrownWeapons, StainsDoNotHideAnEnemysSuperPower) {
    for (const int weapon : {OIL_GRENADE, TOMATO_GRENADE})
        for (const bool hasSuperPower : {true, false}) {
            BattleWorld battle({.weapon = weapon});
            if (hasSuperPower)
                battle.Deliver(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = battle.enemy->ID,
                                                                .ID = 1,
                                                                .EffectType = ESupplyBoxEffectType::SuperPower,
                                                                .ExpireTime = battle.now + TimeSpan::OfSeconds(30)});
            battle.me->FindWeapon(eWeaponType(weapon))->ShowStain(*battle.enemy, false, {});
            battle.Run(1);
            EXPECT_LT(battle.enemy->Vehicle->GetCutOffValue(), 1) << "a stain or a glow must be visible";
            const Ref<Material> bodyMaterial = battle.enemy->Vehicle->m_vehicleParts.Body.Mesh->materials[0];
            EXPECT_EQ(bodyMaterial->values.GetFloat("_SuperPower"), hasSuperPower) << weapon;
        }
}

TEST(ChainGrenade, HitsTheEnemyOnce) {
    std::vector<CPData_NotifyHitInfo> hits;
    for (float aimY = 12; hits.empty() && aimY < 48; aimY += 2) hits = ShootAtEnemy(CHAIN_GRENADE, aimY, 190);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].WeaponID, CHAIN_GRENADE);
}

TEST(ThrownWeapons, OfEnemiesAreVisibleButReportNothing) {
    for (const int weapon :
         {GRENADE, CHAIN_GRENADE, OIL_GRENADE, TOMATO_GRENADE, ROCKET_LAUNCHER, WEAKENGUN, FIREWORK}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({}, {.weapon = weapon});
        battle.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = battle.enemy->ID, .WeaponID = weapon});
        battle.Run(0.5f);
        const Vector3 direction = battle.me->_position() - battle.enemy->_position();
        battle.DeliverFire(*battle.enemy, weapon, Normalized(direction));
        battle.Run(0.05f);
        EXPECT_EQ(battle.world->All<Projectile>().size(), 1u);
        battle.Run(4);
        EXPECT_TRUE(battle.Take<CPData_NotifyHitInfo>().empty());
    }
}

// A bomb that hits the player stops right in front of the camera.
TEST(ThrownWeapons, OfEnemiesDoNotCoverTheViewAfterAHit) {
    for (const int weapon : {GRENADE, CHAIN_GRENADE, OIL_GRENADE, TOMATO_GRENADE}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({}, {.weapon = weapon});
        battle.PlaceEnemy(250);
        battle.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = battle.enemy->ID, .WeaponID = weapon});
        battle.Run(0.5f);
        const Vector3 camera = CameraManager::Instance().CamTrans()->Position(),
                      hand = battle.enemy->_position() + Vector3(0, 40, 0);
        battle.DeliverFire(*battle.enemy, weapon, CommonDefine::ThrowAim(camera - hand));
        battle.Run(2.5f);
        const Ref<Projectile> bomb = battle.world->Find<Projectile>();
        ASSERT_TRUE(bomb) << "its sound must not break off";
        ASSERT_LT(distance(bomb->_position(), camera), 20);
        EXPECT_LT(bomb->Host()->LocalScale().x, 0.01f);
    }
}

// A modified client can throw in any direction, and without using up its grenades. Hundreds would slow down the game.
TEST(Grenades, VanishIfTheyNeverLand) {
    for (const int weapon : {GRENADE, CHAIN_GRENADE, OIL_GRENADE, TOMATO_GRENADE}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({}, {.weapon = weapon});
        battle.Deliver(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = battle.enemy->ID, .WeaponID = weapon});
        battle.Run(0.5f);
        battle.DeliverFire(*battle.enemy, weapon, {0, 300, 0});
        battle.Run(5);
        EXPECT_EQ(battle.world->All<Projectile>().size(), 1u);
        battle.Run(10);
        EXPECT_TRUE(battle.world->All<Projectile>().empty());
    }
}

TEST(Rocket, DealsMoreDamageNearItsExplosion) {
    Rocket rocket;
    rocket.radius = 40;
    rocket.splashs = {{.range = 0.3f, .damage = 200}, {.range = 0.6f, .damage = 120}, {.range = 1, .damage = 60}};
    using Shielded = Flag<struct ShieldedTag>;
    constexpr Shielded SHIELDED = true;
    const auto damageAt = [&](float distance, Shielded isShielded = false) {
        return rocket.CalcRocketSplash(distance, isShielded).damage;
    };
    EXPECT_EQ(damageAt(10), 200);
    EXPECT_EQ(damageAt(20), 120);
    EXPECT_EQ(damageAt(39), 60);
    EXPECT_EQ(damageAt(45), 60);  // a part of the target is within the radius
    rocket.IsWeakenAddDamage = true;
    EXPECT_NEAR(damageAt(10), 240, 0.01f);
    EXPECT_NEAR(damageAt(10), 240, 0.01f);  // the bonus isn't added twice
    EXPECT_EQ(damageAt(10, SHIELDED), 200);
    rocket.splashs.clear();
    EXPECT_EQ(damageAt(10), 1);
}

TEST(Firework, RisesWhereTheServerSaysAndSpreadsSparks) {
    BattleWorld battle({.weapon = FIREWORK});
    CPData_NotifyEffectEvent event{.ID = 77,
                                   .Action = EEffectAction::Invoke,
                                   .Type = EEffectType::DivideDamage,
                                   .FirePID = battle.me->ID,
                                   .FireWeaponID = FIREWORK,
                                   .FireWeaponLevel = 1,
                                   .HitZ = 100};
    const auto effect = CommonDefine::GetWeaponEffectValue(FIREWORK, 1, EEffectType::DivideDamage);
    ASSERT_TRUE(effect);
    event.Value2 = effect->Value1;  // the pattern of the sparks
    battle.Deliver(event);
    battle.Run(0.3f);
    const Ref<FireworkBullet> rocket = battle.world->Find<FireworkBullet>();
    ASSERT_TRUE(rocket);
    const float height = rocket->_position().y;
    EXPECT_GT(height, battle.me->_position().y + 30);
    Vector3 burstPosition{0}, lower{0}, upper{0};
    for (int i = 0; i < 90 && rocket; ++i) burstPosition = rocket->_position(), battle.Run(1 / 60.f);
    EXPECT_FALSE(rocket);
    battle.Run(0.2f);
    for (const Ref<FireworkSpark>& spark : battle.world->All<FireworkSpark>()) {
        lower = glm::min(lower, spark->_position() - burstPosition);
        upper = glm::max(upper, spark->_position() - burstPosition);
    }
    for (const float distance : {-lower.x, upper.x, -lower.z, upper.z})
        EXPECT_GT(distance, 5) << "the sparks must fly to all sides";
    battle.Run(6);
    EXPECT_TRUE(battle.world->All<FireworkSpark>().empty());
}

// The second rocket bursts above the victim of the first one. Only the shooter's client reports hits by its sparks.
TEST(Firework, RainsSparksOnItsVictim) {
    for (const bool isMine : {true, false}) {
        SCOPED_TRACE(isMine);
        BattleWorld battle({.weapon = FIREWORK}, {.weapon = FIREWORK});
        battle.PlaceEnemy(200);
        const NetworkPlayer &shooter = isMine ? *battle.me : *battle.enemy,
                            &victim = isMine ? *battle.enemy : *battle.me;
        const Vector3 offset = victim._position() - shooter._position();
        battle.Deliver(CPData_NotifyEffectEvent{
            .ID = 77,
            .Action = EEffectAction::Invoke,
            .Type = EEffectType::DivideDamage,
            .Value2 = CommonDefine::GetWeaponEffectValue(FIREWORK, 1, EEffectType::DivideDamage)->Value1,
            .FirePID = shooter.ID,
            .FireWeaponID = FIREWORK,
            .FireWeaponLevel = 1,
            .HitX = offset.x,
            .HitY = offset.y,
            .HitZ = isMine ? offset.z : -offset.z});  // in the shooter's coordinates
        battle.Run(1.2f);
        EXPECT_FALSE(battle.world->All<FireworkSpark>().empty());
        battle.Run(3);
        const auto hits = battle.Take<CPData_NotifyHitInfo>();
        const auto isOnVictim = [&](const CPData_NotifyHitInfo& hit) { return hit.VictimPID == victim.ID; };
        EXPECT_EQ(std::ranges::any_of(hits, isOnVictim), isMine);
        EXPECT_EQ(hits.empty(), !isMine);
        // A spark's hit on a player has no weapon ID.
        for (const CPData_NotifyHitInfo& hit : hits) EXPECT_TRUE(hit.WeaponID == 0 || !isOnVictim(hit));
    }
}

TEST(Firework, ThrowsNoSparksIfTheirPatternIsUnknown) {
    BattleWorld battle({.weapon = FIREWORK});
    battle.Deliver(CPData_NotifyEffectEvent{.ID = 77,
                                            .Action = EEffectAction::Invoke,
                                            .Type = EEffectType::DivideDamage,
                                            .Value2 = 987654,
                                            .FirePID = battle.me->ID,
                                            .FireWeaponID = FIREWORK,
                                            .FireWeaponLevel = 1,
                                            .HitZ = 100});
    battle.Run(0.3f);
    EXPECT_TRUE(battle.world->Find<FireworkBullet>());
    battle.Run(1);
    EXPECT_FALSE(battle.world->Find<FireworkBullet>());
    EXPECT_TRUE(battle.world->All<FireworkSpark>().empty());
}

TEST(ShockCloud, HangsAboveItsVictimUntilItDischarges) {
    BattleWorld battle;
    const size_t oldRootCount = battle.world->Roots().size();
    const Ref<ShockCloud> cloud = FindTemplate("Prefab/ShockCloud")->Copy()->Get<ShockCloud>();
    cloud->Init(battle.enemy);
    cloud->Add(2);
    battle.Run(1);
    EXPECT_GT(cloud->_position().y, battle.enemy->_position().y + 20);
    EXPECT_FLOAT_EQ(cloud->cloudObject->LocalScale().x, 0.5f);
    cloud->Shock();
    battle.Step();
    EXPECT_FALSE(cloud);
    EXPECT_GT(battle.world->Roots().size(), oldRootCount) << "the flash must appear";
    battle.Run(6);
    EXPECT_EQ(battle.world->Roots().size(), oldRootCount) << "the flash must disappear";
}

constexpr int BOMB_ID = 55;

// Returns the server's message about a bomb that the local player's weaken gun has attached to the enemy's vehicle.
static CPData_NotifyEffectEvent AttachedBombEvent(const BattleWorld& battle) {
    return {.ID = BOMB_ID,
            .Action = EEffectAction::Invoke,
            .Type = EEffectType::EquipBomb,
            .FirePID = battle.me->ID,
            .FireWeaponID = WEAKENGUN,
            .FireWeaponLevel = 1,
            .HitPID = battle.enemy->ID,
            .HitEquipID = BUGGY,
            .HitY = 15};
}

// The rocket explodes on the ground in front of the enemy and touches neither the enemy nor the bomb.
TEST(Rocket, AlsoHitsABombAttachedToItsVictim) {
    BattleWorld battle({.weapon = ROCKET_LAUNCHER});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.PlaceEnemy(200);
    battle.Deliver(AttachedBombEvent(battle));
    battle.Run(0.5f);
    const Vector3 at = battle.enemy->_position(), direction = Normalized(battle.me->_position() - at);
    battle.ShootAt(at + direction * 40.f);
    battle.Run(2);
    const auto hits = TakeHitsOn(battle, battle.enemy->ID);
    EXPECT_EQ(std::ranges::count(hits, BOMB_ID, &CPData_NotifyHitInfo::HitEquipID), 1) << hits.size();
}

TEST(Swings, HitBothTheEnemyAndABombOnItsVehicle) {
    for (const int weapon : {AXE, BASEBALL_BAT, SHOTGUN_GAUNTLET}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({.weapon = weapon});
        ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.PlaceEnemy(40);
        battle.Deliver(AttachedBombEvent(battle));
        battle.AimAt(battle.enemy->Character->BodyObject->Position());
        battle.Hold(2);
        battle.Release();
        battle.Run(2);
        const auto hits = TakeHitsOn(battle, battle.enemy->ID);
        EXPECT_GT(std::ranges::count(hits, BOMB_ID, &CPData_NotifyHitInfo::HitEquipID), 0);
        EXPECT_GT(std::ranges::count(hits, weapon, &CPData_NotifyHitInfo::WeaponID), 0);
    }
}

TEST(WeakeningBomb, StaysAttachedUntilTheServerEndsIt) {
    BattleWorld battle({.weapon = WEAKENGUN});
    CPData_NotifyEffectEvent event = AttachedBombEvent(battle);
    battle.Deliver(event);
    battle.Run(0.5f);
    ASSERT_EQ(battle.enemy->WeakenList.size(), 1u);
    const Ref<Weaken> bomb = battle.enemy->WeakenList[0];
    EXPECT_LT(bomb->TimeRange(), 1);
    EXPECT_GT(bomb->TimeRange(), 0.8f);
    battle.Take<CPData_NotifyHitInfo>();

    battle.ShootAt(bomb->_position());  // another shot of the weaken gun doesn't hit the bomb
    battle.Run(1);
    for (const CPData_NotifyHitInfo& hit : battle.Take<CPData_NotifyHitInfo>()) EXPECT_NE(hit.HitEquipID, BOMB_ID);

    event.Action = EEffectAction::Release;
    battle.Deliver(event);
    battle.Run(0.2f);
    EXPECT_TRUE(!bomb || bomb->IsBoom);
}

}  // namespace
