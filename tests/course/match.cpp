// Records the intro, the course and the result of a match.
#include "tests/course/course.h"

namespace {

class MatchIsAsRecorded : public Course {
protected:
    void WriteUntilResult() {
        recorder->Begin();
        for (int frame = 0; frame < 9000 && !PrefabManager::Shown<PanelIngameResult>(); ++frame) Watch(0.01f);
        Write(recorder->EventsBySecond());
        WriteScreenChanges();
        recorder->Begin();
        Watch(6);
        Write("the result" + recorder->TakeEvents());
        WriteScreenChanges();
        WriteInventory("all of it");
    }
};

TEST_F(MatchIsAsRecorded, Intro) {
    OpenLobby();
    ASSERT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    ASSERT_TRUE(Until([&] { return home.world->SceneName() == "game"; }, 30)) << home.world->SceneName();
    Run(0.1f);
    AudioManager::Instance().Init();
    recorder.emplace(*home.world);
    recorder->Begin();
    for (int step = 0; step < 600 && Phase() != CommonDefine::ePhase::GAME; ++step) Watch(0.1f);
    Write(recorder->EventsBySecond());
    WriteScreenChanges();
    WriteInventory("the fight");
}

TEST_F(MatchIsAsRecorded, Victory) {
    ChangeRow(DataManager::GetRefArena(101)).PlayingTime = 40;
    Begin();
    const CArenaRecordInfo before = account.Record(101);
    for (int hit = 0; hit < 300 && enemy->state != EBattlePlayerState::Dead; ++hit)
        Hit(*me, *enemy, EEquipSlot::Helmet);
    Run(8);
    WriteUntilResult();
    const CArenaRecordInfo after = account.Record(101);
    EXPECT_EQ(after.KillCnt - before.KillCnt, 1);
    EXPECT_EQ(after.HeadShotCnt - before.HeadShotCnt, 1);
    EXPECT_EQ(after.DeadCnt, before.DeadCnt);
}

TEST_F(MatchIsAsRecorded, Draw) {
    ChangeRow(DataManager::GetRefArena(101)).PlayingTime = 40;
    Begin();
    WriteUntilResult();
}

}  // namespace
