// While the player keeps a melee weapon drawn, the vehicle drives towards the enemy in the line of aim.
#include "game/battle/rush_control.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/net/protocol/battle_messages.h"
#include "game/rules/battle_times.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"

namespace {
using CommonDefine::eCombatType, CommonDefine::eState;
using Level = VehicleObject::eLevel;

// The constructor brings each test to the middle of a rush: it selects the weapon, notes the
// distance before the rush, aims at the enemy and holds the touch. The touch is still down when
// the test body begins, so a test that wants it to end must call Release. The checks here are
// EXPECT because googletest's ASSERT macros cannot be used in a constructor.
class Rush : public testing::Test {
protected:
    Rush() : battle({.weapon = AXE}) {
        EXPECT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
        battle.PlaceEnemy(300);
        oldDistance = Distance();
        battle.AimAt(battle.enemy->Character->BodyObject->Position());
        battle.Hold(0.8f);
        EXPECT_EQ(battle.me->State(), eState::RUSH);
        EXPECT_TRUE(battle.me->RushTarget == battle.enemy);
        EXPECT_LT(Distance(), oldDistance - 10);
    }
    float Distance() const { return distance(battle.me->Vehicle->_position(), battle.enemy->Vehicle->_position()); }
    void DeliverEffect(EEffectType type, int32_t weapon, EEffectAction action) {  // the enemy's effect on the player
        // Both actions are sent with the same ID, so a Release refers to the effect that an
        // earlier Invoke began. Type and weapon must match between the two calls as well.
        battle.Deliver(CPData_NotifyEffectEvent{.ID = 1,
                                                .Action = action,
                                                .Type = type,
                                                .FirePID = battle.enemy->ID,
                                                .FireWeaponID = weapon,
                                                .FireWeaponLevel = 1,
                                                .HitPID = battle.me->ID});
    }
    // Call this after the touch has ended. The vehicle gets 6 s to drive back and may stay up to
    // 60 nearer than before the rush: from an old distance of 300 it must be more than 240 away
    // again.
    void ExpectBackInLane() {
        battle.Run(6);
        EXPECT_EQ(battle.me->State(), eState::IDLE);
        EXPECT_EQ(battle.me->Vehicle->MoveLevel, Level::Move);
        EXPECT_GT(Distance(), oldDistance - 60);
    }
    BattleWorld battle;
    float oldDistance = 0;
};

TEST_F(Rush, ReturnsToTheLaneWhenTheTouchEnds) {
    // The reference stays bound to the same sprite entry, so the second check reads the tint after
    // the return. It is red while the rush has a target and the default colour afterwards.
    const Ref<Sprite>& crosshair = battle.Battle().PanelIngameUI()->aim.m_crossImageList[0];
    EXPECT_EQ(crosshair->tint, (Color{1, 0, 0, 1}));
    battle.Release();
    ExpectBackInLane();
    EXPECT_EQ(crosshair->tint, Color());
}

TEST_F(Rush, ReturnsToTheLaneWhenTheWeaponChanges) {
    // The weapon changes while the touch is still down, so the rush has to cope with losing its
    // melee weapon before the release arrives.
    EXPECT_TRUE(battle.Battle().ChangeCombat(eCombatType::WEAPON_2));
    battle.Release();
    ExpectBackInLane();
}

TEST_F(Rush, EndsWithThePlayersDeath) {
    battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    battle.Run(0.1f);
    // The distance is taken a moment after the death, so the message has had its effect. From then
    // on the vehicle may move by no more than 1, even though the touch is still held.
    const float stopDistance = Distance();
    battle.Run(0.5f);
    EXPECT_NEAR(Distance(), stopDistance, 1);
    EXPECT_FALSE(battle.me->RushTarget);
    battle.Release();
    battle.Run(5);
    battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);
    battle.Run(3);
    EXPECT_EQ(battle.me->State(), eState::IDLE);
    // Levels are compared by their order in the enum: after the respawn any level below Rush will
    // do, since the vehicle may still be getting up to its normal speed.
    EXPECT_LT(battle.me->Vehicle->MoveLevel, Level::Rush);
}

TEST_F(Rush, EndsWhenTheVehicleIsDestroyed) {
    // In the Escape state the player lives on without the vehicle. State, melee mode and screen
    // effect must all be reset here, because no release or death does it.
    battle.DeliverHP(*battle.me, 90, EBattlePlayerState::Escape);
    battle.Run(0.1f);
    EXPECT_EQ(battle.me->State(), eState::IDLE);
    EXPECT_FALSE(battle.me->IsMelee());
    EXPECT_EQ(CameraManager::Instance().LastScreenEffect(), CommonDefine::eScreenEffect::NONE);
    const float stopDistance = Distance();
    battle.Run(0.5f);  // the touch continues
    EXPECT_EQ(battle.me->State(), eState::IDLE);
    EXPECT_NEAR(Distance(), stopDistance, 1);
}

TEST_F(Rush, EndsWhenTheTargetDies) {
    battle.DeliverHP(*battle.enemy, 0, EBattlePlayerState::Dead);
    battle.Run(0.5f);
    // The target must be dropped while the touch is still down, or the vehicle would go on towards
    // a dead player.
    EXPECT_FALSE(battle.me->RushTarget);
    battle.Release();
    ExpectBackInLane();
}

TEST_F(Rush, PausesWhileLightningHoldsTheVehicle) {
    DeliverEffect(EEffectType::MakeElectricShock, MJOLLNIR, EEffectAction::Invoke);
    battle.Run(0.1f);
    const float stopDistance = Distance();
    battle.Run(0.5f);  // the touch continues
    EXPECT_NEAR(Distance(), stopDistance, 1);
    DeliverEffect(EEffectType::MakeElectricShock, MJOLLNIR, EEffectAction::Release);
    battle.Run(0.5f);
    // The effect only suspends the rush. The touch was never lifted, so the vehicle must move on
    // towards the enemy without a new one.
    EXPECT_LT(Distance(), stopDistance - 5);
    battle.Release();
    ExpectBackInLane();
}

TEST_F(Rush, BeginsWithTheNextTouchAfterAHarpoonPull) {
    DeliverEffect(EEffectType::InPull, HARPOON, EEffectAction::Invoke);
    battle.Run(CommonDefine::PULL_SECONDS);
    DeliverEffect(EEffectType::InPull, HARPOON, EEffectAction::Release);
    battle.Run(2.5f);  // the vehicle returns to its lane
    const float laneDistance = Distance();
    // This makes sure that the pull is over and the vehicle is back near its lane. The two later
    // comparisons with laneDistance would mean little if it were still close to the enemy.
    EXPECT_GT(laneDistance, 200);
    battle.Run(1.5f);  // the touch continues
    // Unlike after lightning, the old touch must not start the rush again. Only the new touch
    // below may bring the vehicle more than 50 nearer.
    EXPECT_GT(Distance(), laneDistance - 50);
    battle.Release();
    battle.Run(3);
    battle.AimAt(battle.enemy->Character->BodyObject->Position());
    battle.Hold(1.5f);
    EXPECT_LT(Distance(), laneDistance - 50);
    battle.Release();
    ExpectBackInLane();
}

// The gauntlet's swing stops the vehicle, and the player touches the aim pad again before the swing is over.
TEST(Gauntlet, RushesAgainAfterATouchDuringItsSwing) {
    BattleWorld battle({.weapon = SHOTGUN_GAUNTLET});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    battle.PlaceEnemy(300);
    const auto enemyGap = [&] { return distance(battle.me->Vehicle->_position(), battle.enemy->Vehicle->_position()); };
    battle.AimAt(battle.enemy->Character->BodyObject->Position());
    battle.Hold(1);
    battle.Release();
    battle.Run(0.1f);
    const float stopDistance = enemyGap();
    EXPECT_GT(stopDistance, 100);
    // No Release stands between this Hold and the next, so the touch that began during the swing
    // is also the one that must start the rush. At first the gap may change by less than 60; after
    // 6 more seconds it must be below 60.
    battle.Hold(0.2f);
    EXPECT_NEAR(enemyGap(), stopDistance, 60);
    battle.Hold(6);
    EXPECT_LT(enemyGap(), 60);
}

}  // namespace
