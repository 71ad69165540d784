// Who takes part, and in what.
#include "game/battle/team_creation.h"

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/vehicle/vehicle_object.h"
#include "tests/game/battle/battle_world.h"

namespace {

TEST(TeamCreation, NobodyIsLeftOutForWantOfAModel) {
    BattleWorld battle;
    constexpr int32_t TRIKE = 5000006, NEWER_THAN_THE_TABLES = 5999999;
    std::string& model = const_cast<std::string&>(DataManager::GetRefVehicle(TRIKE)->VehicleAssetID);
    const std::string before = std::exchange(model, "nowhere^nowhere");
    for (const int32_t vehicle : {TRIKE, NEWER_THAN_THE_TABLES})
        for (const ETeam side : {ETeam::A, ETeam::B}) {
            SCOPED_TRACE(vehicle);
            const NetworkPlayer& one = battle.AddPlayer(side, {.vehicle = vehicle});
            ASSERT_TRUE(one.Vehicle);
            EXPECT_TRUE(one.m_weaponShield);
        }
    model = before;
}

}  // namespace
