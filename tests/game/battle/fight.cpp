// One shot, there and back: what all battles are made of.
#include "game/net/protocol/battle_messages.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/look.h"

namespace {

TEST(Fight, ABoltIsReportedAndOnlyTheServerTakesHealth) {
    BattleWorld battle;
    Look(*battle.world, "fight");
    const int32_t before = battle.enemy->CharHP.HP;
    battle.ShootAt(battle.enemy->Character->BodyObject->Position());
    battle.Run(0.2f);
    Look(*battle.world, "shot");
    battle.Run(0.8f);
    const auto hits = battle.Take<CPData_NotifyHitInfo>();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].VictimPID, battle.enemy->ID);
    EXPECT_EQ(battle.enemy->CharHP.HP, before);
    battle.TellHP(*battle.enemy, before - 100);
    EXPECT_EQ(battle.enemy->CharHP.HP, before - 100);
}

}  // namespace
