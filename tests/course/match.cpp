// A match from its first picture to the result: when comes what, and for how long.
#include "tests/course/course.h"

namespace {

class Times : public Course {
protected:
    void WriteUntilResult() {
        eyes->Begin();
        for (int frame = 0; frame < 9000 && !PrefabManager::Shown<PanelIngameResult>(); ++frame) Watch(0.01f);
        Write(eyes->TellCourse());
        WriteReadings();
        eyes->Begin();
        Watch(6);
        Write("the result | " + eyes->Tell());
        WriteReadings();
    }
};

TEST_F(Times, Intro) {
    OpenLobby();
    ASSERT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    ASSERT_TRUE(Until([&] { return home.world->SceneName() == "game"; }, 30)) << home.world->SceneName();
    Run(0.1f);
    eyes.emplace(*home.world);
    eyes->Begin();
    for (int step = 0; step < 600 && Phase() != CommonDefine::ePhase::GAME; ++step) Watch(0.1f);
    Write(eyes->TellCourse());
    WriteReadings();
}

TEST_F(Times, Victory) {
    ChangeRow(DataManager::GetRefArena(101)).PlayingTime = 40;
    Begin();
    const CArenaRecordInfo before = account.Record(101);
    for (int blow = 0; blow < 300 && enemy->state != EBattlePlayerState::Dead; ++blow)
        Strike(*me, *enemy, EEquipSlot::Helmet);
    Run(8);
    WriteUntilResult();
    const CArenaRecordInfo after = account.Record(101);
    EXPECT_EQ(after.KillCnt - before.KillCnt, 1);
    EXPECT_EQ(after.HeadShotCnt - before.HeadShotCnt, 1);
    EXPECT_EQ(after.DeadCnt, before.DeadCnt);
}

TEST_F(Times, Draw) {
    ChangeRow(DataManager::GetRefArena(101)).PlayingTime = 40;
    Begin();
    WriteUntilResult();
}

}  // namespace
