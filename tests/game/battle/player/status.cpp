// What the server puts on participants, and what they do about it.
#include "core/flag.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/player/debuffs.h"
#include "game/battle/player/in_range.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"

using CommonDefine::eDebuff;
using CommonDefine::eRestriction;
using CommonDefine::eWeaponType;

TEST(Stun, EndsByItselfAndIsNotRenewed) {
    BattleWorld battle;
    NetworkPlayer& one = *battle.enemy;
    one.StartStun(NetworkPlayer::KEEPS_MOVING, battle.me->ID, 2000);
    battle.Run(0.1f);
    EXPECT_TRUE(one.IsStun());
    EXPECT_TRUE(one.Character->IsStun());
    battle.LookAt(one, "stun");
    EXPECT_EQ(one.Character->SetAnimation(CharacterObject::EAnimation::Hit), 0);
    battle.Run(1);
    one.StartStun(NetworkPlayer::KEEPS_MOVING, battle.me->ID, 2000);
    battle.Run(1.2f);
    EXPECT_FALSE(one.IsStun());
    EXPECT_FALSE(one.Character->IsStun());
}

TEST(Stun, TapsShortenItUpToALimit) {
    BattleWorld battle;
    LobbyWorld::Configure("StunRecoveryTime", "200");
    LobbyWorld::Configure("StunRecoveryMaxTime", "500");
    battle.me->StartStun(NetworkPlayer::KEEPS_MOVING, battle.enemy->ID, 5000);
    const double start = WorldClock().now;
    for (int i = 0; i < 5; ++i) {
        battle.touch.Touch({100, 100});
        battle.Step();
        battle.touch.Release();
        battle.Step();
    }
    EXPECT_EQ(battle.Take(EProtocolID(C2BSProtocol::NotifyTouchInStun)), 3);
    EXPECT_NEAR(battle.me->StunTime(), 4.5f - float(WorldClock().now - start), 0.01f);
    EXPECT_TRUE(Has(battle.me->CurrentRestriction(), eRestriction::STUN));
}

TEST(Fetter, TheFlagRunsOutAndTheServerFreesTheVehicle) {
    BattleWorld battle;
    battle.me->StartFetter(eWeaponType::MJOLLNIR, 0.5f);
    EXPECT_EQ(battle.me->Vehicle->MoveLevel, VehicleObject::eLevel::Fixed);
    battle.Run(0.6f);
    EXPECT_FALSE(battle.me->IsFetter());
    EXPECT_EQ(battle.me->Vehicle->MoveLevel, VehicleObject::eLevel::Fixed);
    battle.me->EndFetter();
    EXPECT_NE(battle.me->Vehicle->MoveLevel, VehicleObject::eLevel::Fixed);
}

TEST(Shield, RaisedInFrontOfTheRider) {
    BattleWorld battle;
    NetworkPlayer& one = *battle.enemy;
    EXPECT_TRUE(one.IsPossibleShield());
    one.EquipShield(true);
    battle.Run(0.1f);
    EXPECT_TRUE(one.IsShield);
    EXPECT_EQ(one.Character->LastAnim(), "defencing");
    EXPECT_TRUE(one.m_weaponShield->Host()->Above<CharacterObject>());
    battle.LookAt(one, "shield");
    one.RemoveShield();
    EXPECT_FALSE(one.IsShield);
}

TEST(Shield, MendedAndRaisedAgainBeforeTheBrokenOneHasFallenApart) {
    BattleWorld battle;
    NetworkPlayer& one = *battle.enemy;
    one.EquipShield(true);
    one.PlayBreak_Shield();
    battle.Run(0.1f);
    one.EquipShield(false);
    one.EquipShield(true);
    battle.Run(5);
    EXPECT_TRUE(one.IsShield);
    EXPECT_TRUE(one.m_weaponShield->_activeInHierarchy());
}

TEST(Aim, IsToldAtOnceAndThenThreeTimesASecond) {
    BattleWorld battle({}, {}, ETeam::B);
    battle.me->UpdateAiming({0, 0, 1}, FIRST);
    auto told = battle.Take<CPData_NotifyAimingInfo>();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_TRUE(told[0].IsFirstAiming);
    EXPECT_FLOAT_EQ(told[0].Pos.Z, -1);  // team B sees the arena turned
    for (int i = 0; i < 60; ++i) {
        battle.Step();
        battle.me->UpdateAiming({0, 0, 1});
    }
    EXPECT_EQ(battle.Take<CPData_NotifyAimingInfo>().size(), 3u);
}

TEST(Weapons, TheShieldKeepsItsStateThroughChanges) {
    BattleWorld battle;
    NetworkPlayer& one = *battle.enemy;
    one.ChangeWeapon(AXE);
    EXPECT_EQ(one.CurrWeapon(), one.m_weaponSub);
    EXPECT_TRUE(one.m_weaponShield->_activeSelf());
    EXPECT_FALSE(one.m_weaponMain->_activeSelf());
    one.ChangeWeapon(123);
    EXPECT_FALSE(one.CurrWeapon());
    one.UpdateAiming({0, 0, 1}, FIRST);
    EXPECT_TRUE(battle.Take<CPData_NotifyAimingInfo>().empty());
}

// A weapon that the server lends for a while joins the list once, however often it is told of.
TEST(Weapons, ALentOneIsNotedOnce) {
    BattleWorld battle;
    NetworkPlayer& one = *battle.enemy;
    const size_t count = one.EquipInfos.size();
    CBattleEquipInfo lent{.Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .ID = 12};
    one.UpdateSubWeapon(lent);
    one.UpdateSubWeapon(lent);
    EXPECT_EQ(one.EquipInfos.size(), count + 1);
    lent.ID = 13;
    one.UpdateSubWeapon(lent);
    EXPECT_EQ(one.EquipInfos.size(), count + 1);
    EXPECT_TRUE(one.FindEquip(13));
}

TEST(Debuffs, OneOfAKindAndOnlyOwnOnesEndByThemselves) {
    BattleWorld battle;
    for (const Ref<NetworkPlayer>& one : {battle.me, battle.enemy}) {
        Debuff::CreateDebuff(one->Host(), eDebuff::OIL, 1);
        Debuff::CreateDebuff(one->Host(), eDebuff::OIL, 9);
    }
    battle.Run(1.1f);
    EXPECT_FALSE(battle.me->Host()->Get<Oil>());
    EXPECT_TRUE(battle.enemy->Host()->Get<Oil>());
}

TEST(Combos, AreForgottenAfterAWhile) {
    BattleWorld battle;
    std::vector<float> told;
    battle.me->actionCombo.Add(nullptr, [&](int32_t, float multiply) { told.push_back(multiply); });
    battle.me->StartDamageCombo();
    battle.Run(4);
    battle.me->StartDamageCombo();
    battle.Run(4);
    EXPECT_TRUE(battle.me->IsCombo);
    battle.Run(1.1f);
    EXPECT_FALSE(battle.me->IsCombo);
    EXPECT_EQ(told, (std::vector<float>{0.1f, 0.2f}));
}

TEST(Reach, TheCrosshairTurnsRedWhileAnEnemyIsInside) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    const Ref<PanelIngame> display = battle.Battle().PanelIngameUI();
    ASSERT_TRUE(display);
    const auto isRed = [&] { return display->aim.m_crossImageList.at(0)->tint == Color{1, 0, 0, 1}; };
    const Ref<InRange> reach = Object::Create("reach")->Add<InRange>();
    const Ref<Collider> body = battle.enemy->Character->allColliderList.at(0),
                        head = battle.enemy->Character->allColliderList.at(1);
    reach->OnTriggerEnter(*mate.Character->allColliderList.at(0));
    EXPECT_FALSE(isRed());
    reach->OnTriggerEnter(*body);
    reach->OnTriggerEnter(*head);
    reach->OnTriggerExit(*head);
    EXPECT_TRUE(isRed());
    reach->OnTriggerExit(*body);
    EXPECT_FALSE(isRed());
    reach->OnTriggerEnter(*body);
    EXPECT_TRUE(isRed());
    body->Host()->SetActive(false);  // inside, where it raises no exit
    battle.Step();
    EXPECT_FALSE(isRed());
}
