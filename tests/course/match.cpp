// A match from its first picture to the result: when comes what, and for how long.
#include "tests/course/course.h"

namespace {

class Times : public Course {
protected:
    void WriteUntilResult() {
        eyes->Begin();
        while (!PrefabManager::Shown<PanelIngameResult>()) Watch(0.01f);
        Write(eyes->TellCourse());
    }
};

TEST_F(Times, Intro) {
    OpenLobby();
    ASSERT_TRUE(home.hand.Tap(home.screen->BtnStartKill));
    ASSERT_TRUE(Until([&] { return home.world->SceneName() == "game"; }, 30)) << home.world->SceneName();
    Run(0.1f);
    eyes.emplace(*home.world);
    eyes->Begin();
    while (Phase() != CommonDefine::ePhase::GAME) Watch(0.1f);
    Write(eyes->TellCourse());
}

TEST_F(Times, Victory) {
    ChangeRow(DataManager::GetRefArena(101)).PlayingTime = 40;
    Begin();
    StrikeUntil(*me, *enemy, EBattlePlayerState::Dead);
    Run(8);
    WriteUntilResult();
}

TEST_F(Times, Draw) {
    ChangeRow(DataManager::GetRefArena(101)).PlayingTime = 40;
    Begin();
    WriteUntilResult();
}

}  // namespace
