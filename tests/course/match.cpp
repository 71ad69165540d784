// A match from its first picture to the result: when comes what, and for how long.
#include "tests/course/course.h"

namespace {

class Times : public Course {
protected:
    std::string UntilResult() {
        eyes->Begin();
        while (!PrefabManager::Shown<PanelIngameResult>()) Watch(0.01f);
        return eyes->TellCourse();
    }
};

TEST_F(Times, OfTheIntro) {
    OpenLobby();
    ASSERT_TRUE(home.hand.Tap(home.screen->BtnStartKill));
    ASSERT_TRUE(Until([&] { return home.world->SceneName() == "game"; }, 30)) << home.world->SceneName();
    Run(0.1f);
    eyes.emplace(*home.world);
    eyes->Begin();
    while (Phase() != CommonDefine::ePhase::GAME) Watch(0.1f);
    EXPECT_EQ(eyes->TellCourse(), R"(
2 s: mate2:idle, mate:idle, own:idle
6 s: 'CROWD_LAST_HIT', +Enmey@enemy, +Enmey@enemy2, +Enmey@enemy3, +enemy's badge(enemy), +enemy's helmet, +enemy's rider, +enemy's vehicle, +enemy's weapon, +enemy2's badge(enemy2), +enemy2's helmet, +enemy2's rider, +enemy2's vehicle, +enemy2's weapon, +enemy3's badge(enemy3), +enemy3's helmet, +enemy3's rider, +enemy3's vehicle, +enemy3's weapon, +mate's bar, +mate's lost, +mate2's bar, +mate2's lost, -BlueTeams, -RedTeams, -animCinema, -badge, -own's helmet, -own's rider, -own's vehicle, -own's weapon, enemy2:aimming, enemy3:aimming, enemy:aimming, looks at:enemy
7 s: 'Prefab/held/woodReady', +crossbow@lens, follows:own, mate2:aimming, mate:aimming, own:aimming, ~mate's helmet, ~mate's rider, ~mate's weapon, ~mate2's helmet, ~mate2's rider, ~mate2's weapon
8 s: +m_ready
9 s: +on
10 s: +PanelIngame(IconBoot>IconBoot), +m_fight, +own's userProfile(IconFace>own), -PanelIngameIntro
)");
}

TEST_F(Times, OfAVictory) {
    const_cast<CRefArena*>(DataManager::GetRefArena(101))->PlayingTime = 40;
    Begin();
    StrikeUntil(*me, *enemy, EBattlePlayerState::Dead);
    Run(8);
    EXPECT_EQ(UntilResult(), R"(
2 s: -Regen_Shield, -row
16 s: 'VOX_COUNT_DOWN', +m_suddenDeathCount, -m_gameTime
22 s: 'Sounds/BattleOutro', 'VOX_FINISH', +m_finish, +own's helmet, +own's rider, +own's vehicle, +own's weapon, -PanelIngame, -PanelIngameProfile, -m_arm, enemy2:stun, enemy3:stun, enemy:stun, follows:place0, looks at:LookAt, mate2:win, mate:win, own:win, ~enemy's rider, ~enemy's weapon, ~enemy2's rider, ~enemy2's weapon, ~enemy3's rider, ~enemy3's weapon, ~mate's weapon, ~mate2's weapon
24 s: 'EXPLOSION_CAR', 'VOX_DIE', +EffectExplosionCar@enemy, +EffectExplosionCar@enemy2, +EffectExplosionCar@enemy3, +EffectExplosionCarParticle@enemy, +EffectExplosionCarParticle@enemy2, +EffectExplosionCarParticle@enemy3, +m_effectCoin@enemy, +m_listVehicleCoin@enemy, +m_listVehicleCoin@enemy3, enemy2:die, enemy3:die, enemy:die, follows:nobody, mate2:idle, mate:idle, own:idle, ~enemy's vehicle, ~enemy2's vehicle, ~enemy3's vehicle
25 s: 'Sounds/UI_Count'
26 s: -enemy's helmet, -enemy's rider, -enemy's vehicle, -enemy's weapon, -enemy2's helmet, -enemy2's rider, -enemy2's vehicle, -enemy2's weapon, -enemy3's helmet, -enemy3's rider, -enemy3's vehicle, -enemy3's weapon
27 s: 'VOX_WIN', +m_win
29 s: 'Sounds/UI_Open', +PanelIngameResult(own>IconCrown>IconHelp>IconCrown)
)");
}

TEST_F(Times, OfAnEvenMatch) {
    const_cast<CRefArena*>(DataManager::GetRefArena(101))->PlayingTime = 40;
    Begin();
    EXPECT_EQ(UntilResult(), R"(
1 s: 'Sounds/ThirtySeconds', -objThirtySecNoti
24 s: 'VOX_COUNT_DOWN', +m_suddenDeathCount, -m_gameTime
30 s: 'VOX_SUDDENDEATH', +m_suddenDeath(IconSkull), +m_suddenDeathFinish, -m_killCountAnimation
60 s: 'Sounds/BattleOutro', 'VOX_FINISH', +m_finish, +own's helmet, +own's rider, +own's vehicle, +own's weapon, -PanelIngame, -PanelIngameProfile, -m_arm, enemy2:win, enemy3:win, enemy:win, follows:place0, looks at:LookAt, mate2:stun, mate:stun, own:stun, ~enemy's weapon, ~enemy2's weapon, ~enemy3's weapon, ~mate's rider, ~mate's weapon, ~mate2's rider, ~mate2's weapon
62 s: 'EXPLOSION_CAR', +EffectExplosionCar@mate, +EffectExplosionCar@mate2, +EffectExplosionCar@own, +EffectExplosionCarParticle@mate, +EffectExplosionCarParticle@mate2, +EffectExplosionCarParticle@own, enemy2:idle, enemy3:idle, enemy:idle, mate2:die, mate:die, own:die, ~mate's vehicle, ~mate2's vehicle
63 s: 'VOX_LOSE', +m_lose, +objDraw
64 s: -mate's helmet, -mate's rider, -mate's vehicle, -mate's weapon, -mate2's helmet, -mate2's rider, -mate2's vehicle, -mate2's weapon
65 s: 'Sounds/UI_Open', +PanelIngameResult(enemy>IconCrown>IconHelp>IconCrown)
)");
}

}  // namespace
