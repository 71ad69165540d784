// Participants' states, such as a stun, a shield or a weapon change.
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

// The second stun comes 1.1 seconds into the first. The last check is at 2.3 seconds: past the
// first one's 2 seconds, but before the 3.1 at which an extended stun would end.
TEST(Stun, IsNotExtendedByASecondStun) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    player.StartStun(NetworkPlayer::KEEPS_MOVING, battle.me->ID, 2000);
    battle.Run(0.1f);
    EXPECT_TRUE(player.IsStun());
    EXPECT_TRUE(player.Character->IsStun());
    battle.TakePicture(player, "stun");
    // A hit must not replace the stun's animation, so the request returns 0.
    EXPECT_EQ(player.Character->SetAnimation(CharacterObject::EAnimation::Hit), 0);
    battle.Run(1);
    player.StartStun(NetworkPlayer::KEEPS_MOVING, battle.me->ID, 2000);
    battle.Run(1.2f);
    EXPECT_FALSE(player.IsStun());
    EXPECT_FALSE(player.Character->IsStun());
}

TEST(Stun, TapsShortenItUpToALimit) {
    BattleWorld battle;
    LobbyWorld::Configure("StunRecoveryTime", "200");
    LobbyWorld::Configure("StunRecoveryMaxTime", "500");
    battle.me->StartStun(NetworkPlayer::KEEPS_MOVING, battle.enemy->ID, 5000);
    const double start = WorldClock().now;
    for (int i = 0; i < 5; ++i) {
        battle.touch.Touch({100, 100});
        // Touch and release each get a step of their own, so that every round counts as a new tap.
        battle.Step();
        battle.touch.Release();
        battle.Step();
    }
    EXPECT_EQ(battle.Take(EProtocolID(C2BSProtocol::NotifyTouchInStun)), 3);
    EXPECT_NEAR(battle.me->StunTime(), 4.5f - float(WorldClock().now - start), 0.01f);
    EXPECT_TRUE(Has(battle.me->CurrentRestriction(), eRestriction::STUN));
}

TEST(Stun, StarsDisappearWhenThePlayerFlees) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    player.StartStun(NetworkPlayer::KEEPS_MOVING, battle.me->ID, 1000);
    battle.Run(0.1f);
    const Ref<Object> stars = player.Character->BipHead->Find("StunStar");
    ASSERT_TRUE(stars && stars->IsActive());
    battle.DeliverHP(player, 90, EBattlePlayerState::Escape);
    // The stars must go with the message itself, before another step. The 2 seconds that follow
    // run past the end of the 1-second stun, which must not bring them back.
    EXPECT_FALSE(stars->IsActive());
    battle.Run(2);
    EXPECT_FALSE(stars->IsActive());
}

// The timer and the vehicle's hold end separately: after 0.6 seconds IsFetter is false, yet the
// vehicle stays Fixed until EndFetter is called.
TEST(Fetter, HoldsTheVehicleUntilTheServerReleasesIt) {
    BattleWorld battle;
    battle.me->StartFetter(eWeaponType::MJOLLNIR, 0.5f);
    EXPECT_EQ(battle.me->Vehicle->MoveLevel, VehicleObject::eLevel::Fixed);
    battle.Run(0.6f);
    EXPECT_FALSE(battle.me->IsFetter());
    EXPECT_EQ(battle.me->Vehicle->MoveLevel, VehicleObject::eLevel::Fixed);
    battle.me->EndFetter();
    EXPECT_NE(battle.me->Vehicle->MoveLevel, VehicleObject::eLevel::Fixed);
}

TEST(Shield, IsRaisedInFrontOfTheRider) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    EXPECT_TRUE(player.IsPossibleShield());
    player.EquipShield(true);
    battle.Run(0.1f);
    EXPECT_TRUE(player.IsShield);
    EXPECT_EQ(player.Character->LastAnim(), "defencing");
    // While raised, the shield hangs below the rider's character and not on the vehicle.
    EXPECT_TRUE(player.m_weaponShield->Host()->Above<CharacterObject>());
    battle.TakePicture(player, "shield");
    player.RemoveShield();
    EXPECT_FALSE(player.IsShield);
}

// Both orders are tried. A shield raised during the taunt takes over the animation, and a taunt
// begun behind a raised shield must neither replace it nor change the state from IDLE.
TEST(Shield, OfATauntingKillerIsHeldInFront) {
    BattleWorld battle;
    NetworkPlayer& killer = *battle.enemy;
    killer.PlayCelemony();
    battle.Run(0.2f);
    killer.EquipShield(true);
    battle.Run(0.1f);
    EXPECT_EQ(killer.Character->LastAnim(), "defencing") << "raised during the taunt";
    killer.PlayCelemony();
    battle.Run(0.2f);
    EXPECT_EQ(killer.Character->LastAnim(), "defencing") << "raised before the taunt";
    EXPECT_EQ(killer.State(), CommonDefine::eState::IDLE);
}

TEST(Shield, HangsOnTheVehicleExceptWhileRaised) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    // The local player, a teammate and an enemy all go through the same round, since the rule must
    // hold for each of them.
    for (const Ref<NetworkPlayer>& player : {battle.enemy, Ref<NetworkPlayer>(&mate), battle.me}) {
        SCOPED_TRACE(player->ID);
        const auto expectOnVehicle = [&](const char* when) {
            const Ref<Object> shield = player->m_weaponShield->Host();
            EXPECT_EQ(shield->ParentPointer(), &*player->Vehicle->UnShieldPosition) << when;
            // Position, angles and scale are checked as well as the parent, because an offset left
            // over from the hand would show on the vehicle. Angles get a small tolerance for
            // rounding.
            EXPECT_EQ(shield->LocalPosition(), Vector3(0)) << when;
            EXPECT_LT(distance(shield->LocalAngles(), Vector3(0)), 0.1f) << when;
            EXPECT_EQ(shield->LocalScale(), Vector3(1)) << when;
        };
        expectOnVehicle("at first");
        player->EquipShield(true);
        battle.Run(0.5f);
        EXPECT_EQ(player->m_weaponShield->Host()->ParentPointer(), &*player->Character->Shield);
        player->EquipShield(false);
        battle.Run(0.5f);
        expectOnVehicle("lowered");
        // The rider dies with the shield still raised and never lowers it, so the respawn has to
        // put it back on the vehicle.
        player->EquipShield(true);
        battle.Run(0.5f);
        battle.DeliverHP(*player, 0, EBattlePlayerState::Dead);
        battle.Run(4);
        battle.DeliverHP(*player, 800, EBattlePlayerState::Rebirth);
        battle.Run(3);
        expectOnVehicle("after a respawn");
    }
}

TEST(Shield, CanBeRaisedAgainWhileTheBrokenOneFallsApart) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    player.EquipShield(true);
    player.PlayBreak_Shield();
    battle.Run(0.1f);
    player.EquipShield(false);
    player.EquipShield(true);
    // Long enough for the broken shield's effect to finish. Its end must not hide or lower the
    // shield that was raised in the meantime.
    battle.Run(5);
    EXPECT_TRUE(player.IsShield);
    EXPECT_TRUE(player.m_weaponShield->_activeInHierarchy());
}

TEST(Aim, IsReportedAtOnceAndThenThreeTimesASecond) {
    BattleWorld battle({}, {}, ETeam::B);
    battle.me->UpdateAiming({0, 0, 1}, FIRST);
    auto messages = battle.Take<CPData_NotifyAimingInfo>();
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_TRUE(messages[0].IsFirstAiming);
    EXPECT_FLOAT_EQ(messages[0].Pos.Z, -1);  // team B sees the arena mirrored
    // Sixty steps make up one second. Aiming is updated in each of them, but only three messages
    // may go out.
    for (int i = 0; i < 60; ++i) {
        battle.Step();
        battle.me->UpdateAiming({0, 0, 1});
    }
    EXPECT_EQ(battle.Take<CPData_NotifyAimingInfo>().size(), 3u);
}

TEST(Weapons, ShieldStaysVisibleDuringWeaponChanges) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    player.ChangeWeapon(AXE);
    // The change shows at once, without a step: the main weapon is hidden and the shield is left
    // alone.
    EXPECT_EQ(player.CurrWeapon(), player.m_weaponSub);
    EXPECT_TRUE(player.m_weaponShield->_activeSelf());
    EXPECT_FALSE(player.m_weaponMain->_activeSelf());
    // No weapon of the player has this ID, so there is no current weapon. UpdateAiming must cope
    // with that and send nothing.
    player.ChangeWeapon(123);
    EXPECT_FALSE(player.CurrWeapon());
    player.UpdateAiming({0, 0, 1}, FIRST);
    EXPECT_TRUE(battle.Take<CPData_NotifyAimingInfo>().empty());
}

// A temporary weapon is added to the list once, however often the server sends it.
TEST(TemporaryWeapon, IsAddedToTheEquipmentOnce) {
    BattleWorld battle;
    NetworkPlayer& player = *battle.enemy;
    const size_t count = player.EquipInfos.size();
    CBattleEquipInfo temporaryWeapon{.Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .ID = 12};
    player.UpdateSubWeapon(temporaryWeapon);
    player.UpdateSubWeapon(temporaryWeapon);
    EXPECT_EQ(player.EquipInfos.size(), count + 1);
    // Another ID in the same slot replaces the entry instead of adding one: the count stays one
    // above the start, and 13 can be found.
    temporaryWeapon.ID = 13;
    player.UpdateSubWeapon(temporaryWeapon);
    EXPECT_EQ(player.EquipInfos.size(), count + 1);
    EXPECT_TRUE(player.FindEquip(13));
}

// The second Oil asks for 9 seconds but must not prolong the first, so the local player is free
// after 1.1 seconds. On the enemy it stays, although its time is over as well.
TEST(Debuffs, EndByThemselvesOnlyOnTheLocalPlayer) {
    BattleWorld battle;
    for (const Ref<NetworkPlayer>& player : {battle.me, battle.enemy}) {
        Debuff::CreateDebuff(player->Host(), eDebuff::OIL, 1);
        Debuff::CreateDebuff(player->Host(), eDebuff::OIL, 9);
    }
    battle.Run(1.1f);
    EXPECT_FALSE(battle.me->Host()->Get<Oil>());
    EXPECT_TRUE(battle.enemy->Host()->Get<Oil>());
}

// The second hit, at 4 seconds, restarts the five: the combo still holds at 8 seconds and is over
// at 9.1. The bonus grows from 0.1 to 0.2 with the second hit, and the end of the combo reports
// none.
TEST(Combos, EndFiveSecondsAfterTheLastHit) {
    BattleWorld battle;
    std::vector<float> bonuses;
    battle.me->actionCombo.Add(nullptr, [&](int32_t, float bonus) { bonuses.push_back(bonus); });
    battle.me->StartDamageCombo();
    battle.Run(4);
    battle.me->StartDamageCombo();
    battle.Run(4);
    EXPECT_TRUE(battle.me->IsCombo);
    battle.Run(1.1f);
    EXPECT_FALSE(battle.me->IsCombo);
    EXPECT_EQ(bonuses, (std::vector<float>{0.1f, 0.2f}));
}

TEST(Crosshair, IsRedWhileAnEnemyIsInReach) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    const Ref<PanelIngame> display = battle.Battle().PanelIngameUI();
    ASSERT_TRUE(display);
    const auto isRed = [&] { return display->aim.m_crossImageList.at(0)->tint == Color{1, 0, 0, 1}; };
    // The trigger events are called by hand, which lets the test choose their order exactly.
    const Ref<InRange> reach = Object::Create("reach")->Add<InRange>();
    const Ref<Collider> body = battle.enemy->Character->allColliderList.at(0),
                        head = battle.enemy->Character->allColliderList.at(1);
    // Neither a teammate's body nor an enemy's shield may turn the sight red.
    reach->OnTriggerEnter(*mate.Character->allColliderList.at(0));
    reach->OnTriggerEnter(*battle.enemy->m_weaponShield->meshCollider);
    EXPECT_FALSE(isRed());
    reach->OnTriggerEnter(*body);
    reach->OnTriggerEnter(*head);
    // Body and head belong to the same enemy. Leaving with one of them must not clear the sight
    // while the other is still in reach.
    reach->OnTriggerExit(*head);
    EXPECT_TRUE(isRed());
    reach->OnTriggerExit(*body);
    EXPECT_FALSE(isRed());
    reach->OnTriggerEnter(*body);
    EXPECT_TRUE(isRed());
    NetworkPlayer& otherEnemy = battle.AddPlayer(ETeam::B);
    const Ref<Collider> otherBody = otherEnemy.Character->allColliderList.at(0);
    reach->OnTriggerEnter(*otherBody);
    body->Host()->SetActive(false);  // hidden while in reach, which raises no exit event
    // With no exit event to react to, the hidden collider is only noticed as the world steps.
    battle.Step();
    EXPECT_TRUE(isRed()) << "the sight must stay red while another enemy is within reach";
    otherBody->Host()->SetActive(false);
    battle.Step();
    EXPECT_FALSE(isRed());

    otherBody->Host()->SetActive(true);
    body->Host()->SetActive(true);
    reach->OnTriggerEnter(*body);
    // Switching off must forget the body that is still in reach. Otherwise it would keep the sight
    // red after the other enemy has come and gone.
    reach->SetActive(false);  // another weapon is selected, which raises no exit event either
    reach->SetActive(true);
    reach->OnTriggerEnter(*otherBody);
    reach->OnTriggerExit(*otherBody);
    EXPECT_FALSE(isRed());
}
