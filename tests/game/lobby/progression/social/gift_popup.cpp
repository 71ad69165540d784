// The popup that shows a received gift.
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/managers/state/gift_manager.h"
#include "game/screens/lobby_screens.h"
#include "social_world.h"
#include "tests/game/items.h"

// Drives the gift popup and checks its labels, the money display behind it and its closing. Open
// shows one gift through LobbyScreens and stores the panel in `popup`, which Text and Close then
// use, so `popup` must be set before either of them is called. The callback that Open passes
// increments closeCount, so that a test can compare the number of callbacks with the number of
// popups. The last two tests don't use Open: there the gifts arrive as server messages, and a
// popup appears after the client's request for a gift has been answered.
struct GiftPopup : SocialWorld {
    Ref<PanelCommonGiftPopup> popup;
    int closeCount = 0;
    std::string Text(const char* widget) { return Read(FindByField(popup, widget)); }
    // Returns void because ASSERT_TRUE needs that. A failed assertion leaves this helper but not
    // the test that called it.
    void Open(EItemType type, EGiftType giftType, int32_t id, int32_t amount, int64_t pendingAmount = 0) {
        ASSERT_TRUE(LobbyScreens::Get().ShowGift(type, giftType, id, amount, pendingAmount, [this] { ++closeCount; }));
        Run(1);
        popup = PrefabManager::Shown<PanelCommonGiftPopup>();
        ASSERT_TRUE(popup);
    }
    void Close() {
        EXPECT_TRUE(touch.Tap(popup->btnConfirm));
        // The result is ignored, since it doesn't matter whether the closing popup still accepts
        // this tap. A callback that runs twice would show up in closeCount.
        touch.Tap(popup->btnConfirm);  // a second tap while it closes
        Run(1.5f);
    }
};

// A package with 700 gold in two gifts. The first popup must not add the second gift to the balance.
TEST_F(GiftPopup, CountsUpMoneyWhenItCloses) {
    HomeWorld::Open();
    Deliver(CPData_NotifyMoneyInfo{.Gold = 10000});
    // The balance of 10,000 already contains both gifts: 500 shown here and 200 still pending.
    // After closing, the display must read 10,000 - 200 = 9,800.
    Open(EItemType::Gold, EGiftType::System, 0, 500, 200);
    Look("gift-gold");
    EXPECT_EQ(Text("labelCount"), "500");
    Close();
    EXPECT_EQ(Read(FindByField(top, "labelGameMoney")), "9,800");
    EXPECT_EQ(closeCount, 1);
}

TEST_F(GiftPopup, ShowsAPurchaseThatWasInterrupted) {
    HomeWorld::Open();
    // This overload differs from the one in Open and gets no callback, so the test has to look up
    // the panel itself.
    ASSERT_TRUE(LobbyScreens::Get().ShowGift(1002, EGiftType::RestorePurchase, EItemType::Cash, {}));
    Run(1);
    popup = PrefabManager::Shown<PanelCommonGiftPopup>();
    ASSERT_TRUE(popup);
    EXPECT_EQ(Text("lableTitle"), "There it is!");
    EXPECT_EQ(Text("labelCount"), "500");
}

TEST_F(GiftPopup, NamesAGivenItemOnlyIfThePlayerAlreadyOwnsIt) {
    HomeWorld::Open();
    // No equipment message has named the rifle yet, so its name must stay empty. The loop below
    // delivers each weapon before it shows it as a gift.
    Open(EItemType::Equip, EGiftType::System, RIFLE, 1);
    EXPECT_EQ(Text("lableTitle"), "Your reward!");
    EXPECT_EQ(Text("labelName"), "");
    Close();
    for (const auto& [weapon, grade] : {std::pair(FLAME_THROWER, "Epic"), {MJOLLNIR, "Legendary"}}) {
        Deliver(CPData_NotifyEquipInfo{.Equips = {{.ID = weapon, .Type = EEquipType::Weapon, .Level = 1}}});
        Open(EItemType::Equip, EGiftType::System, weapon, 12);
        Look(grade);
        EXPECT_NE(Text("labelName"), "");
        EXPECT_EQ(Text("labelCount"), "12");
        EXPECT_EQ(Text("labelGrade"), grade);
        Close();
    }
    Open(EItemType::Chest, EGiftType::InterlockFacebok, 6, 0);
    Look("gift-chest");
    EXPECT_EQ(Text("labelName"), "Surprise Parcel");
    Close();
    // One rifle, two weapons in the loop and one chest make four popups. Each was tapped twice by
    // Close and must still report once.
    EXPECT_EQ(closeCount, 4);
}

TEST_F(GiftPopup, OpensForOneGiftAfterTheOther) {
    LogIn();
    // Both gifts arrive in one message, before the lobby opens.
    Deliver(CPData_NotifyGiftInfo{
        .GiftInfos = {
            {.GiftID = 5, .GiftType = EGiftType::System, .ItemType = EItemType::Gold, .ItemValue = 50},
            {.GiftID = 6, .GiftType = EGiftType::RefundEntryFee, .ItemType = EItemType::Gold, .ItemValue = 60}}});
    HomeWorld::Open();
    for (const int64_t giftID : {5, 6}) {
        const auto requests = Take<CPData_RecvGiftReq>();
        // Exactly one request may be waiting in each pass. Gift 6 must not be requested before the
        // popup for gift 5 has been closed at the end of the first pass.
        ASSERT_EQ(requests.size(), 1u);
        EXPECT_EQ(requests[0].GiftID, giftID);
        Deliver(CPData_RecvGiftAck{.RecvedGiftID = giftID});
        Run(1);
        popup = PrefabManager::Shown<PanelCommonGiftPopup>();
        ASSERT_TRUE(popup);
        touch.PressKey(Key::Escape);
        Run(1);
    }
    // Time for a third popup to appear, which must not happen after two gifts.
    Run(2);
    EXPECT_FALSE(PrefabManager::Shown<PanelCommonGiftPopup>());
    EXPECT_FALSE(AreTouchesBlocked());
}

// The connection breaks while the reward for linking the account is requested. The next visit to the lobby shows it.
TEST_F(GiftPopup, AnnouncesTheRewardForLinkingAfterAnOutageBeforeItOpens) {
    HomeWorld::Open();
    const CPData_NotifyGiftInfo gifts{
        .GiftInfos = {{.GiftID = 2, .GiftType = EGiftType::InterlockFacebok, .ItemType = EItemType::Chest}}};
    Deliver(gifts);
    Deliver(CPData_InterlockFacebookAck{.InterlockedPlayerPID = 7, .FacebookUserID = "42"});
    Run(0.1f);
    // The request has been sent but stays unanswered, so the gift is still outstanding when the
    // waiting ends.
    ASSERT_EQ(Take<CPData_RecvGiftReq>().size(), 1u);
    UIPopupPanelManager::Instance().EndWaiting();  // the session is lost
    Deliver(gifts);                                // after the new login
    GiftManager::Instance().PlayGiftPopUp();
    // The content of the chest arrives before the gift is acknowledged. The chest must still stay
    // closed while the popup announces the gift.
    Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 1}});
    Deliver(CPData_RecvGiftAck{.RecvedGiftID = 2});
    Run(1);
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonGiftPopup>());
    EXPECT_FALSE(PrefabManager::Shown<PanelOpenChest>());
}
