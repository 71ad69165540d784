// What a player can do beside shooting, and how mates help each other.
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "tests/course/course.h"

namespace {

// The player acts through simulated touches, the others through calls on the battle. The buttons
// are looked up anew at each call, and the tests do so after Begin.
class Finger : public Course {
protected:
    const ActionButtons::Buttons& Buttons() { return GameManager::Instance().PanelIngameUI()->buttons; }
    // The finger is down while Watch lets time pass; without Watch, no frame would run between
    // press and release.
    void Press(const Ref<Object>& button, float seconds) {
        EXPECT_TRUE(home.touch.Hold(button));
        Watch(seconds);
        home.touch.Release();
    }
};

TEST_F(Finger, Dodges) {
    Begin();
    for (const bool isLeft : {true, false}) {
        const Ref<Object> button = (isLeft ? Buttons().m_dodgeObjectL : Buttons().m_dodgeObjectR)->Host();
        Expect(isLeft ? "left" : "right", [&] { EXPECT_TRUE(home.touch.Tap(button)); });
        Settle();
        // The second tap comes 0.8 seconds after the first. Its result is left open, while the
        // first must reach the button.
        Expect("and twice", [&] { EXPECT_TRUE(home.touch.Tap(button)), Watch(0.8f), home.touch.Tap(button); });
        Settle();
    }
    Expect("a mate dodges", [&] { EXPECT_TRUE(Battle().Dodge(*mate)); });
    Expect("an enemy dodges", [&] { EXPECT_TRUE(Battle().Dodge(*enemy)); });
    // Without the 0.1 seconds between them, the fatal strikes would come before the dodge had run
    // a single frame.
    Expect("he falls amid it", [&] {
        EXPECT_TRUE(home.touch.Tap(Buttons().m_dodgeObjectL->Host()));
        Watch(0.1f);
        StrikeUntil(*enemy, *me, EBattlePlayerState::Dead);
    });
    Expect(
        "and returns", [] {}, 12);
}

// What comes from where nobody looks.
TEST_F(Finger, Views) {
    Begin();
    const Vector2 middle(Screen::Width() * 0.5f, Screen::Height() * 0.5f);
    for (const float side : {-1.f, 1.f}) {
        Expect(side < 0 ? "to the left" : "to the right", [&] {
            home.touch.Touch(middle);
            // With the middle at x = 640, for example, 60 steps of 8 lead to 160 or 1120, one step
            // per frame as in a real drag.
            for (int step = 1; step <= 60; ++step)
                home.touch.MoveTo(middle + Vector2(side * float(step) * 8, 0)), Watch(home.FRAME);
        });
        Expect(
            "struck there", [&] { Strike(*enemy, *me); }, 6);
        // Released after the strike, so that the view is still turned away when it comes, and
        // before the view is turned back.
        home.touch.Release();
        Expect(
            "and back", [&] { CameraManager::Instance().ResetRotation(); }, 1);
        Settle();
    }
    Strike(*me, *enemy);
    Run(1);
    Expect(
        "his bar goes by itself", [] {}, 17);
}

TEST_F(Finger, Shield) {
    Begin();
    const Ref<Object> button = Buttons().m_shieldObject->Host();
    Expect("held for a while", [&] { Press(button, 1); });
    Settle();
    Expect("held for too long", [&] { Press(button, 8); });
    Settle();
    Expect("struck", [&] {
        // A failed ASSERT leaves this lambda alone; the test itself goes on with the next step.
        ASSERT_TRUE(home.touch.Hold(button));
        Watch(0.5f);
        Strike(*enemy, *me, EEquipSlot::Shield);
        Watch(0.5f);
        home.touch.Release();
    });
    Settle();
    Expect("broken", [&] {
        ASSERT_TRUE(home.touch.Hold(button));
        Watch(0.5f);
        // Down to the last point, so that a single strike is enough to break it.
        Practice::StatOf(*me->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1;
        Strike(*enemy, *me, EEquipSlot::Shield);
        Watch(0.5f);
        home.touch.Release();
    });
    Settle();
}

TEST_F(Finger, Help) {
    Begin();
    StrikeUntil(*enemy, *mate, EBattlePlayerState::Escape);
    Run(6);
    const Ref<Object> button = PanelIngameProfile::Instance().btnHelps[0].button;
    Expect("given for a moment", [&] { Press(button, 1); });
    Expect("given", [&] { Press(button, 4); });
    // The roles change: now the player is the one in need, and the mate's help is set on the
    // server in two states.
    StrikeUntil(*enemy, *me, EBattlePlayerState::Escape);
    Run(6);
    Expect(
        "begins", [&] { Battle().Help(*mate, me->PID, EHelpGaugeState::Charging); }, 2);
    Expect("comes", [&] { Battle().Help(*mate, me->PID, EHelpGaugeState::Complete); });
}

TEST_F(Finger, Crowns) {
    account.maxArena = 102;
    account.Record(102).Trophy = 100;
    account.gold = 1000;
    // Written into the shared table before Begin, so that the match already starts with the long
    // playing time.
    const_cast<CRefArena*>(DataManager::GetRefArena(102))->PlayingTime = 9000;
    Begin(true);
    const std::tuple<const char*, Fighter*, Fighter*> kills[] = {{"own > enemy", me, enemy},
                                                                 {"enemy > own", enemy, me},
                                                                 {"mate > enemy", mate, enemy},
                                                                 {"enemy > mate", enemy, mate}};
    for (const auto& [name, from, to] : kills) {
        Expect(
            name, [&, from = from, to = to] { StrikeUntil(*from, *to, EBattlePlayerState::Dead); }, 6);
        Run(20);
    }
    Expect("nearly won", [&] {
        // The number of kills is limited too, so the loop ends even if a kill brings no crown.
        for (int kill = 0; kill < Battle().arena.CrownWinCnt && mate->crowns < Battle().arena.CrownWinCnt; ++kill) {
            StrikeUntil(*mate, *enemy, EBattlePlayerState::Dead);
            // Puts the enemy back into the fight with full health, so that he can fall again in
            // the next round without waiting for his return.
            enemy->state = EBattlePlayerState::Battle, enemy->hp = enemy->maxHP;
        }
    });
    Expect("lost again", [&] { StrikeUntil(*enemy, *mate, EBattlePlayerState::Dead); });
    ExpectResult();
}

}  // namespace
