/*
 * Sends the server's effect events to a client battle and checks what they leave behind: hit
 * counts, states, held weapons, the bat's critical flag and reported bomb victims. The small cases
 * share a fixture with one enemy in an arena, while the rest build a whole battle. Invoke starts
 * an effect and Release ends it, so tests of lasting effects send one event twice with a different
 * action.
 */
#include "game/battle/weapons/weapon.h"
#include "game/rules/utility.h"
#include "tests/game/battle/arena_world.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"

namespace {

class Effects : public testing::Test {
protected:
    Effects() { enemy = &arena.Add(11, Team::ENEMY, {0, 0, 200}); }
    void Deliver(EEffectType type, EEffectAction action, CPData_NotifyEffectEvent event) {
        event.Type = type;
        event.Action = action;
        arena.Deliver(event);
    }
    ArenaWorld arena;
    Ref<NetworkPlayer> enemy;
};

constexpr int32_t BAT = int32_t(CommonDefine::eWeaponType::BASEBALL_BAT);
constexpr int32_t WEAKEN_GUN = int32_t(CommonDefine::eWeaponType::WEAKENGUN);

TEST_F(Effects, BatHitCountStopsAtTheLimitSentByTheServer) {
    // Value1 is the limit: the first three events raise the count to 1, 2 and 3, and the last two
    // leave it at 3, so it must neither pass the limit nor start again.
    for (const int expectedCount : {1, 2, 3, 3, 3}) {
        Deliver(EEffectType::IncreaseStackCount, EEffectAction::Invoke,
                {.Value1 = 3, .FirePID = 11, .FireWeaponID = BAT});
        EXPECT_EQ(enemy->Stack[CommonDefine::eWeaponType::BASEBALL_BAT], expectedCount);
    }
}

// A later version of the server may send actions that this client doesn't know.
TEST_F(Effects, AreIgnoredIfTheirActionIsUnknown) {
    // Apart from its action the event is the one that raises the count in the test above, so a
    // count of 0 shows that the action alone was refused.
    for (const EEffectAction action : {EEffectAction::None, EEffectAction(3)})
        Deliver(EEffectType::IncreaseStackCount, action, {.Value1 = 3, .FirePID = 11, .FireWeaponID = BAT});
    EXPECT_EQ(enemy->Stack[CommonDefine::eWeaponType::BASEBALL_BAT], 0);
}

// The server may send a pull twice in a row. The repetition must be ignored.
TEST_F(Effects, RepeatedHarpoonPullIsIgnored) {
    const auto pull = [&](int32_t id) {
        // Without this reset the state from an earlier pull would remain, and an ignored event
        // would look like an accepted one.
        enemy->ChangeState(CommonDefine::eState::IDLE);
        Deliver(EEffectType::InPull, EEffectAction::Invoke, {.ID = id, .FirePID = 11, .HitPID = 11});
        return enemy->State() == CommonDefine::eState::PULL;
    };
    EXPECT_TRUE(pull(1));
    EXPECT_FALSE(pull(2));
    // An effect of another type in between ends the repetition. The IDs can't decide it, since
    // pull 2 is ignored although its ID differs from that of pull 1.
    Deliver(EEffectType::MakeOil, EEffectAction::Invoke, {});
    EXPECT_TRUE(pull(3));
}

// The attacker's equipment list contains the weapon, but the weapon's object doesn't exist.
TEST_F(Effects, AreIgnoredIfTheAttackersWeaponIsMissing) {
    for (int slot = 0; slot <= 12; ++slot) {
        arena.me->EquipInfos = {{.Slot = EEquipSlot(slot), .ID = BAT}};
        for (const EEffectAction action : {EEffectAction::Invoke, EEffectAction::Release})
            Deliver(EEffectType::NotUsed, action, {.FirePID = arena.me->ID, .FireWeaponID = BAT});
        EXPECT_FALSE(arena.me->IsBaseballBatCritical) << slot;
    }
}

TEST(ForcedWeaponChange, RestoresThePreviousWeaponAtItsEnd) {
    BattleWorld battle;
    const auto weaponIDIn = [&](CommonDefine::eCombatType slot) {
        return battle.enemy->m_weaponList[size_t(slot)]->ID();
    };
    using enum CommonDefine::eCombatType;
    for (const auto& [oldSlot, forcedSlot] : {std::pair(WEAPON_1, WEAPON_2), {WEAPON_2, WEAPON_1}}) {
        battle.Deliver(
            CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = battle.enemy->ID, .WeaponID = weaponIDIn(oldSlot)});
        battle.Run(0.5f);
        // Value1 holds the ID of the forced weapon. The release below carries the same value, so
        // the client itself must remember which weapon to return to.
        CPData_NotifyEffectEvent changeEvent{.Action = EEffectAction::Invoke,
                                             .Type = EEffectType::ChangeWeapon,
                                             .Value1 = weaponIDIn(forcedSlot),
                                             .FirePID = battle.enemy->ID};
        battle.Deliver(changeEvent);
        battle.Run(0.5f);
        EXPECT_EQ(battle.enemy->CurrWeapon()->ID(), weaponIDIn(forcedSlot));
        changeEvent.Action = EEffectAction::Release;
        battle.Deliver(changeEvent);
        battle.Run(0.5f);
        EXPECT_EQ(battle.enemy->CurrWeapon()->ID(), weaponIDIn(oldSlot));
    }
}

TEST(BaseballBat, IsCriticalOnlyWhileTheServersEffectLasts) {
    BattleWorld battle({.weapon = BAT});
    // NotUsed is, despite its name, the type that switches the bat's critical flag.
    const auto send = [&](EEffectAction action) {
        battle.Deliver(CPData_NotifyEffectEvent{
            .Action = action, .Type = EEffectType::NotUsed, .FirePID = battle.me->ID, .FireWeaponID = BAT});
    };
    send(EEffectAction::Invoke);
    EXPECT_TRUE(battle.me->IsBaseballBatCritical);
    send(EEffectAction::Release);
    EXPECT_FALSE(battle.me->IsBaseballBatCritical) << "the next swing must be an ordinary one";
}

TEST(Bomb, ReportsAHitForEachEnemyInRange) {
    BattleWorld battle;
    // PosZ is sent in hundredths as an int16_t, so z = 150 becomes 15000 and z must stay below
    // 327.68. PosX gets the plain coordinate.
    const auto moveBeside = [&](const NetworkPlayer& player, float offsetX) {
        const Vector3 bearerPosition = battle.enemy->_position();
        battle.Deliver(CPData_NotifyMoveInfo4BS{
            .PlayerPID = player.ID, .PosX = bearerPosition.x + offsetX, .PosZ = int16_t(bearerPosition.z * 100)});
    };
    NetworkPlayer &nearEnemy = battle.AddPlayer(ETeam::B), &farEnemy = battle.AddPlayer(ETeam::B);
    // The bearer must be placed first, because moveBeside measures from its position.
    battle.PlaceEnemy(150);
    // The radius comes from the same weapon and level as the event below. If it were 50, the near
    // enemy would stand 40 away and the far one 65.
    const auto radius = float(CommonDefine::GetWeaponEffectValue(WEAKEN_GUN, 1, EEffectType::DamageUpToBomb)->Value1);
    moveBeside(nearEnemy, radius * 0.8f);
    moveBeside(farEnemy, -radius * 1.3f);
    battle.Run(3);
    const auto victimsOfExplosion = [&](int64_t id) {
        // The bomb is placed with ID 5 whatever the argument is, so only a call with 5 explodes
        // the bomb that exists.
        CPData_NotifyEffectEvent bombEvent{.ID = 5,
                                           .Action = EEffectAction::Invoke,
                                           .Type = EEffectType::EquipBomb,
                                           .FirePID = battle.me->ID,
                                           .FireWeaponID = WEAKEN_GUN,
                                           .FireWeaponLevel = 1,
                                           .HitPID = battle.enemy->ID,
                                           .HitEquipID = BUGGY};
        battle.Deliver(bombEvent);
        battle.Run(0.5f);
        // Drops earlier hit reports so that those read below come from the explosion.
        battle.Take<CPData_NotifyHitInfo>();
        bombEvent.ID = id;
        bombEvent.Type = EEffectType::DamageUpToBomb;
        battle.Deliver(bombEvent);
        std::set<int64_t> victims;
        for (const auto& hit : battle.Take<CPData_NotifyHitInfo>()) {
            EXPECT_EQ(hit.WeaponID, WEAKEN_GUN);
            victims.insert(hit.VictimPID);
        }
        return victims;
    };
    // The bearer is a victim as well as the near enemy.
    EXPECT_EQ(victimsOfExplosion(5), (std::set{battle.enemy->ID, nearEnemy.ID}));
    EXPECT_EQ(victimsOfExplosion(6), std::set<int64_t>()) << "a bomb that nobody placed must have no victims";
}

}  // namespace
