// Records the intro, the course and the result of a match, and the figure on the result screen with each weapon.
#include "game/battle/display/ingame_result_equipment_viewer.h"
#include "game/presentation/audio_manager.h"
#include "tests/course/course.h"
#include "tests/game/all_weapons.h"

namespace {

// WriteUntilResult is the shared end of the two matches that are played out: it records up to the
// result screen and then the screen itself as a separate part. The other tests cover the intro and
// the figure without playing to the end.
class MatchLooksAndSoundsAsRecorded : public Course {
protected:
    void WriteUntilResult() {
        recorder->Begin();
        // At most 9000 steps of 0.01, or 90 seconds, so a match that never ends cannot hang the
        // test.
        for (int frame = 0; frame < 9000 && !PrefabManager::Shown<PanelIngameResult>(); ++frame) Watch(0.01f);
        Write(recorder->EventsBySecond());
        WriteScreenChanges();
        // A fresh start keeps the six seconds of the result apart from the events of the match.
        recorder->Begin();
        Watch(6);
        Write("the result" + recorder->TakeEvents());
        WriteScreenChanges();
        WriteScene("all of it");
    }
};

TEST_F(MatchLooksAndSoundsAsRecorded, DuringIntro) {
    OpenLobby();
    ASSERT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    ASSERT_TRUE(Until([&] { return home.world->SceneName() == "game"; }, 30)) << home.world->SceneName();
    Run(0.1f);
    AudioManager::Instance().Init();
    // The recorder is made once the game scene has loaded and must exist before WriteScene is
    // called.
    recorder.emplace(*home.world);
    WriteScene("the beginning");
    recorder->Begin();
    // The loop gives up after 600 steps of 0.1, which is 60 seconds.
    for (int step = 0; step < 600 && Phase() != CommonDefine::ePhase::GAME; ++step) Watch(0.1f);
    Write(recorder->EventsBySecond());
    WriteScreenChanges();
    WriteScene("the fight");
}

TEST_F(MatchLooksAndSoundsAsRecorded, WhenPlayerWins) {
    // The playing time is changed before the match begins, and 40 keeps the wait for the result
    // short.
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 40;
    BeginMatch();
    // A copy from before the kill; the checks below compare differences, so earlier matches in the
    // account do not matter.
    const CArenaRecordInfo oldRecord = account.Record(101);
    // The loop stops at the death, so it makes one kill, and since all its hits go to the helmet,
    // the last one counts as a head shot.
    for (int hit = 0; hit < 300 && enemy->state != EBattlePlayerState::Dead; ++hit)
        Hit(*me, *enemy, EEquipSlot::Helmet);
    Run(8);
    WriteUntilResult();
    const CArenaRecordInfo newRecord = account.Record(101);
    EXPECT_EQ(newRecord.KillCnt - oldRecord.KillCnt, 1);
    EXPECT_EQ(newRecord.HeadShotCnt - oldRecord.HeadShotCnt, 1);
    EXPECT_EQ(newRecord.DeadCnt, oldRecord.DeadCnt);
}

TEST_F(MatchLooksAndSoundsAsRecorded, WithEachWeaponInTheStarPlayersHand) {
    BeginMatch();
    const auto figure = Object::Create("figure")->Add<IngameResultEquipmentViewer>();
    const AllWeapons weapons(RecordedTables::FOLDER);
    for (const int32_t id : weapons.HeldAndThrown()) {
        const bool isThrown = std::ranges::count(weapons.thrownIDs, id) > 0;
        // Working on a copy leaves the player's own equipment alone and gives each weapon the same
        // starting set.
        std::vector<CBattleEquipInfo> equips = me->equips;
        std::erase_if(equips, [](const CBattleEquipInfo& item) { return item.Type == EEquipType::Weapon; });
        const EEquipSlot slot = isThrown ? EEquipSlot::ThrowWeapon : EEquipSlot::Weapon1;
        equips.push_back(Practice::BattleEquips({{id, EEquipType::Weapon, slot, 1, 1}})[0]);
        figure->Initialize(equips);
        Run(3);
        Write(DataManager::GetRefWeapon(id)->WeaponAssetID);
        for (const std::string& line : Split(recorder->DescribeFigures(), "\n"))
            if (line.find(" in Dummy012") != std::string::npos) Write(line);  // the rider's hand
    }
}

TEST_F(MatchLooksAndSoundsAsRecorded, WhenScoreIsEqual) {
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 40;
    BeginMatch();
    // The player does not shoot in this test, so no kill of his decides the match.
    WriteUntilResult();
}

}  // namespace
