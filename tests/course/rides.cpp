// What is driven, and on what ground: dodges, wrecks and returns of each vehicle, and blows from wherever nobody looks.
#include "game/battle/display/panel_ingame.h"
#include "tests/course/course.h"

namespace {

// The parameter picks the ground and, by integer division, the arena: 0 and 1 give 101, 2 and 3
// give 102, 4 and 5 give 103.
class Rides : public Course, public testing::WithParamInterface<int> {
protected:
    Rides() {
        FetchBundles(BuiltContent::Folder());
        const char* grounds[] = {"desert_sand",    "desert_asphalt", "winter_snow",
                                 "winter_asphalt", "jungle_grass",   "jungle_water"};
        m_arena = 101 + GetParam() / 2;
        ChangeRow(DataManager::GetRefArena(m_arena)).ArenaAssetID = grounds[GetParam()];
        ChangeRow(DataManager::GetRefArena(m_arena)).PlayingTime = 9000;
        account.maxArena = m_arena;
        account.Record(m_arena).WinCnt = 1;
        account.Record(m_arena).Trophy = 300;
        account.gold = 1000;
        // Must be filled before Next is called, which takes a remainder by its size.
        for (const CRefVehicle& row : DataManager::DicRefVehicle()) m_all.push_back(row.ID);
        for (CEquipInfo& one : account.equips)
            if (one.Type == EEquipType::Vehicle) one.ID = Next();
    }
    void Arm(Fighter& one) override {
        for (CBattleEquipInfo& item : one.equips)
            if (item.Type == EEquipType::Vehicle)
                item = Practice::BattleEquips({{Next(), EEquipType::Vehicle, EEquipSlot::Vehicle, 1, 1}})[0];
    }

private:
    // Hands out the vehicles in turn, starting at the parameter. With 5 vehicles and parameter 3
    // the indices are 3, 4, 0, 1. The count runs on through the constructor and Arm, so they don't
    // start at the same vehicle.
    int32_t Next() { return m_all[(size_t(GetParam()) + m_next++) % m_all.size()]; }
    std::vector<int32_t> m_all;
    size_t m_next = 0;
    int32_t m_arena;
};

TEST_P(Rides, On) {
    using enum CommonDefine::eDamageParts;
    Begin();
    const auto& buttons = GameManager::Instance().PanelIngameUI()->buttons;
    Expect("dodge", [&] { EXPECT_TRUE(home.touch.Tap(buttons.m_dodgeObjectL->Host())); });
    Expect("others' dodges", [&] { EXPECT_TRUE(Battle().Dodge(*mate) && Battle().Dodge(*enemy)); });
    for (Fighter* who : {me, mate, enemy}) {
        Fighter& other = who == enemy ? *me : *enemy;
        const std::string name = who == me ? "own" : who == mate ? "mate" : "enemy";
        for (const auto part : {CAR_TIRE_FRONT, CAR_TIRE_BACK}) {
            // Restores the hit points before each series, so that damage from the front tyre
            // doesn't bring the wreck forward into the series for the back tyre.
            who->hp = who->maxHP;
            Expect(name + (part == CAR_TIRE_FRONT ? " front tyre" : " back tyre"), [&] {
                for (int blow = 0; blow < 4; ++blow) Strike(other, *who, EEquipSlot::Vehicle, 0, part), Watch(0.3f);
            });
        }
        // The wreck, death and return build on each other and must stay in this order; the return
        // has no action and only watches what follows the death.
        Expect(name + " wreck", [&] { StrikeUntil(other, *who, EBattlePlayerState::Escape); });
        Expect(
            name + " death", [&] { StrikeUntil(other, *who, EBattlePlayerState::Dead); }, 6.8f);
        Expect(
            name + " return", [] {}, 8);
    }
}
INSTANTIATE_TEST_SUITE_P(All, Rides, testing::Range(0, 6), testing::PrintToStringParamName());

}  // namespace
