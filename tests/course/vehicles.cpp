// Records dodges, hit tyres, wrecks, deaths and respawns of vehicles on all kinds of ground.
#include "game/battle/display/panel_ingame.h"
#include "tests/course/course.h"

namespace {

class VehiclesLookAndSoundAsRecorded : public Course, public testing::WithParamInterface<int> {
protected:
    VehiclesLookAndSoundAsRecorded() {
        AddDownloadableBundles(BuiltContent::Folder());
        const char* grounds[] = {"desert_sand",    "desert_asphalt", "winter_snow",
                                 "winter_asphalt", "jungle_grass",   "jungle_water"};
        // Two neighbouring grounds share an arena: parameters 0 and 1 use 101, 2 and 3 use 102, 4
        // and 5 use 103. The order of the names above has to match this.
        m_arena = 101 + GetParam() / 2;
        MutableRow(DataManager::GetRefArena(m_arena)).ArenaAssetID = grounds[GetParam()];
        MutableRow(DataManager::GetRefArena(m_arena)).PlayingTime = 9000;
        account.maxArena = m_arena;
        account.Record(m_arena).WinCnt = 1;
        account.Record(m_arena).Trophy = 300;
        account.gold = 1000;
        // The list must be filled before the first NextVehicle, which divides by its size.
        for (const CRefVehicle& row : DataManager::DicRefVehicle()) m_vehicles.push_back(row.ID);
        for (CEquipInfo& equip : account.equips)
            if (equip.Type == EEquipType::Vehicle) equip.ID = NextVehicle();
    }
    void Arm(Fighter& fighter) override {
        const auto vehicleHealth = [&] { return fighter.Stat(EEquipSlot::Vehicle, EEquipStat::HP); };
        // maxHP includes the vehicle's health, and the lambda reads whichever vehicle is in the
        // slot. So the old share has to go before the swap and the new one is added after it. With
        // 500 in all, 200 of it from the old vehicle, a new one of 300 gives 600.
        fighter.maxHP -= vehicleHealth();
        *fighter.EquipIn(EEquipSlot::Vehicle) =
            Practice::BattleEquips({{NextVehicle(), EEquipType::Vehicle, EEquipSlot::Vehicle, 1, 1}})[0];
        fighter.hp = fighter.maxHP += vehicleHealth();
    }

private:
    // The parameter shifts the start by one, so each ground begins with a different vehicle as
    // long as the table has at least six. The remainder wraps round at the end of the list.
    int32_t NextVehicle() { return m_vehicles[(size_t(GetParam()) + m_nextVehicleIndex++) % m_vehicles.size()]; }
    std::vector<int32_t> m_vehicles;
    size_t m_nextVehicleIndex = 0;
    int32_t m_arena;
};

TEST_P(VehiclesLookAndSoundAsRecorded, OnEachGround) {
    using enum CommonDefine::eDamageParts;
    BeginMatch();
    const auto& buttons = GameManager::Instance().PanelIngameUI()->buttons;
    WriteScene("at first");
    // The own dodge goes through the button on the panel, while those of the others are given to
    // the battle directly.
    Record("dodge", [&] { EXPECT_TRUE(home.touch.Tap(buttons.m_dodgeObjectL->Host())); });
    Record("others' dodges", [&] { EXPECT_TRUE(Battle().Dodge(*mate, 1) && Battle().Dodge(*enemy, 1)); });
    for (Fighter* fighter : {me, mate, enemy}) {
        Fighter& attacker = fighter == enemy ? *me : *enemy;
        const std::string name = fighter == me ? "own" : fighter == mate ? "mate" : "enemy";
        for (const auto part : {CAR_TIRE_FRONT, CAR_TIRE_BACK}) {
            fighter->hp = fighter->maxHP;
            Record(name + (part == CAR_TIRE_FRONT ? " front tyre" : " back tyre"), [&] {
                for (int hit = 0; hit < 4; ++hit) Hit(attacker, *fighter, EEquipSlot::Vehicle, 0, part), Watch(0.3f);
            });
        }
        fighter->hp = fighter->maxHP;
        // Starts before the damage and is asked only after the return and a further wait, so it
        // shows what a whole cycle of wreck, death and respawn leaves in the scene.
        SceneRecorder leftoverRecorder(*home.world);
        leftoverRecorder.Begin();
        Record(name + " all parts", [&] {
            for (int part = int(CAR_BODY); part <= int(CAR_ROCKER); ++part) {
                // Full health before each hit keeps the damage to earlier parts from adding up.
                fighter->hp = fighter->maxHP;
                Hit(attacker, *fighter, EEquipSlot::Vehicle, 0, CommonDefine::eDamageParts(part)), Watch(0.1f);
            }
        });
        Record(name + " wreck", [&] { HitUntil(attacker, *fighter, EBattlePlayerState::Escape); });
        Record(
            name + " death", [&] { HitUntil(attacker, *fighter, EBattlePlayerState::Dead); }, 6.8f);
        // Nothing needs to be done here, since the respawn follows from the death recorded before.
        Record(
            name + " return", [] {}, 8);
        Run(30);
        Write(name + " remains" + leftoverRecorder.RemainingChanges());
    }
}
INSTANTIATE_TEST_SUITE_P(All, VehiclesLookAndSoundAsRecorded, testing::Range(0, 6), testing::PrintToStringParamName());

}  // namespace
