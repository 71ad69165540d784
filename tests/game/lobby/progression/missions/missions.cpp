// Today's missions: collecting rewards, exchanging missions, new ones, and answers that arrive late.
#include "core/flag.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/progression/missions/effect_move_money.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/lobby/progression/missions/ui_outgame_mission_list.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "tests/game/game_tables.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"
#include "tests/platform/until.h"

// IDs of missions. The first three pay 120 coins, 5 gems and a chest.
static constexpr int64_t COIN_MISSION = 11, GEM_MISSION = 42, CHEST_MISSION = 62, OTHER_MISSION = 81;

// ProgressCount keeps its default, so the state alone makes the mission collectable.
static CMissionInfo Done(int64_t id) { return {.ID = id, .State = EMissionState::Completed}; }
// A mission's chest arrives as this message, separate from the answer to the collect request.
// Tests therefore deliver both, and their order matters.
static CPData_OpenChestAck ChestContent() {
    return {.ChestRewardInfo =
                CChestRewardInfo{.ChestID = 2, .RewardItems = {{.ItemType = EItemType::Gold, .ItemValue = 35}}}};
}
static CMissionInfo Running(int64_t id, int32_t count) {
    return {.ID = id, .State = EMissionState::Progress, .ProgressCount = count};
}

// Holds the home screen and the popup for the tests below. The constructor leaves the home screen
// closed, so a test can still change the configuration first. Open with a list is for the first
// opening. Open without one taps the button again and relies on what the client has kept.
struct Missions : testing::Test {
    HomeWorld home;
    Ref<PanelMissionPopup> popup;

    Missions() { home.AddInstalledBundles(); }
    // Replaces the whole list. renewalCount is the number of exchanges already used today. Nothing
    // runs here, so a test that needs time to pass must call home.Run itself.
    void Deliver(std::vector<CMissionInfo> missions, int32_t renewalCount = 0) {
        home.Deliver(CPData_NotifyDailyMissionInfo{
            .DailyMission = CDailyMissionInfo{.RenewCount = renewalCount,
                                              .NextRefreshTime = home.now + TimeSpan::OfSeconds(18750),
                                              .Missions = std::move(missions)}});
    }
    // ASSERT_TRUE works only in a function that returns void, so the popup is handed over in the
    // field.
    void Open() {
        EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
        home.Run(0.5f);
        popup = PrefabManager::Shown<PanelMissionPopup>();
        ASSERT_TRUE(popup);
    }
    void Open(std::vector<CMissionInfo> missions) {
        home.Open();
        Deliver(std::move(missions));
        Open();
    }
    // Searches again on each call, because a delivered list or an answer can change the rows. An
    // index is valid only until the next such change.
    std::vector<Ref<UIOutgameMissionListItem>> Rows() {  // returns the visible rows, from top to bottom
        std::vector<Ref<UIOutgameMissionListItem>> rows;
        for (const auto& row : popup->list->Host()->AllBelow<UIOutgameMissionListItem>(ONLY_SHOWN)) rows.push_back(row);
        // The order of the search need not be the order on the screen. A larger y is higher up, so
        // std::greater puts the top row first.
        std::ranges::stable_sort(rows, std::greater(), [](const auto& row) { return row->_position().y; });
        return rows;
    }
    std::string TimeText() { return popup->list->labelTime->text; }
    bool IsTimeShown() { return popup->list->originalTime->IsActive(); }
    // The index counts visible rows from the top and is not checked, so the row must exist.
    bool TapCollect(size_t row) { return home.touch.Tap(Rows()[row]->btnReward); }
    // Takes the requests out as it counts them, so a second call counts just those sent since.
    size_t CountRequests() { return home.Take<CPData_CollectMissionRewardReq>().size(); }
    // The answer names no mission here. The client must remember which one it asked for.
    void DeliverAnswer(EErrorCode code = EErrorCode::SUCCESS) {
        home.Deliver(CPData_CollectMissionRewardAck{.Result = code});
        home.Run(0.1f);
    }
    std::string Text(const char* widget) { return Read(FindByField(popup, widget)); }
};

TEST_F(Missions, AreCollectedOneAfterTheOther) {
    Open({Done(COIN_MISSION), Running(GEM_MISSION, 7500), Done(OTHER_MISSION)});
    Look(*home.world, "missions");
    ASSERT_EQ(Rows().size(), 3u);
    EXPECT_FALSE(IsTimeShown()) << "a full list must show no time";
    EXPECT_EQ(Rows()[0]->labelTitle->text, "Dent Collector");
    EXPECT_EQ(Rows()[1]->labelCount->text, "7,500/12,000");
    EXPECT_TRUE(TapCollect(0));
    EXPECT_TRUE(Rows()[0]->loadingObject->IsActive());
    // The results of these two taps are ignored, since it does not matter whether they reach a
    // button. What counts is that they send nothing while the first request is open.
    TapCollect(0);
    TapCollect(2);
    EXPECT_EQ(CountRequests(), 1u) << "the requests must be sent one after the other";

    // The new balance arrives before the answer, as a finished sum. The popup must still count up
    // to it instead of jumping.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1120, .Cash = 50});
    DeliverAnswer();
    // No new list was delivered: the successful answer alone makes the client drop the mission.
    // With two of three places filled, the time appears.
    EXPECT_EQ(Rows().size(), 2u);
    EXPECT_TRUE(IsTimeShown());
    // 18750 seconds are 5 h 12 min 30 s, and the label drops the seconds.
    EXPECT_EQ(TimeText(), "5h 12m");
    // Cuts off "1," and reads the rest: "1,012" gives 12, while the final "1,120" would give 120
    // and fail the limit of 60.
    const int addedGold = std::stoi(Text("labelGameMoney").substr(2));
    EXPECT_TRUE(Text("labelGameMoney").starts_with("1,") && addedGold < 60)
        << "the balance must count up from the old one";
    home.Run(0.6f);
    Look(*home.world, "missions-money");
    EXPECT_GE(popup->list->effectObject->Count(), 8);
    home.Run(3);
    EXPECT_EQ(Text("labelGameMoney"), "1,120");
    // The bar at the top of the home screen has a label with the same field name, and it must
    // reach the same balance.
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "1,120");
    EXPECT_EQ(popup->list->effectObject->Count(), 0) << "all coins must have arrived";
    // With the first row gone, OTHER_MISSION has moved from index 2 to 1.
    EXPECT_TRUE(TapCollect(1));
    EXPECT_EQ(CountRequests(), 1u);
}

TEST_F(Missions, ShowNoFlyingMoneyWhenReopened) {
    Open({Done(COIN_MISSION), Running(GEM_MISSION, 3)});
    EXPECT_TRUE(TapCollect(0));
    DeliverAnswer();
    home.Run(0.4f);
    // Makes sure that coins are in the air when the popup closes. Otherwise the check for 0 after
    // reopening would prove nothing.
    EXPECT_GT(popup->list->effectObject->Count(), 3);
    popup->OutNow();
    home.Run(0.1f);
    Open();
    EXPECT_EQ(popup->list->effectObject->Count(), 0);
    EXPECT_EQ(Rows().size(), 1u);
}

TEST_F(Missions, StayInTheListIfTheirRewardIsRefused) {
    Open({Done(COIN_MISSION), Running(GEM_MISSION, 3)});
    // The second attempt shows that a refusal ends the waiting. If it did not, the tap would send
    // no request.
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_TRUE(TapCollect(0));
        EXPECT_EQ(CountRequests(), 1u);
        DeliverAnswer(EErrorCode::MISSION_CAN_NOT_COLLECT_REWARD);
        EXPECT_EQ(Rows().size(), 2u);
        EXPECT_FALSE(Rows()[0]->loadingObject->IsActive());
    }
}

// While the game waits for the server's answer, the rows may be rebuilt and the popup may close.
TEST_F(Missions, AreCollectedEvenIfTheListHasChangedOrClosed) {
    for (const bool isClosed : {false, true}) {
        SCOPED_TRACE(isClosed);
        // The popup is still open from the first round, so the second one just needs a fresh list.
        isClosed ? Deliver({Done(COIN_MISSION), Running(GEM_MISSION, 3)})
                 : Open({Done(COIN_MISSION), Running(GEM_MISSION, 3)});
        EXPECT_TRUE(TapCollect(0));
        // Moves COIN_MISSION from the first row to the second while its request is open. A client
        // that removed the mission by its old row would drop GEM_MISSION.
        Deliver({Running(GEM_MISSION, 4), Done(COIN_MISSION), Running(OTHER_MISSION, 0)});
        if (isClosed) {
            home.touch.PressKey(Key::Escape);
            home.Run(0.5f);
            EXPECT_FALSE(popup->IsActive());
            EXPECT_TRUE(home.touch.Tap(home.screen->BtnArrowRight)) << "touches must be free again";
        }
        DeliverAnswer();
        // The flag belongs to the manager, not to the popup. If it stayed set after a closed
        // popup, it would outlive the list that was waiting.
        EXPECT_FALSE(MissionManager::Instance().IsMissionCompleting);
        // Reads the manager's list instead of the rows, because in the second round no popup is
        // open.
        const auto& remainingMissions = MissionManager::Instance().MissionList();
        ASSERT_EQ(remainingMissions.size(), 2u);
        EXPECT_TRUE(remainingMissions[0].ID == GEM_MISSION && remainingMissions[1].ID == OTHER_MISSION);
    }
    Open();
    EXPECT_EQ(Rows().size(), 2u);
    EXPECT_FALSE(Rows()[0]->loadingObject->IsActive());
}

TEST_F(Missions, CanBeCollectedAfterALostSession) {
    Open({Done(COIN_MISSION)});
    EXPECT_TRUE(TapCollect(0));
    EXPECT_EQ(CountRequests(), 1u);
    // The first request stays unanswered. Losing the session must end the waiting, or the mission
    // could not be collected again.
    home.LoseSession();
    EXPECT_TRUE(TapCollect(0));
    EXPECT_EQ(CountRequests(), 1u);
}

TEST_F(Missions, ShowTheRewardedChestInFrontOfTheList) {
    Open({Done(CHEST_MISSION), Done(COIN_MISSION)});
    Look(*home.world, "missions-chest");
    EXPECT_TRUE(TapCollect(0));
    DeliverAnswer(EErrorCode::MISSION_CAN_NOT_COLLECT_REWARD);
    // The refusal has ended the request, so nothing is waiting for a chest when this one arrives.
    home.Deliver(ChestContent());
    EXPECT_FALSE(PrefabManager::Shown<PanelOpenChest>()) << "the chest of another request must not open here";

    EXPECT_TRUE(TapCollect(0));
    // Now the contents come while the request is open. The client must keep them until the answer
    // allows the panel to open.
    home.Deliver(ChestContent());
    DeliverAnswer();
    const Ref<PanelOpenChest> chestPanel = PrefabManager::Shown<PanelOpenChest>();
    ASSERT_TRUE(chestPanel);
    EXPECT_GT(chestPanel->CalculatePanelDepth(), popup->CalculatePanelDepth());
    EXPECT_EQ(popup->list->effectObject->Count(), 0);
    chestPanel->OutNow();
    home.Run(0.1f);
    EXPECT_EQ(Rows()[0]->labelTitle->text, "Dent Collector");
    // The tap must get through, so the closed chest panel may no longer cover the list.
    EXPECT_TRUE(TapCollect(0));
}

TEST_F(Missions, ShowNoOtherMissionsChest) {
    Open({Running(CHEST_MISSION, 0)});
    const Ref<Picture> picture = Rows()[0]->textureBoxReward;
    // The picture is loaded over several frames. Without this wait, the check at the end could
    // pass just because no picture had arrived yet.
    ASSERT_TRUE(Until(*home.world, [&] { return bool(picture->texture); }));
    constexpr int32_t ARENA_WITHOUT_CHESTS = 100;
    // Changes the mission's row in the client's table, so that the same mission no longer has a
    // chest to show.
    MutableRow(DataManager::GetRefDailyMissionInfo(CHEST_MISSION)).ArenaID = ARENA_WITHOUT_CHESTS;
    Deliver({Running(CHEST_MISSION, 0)});
    // The picture was fetched before the second delivery, so this checks that the reused row
    // clears its old texture.
    EXPECT_FALSE(picture->texture);
}

TEST_F(Missions, ShowTheRewardedChestEvenIfTheListHasClosed) {
    Open({Done(CHEST_MISSION)});
    EXPECT_TRUE(TapCollect(0));
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_FALSE(popup->IsActive());
    // The list that sent the request is closed by now, so showing the chest must not depend on it.
    home.Deliver(ChestContent());
    DeliverAnswer();
    EXPECT_TRUE(PrefabManager::Shown<PanelOpenChest>());
}

TEST_F(Missions, CanBeExchangedUpToTheDailyLimit) {
    home.Configure("DailyMissionRenewMaxCount", "2");
    Open({Running(COIN_MISSION, 3), Running(GEM_MISSION, 0)});
    const auto tapRefresh = [&](size_t row) { return home.touch.Tap(Rows()[row]->btnRefresh); };
    // All three taps land, but the second one on row 0 must send nothing, as that row is already
    // waiting. Unlike collecting, exchanges in two rows may wait at the same time.
    EXPECT_TRUE(tapRefresh(0) && tapRefresh(0) && tapRefresh(1));
    const auto requests = home.Take<CPData_RenewMissionReq>();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_TRUE(requests[0].MissionID == COIN_MISSION && requests[1].MissionID == GEM_MISSION);
    // This answer names no mission, so it belongs to the older request, that of row 0.
    home.Deliver(CPData_RenewMissionAck{.Result = EErrorCode::MISSION_FAILED_CHOOSE_MISSION});
    EXPECT_FALSE(Rows()[0]->loadingObject->IsActive());
    EXPECT_TRUE(Rows()[1]->loadingObject->IsActive()) << "the row must show its spinner until its answer arrives";
    // The new list comes before its answer and reports 2 exchanges, which is the configured limit.
    // OTHER_MISSION takes the place of GEM_MISSION.
    Deliver({Running(COIN_MISSION, 3), Running(OTHER_MISSION, 0)}, 2);
    home.Deliver(CPData_RenewMissionAck{});
    home.Run(0.1f);
    EXPECT_EQ(Rows()[1]->labelTitle->text, "Hat Parade");
    EXPECT_FALSE(Rows()[1]->loadingObject->IsActive());
    // Row 0 was refused its exchange, yet it loses its button too, because the limit counts for
    // the whole list.
    EXPECT_FALSE(Rows()[0]->btnRefresh->IsActive()) << "the button must be hidden when no exchange is left for today";
}

TEST_F(Missions, RequestNewOnesWhenTheTimeIsUp) {
    Open({});
    Look(*home.world, "missions-empty");
    EXPECT_TRUE(Rows().empty() && IsTimeShown());
    // Drops requests sent while opening, so that the counts below start from zero.
    home.Take(C2LSProtocol::NotifyRefreshDailyMission);
    // Delivers an empty list with just a refresh time. Negative seconds put that time in the past.
    const auto deliverRefreshTime = [&](float seconds) {
        home.Deliver(CPData_NotifyDailyMissionInfo{
            .DailyMission = CDailyMissionInfo{.NextRefreshTime = home.now + TimeSpan::OfSeconds(seconds)}});
    };
    deliverRefreshTime(3);
    home.Run(1.5f);
    // 1.5 of the 3 seconds are left, and the label rounds down.
    EXPECT_EQ(TimeText(), "1s");
    EXPECT_EQ(home.Take(C2LSProtocol::NotifyRefreshDailyMission), 0);
    home.Run(5);
    EXPECT_EQ(TimeText(), "0s");
    // The time ran out about 3.5 seconds ago. The text must stop at zero, and the many frames
    // since then must have sent a single request.
    EXPECT_EQ(home.Take(C2LSProtocol::NotifyRefreshDailyMission), 1);
    // A server whose clock is behind sends the old time again. The client must not send a request in every frame.
    for (int i = 0; i < 30; ++i) {
        deliverRefreshTime(-0.5f);
        home.Run(0.1f);
    }
    // The loop covers 3 seconds with 30 deliveries. At most 3 requests means about one per second,
    // where asking after each delivery would give 30.
    EXPECT_LE(home.Take(C2LSProtocol::NotifyRefreshDailyMission), 3);
    Deliver({Running(COIN_MISSION, 0), Running(GEM_MISSION, 0), Running(OTHER_MISSION, 0)});
    home.Run(0.1f);
    EXPECT_TRUE(Rows().size() == 3 && !IsTimeShown());
}

TEST_F(Missions, OpenTheShopAfterATapOnTheBalance) {
    Open({Running(COIN_MISSION, 3)});
    // Both buttons are fetched before the loop, so the second round relies on the reopened popup
    // being the same object.
    for (const Ref<Object>& button : {popup->btnGameMoney, popup->btnCash}) {
        EXPECT_TRUE(home.touch.Tap(button));
        home.Run(1);
        EXPECT_FALSE(popup->IsActive());
        EXPECT_TRUE(PrefabManager::Shown<PanelShop>());
        // The shop has replaced the popup, so it is opened directly here, without the button on
        // the home screen.
        OpenPopupSilently<PanelMissionPopup>();
        home.Run(0.5f);
    }
}
