// The search for a match, from the start button to the versus screen.
#include "audio/audio.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/lobby/match/outgame_camera_manager.h"
#include "game/lobby/match/panel_match_finder.h"
#include "game/lobby/match/panel_matching.h"
#include "game/lobby/match/ui_matching_slot.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/reference_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/served_home.h"
#include "tests/game/look.h"
#include "tests/platform/until.h"

// Plays the search for a match and the versus screen that follows it. Most tests use this lobby
// without a server: StartSearch opens the finder, and the test then delivers the messages a server
// would send. Player counts update the finder, a refusal leads back to the lobby, and a player
// list brings up PanelMatching. Two tests use ServedHome instead, where the practice server
// answers the requests itself. Messages the game has sent are collected with Take.
class SearchWorld : public HomeWorld {
public:
    static constexpr int64_t OWN_PID = 4242;
    // Opens the lobby for a player who has played before. Matches have three players per team.
    SearchWorld() {
        LogIn(OWN_PID);
        AccountManager::Instance().TotalPlayCount = 1;
        Open();
    }
    // StartSearch uses up this much game time, so a test that measures from the start of the
    // search has to subtract it.
    static constexpr float START_SECONDS = 1.5f;
    // Returns an empty reference if the finder isn't shown, for example because a notice took its
    // place, so callers check it before use.
    Ref<PanelMatchFinder> StartSearch() {
        MainManager::Instance().PlayMatchFinder();
        Run(START_SECONDS);
        return PrefabManager::Shown<PanelMatchFinder>();
    }
    // All players get the same equipment and country; only PID, team and name differ. An empty
    // name is used for bots, whose names the game looks up itself.
    static CJoinedBattlePlayerInfo Player(int64_t pid, ETeam team, const std::string& name) {
        return {
            .PlayerPID = pid,
            .FacebookFirstName = name,
            .CountryCode = "se",
            .Team = team,
            .EquipInfos = {{.Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .ID = CROSSBOW, .Level = 1},
                           {.Type = EEquipType::Weapon, .Slot = EEquipSlot::ThrowWeapon, .ID = GRENADE, .Level = 1},
                           {.Type = EEquipType::Helmet, .Slot = EEquipSlot::Helmet, .ID = BUCKET_HELMET, .Level = 1},
                           {.Type = EEquipType::Armor, .Slot = EEquipSlot::Armor, .ID = VEST, .Level = 1},
                           {.Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .ID = BUGGY, .Level = 1}}};
    }
    // Each message carries the complete list, so a player who is missing from a later list is
    // replaced and not kept.
    void DeliverPlayers(const std::vector<CJoinedBattlePlayerInfo>& players) {
        Deliver(CPData_NotifyJoinedBattlePlayerInfo{.JoinedBattlePlayerInfos = players});
    }
};

TEST(MatchSearch, ShowsTheNumberOfPlayersFound) {
    SearchWorld world;
    const Ref<PanelMatchFinder> finder = world.StartSearch();
    ASSERT_TRUE(finder);
    EXPECT_EQ(world.Take<CPData_MatchReq>().size(), 1u);
    // The local player is counted before the server has reported anything. The 6 stands for two
    // teams of three.
    EXPECT_EQ(Read(FindByField(finder, "labelNumber")), "1/6");
    for (const int count : {4, 6}) {
        world.Deliver(CPData_NotifyMatchInfo{.PlayerCount = count});
        EXPECT_EQ(Read(FindByField(finder, "labelNumber")), std::to_string(count) + "/6");
        EXPECT_TRUE(finder->btnLeave->IsActive());
    }
    Look(*world.world, "search");
}

TEST(MatchSearch, ShowsAnotherTipAfterAWhile) {
    SearchWorld world;
    const Ref<PanelMatchFinder> finder = world.StartSearch();
    ASSERT_TRUE(finder);
    const std::string firstTip = Read(FindByField(finder, "labelTip"));
    const auto* rule = CReferenceManager::Instance().FindRefArenaMatchingRule(1);
    // The table holds milliseconds. With a value of 10000, for example, 8.5 seconds would be left
    // to run after the 1.5 seconds spent in StartSearch.
    world.Run(float(rule->Region1WaitingUserTime) / 1000 - SearchWorld::START_SECONDS);
    EXPECT_NE(Read(FindByField(finder, "labelTip")), firstTip)
        << "the tip must change before the server ends the search";
}

TEST(MatchSearch, CanBeCancelledUntilAllPlayersAreFound) {
    SearchWorld world;
    const Ref<PanelMatchFinder> finder = world.StartSearch();
    ASSERT_TRUE(finder);
    world.Deliver(CPData_NotifyMatchInfo{.PlayerCount = 6});
    world.touch.PressKey(Key::Escape);
    // Take also removes the messages it counts, so the 0 expected at the end covers only the
    // second key press.
    EXPECT_EQ(world.Take(C2LSProtocol::NotifyMatchCancel), 1);
    EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence()) << "the screen must stay as it is until the answer";
    world.Deliver(CPData_NotifyMatchInfo{.PlayerCount = 6});
    EXPECT_FALSE(finder->btnLeave->IsActive()) << "the button must disappear when all players have been found";
    world.touch.PressKey(Key::Escape);
    EXPECT_EQ(world.Take(C2LSProtocol::NotifyMatchCancel), 0);
}

TEST(MatchSearch, ReturnsHomeWhenRefused) {
    for (const float delay : {0.f, 3.f}) {  // during and after the screen's intro
        SearchWorld world;
        MainManager::Instance().PlayMatchFinder();
        // StartSearch would use up 1.5 seconds here, and the refusal could no longer arrive right
        // after the screen appears.
        ASSERT_TRUE(Until(*world.world, [] { return bool(PrefabManager::Shown<PanelMatchFinder>()); }));
        world.Run(delay);
        world.Deliver(CPData_MatchAck{.Result = EErrorCode::MATCH_CANCEL});
        world.Run(3);
        EXPECT_FALSE(PrefabManager::Shown<PanelMatchFinder>()) << delay;
        EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence()) << delay;
        // A lobby button that takes a tap shows that neither the finder nor an input block was
        // left behind.
        EXPECT_TRUE(world.touch.Tap(world.screen->BtnArrowRight)) << delay;
    }
}

TEST(MatchSearch, ReturnsHomeOnceWhenLeftTwice) {
    SearchWorld world;
    const Ref<PanelMatchFinder> finder = world.StartSearch();
    ASSERT_TRUE(finder);
    for (int tap = 0; tap < 2; ++tap) EXPECT_TRUE(world.touch.Tap(finder->btnLeave));
    // Both taps send a cancellation, so the server has two to answer. The second answer arrives
    // below when the lobby is already open again.
    EXPECT_EQ(world.Take(C2LSProtocol::NotifyMatchCancel), 2);
    world.Deliver(CPData_MatchAck{.Result = EErrorCode::MATCH_CANCEL});
    world.Run(3);
    world.Deliver(CPData_MatchAck{.Result = EErrorCode::MATCH_CANCEL});
    EXPECT_TRUE(world.touch.Tap(world.screen->BtnArrowRight)) << "the second answer must change nothing";
}

TEST(MatchSearch, DoesNotCoverTheNoticeAboutALostConnection) {
    SearchWorld world;
    MainManager::Instance().PlayMatchFinder();
    // The notice opens after the search was started but before any time has run, so the finder
    // must notice it and send no request.
    QueltoNetwork::Instance().ShowServerLostNotice();  // as after minutes in the background
    world.Run(SearchWorld::START_SECONDS);
    EXPECT_EQ(world.Take<CPData_MatchReq>().size(), 0u);
    const Ref<PanelCommonPopup> notice = PrefabManager::Shown<PanelCommonPopup>();
    ASSERT_TRUE(notice);
    EXPECT_TRUE(world.touch.Tap(notice->m_CenterOkBtn));
    world.Run(0.5f);
    // Confirming the notice leads to the title scene and not back to the lobby.
    EXPECT_EQ(world.world->SceneName(), "title");
}

TEST(MatchSearch, CanBeStartedAgainAfterARefusal) {
    ServedHome home;
    home.Account().privacy = {};
    home.Account().freeChests.nextCharge = home.now + TimeSpan::OfSeconds(1e6);  // free chests hide the start button
    ASSERT_TRUE(home.GoHome());
    // Refusals are looked up by the ID of the request's message type, so only match requests get
    // this error.
    home.servers.lobby.refusals[CPData_MatchReq::DeclaredID] = EErrorCode::MATCH_NOT_FOUND_BATTLE_SERVER;
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    home.Run(4);
    EXPECT_FALSE(PrefabManager::Shown<PanelCommonPopup>());
    // The second tap works only if the refusal has closed the finder and released the input.
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
}

TEST(MatchSearch, WarnsNewPlayerOnlyWhileTheServerIsSilent) {
    SearchWorld world;
    AccountManager::Instance().TotalPlayCount = 0;  // the first search can't be cancelled
    world.StartSearch();
    // These rounds also add up to 60 seconds, but a message arrives after each 30. The notice must
    // therefore depend on the time since the last message and not on the length of the search.
    for (int count = 2; count < 4; ++count) {
        world.Run(30);
        world.Deliver(CPData_NotifyMatchInfo{.PlayerCount = count});
    }
    EXPECT_FALSE(PrefabManager::Shown<PanelCommonPopup>());
    // The same 60 seconds without any message in between must bring up the notice.
    world.Run(60);
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonPopup>());
    world.Deliver(CPData_NotifyMatchInfo{.PlayerCount = 5});
    world.Run(1);
    EXPECT_FALSE(PrefabManager::Shown<PanelCommonPopup>()) << "the notice must close when the server responds again";
    world.line->OfflineServerHandler();
    world.Run(60);
    EXPECT_FALSE(PrefabManager::Shown<PanelCommonPopup>()) << "the game still reconnects";
}

TEST(FoundMatch, ShowsPlayersByTeam) {
    SearchWorld world;
    const Path portraitFile = BuiltContent::Folder() / "download/images/bot01.png";
    // Points the AI profile of the bot with PID 1 to a local picture, so that its portrait is
    // loaded from the built content.
    MutableRow(DataManager::GetRefAIProfile(1)).ImgAsset = "file://" + portraitFile.string();
    world.StartSearch();
    const auto ownPlayer = world.Player(world.OWN_PID, ETeam::B, "Nugget"), teammate = world.Player(1, ETeam::B, ""),
               enemy = world.Player(99, ETeam::A, "Nina [ff0000]");
    for (int i = 0; i < 2; ++i) {  // the list may arrive again
        // The local player is last in the list and an enemy is first, so the slots can be right
        // only if the screen sorts the players itself.
        world.DeliverPlayers({enemy, teammate, ownPlayer});
        const Ref<PanelMatching> screen = PrefabManager::Shown<PanelMatching>();
        ASSERT_TRUE(screen);
        world.Run(1);
        std::vector<std::string> names;
        // Reads the first two slots of the own team, then the first enemy slot.
        for (const Ref<UIMatchingSlot>& slot :
             {screen->teamSlotList[0], screen->teamSlotList[1], screen->enemySlotList[0]})
            names.push_back(Read(slot->labelName->Host()));
        // The local player comes first, bots have names, and colour codes in names are shown as text.
        EXPECT_EQ(names, (std::vector<std::string>{"Nugget", "Rusty Ruth", "Nina [ff0000]"}));
        EXPECT_TRUE(screen->teamSlotList[0]->youObject->IsActive());
        // Only two of the three team members are in the list, so the third slot still waits and
        // the match is not complete.
        EXPECT_TRUE(screen->teamSlotList[2]->waiting->IsActive());
        EXPECT_FALSE(screen->IsCompleteMatching());
        const Ref<Picture> photo = screen->teamSlotList[1]->texPhoto;
        // The slot shows the default picture until the download is done, so a texture alone
        // doesn't prove that the portrait has arrived.
        EXPECT_TRUE(Until(*world.world, [&] {
            return photo->texture && photo->texture != FacebookManager::Instance().DefaultTexture();
        })) << "the bot's portrait must be downloaded";
    }
}

TEST(FoundMatch, LatePortraitIsNotShownForAnotherPlayer) {
    SearchWorld world;
    const Path portraitFile = BuiltContent::Folder() / "download/images/bot01.png";
    MutableRow(DataManager::GetRefAIProfile(1)).ImgAsset = "file://" + portraitFile.string();
    world.StartSearch();
    const auto ownPlayer = world.Player(world.OWN_PID, ETeam::B, "Nugget");
    // The second list follows without any waiting, so Dora takes over the bot's slot while its
    // portrait can still be loading.
    for (const auto& teammate : {world.Player(1, ETeam::B, ""), world.Player(99, ETeam::B, "Dora")})
        world.DeliverPlayers({ownPlayer, teammate});
    // Gives the bot's portrait time to arrive. Without this wait the check of the texture could
    // pass too early.
    world.Run(3);
    const Ref<PanelMatching> screen = PrefabManager::Shown<PanelMatching>();
    ASSERT_TRUE(screen);
    EXPECT_EQ(Read(screen->teamSlotList[1]->labelName->Host()), "Dora");
    EXPECT_EQ(screen->teamSlotList[1]->texPhoto->texture, FacebookManager::Instance().DefaultTexture());
}

TEST(FoundMatch, ShowsNoFlagForAPlayerWithoutCountry) {
    SearchWorld world;
    world.AddInstalledBundles();
    world.StartSearch();
    const auto ownPlayer = world.Player(world.OWN_PID, ETeam::B, "Nugget");
    auto teammate = world.Player(98, ETeam::B, "Mina");
    world.DeliverPlayers({ownPlayer, teammate});
    world.Run(1);
    const Ref<PanelMatching> screen = PrefabManager::Shown<PanelMatching>();
    ASSERT_TRUE(screen);
    const Ref<Picture> flag = screen->teamSlotList[1]->texFlag;
    // The first flag must have been loaded, or its absence after the next list would prove
    // nothing.
    EXPECT_TRUE(Until(*world.world, [&] { return bool(flag->texture); }));
    // A new PID makes this another player, who takes over the same slot.
    teammate.PlayerPID = 99;
    teammate.CountryCode = "";
    world.DeliverPlayers({ownPlayer, teammate});
    world.Run(1);
    EXPECT_FALSE(flag->texture) << "the previous player's flag must be gone";
}

TEST(FoundMatch, CharacterDisappearsWhenItsPlayerLeaves) {
    SearchWorld world;
    world.StartSearch();
    const auto teammate = world.Player(8, ETeam::A, "Dora");
    world.DeliverPlayers({world.Player(world.OWN_PID, ETeam::A, "Nugget"), teammate});
    const Ref<PanelMatching> screen = PrefabManager::Shown<PanelMatching>();
    ASSERT_TRUE(screen);
    // Index 1 belongs to the teammate, because the local player takes the first place.
    const Ref<Object> modelParent = OutgameCameraManager::Instance().MatchingTeamCameraList[1];
    EXPECT_EQ(modelParent->Count(), 1);
    // The player is removed right after the list arrived, when parts of the model may still be
    // loading. The three seconds that follow give them time to turn up.
    screen->RemovePlayer(teammate);
    world.Run(3);
    EXPECT_EQ(modelParent->Count(), 0) << "models that arrive late must be dropped";
    EXPECT_TRUE(screen->teamSlotList[1]->waiting->IsActive());
}

TEST(FoundMatch, RidersSitOnTheirVehicles) {
    ServedHome home;
    home.Account().privacy = {};
    home.Account().freeChests.nextCharge = home.now + TimeSpan::OfSeconds(1e6);  // free chests hide the start button
    ASSERT_TRUE(home.GoHome());
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    // The practice server fills the match by itself, which takes game time; 30 seconds is the
    // limit.
    ASSERT_TRUE(home.Until([] { return bool(PrefabManager::Shown<PanelMatching>()); }, 30));
    home.Run(1);
    const OutgameCameraManager& cameraManager = OutgameCameraManager::Instance();
    int riderCount = 0;
    for (const auto* cameras : {&cameraManager.MatchingTeamCameraList, &cameraManager.MatchingEnemyCameraList}) {
        // Collected over a whole team: a single material in enemy colours is enough to fail the
        // own team, while the enemy team needs at least one.
        bool hasEnemy = false;
        for (const Ref<Object>& modelParent : *cameras)
            for (const Ref<Renderer>& renderer : modelParent->AllBelow<Renderer>())
                for (const Ref<Material>& material : renderer->materials)
                    hasEnemy |= material && material->Has("_IsEnemy") && material->values.GetFloat("_IsEnemy") == 1;
        // The comparison of addresses gives the expected value: false in the round for the own
        // team, true in the round for the enemies.
        EXPECT_EQ(hasEnemy, cameras == &cameraManager.MatchingEnemyCameraList)
            << "only enemies must have the enemies' colours";
        for (const Ref<Object>& modelParent : *cameras)
            for (const Ref<CharacterObject>& rider : modelParent->AllBelow<CharacterObject>()) {
                // The vehicle must be above the rider in the object tree, so that the rider moves
                // along with it.
                EXPECT_TRUE(rider->Host()->Above<VehicleObject>());
                ++riderCount;
            }
    }
    // Three riders per team. Without this count the test would also pass if no rider had been
    // created, since the loops would find nothing to check.
    EXPECT_EQ(riderCount, 6);
}

TEST(FoundMatch, IsAnnouncedOnceAllPlayersAreThere) {
    SearchWorld world;
    AudioManager::Instance().Init();
    world.StartSearch();
    // Steps through up to 60 frames and looks at all audio sources after each one. It returns at
    // the first frame in which the announcement plays, because a short sound could be over by the
    // end.
    const auto isMatchAnnounced = [&] {
        for (int frame = 0; frame < 60; ++frame) {
            world.Step();
            for (const Ref<AudioSource>& source : world.world->All<AudioSource>())
                if (source->clip && source->clip->name.starts_with("Sounds/VOX_MATCHING") && source->IsPlaying())
                    return true;
        }
        return false;
    };
    std::vector<CJoinedBattlePlayerInfo> players{world.Player(world.OWN_PID, ETeam::A, "Nugget")};
    // Delivers lists of one to five players, none of which may be announced. PIDs 1 and 2 complete
    // team A together with the local player, and PIDs 3 to 5 form team B. The sixth player is
    // added in the last round and delivered after the loop.
    for (int64_t pid = 1; pid < 6; ++pid) {
        world.DeliverPlayers(players);
        EXPECT_FALSE(isMatchAnnounced()) << players.size();
        players.push_back(world.Player(pid, pid < 3 ? ETeam::A : ETeam::B, ""));
    }
    world.DeliverPlayers(players);
    EXPECT_TRUE(isMatchAnnounced());
}

TEST(FoundMatch, CountsPrizeUpAndTimeDown) {
    SearchWorld world;
    AccountManager::Instance().SelectedArenaID = 102;  // its entry fee is 50 coins
    world.StartSearch();
    world.DeliverPlayers({world.Player(world.OWN_PID, ETeam::A, "Nugget")});
    const Ref<PanelMatching> screen = PrefabManager::Shown<PanelMatching>();
    ASSERT_TRUE(screen);
    const int waitSeconds = DataManager::GetRefCommonconfigValueToInt("WaitingAssignTeamSec");
    EXPECT_EQ(Read(FindByField(screen, "labelWaitTime")), std::to_string(waitSeconds));
    EXPECT_EQ(Read(FindByField(screen, "labelEntryFee")), "50");
    // The prize starts at 0 and is counted up while time runs: 6 players times 50 coins gives the
    // 300 expected below.
    EXPECT_EQ(Read(FindByField(screen, "labelAveragePrize")), "0");
    world.Run(float(waitSeconds));
    EXPECT_EQ(Read(FindByField(screen, "labelAveragePrize")), "300") << "the prize must be the fees of all six players";
    EXPECT_TRUE(world.touch.Tap(screen->changeEquipment->Host()));
    EXPECT_TRUE(screen->IsPlayChange());
    world.Run(float(waitSeconds));
    // Twice the waiting time has passed by now, so the label has to stop at 0 and must not become
    // negative.
    EXPECT_EQ(Read(FindByField(screen, "labelWaitTime")), "0");
}

TEST(FoundMatch, PrizeBeginsAgainIfThePlayersArriveAgain) {
    SearchWorld world;
    AccountManager::Instance().SelectedArenaID = 102;
    world.StartSearch();
    const auto ownPlayer = world.Player(world.OWN_PID, ETeam::A, "Nugget");
    world.DeliverPlayers({ownPlayer});
    const Ref<PanelMatching> screen = PrefabManager::Shown<PanelMatching>();
    ASSERT_TRUE(screen);
    const auto prize = [&] { return Read(FindByField(screen, "labelAveragePrize")); };
    // Waits until the prize has begun to rise. Otherwise the 0 at the end could come from the
    // first count and wouldn't show a new start.
    EXPECT_TRUE(Until(*world.world, [&] { return prize() != "0"; }));
    world.DeliverPlayers({ownPlayer});
    // The count must still be at 0 half a second after the list, so it begins with a pause.
    world.Run(0.5f);
    EXPECT_EQ(prize(), "0");
}
