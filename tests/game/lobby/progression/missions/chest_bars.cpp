// The chests above the missions: free ones, and one for kills.
#include "game/lobby/progression/missions/chest_bars.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

// Checks the free bar and the kill bar of the mission popup, with the test delivering the server's
// messages itself. The constructor opens the home screen, sets both counts to zero and opens the
// popup with a tap, so a test starts with no chest to open. DeliverCounts then sets what the bars
// show, and DeliverChest answers a request to open a chest. The tests read the widgets' flags and
// texts, and take the sent requests out of home to check them.
struct ChestBars : testing::Test {
    HomeWorld home;
    Ref<PanelMissionPopup> popup;

    ChestBars() {
        home.AddInstalledBundles();
        home.Open();
        DeliverCounts(0, 0, 0);
        EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
        home.Run(0.5f);
        popup = PrefabManager::Shown<PanelMissionPopup>();
    }
    // Sends both messages on each call, so the bar a test is not about is overwritten too. The end
    // times count from home.now, which keeps the expected texts independent of the clock. Counts
    // must fit in a uint8_t.
    void DeliverCounts(int freeChests, int killChests, int kills) {
        home.Deliver(CPData_NotifyFreeChestInfo{.ChanceCnt = uint8_t(freeChests),
                                                .NextChargeTime = home.now + TimeSpan::OfSeconds(8060)});
        home.Deliver(CPData_NotifyKillChestInfo{.DailyChanceCnt = uint8_t(killChests),
                                                .KillCnt = kills,
                                                .ChestID = 2,
                                                .NextRefreshDailyChanceTime = home.now + TimeSpan::OfSeconds(18750)});
        home.Run(0.05f);
    }
    // Fills in the reward even for an error code, so only the code can tell the client not to show
    // the chest.
    void DeliverChest(EErrorCode code = EErrorCode::SUCCESS) {
        home.Deliver(CPData_OpenChestAck{
            .ErrorCode = code,
            .ChestRewardInfo =
                CChestRewardInfo{.ChestID = 2, .RewardItems = {{.ItemType = EItemType::Gold, .ItemValue = 35}}}});
        home.Run(0.5f);
    }
    static std::string ActiveFlags(const std::vector<Ref<Object>>& parts) {  // "101": only the second one is hidden
        std::string flags;
        for (const Ref<Object>& part : parts) flags += part->IsActive() ? '1' : '0';
        return flags;
    }
};

TEST_F(ChestBars, ShowTheStoredFreeChests) {
    const UIOutgameMissionFreeGift& bar = *popup->freeGift;
    // Without a chest the bar shows the empty box, the message and the time. With one or more it
    // shows the chest, the button and the touch object instead.
    const struct {
        int count;
        const char *chestFlags, *emptyBoxFlags,
            *parts;  // "1" if visible; parts: btnReward, msgObject, timeObject, touchObject
    } cases[] = {{0, "0", "1", "0110"}, {1, "1", "0", "1001"}, {2, "1", "0", "1001"}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.count);
        DeliverCounts(test.count, 1, 0);
        EXPECT_EQ(ActiveFlags({bar.boxImage[0].GObject}), test.chestFlags);
        EXPECT_EQ(ActiveFlags(bar.boxEmptyList), test.emptyBoxFlags);
        EXPECT_EQ(ActiveFlags({bar.btnReward, bar.msgObject, bar.timeObject, bar.touchObject}), test.parts);
        Look(*home.world, "chest-bars-" + std::to_string(test.count));
    }
    // The loop ends with two chests, which hides the time, so the count must go back to 0. 8060
    // seconds are 2 h 14 min 20 s, and the label drops the seconds.
    DeliverCounts(0, 1, 0);
    EXPECT_EQ(bar.labelTime->text, "2h 14m");
}

TEST_F(ChestBars, ShowTheKillsTowardsTheNextChest) {
    const UIOutgameMissionKill& kill = *popup->kill;
    // The button needs both a chest left for today and 10 kills. With {0, 10} the kills suffice
    // but no chest is left, so the message and the time appear instead.
    const struct {
        int killChests, kills;
        const char* parts;  // "1" if visible: bar, button, message, time
    } cases[] = {{1, 7, "1010"}, {1, 10, "0100"}, {0, 10, "0011"}, {0, 3, "0011"}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.kills);
        DeliverCounts(0, test.killChests, test.kills);
        EXPECT_EQ(ActiveFlags({kill.barObject, kill.btnReward, kill.msgObject, kill.timeObject}), test.parts);
        Look(*home.world, std::string("kill-bar-") + test.parts);
    }
    DeliverCounts(0, 1, 7);
    EXPECT_EQ(kill.labelCount->text, "7/10");
    EXPECT_EQ(kill.labelBoxName->text, "Biscuit Tin");
}

TEST_F(ChestBars, OpenTheirChestWhenTheServerAgrees) {
    for (const EChestType type : {EChestType::Free, EChestType::Kill}) {
        SCOPED_TRACE(int(type));
        const bool isFree = type == EChestType::Free;
        const Ref<Object> button = isFree ? popup->freeGift->btnReward : popup->kill->btnReward;
        // Both bars have a chest ready, so the type in the request shows which button was really
        // tapped.
        DeliverCounts(1, 1, 10);
        // The error comes first: it must leave the chest in place and free the button, or the tap
        // in the second round would fail.
        for (const EErrorCode code : {UNKNOWN_ERROR, EErrorCode::SUCCESS}) {
            EXPECT_TRUE(home.touch.Tap(button));
            EXPECT_FALSE(home.touch.Tap(button)) << "the button must be blocked until the answer arrives";
            const auto requests = home.Take<CPData_OpenChestReq>();
            ASSERT_EQ(requests.size(), 1u);
            EXPECT_EQ(requests[0].ChestType, type);
            // The new counts arrive before the answer. Just the opened bar loses its chest, which
            // is why its button must be hidden after the loop.
            if (code == EErrorCode::SUCCESS) {
                if (isFree)
                    DeliverCounts(0, 1, 10);
                else
                    DeliverCounts(1, 0, 0);
            }
            DeliverChest(code);
            const Ref<PanelOpenChest> chestPanel = PrefabManager::Shown<PanelOpenChest>();
            EXPECT_EQ(bool(chestPanel), code == EErrorCode::SUCCESS);
            if (chestPanel)
                chestPanel->OutNow();
            else
                home.touch.PressKey(Key::Escape);  // closes the notice
            home.Run(0.5f);
        }
        EXPECT_FALSE(button->IsActive());
    }
}

TEST_F(ChestBars, CanBeTappedAgainAfterReopeningThePopup) {
    DeliverCounts(2, 1, 10);
    EXPECT_TRUE(home.touch.Tap(popup->freeGift->btnReward));
    popup->OutNow();
    // The answer comes after the popup was closed, so no chest panel may appear.
    DeliverChest();
    EXPECT_FALSE(PrefabManager::Shown<PanelOpenChest>());
    DeliverCounts(1, 1, 0);
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
    home.Run(0.5f);
    // Throws away the request of the first tap, so that the count below covers just the second
    // one.
    home.Take<CPData_OpenChestReq>();
    EXPECT_TRUE(home.touch.Tap(popup->freeGift->btnReward));
    EXPECT_EQ(home.Take<CPData_OpenChestReq>().size(), 1u);
}

TEST_F(ChestBars, SpinnerEndsWhenNoAnswerComes) {
    DeliverCounts(1, 1, 10);
    EXPECT_TRUE(home.touch.Tap(popup->freeGift->btnReward));
    EXPECT_TRUE(popup->freeGift->loadingObject->IsActive());
    // The client must give up waiting within 31 seconds, and the popup must survive that.
    home.Run(31);
    EXPECT_TRUE(popup->IsActive());
    EXPECT_FALSE(popup->freeGift->loadingObject->IsActive());
}
