// Tests which players take part in a battle, and with which vehicles.
#include "game/battle/team_creation.h"

#include "core/flag.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/phase_manager.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/content/asset_loading.h"
#include "game/managers/network/quelto_network.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"

namespace {

// Adds players to a running battle under difficult conditions and checks that they end up
// complete, with vehicle, shield and profile. MissingModel makes a model impossible to load by
// changing its name in the loaded tables. One test then answers the waiting request by hand, to
// decide the moment at which the model arrives. Others check a teammate's health and colliders,
// and a weapon's counter after late loading.
constexpr int32_t UNKNOWN_VEHICLE = 5999999;  // not in the tables

// While this exists, a vehicle's model can't be loaded.
struct MissingModel {
    // Changes the row that the whole game reads, not a copy. The reference must be bound before
    // exchange uses it, so name has to stay declared before oldName.
    explicit MissingModel(int32_t vehicle)
        : name(MutableRow(DataManager::GetRefVehicle(vehicle)).VehicleAssetID),
          oldName(std::exchange(name, "nowhere^nowhere")) {}
    // Puts the name back, since the tables could otherwise carry the wrong one into later tests.
    ~MissingModel() { name = oldName; }
    std::string& name;
    const std::string oldName;
};

TEST(TeamCreation, ReplacesAMissingVehicleModel) {
    BattleWorld battle;
    const MissingModel missingRex(REX_VEHICLE);
    // Two different failures: REX_VEHICLE has a row whose model can't be loaded, while the other
    // ID has no row. In both cases the player needs a vehicle and a shield.
    for (const int32_t vehicle : {REX_VEHICLE, UNKNOWN_VEHICLE}) {
        SCOPED_TRACE(vehicle);
        const NetworkPlayer& player = battle.AddPlayer(ETeam::B, {.vehicle = vehicle});
        ASSERT_TRUE(player.Vehicle);
        EXPECT_TRUE(player.m_weaponShield);
    }
}

TEST(TeamCreation, AddsALateTeammate) {
    BattleWorld battle;
    const NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    EXPECT_EQ(mate.Team, CommonDefine::Team::TEAM);
    EXPECT_EQ(battle.Battle().Player, battle.me);
    EXPECT_EQ(battle.Battle().TeamList.size(), 2u);
    EXPECT_NE(mate.Host(), battle.me->Host());
    // Health sent for one player must not reach the other, although both are in the same team.
    battle.DeliverHP(*battle.me, 400);
    EXPECT_EQ(battle.me->CharHP.HP, 400);
    EXPECT_GT(mate.CharHP.HP, 400);
}

TEST(TeamCreation, AddsAPlayerWhoseVehicleArrivesLate) {
    BattleWorld battle;
    GameManager& game = battle.Battle();
    Ref<Object> model;
    const std::string name = DataManager::GetRefVehicle(BUGGY)->VehicleAssetID;
    // Loads the real model while its name is still right and keeps it, to hand it over later as
    // the late one.
    const Utility::OnAssetLoaded keep(&game, [&](bool, Ref<Object> asset, Ref<Object>) { model = asset; });
    game.Start(Utility::CoLoadAssetIngame(name, {}, ASYNC, keep));
    battle.Run(0.5f);
    ASSERT_TRUE(model);

    const MissingModel missingBuggy(BUGGY);
    constexpr int64_t PID = 50;
    // The player is entered in the network's list directly, and CreateEnemy then has to find him
    // there.
    QueltoNetwork::Instance().PlayerList.push_back(
        {.PlayerPID = PID, .Team = ETeam::B, .TeamSlot = 2, .EquipInfos = QueltoNetwork::CreateDummyEquipInfos({})});
    game.Start(game.CreateEnemy(ASYNC, GameManager::FOR_MATCH));
    battle.Run(22);
    EXPECT_FALSE(game.FindPlayer(PID));
    // This is a copy, so the loop below stays valid even if a callback changes the dictionary.
    const auto waiting = Utility::DictIngameAsset["nowhere^nowhere"];
    ASSERT_FALSE(waiting.empty());
    // The model arrives during the intro, so the player has to be held back until the phase is
    // GAME.
    PhaseManager::Instance().Phase = CommonDefine::ePhase::INTRO;
    for (const Utility::CallbackData& data : waiting) data.callback(false, "", model);
    battle.Run(1);
    EXPECT_FALSE(game.FindPlayer(PID)) << "the player must not be visible in the intro";
    PhaseManager::Instance().Phase = CommonDefine::ePhase::GAME;
    battle.Run(1);
    const Ref<NetworkPlayer> latePlayer = game.FindPlayer(PID);
    ASSERT_TRUE(latePlayer);
    EXPECT_TRUE(latePlayer->Host()->IsActive() && latePlayer->Character->Host()->IsActive());
    EXPECT_TRUE(latePlayer->m_weaponShield);
    EXPECT_TRUE(PanelIngameProfile::Instance().GetProfile(PID));
    battle.DeliverHP(*latePlayer, 100);
    EXPECT_EQ(latePlayer->CharHP.HP, 100);
    const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(latePlayer->Vehicle->AreaID);
    // A late vehicle must also drive, so its point on the lane has to change within half a second.
    const float oldX = lane->currPointX;
    battle.Run(0.5f);
    EXPECT_NE(lane->currPointX, oldX);
}

TEST(TeamCreation, CountsTheUsesOfAWeaponThatLoadsDuringTheFight) {
    BattleWorld battle({.weapon = GRENADE});
    GameManager& game = battle.Battle();
    const Ref<PanelIngame> display = game.PanelIngameUI();
    const BtnEquip& button = *std::ranges::find(display->buttons.m_buttons, EEquipSlot::ThrowWeapon, &BtnEquip::slot);
    const std::string uses = button.count->text;
    ASSERT_FALSE(uses.empty());
    // Takes the weapon away and sets its counter to 0, as if it were still loading. Creating it
    // again must bring back the number shown at the start.
    game.hands.m_weaponSystem->SetWeapon(CommonDefine::eCombatType::WEAPON_3, {});
    display->SetBtnWeaponCount(EEquipSlot::ThrowWeapon, 0);
    std::array<int32_t, 3> forcedIDs{}, forcedLevels{};
    game.CreateWeaponForPlayer({.EquipInfos = battle.me->EquipInfos}, EEquipSlot::ThrowWeapon, 2, ASYNC, forcedIDs,
                               forcedLevels);
    battle.Run(1);
    EXPECT_EQ(button.count->text, uses);
}

TEST(TeamCreation, DisablesTheCollidersOfTeammates) {
    BattleWorld battle(101, {{}, {}}, {{}});
    battle.Run(1);
    // The player is the first in the list, so the teammate is at index 1.
    const Ref<NetworkPlayer> mate = battle.Battle().TeamList.at(1);
    for (const Ref<Collider>& collider : mate->Vehicle->Host()->AllBelow<Collider>())
        EXPECT_FALSE(collider->IsEnabled()) << collider->Host()->name;
}

}  // namespace
