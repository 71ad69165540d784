#include "game/battle/weapons/weapon.h"
#include "tests/game/battle/arena_world.h"

namespace {

class Effects : public testing::Test {
protected:
    Effects() { enemy = &arena.Add(11, Team::ENEMY, {0, 0, 200}); }
    void Tell(EEffectType type, EEffectAction action, CPData_NotifyEffectEvent more) {
        more.Type = type;
        more.Action = action;
        arena.Tell(more);
    }
    ArenaWorld arena;
    Ref<NetworkPlayer> enemy;
};

constexpr int32_t BAT = int32_t(CommonDefine::eWeaponType::BASEBALL_BAT);

TEST_F(Effects, StacksGrowToTheirLimit) {
    for (const int expected : {1, 2, 3, 3, 3}) {
        Tell(EEffectType::IncreaseStackCount, EEffectAction::Invoke, {.Value1 = 3, .FirePID = 11, .FireWeaponID = BAT});
        EXPECT_EQ(enemy->Stack[CommonDefine::eWeaponType::BASEBALL_BAT], expected);
    }
}

// Only a pull is ever told twice in a row, and then its end must not be lost.
TEST_F(Effects, ARepeatedPullIsOneUnlessSomethingHappensBetween) {
    const auto pull = [&](int32_t id) {
        enemy->ChangeState(CommonDefine::eState::IDLE);
        Tell(EEffectType::InPull, EEffectAction::Invoke, {.ID = id, .FirePID = 11, .HitPID = 11});
        return enemy->State() == CommonDefine::eState::PULL;
    };
    EXPECT_TRUE(pull(1));
    EXPECT_FALSE(pull(2));
    Tell(EEffectType::MakeOil, EEffectAction::Invoke, {});
    EXPECT_TRUE(pull(3));
}

TEST_F(Effects, ABombReportsAllWhomItReaches) {
    // Nobody placed it here.
    Tell(EEffectType::DamageUpToBomb, EEffectAction::Invoke,
         {.ID = 5, .FirePID = 7, .FireWeaponID = int32_t(CommonDefine::eWeaponType::WEAKENGUN), .FireWeaponLevel = 1});
    EXPECT_TRUE(arena.Take<CPData_NotifyHitInfo>().empty());
}

}  // namespace
