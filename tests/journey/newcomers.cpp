// Players who skipped the lesson are told about the controls when they need it, but only in their first matches.
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "tests/journey/match_world.h"
#include "ui/texts.h"

namespace {

// Each Habit plays the start of a match in its own way, and the test compares the messages that
// appeared with the expected ones. The account first gets its number of earlier matches, then a
// match starts, a layout handler begins to collect messages, and the habit's function plays. Most
// habits use this gesture: press, drag down a little, hold for `seconds`, release and wait for
// `pause`.
void Touch(UndrawnMatch& match, float seconds, int times, float pause) {
    for (int i = 0; i < times; ++i) {
        match.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.9f});  // below all opponents
        match.touch.MoveTo({Screen::Width() * 0.5f, Screen::Height() * 0.95f});
        match.Run(seconds);
        match.touch.Release();
        match.Run(pause);
    }
}

struct Habit {
    const char* name;
    int32_t earlierMatches;
    void (*play)(UndrawnMatch& match);
    // The whole list must match in order, so an empty one means that no hint may appear, and a
    // repeated hint fails.
    std::vector<const char*> hints;  // terms
    int32_t arena = 101;
};
const Habit HABITS[] = {
    {"OnlyWatches", 1, [](UndrawnMatch& match) { match.Run(7); }, {"HintShoot"}},
    {"OnlyTaps", 1, [](UndrawnMatch& match) { Touch(match, 0.1f, 8, 0.3f); }, {"HintShoot"}},
    {"TapsUntilTheHint",
     1,
     [](UndrawnMatch& match) {
         Touch(match, 0.1f, 4, 0.3f);
         // Goes on after the hint with two long touches and long pauses. The single expected entry
         // means that the hint must not return.
         Touch(match, 1, 2, 8);
     },
     {"HintShoot"}},
    {"ShootsIntoTheGround", 1, [](UndrawnMatch& match) { Touch(match, 1, 4, 1); }, {"TutorialMsg6"}},
    {"OnlyTapsAfterAHit",
     1,
     [](UndrawnMatch& match) {
         Practice::Battle& battle = *match.servers.battles.Find(match.servers.roomID);
         const int64_t enemyPID = battle.fighters.back()->PID;
         // The hit is made directly in the server's battle, so the habit needs no aiming. The same
         // taps without it bring up HintShoot.
         battle.Hit(*battle.Find(match.Account().PID),
                    {.WeaponID = CROSSBOW, .HitTarget = EHitTarget::Player, .VictimPID = enemyPID});
         Touch(match, 0.1f, 8, 0.3f);
     },
     {}},
    {"TapsInTheFourthMatch", 3, [](UndrawnMatch& match) { Touch(match, 0.1f, 8, 0.3f); }, {}},
    {"PlaysForCrowns", 9, [](UndrawnMatch& match) { match.Run(7); }, {"HintCrowns"}, 102},
};

class Newcomer : public testing::TestWithParam<Habit> {};

TEST_P(Newcomer, GetsTheRightHint) {
    MatchWorld match(GetParam().arena, 60);
    match.Account().freeChests.nextCharge = match.now + TimeSpan::OfSeconds(1e6);  // its button covers the start button
    // This counts finished matches, so 3 makes the coming match the fourth.
    match.Account().Record(101).PlayCnt = GetParam().earlierMatches;
    match.Account().Record(101).WinCnt = 1;
    ASSERT_TRUE(match.GoHome() && match.Start(EMatchMode::CrownMode));
    ASSERT_TRUE(match.Until(match.IsFighting, 90));
    std::vector<std::string> hints, expectedHints;
    match.world->OnLayout.Add(nullptr, [&, wasShown = false](float) mutable {
        const BuffTimers::BuffWidgets& widgets = GameManager::Instance().PanelIngameUI()->buffs;
        const bool isShown = widgets.m_objMsgSupplyBox->IsActive();
        // A message that stays visible over many layouts is recorded once, when it appears. One
        // that hides and comes back is recorded again.
        if (isShown && !std::exchange(wasShown, isShown)) hints.push_back(widgets.m_labelMsgSupplyBoxDec->text);
        // Needed for hiding: the exchange above is skipped when nothing is shown, so it can't
        // reset the flag.
        wasShown = isShown;
    });
    GetParam().play(match);
    for (const char* term : GetParam().hints) expectedHints.push_back(Texts::Translate(term));
    EXPECT_EQ(hints, expectedHints);
}

INSTANTIATE_TEST_SUITE_P(Hints, Newcomer, testing::ValuesIn(HABITS),
                         [](const auto& habit) { return habit.param.name; });

}  // namespace
