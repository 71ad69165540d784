// Tests friends' gifts, the reward for liking the game's page, options and news against the practice server.
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/lobby/progression/social/panel_giftbox.h"
#include "game/lobby/progression/social/panel_login_news_popup.h"
#include "game/lobby/progression/social/panel_option_popup.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/screens/open_popup.h"
#include "tests/game/look.h"
#include "tests/game/news.h"
#include "tests/journey/lobby_journey.h"

// Follows a player through the gift box, the options and the news. Each test prepares the account
// and the platform's services before OpenLobby, then works through the real buttons and waits for
// the client's state to change. Gifts are checked by the gold they bring, options by the stored
// setting, and news by the pages that are left after a purchase.
TEST_F(LobbyJourney, FriendsExchangeGold) {
    services->user = {"300000000000000", "Robin", "Player", ""};
    // The ID ends in the position in the list, counted from 1, so the three friends differ.
    for (const char* name : {"Mina", "Leo", "Aya"})
        services->friends.push_back({"30000000000000" + std::to_string(services->friends.size() + 1), name, "", ""});
    services->On("social.Login").delaySeconds = 0.5f;
    services->On("social.Show");
    PreparePlayer([](Practice::Account& account) { account.gold = 500; });
    OpenLobby();
    TapTab(Menu::Gift);
    const Ref<PanelGiftbox> giftbox = UntilShown<PanelGiftbox>();
    ASSERT_TRUE(giftbox);
    // The login takes half a second, so the second tap comes while the first is still being
    // handled. It must not disturb the linking.
    for (int tap = 0; tap < 2; ++tap) EXPECT_TRUE(touch.Tap(giftbox->BtnConnectToFacebook));  // impatient
    const Ref<PanelOpenChest> rewardPanel = UntilShown<PanelOpenChest>();  // the reward for linking the account
    ASSERT_TRUE(rewardPanel);
    rewardPanel->OutNow();
    // One gift from each of the three friends.
    ASSERT_TRUE(Until([] { return GiftBoxManager::Instance().InBoxCount() == 3; }));
    ASSERT_TRUE(UntilTouchable());
    Wait(1);
    // The gold is read only now, after the reward for linking has been dealt with, so that only
    // the gifts count towards the difference: 3 * 50 = 150.
    const int64_t gold = AccountManager::Instance().Gold();
    EXPECT_TRUE(touch.Tap(giftbox->uiInBox->EnoughGiftInbox->BtnAcceptSendAll));
    EXPECT_TRUE(Until([&] { return AccountManager::Instance().Gold() == gold + 3 * 50; }));
    ASSERT_TRUE(UntilTouchable());
    Look(world, "journey-gifts");

    const Ref<InBoxEmptyGift> emptyInbox = giftbox->uiInBox->EmptyGiftInBox;
    EXPECT_TRUE(touch.Tap(emptyInbox->BtnLike));
    ASSERT_TRUE(UntilShown<PanelCommonGiftPopup>());  // announces the reward
    touch.PressKey(Key::Escape);
    const Ref<PanelOpenChest> likeRewardPanel = UntilShown<PanelOpenChest>();
    ASSERT_TRUE(likeRewardPanel);
    likeRewardPanel->OutNow();
    // The reward isn't enough: the page itself must also have been requested from the services.
    EXPECT_TRUE(Until([&] {
        return std::ranges::any_of(services->calls, [](const auto& call) { return call.ends_with("fan_page.txt"); });
    }));
    ASSERT_TRUE(UntilTouchable());
    EXPECT_TRUE(emptyInbox->objInvites->IsActive());
    EXPECT_FALSE(giftbox->badgeSend_Request.Obj->IsActive()) << "each gift must be returned";
}

TEST_F(LobbyJourney, ServerSavesOptions) {
    PreparePlayer([](Practice::Account&) {});
    OpenLobby();
    // The new value is derived from the present one, so the helper works from either state. The
    // second call turns the option back and shows that it can be changed both ways.
    const auto togglePush = [&] {
        EXPECT_TRUE(touch.Tap(topBar->btnSettings));
        const Ref<PanelOptionPopup> popup = UntilShown<PanelOptionPopup>();
        const auto row = std::ranges::find(popup->items, Option_State::PUSH, &PanelOptionPopupItem::option_state);
        const bool wasPushOn = AccountManager::Instance().Config(EPlayerConfig::OnPush).value_or(false);
        EXPECT_TRUE(touch.Tap((*row)->btnClick));
        // A missing setting counted as off above. Here it equals neither value, so the wait goes
        // on until the setting really exists.
        EXPECT_TRUE(Until([=] { return AccountManager::Instance().Config(EPlayerConfig::OnPush) == !wasPushOn; }));
        EXPECT_TRUE(touch.Tap(popup->btnOk));
        Wait(1);
    };
    togglePush();
    togglePush();
}

TEST_F(LobbyJourney, NewsShowPicturesAndHidePackageOnceBought) {
    // The pictures are copied into the content folder of this test, so that the news can load
    // them.
    std::filesystem::copy(BuiltContent::Folder() / "download/images", scratch.folder / "content/download/images",
                          std::filesystem::copy_options::recursive);
    services->On("store.Initialise");
    services->On("store.Buy");
    PreparePlayer([](Practice::Account&) {});
    // The tables are given the local server's port, and both they and the news must be in place
    // before the lobby opens.
    UseTables(GameTables(Format("https://127.0.0.1:{0}", port.number)));
    ShowNewsOfEachKind();
    OpenLobby();
    ShopManager::Instance().InAppInit();
    OpenPopup<PanelLoginNewsPopup>();
    const Ref<PanelLoginNewsPopup> news = UntilShown<PanelLoginNewsPopup>();
    ASSERT_TRUE(news);
    // The page is looked up by name at each call, so a page that has been rebuilt meanwhile is
    // found again.
    const auto page = [&](const char* name) { return news->GridContent->Host()->Find(name)->Get<UILoginNewContent>(); };
    // An enabled image shows that the picture has arrived.
    EXPECT_TRUE(Until([&] { return page("002")->Image->IsEnabled(); }));
    news->ScrollView->OnSetScrollPosition(2);
    Wait(0.5f);
    Look(world, "journey-news");
    EXPECT_TRUE(touch.Tap(page("002")->BtnBuy));
    // The package's items are shown one after the other. The back key closes each.
    EXPECT_TRUE(Until([&] {
        // Escape is held back while the news are on top, because it would close them. They have to
        // stay open until page 003 has gone from their grid.
        if (UIPopupPanelManager::CurrentMainPopupPanel() != news) touch.PressKey(Key::Escape);
        return !news->GridContent->Host()->Find("003");
    }));
}
