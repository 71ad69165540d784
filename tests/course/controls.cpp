// Records dodges, turns of the view, the shield, help between teammates, and crowns.
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "tests/course/course.h"

namespace {

// Acts for the player through simulated touches, and for the others by calls to the practice
// server. CompareWithRecording builds the file name from the test's name alone, without the class:
// DuringDodges is compared with duringdodges.txt, so the name must be unique among all tests that
// are compared in this way.
class BattleLooksAndSoundsAsRecorded : public Course {
protected:
    const ActionButtons::ButtonWidgets& Buttons() { return GameManager::Instance().PanelIngameUI()->buttons; }
    // Simulated time passes in Watch, so the finger stays down for that many seconds of frames.
    // Within Record, its default of 4 seconds follows the release: Press(button, 1) gives 5
    // recorded seconds.
    void Press(const Ref<Object>& button, float seconds) {
        EXPECT_TRUE(home.touch.Hold(button));
        Watch(seconds);
        home.touch.Release();
    }
};

TEST_F(BattleLooksAndSoundsAsRecorded, DuringDodges) {
    BeginMatch();
    for (const bool isLeft : {true, false}) {
        const Ref<Object> button = (isLeft ? Buttons().m_dodgeObjectL : Buttons().m_dodgeObjectR)->Host();
        Record(isLeft ? "left" : "right", [&] { EXPECT_TRUE(home.touch.Tap(button)); });
        // Besides writing what is left, this puts the vehicle back and resets the seed. Without
        // it, the next dodge would start where the last one ended.
        WriteRemainingChanges();
        Record("twice in a row", [&] {
            EXPECT_TRUE(home.touch.Tap(button));
            Watch(0.8f);
            EXPECT_TRUE(home.touch.Tap(button));
        });
        WriteRemainingChanges();
    }
    Record("a teammate dodges", [&] { EXPECT_TRUE(Battle().Dodge(*mate, 1)); });
    Record("an enemy dodges", [&] { EXPECT_TRUE(Battle().Dodge(*enemy, 2)); });
    Record("death during a dodge", [&] {
        EXPECT_TRUE(home.touch.Tap(Buttons().m_dodgeObjectL->Host()));
        Watch(0.1f);
        HitUntil(*enemy, *me, EBattlePlayerState::Dead);
    });
    Record(
        "respawn", [] {}, 12);
}

TEST_F(BattleLooksAndSoundsAsRecorded, WhenPlayerLooksToTheSide) {
    BeginMatch();
    const Vector2 middle(Screen::Width() * 0.5f, Screen::Height() * 0.5f);
    for (const float side : {-1.f, 1.f}) {
        // One step of 8 in each frame moves the finger 480 sideways in 60 frames. It stays down at
        // the end, so that the view is still turned when the next recording begins.
        Record(side < 0 ? "to the left" : "to the right", [&] {
            home.touch.Touch(middle);
            for (int step = 1; step <= 60; ++step)
                home.touch.MoveTo(middle + Vector2(side * float(step) * 8, 0)), Watch(home.FRAME);
        });
        Record(
            "hit there", [&] { Hit(*enemy, *me); }, 6);
        home.touch.Release();
        Record(
            "back to the front", [&] { CameraManager::Instance().ResetRotation(); }, 1);
        WriteRemainingChanges();
    }
    // This hit is outside a recording, so that the entry below tells of the bar's end and not of
    // its appearance. WriteRemainingChanges can't be used in between, because it hides the bar at
    // once.
    Hit(*me, *enemy);
    Run(1);
    Record(
        "the enemy's bar disappears", [] {}, 17);
}

TEST_F(BattleLooksAndSoundsAsRecorded, WhileShieldIsRaised) {
    BeginMatch();
    const Ref<Object> button = Buttons().m_shieldObject->Host();
    Record("held for a while", [&] { Press(button, 1); });
    WriteRemainingChanges();
    Record("held for too long", [&] { Press(button, 8); });
    WriteRemainingChanges();
    Record("hit", [&] {
        ASSERT_TRUE(home.touch.Hold(button));
        Watch(0.5f);
        Hit(*enemy, *me, EEquipSlot::Shield);
        Watch(0.5f);
        home.touch.Release();
    });
    WriteRemainingChanges();
    Record("broken", [&] {
        ASSERT_TRUE(home.touch.Hold(button));
        Watch(0.5f);
        // One point is left, so that the next hit breaks the shield. Record noted the durability
        // before this line, so the difference that it writes counts from the old value: 80 to 0
        // gives -80, not -1.
        Practice::StatOf(*me->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1;
        Hit(*enemy, *me, EEquipSlot::Shield);
        Watch(0.5f);
        home.touch.Release();
    });
    WriteRemainingChanges();
}

TEST_F(BattleLooksAndSoundsAsRecorded, WhenVehiclesBreakBehindShield) {
    BeginMatch();
    for (const auto& [name, fighter] : {std::pair("own", me), {"mate", mate}, {"enemy", enemy}}) {
        Fighter& attacker = fighter == enemy ? *me : *enemy;
        Record(name + std::string(" wreck"), [&, fighter = fighter] {
            // The player's shield follows the button, which the test holds until the wreck has
            // been watched. The others have no finger here, so the server raises their shields.
            if (fighter == me)
                EXPECT_TRUE(home.touch.Hold(Buttons().m_shieldObject->Host()));
            else
                Battle().SetShieldUp(*fighter, true);
            Watch(0.5f);
            HitUntil(attacker, *fighter, EBattlePlayerState::Escape);
            Watch(0.5f);
            home.touch.Release();
        });
        HitUntil(attacker, *fighter, EBattlePlayerState::Dead);
        Run(30);
    }
}

TEST_F(BattleLooksAndSoundsAsRecorded, WhileTeammatesHelpEachOther) {
    BeginMatch();
    HitUntil(*enemy, *mate, EBattlePlayerState::Escape);
    Run(6);
    const Ref<Object> button = PanelIngameProfile::Instance().btnHelps[0].button;
    Record("given too briefly", [&] { Press(button, 1); });
    Record("given", [&] { Press(button, 4); });
    HitUntil(*enemy, *me, EBattlePlayerState::Escape);
    Run(6);
    // Help is reported in two steps: Charging lasts for the 2 seconds of this recording, until the
    // next one sends Complete.
    Record(
        "a teammate begins to help", [&] { Battle().SetHelpState(*mate, me->PID, EHelpGaugeState::Charging); }, 2);
    Record("a teammate has helped", [&] { Battle().SetHelpState(*mate, me->PID, EHelpGaugeState::Complete); });
}

TEST_F(BattleLooksAndSoundsAsRecorded, WhenCrownsChangeOwner) {
    account.maxArena = 102;
    account.Record(102).Trophy = 100;
    account.gold = 1000;
    // Must be set before BeginMatch opens the room. The long playing time keeps the clock from
    // ending the match before enough crowns are won.
    const_cast<CRefArena*>(DataManager::GetRefArena(102))->PlayingTime = 9000;
    BeginMatch(true);
    const std::tuple<const char*, Fighter*, Fighter*> kills[] = {{"own > enemy", me, enemy},
                                                                 {"enemy > own", enemy, me},
                                                                 {"mate > enemy", mate, enemy},
                                                                 {"enemy > mate", enemy, mate}};
    for (const auto& [name, killer, victim] : kills) {
        Record(
            name, [&, killer = killer, victim = victim] { HitUntil(*killer, *victim, EBattlePlayerState::Dead); }, 6);
        Run(20);
    }
    Record("nearly won", [&] {
        for (int kill = 0; kill < Battle().arena.CrownWinCnt && mate->crowns < Battle().arena.CrownWinCnt; ++kill) {
            HitUntil(*mate, *enemy, EBattlePlayerState::Dead);
            // Revives the enemy without waiting for a respawn. If the state stayed Dead, the next
            // HitUntil would return without a hit.
            enemy->state = EBattlePlayerState::Battle, enemy->hp = enemy->maxHP;
        }
    });
    Record("lost again", [&] { HitUntil(*enemy, *mate, EBattlePlayerState::Dead); });
    RecordResult();
}

}  // namespace
