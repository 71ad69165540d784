// The own weapons under the thumb.
#include "game/battle/weapon_control.h"

#include "game/battle/display/panel_ingame.h"
#include "game/net/protocol/battle_messages.h"
#include "tests/game/battle/battle_world.h"

namespace {
using CommonDefine::eCombatType, CommonDefine::eState;
using State = Weapon::State;

TEST(WeaponControl, AnotherWeaponIsToldTakenUpAndShot) {
    BattleWorld battle;
    ASSERT_TRUE(battle.TakeUp(eCombatType::WEAPON_1));
    battle.line->sent.clear();
    ASSERT_TRUE(battle.TakeUp(eCombatType::WEAPON_3));
    const int32_t bomb = battle.Battle().m_weapon->ID();
    const auto told = battle.Take<CPData_NotifyChangeWeaponInfo>();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].WeaponID, bomb);
    battle.ShootAt(battle.enemy->_position());
    const auto shots = battle.Take<CPData_NotifyFireInfo>();
    ASSERT_EQ(shots.size(), 1u);
    EXPECT_EQ(shots[0].WeaponID, bomb);
}

TEST(WeaponControl, AShotThatIsLetGoTooSoonIsNone) {
    BattleWorld battle;
    ASSERT_TRUE(battle.TakeUp(eCombatType::WEAPON_1));
    int cancelled = 0;
    battle.Battle().onCancel.Add(nullptr, [&] { ++cancelled; });
    battle.ShootAt(battle.enemy->_position(), 0.01f);
    battle.Run(0.5f);
    EXPECT_EQ(cancelled, 1);
    EXPECT_TRUE(battle.Take<CPData_NotifyFireInfo>().empty());
    battle.ShootAt(battle.enemy->_position());
    EXPECT_EQ(cancelled, 1);
    EXPECT_EQ(battle.Take<CPData_NotifyFireInfo>().size(), 1u);
}

TEST(WeaponControl, AChangeThatIsRefusedLeavesTheDrawnWeaponAlone) {
    for (const int weapon : {1000000, 1000002}) {
        SCOPED_TRACE(weapon);
        BattleWorld battle({.weapon = weapon});
        ASSERT_TRUE(battle.TakeUp(eCombatType::WEAPON_1));
        battle.Face(200);
        battle.AimAt(battle.enemy->Character->BodyObject->Position());
        battle.Hold(1.5f);
        const eState before = battle.me->State();
        const Ref<Sprite> cross = battle.Battle().PanelIngameUI()->aim.m_crossHair;
        const bool isAiming = cross->Host()->IsActive();
        ASSERT_EQ(battle.Battle().m_weapon->state(), State::SHOOTWAIT);
        for (const eCombatType slot : {eCombatType::WEAPON_1, eCombatType::FORCE_EQUIP_1})  // held already; empty
            EXPECT_FALSE(battle.Battle().ChangeCombat(slot));
        EXPECT_EQ(battle.me->State(), before);
        EXPECT_EQ(cross->Host()->IsActive(), isAiming);
        battle.line->sent.clear();
        battle.Release();
        EXPECT_EQ(battle.Take<CPData_NotifyFireInfo>().size(), 1u);
    }
}

}  // namespace
