// The most important test: taps lead from the home screen through search, fight and result back home.
#include "game/battle/back_ground_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/lobby/match/main_manager.h"
#include "game/lobby/match/panel_matching.h"
#include "game/managers/network/quelto_network.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/panel_common_popup.h"
#include "tests/journey/match_world.h"

namespace {

// Plays matches from the first tap to the result, then disturbs them with a rejection, a server
// restart, a closed game or a lost session. The usual path is GoHome, OpenFreeChest, Start and a
// wait for IsFighting; tests that skip the chest postpone its next charge instead. A returning
// player is simulated by RestartGame, AddInstalledBundles, LogInToServer and Enter, in this order.
// Account() is the server's view and AccountManager the client's, so comparing them shows whether
// the client has caught up.
TEST(Match, LeadsFromHomeScreenThroughFightBackHome) {
    MatchWorld match;
    ASSERT_TRUE(match.GoHome());
    ASSERT_TRUE(match.OpenFreeChest()) << "the chest's button must not cover the start button";
    ASSERT_TRUE(match.Start());
    ASSERT_TRUE(match.UntilScene("game")) << match.world->SceneName();
    // Runs a single frame, because the checks below are about the first one; a longer wait would
    // hide a sky that comes late.
    match.Step();
    const Ref<NetworkPlayer> player = GameManager::Instance().Player;
    EXPECT_TRUE(BackGroundManager::Instance().GetMixerData()) << "the first frame must not show an empty sky";
    EXPECT_TRUE(player && player->Vehicle);
    ASSERT_TRUE(match.Until(match.IsFighting, 60));

    // Has to be called as the fight begins: loading is ignored for one second after the call, and
    // again once the result is shown.
    match.RecordLateResources();
    // Shoots ahead until time is up.
    int shots = 0;
    // A shot takes 1.5 s of simulated time and the match lasts 25 s, so about 16 shots fit. The
    // limit of 60 ends the loop after 90 s if no result comes.
    for (; shots < 60 && !match.Result(); ++shots) match.Shoot();
    EXPECT_GT(shots, 10);
    ASSERT_TRUE(match.Until([&] { return bool(match.Result()); }, 30));
    EXPECT_EQ(match.lateResources, "") << "everything must be loaded before the fight";
    match.Run(5);
    ASSERT_TRUE(match.touch.Tap(match.Result()->BtnMenu));
    ASSERT_TRUE(match.UntilScene("main")) << match.world->SceneName();
    match.Step();
    EXPECT_TRUE(MainManager::Instance().viewer->GetTrVehicle()) << "the vehicle must be on its platform";
    EXPECT_TRUE(match.Until([] { return bool(PrefabManager::Shown<PanelBattle>()); }, 5));
    // The count was set to 1 before the match, so 2 means that this match was counted once.
    EXPECT_EQ(match.Account().Totals().PlayCnt, 2);
}

// For example because the match has ended while the player was offline.
TEST(Match, PlaysMusicOnceInLobbyAfterPlayerWasRejected) {
    UndrawnMatch match;
    AudioManager::Instance().Init();
    ASSERT_TRUE(match.GoHome());
    ASSERT_TRUE(match.OpenFreeChest());
    ASSERT_TRUE(match.Start());
    ASSERT_TRUE(match.Until([] { return bool(PrefabManager::Shown<PanelMatching>()); }, 30));
    // Calls the client's handler directly, as if the server had refused the login while the search
    // panel is open.
    QueltoNetwork::Instance().OnLoginAck4BS({.ErrorCode = EErrorCode::NOT_EXIST_PLAYER_INFO});
    match.Run(1);
    match.touch.PressKey(Key::Escape);  // closes the notice
    ASSERT_TRUE(match.UntilScene("loading"));
    ASSERT_TRUE(match.UntilScene("main"));
    match.Run(1);
    const auto isLobbyMusic = [](const Ref<AudioSource>& source) {
        return source->IsPlaying() && source->clip == MainManager::Instance().audioBGM;
    };
    // Two would mean that the reloaded lobby started its music again beside the old one, and zero
    // that it stayed silent.
    EXPECT_EQ(std::ranges::count_if(match.world->All<AudioSource>(), isLobbyMusic), 1);
}

TEST(Match, LeadsBackHomeIfTheServerRestartsWhileItLoads) {
    UndrawnMatch match;
    ASSERT_TRUE(match.GoHome() && match.OpenFreeChest() && match.Start());
    ASSERT_TRUE(match.UntilScene("loading"));
    match.RestartServers();
    // The scene still changes to the game; the notice about the lost match is awaited there.
    ASSERT_TRUE(match.UntilScene("game"));
    ASSERT_TRUE(match.Until([] { return bool(PrefabManager::Shown<PanelCommonPopup>()); }, 30));
    match.touch.PressKey(Key::Escape);
    EXPECT_TRUE(match.UntilScene("main"));
}

struct Absence {
    float secondsLeft, seconds;  // until the end of the match, and until the player returns
};

class MissedEnd : public testing::TestWithParam<Absence> {};

TEST_P(MissedEnd, IsShownWhenThePlayerReturns) {
    constexpr int MATCH_SECONDS = 60;
    UndrawnMatch match(101, MATCH_SECONDS);
    ASSERT_TRUE(match.GoHome() && match.OpenFreeChest() && match.Start());
    ASSERT_TRUE(match.Until(match.IsFighting, 60));
    const int64_t gold = match.Account().gold;
    // Absence{40, 1} plays 20 s and returns with about 39 s to go. Absence{5, 1} plays 55 s, and
    // the last 4 s pass during loading. Absence{5, 200} returns about 195 s after the end.
    match.Run(MATCH_SECONDS - GetParam().secondsLeft);
    match.RestartGame();
    match.Run(GetParam().seconds);
    match.AddInstalledBundles();
    ASSERT_TRUE(match.LogInToServer());
    match.Enter();
    ASSERT_TRUE(match.Until([&] { return bool(match.Result()); }, 100));
    // The gold was noted during the fight, after the fee was paid. It may grow through the match,
    // but a second fee would lower it.
    EXPECT_GE(match.Account().gold, gold) << "the player must not pay again";
    EXPECT_EQ(match.Account().Record(101).PlayCnt, 2);
    match.Run(5);
    ASSERT_TRUE(match.touch.Tap(match.Result()->BtnMenu));
    ASSERT_TRUE(match.UntilScene("main"));
    match.Run(5);
    EXPECT_EQ(match.world->SceneName(), "main") << "the player has seen the result";
}
// With 5 s left, the match ends while the client loads it, or before.
INSTANTIATE_TEST_SUITE_P(, MissedEnd, testing::Values(Absence{40, 1}, Absence{5, 1}, Absence{5, 200}));

TEST(ReturnToMatch, IsFreeInTheFirstBattle) {
    UndrawnMatch match;
    // Replaces the 1 from the constructor: without a played match, Enter leads straight into a
    // fight, with no tap on the start button.
    match.Account().Record(101).PlayCnt = 0;
    ASSERT_TRUE(match.LogInToServer());
    match.Enter();
    ASSERT_TRUE(match.Until(match.IsFighting, 60));
    const int64_t gold = match.Account().gold, room = match.servers.roomID;
    match.RestartGame();
    match.AddInstalledBundles();
    ASSERT_TRUE(match.LogInToServer());
    match.Enter();
    ASSERT_TRUE(match.Until(match.IsFighting, 20));
    EXPECT_EQ(match.Account().gold, gold);
    // The same room shows that the player came back to the old match instead of starting another.
    EXPECT_EQ(match.servers.roomID, room);
}

// Usually, the home screen selects the highest arena whose fee the player can pay.
TEST(ReturnToMatch, LeadsToTheArenaOfTheMatch) {
    // In both cases the usual choice differs from the arena of the match. With plenty of gold the
    // home screen would select 102 while the match runs in 101; with the rest of 60 gold it could
    // not select 102 again.
    for (const int32_t arena : {101, 102}) {
        UndrawnMatch match(102, 60);
        if (arena == 102) match.Account().gold = 60;  // after paying the fee, too little for another one
        match.Account().freeChests.nextCharge =
            match.now + TimeSpan::OfSeconds(1e6);  // its button covers the start button
        ASSERT_TRUE(match.GoHome());
        // The tap's result isn't checked here, because the comparison of SelectedArenaID below
        // notices a missed tap.
        if (arena == 101) match.touch.Tap(match.screen->BtnArrowLeft);
        ASSERT_TRUE(match.Start());
        ASSERT_TRUE(match.Until(match.IsFighting, 60));
        ASSERT_EQ(AccountManager::Instance().SelectedArenaID, arena);
        match.RestartGame();
        match.AddInstalledBundles();
        ASSERT_TRUE(match.LogInToServer());
        match.Enter();
        ASSERT_TRUE(match.Until(match.IsFighting, 30));
        EXPECT_EQ(AccountManager::Instance().SelectedArenaID, arena);
        EXPECT_EQ(AccountManager::Instance().Gold(), match.Account().gold);
    }
}

TEST(ReturnToMatch, IsStillPossibleAfterTheSessionWasLostAtHome) {
    UndrawnMatch match(101, 60);
    match.Account().privacy = {};  // so that the game doesn't ask for consent
    match.Account().freeChests.nextCharge = match.now + TimeSpan::OfSeconds(1e6);
    ASSERT_TRUE(match.GoHome() && match.Start());
    ASSERT_TRUE(match.Until(match.IsFighting, 60));
    match.RestartGame();
    match.AddInstalledBundles();
    ASSERT_TRUE(match.LogInToServer());
    match.connection->StartOutage();
    match.Enter();
    match.Run(1);
    match.connection->EndOutage(LocalConnection::SESSION_LOST);
    match.Run(12);
    EXPECT_EQ(AccountManager::Instance().Gold(), match.Account().gold) << "the lobby must show the real balance";
    ASSERT_TRUE(match.Start());
    ASSERT_TRUE(match.Until(match.IsFighting, 20));
    // The number is 0 before the first match, so 1 means that Start led back to the existing room.
    EXPECT_EQ(match.servers.roomID, 1);
}

TEST(MatchSearch, EndsWhenTheGameIsClosed) {
    UndrawnMatch match;
    match.Account().freeChests.nextCharge = match.now + TimeSpan::OfSeconds(1e6);
    const int64_t gold = match.Account().gold;
    ASSERT_TRUE(match.GoHome() && match.Start());
    match.Run(1);
    match.RestartGame();
    // Gives a search that outlived the client time to open a room, which would change roomID.
    match.Run(15);
    EXPECT_EQ(match.servers.roomID, 0) << "the player would pay for a match without seeing it";
    EXPECT_EQ(match.Account().gold, gold);
}

}  // namespace
