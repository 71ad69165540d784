// The day's news.
#include "tests/game/news.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/progression/social/panel_login_news_popup.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "social_world.h"
#include "tests/game/products.h"

// Opens the news popup with a page of each kind and follows its page indicator while time passes,
// the player swipes or a purchase ends. OpenNews opens the lobby if a test hasn't done so, then
// stores the panel in `popup`, on which Page and CurrentPage rely. Pages and dots are found by
// object names that contain their number, counted from 0. closeCount counts the calls of onOut, by
// which the tests tell a popup that was closed from one that led to the shop.
struct News : SocialWorld {
    Ref<PanelLoginNewsPopup> popup;
    int closeCount = 0;
    News() { ShowNewsOfEachKind(); }
    void OpenNews() {
        if (!screen) HomeWorld::Open();
        // `popup` is set while the panel opens rather than looked up afterwards, because a popup
        // without pages is already closed when Run returns.
        OpenPopup<PanelLoginNewsPopup>([&](PanelLoginNewsPopup& opened) {
            opened.onOut = [this] { ++closeCount; };
            popup = &opened;
        });
        Run(1);
    }
    // Pages are named with three digits, so page 1 is the object "001".
    Ref<Object> Page(int number) { return popup->GridContent->Host()->Find(Format("{0:000}", number)); }
    // Returns the number of the page that the popup's page indicator highlights, or -1.
    int CurrentPage() {
        // A dot's first child is its highlight. The dot's own name holds the page number: "002"
        // gives 2.
        for (Object* dot : popup->GridDot->Host()->Children())
            if (dot->Child(0)->IsActiveSelf()) return std::stoi(dot->name);
        return -1;
    }
};

TEST_F(News, ScrollByThemselvesAndByHand) {
    OpenNews();
    ASSERT_TRUE(popup->IsActive());
    Look("news-notice");
    EXPECT_EQ(CurrentPage(), 0);
    Run(4.5f);
    EXPECT_EQ(CurrentPage(), 1);
    Run(1);
    Look("news-shop");
    touch.Swipe({600, 300}, {400, 300}, 0.2f);
    Run(1);
    EXPECT_EQ(CurrentPage(), 2);
    Look("news-package");
    // At least 1 + 1 + 3 = 5 seconds have now passed since page 1 was seen, but only about 4 since
    // the swipe. If the swipe hadn't restarted the wait, page 3 would be due.
    Run(3);
    EXPECT_EQ(CurrentPage(), 2) << "a swipe must restart the wait";
    Run(2);
    EXPECT_EQ(CurrentPage(), 3);
    Look("news-link");
    TakeCalls("");
    EXPECT_TRUE(touch.Tap(Page(3)->Find("BtnGo")));
    EXPECT_EQ(TakeCalls("handset.OpenAddress https://127.0.0.1:28443/download/texts/privacy_notice_english.txt"), 1);
    Run(5);
    EXPECT_EQ(CurrentPage(), 0) << "the first page must follow the last one";
    touch.PressKey(Key::Escape);
    touch.PressKey(Key::Escape);
    Run(0.5f);
    EXPECT_FALSE(popup->IsActive());
    EXPECT_EQ(closeCount, 1);
}

TEST_F(News, SeparateThousandsInPrices) { EXPECT_EQ(UILoginNewContent::MoneyToString(1234567), "$ 1,234,567"); }

TEST_F(News, CanBeHiddenForADay) {
    HomeWorld::Open();
    now = now + TimeSpan::OfSeconds(86400);
    OpenNews();
    EXPECT_TRUE(AccountManager::Instance().IsLoginNews());
    EXPECT_TRUE(touch.Tap(popup->BtnDontShow));
    Run(0.5f);
    EXPECT_FALSE(popup->IsActive());
    EXPECT_FALSE(AccountManager::Instance().IsLoginNews());
    // Hiding lasts for one day of 86,400 seconds. Moving the clock by that much must make the news
    // due again.
    now = now + TimeSpan::OfSeconds(86400);
    EXPECT_TRUE(AccountManager::Instance().IsLoginNews());
}

TEST_F(News, OpenByThemselvesUntilHiddenForTheDay) {
    LogIn();
    for (const bool isFirstVisit : {true, false}) {
        world->LoadScene("main");
        Run(4);
        popup = PrefabManager::Shown<PanelLoginNewsPopup>();
        ASSERT_EQ(bool(popup), isFirstVisit);
        // On the second visit `popup` is null. The && stops before it is dereferenced, and false
        // equals false.
        EXPECT_EQ(isFirstVisit && touch.Tap(popup->BtnDontShow), isFirstVisit);
        Run(1);
        EXPECT_FALSE(AreTouchesBlocked());
    }
}

TEST_F(News, BuyButtonOpensTheShop) {
    OpenNews();
    // Jumps to the shop page, so that the test needn't wait for the pages to turn.
    popup->ScrollView->OnSetScrollPosition(1);
    Run(1);
    EXPECT_TRUE(touch.Tap(Page(1)->Find("BtnBuy")));
    Run(1);
    EXPECT_FALSE(popup->IsActive());
    EXPECT_TRUE(PrefabManager::Shown<PanelShop>());
    EXPECT_EQ(closeCount, 0) << "the home screen's next popup must not open in the shop";
}

// After a purchase, the popup updates its pages when the list of products that can't be bought again arrives.
TEST_F(News, OmitAPackageOnceItIsBought) {
    OpenNews();
    popup->ScrollView->OnSetScrollPosition(2);
    Run(1);
    EXPECT_TRUE(touch.Tap(Page(2)->Find("BtnBuy")));
    EXPECT_EQ(Take<CPData_CheckIAPReq>().size(), 1u);
    // The list already names the package, but the purchase hasn't ended. The page must survive
    // this message and the 12 seconds after it, in which the pages keep their turn.
    Deliver(CPData_NonPurchaseAck{.ProductIDs = {STARTER_PACKAGE}});
    Run(12);
    EXPECT_TRUE(Page(3)) << "the package must keep its page until it is bought";
    // Reports the end of the purchase. The same list, delivered once more, now has to remove the
    // page.
    ShopManager::Instance().onEndProduct(true);
    Deliver(CPData_NonPurchaseAck{.ProductIDs = {STARTER_PACKAGE}});
    Run(0.5f);
    // Four pages become three, numbered 0 to 2. The indicator starts again at the first one, and
    // the loop makes sure that the package itself is gone and not some other page.
    EXPECT_FALSE(Page(3));
    EXPECT_EQ(CurrentPage(), 0);
    for (int page = 0; page < 3; ++page) EXPECT_NE(Read(Page(page)->Find("LabelTitle")), "Barbecue Kit");
}

TEST_F(News, ScrollAgainAfterACancelledPurchase) {
    OpenNews();
    popup->ScrollView->OnSetScrollPosition(2);
    Run(1);
    services->On("store.Buy").next = {Outcome::Cancelled};
    EXPECT_TRUE(touch.Tap(Page(2)->Find("BtnBuy")));
    Deliver(CPData_CheckIAPAck{.Token = "token"});
    // Long enough for one automatic turn, from page 2 to page 3. The wait must go on although the
    // purchase was cancelled.
    Run(6);
    EXPECT_EQ(CurrentPage(), 3);
}

TEST_F(News, CloseAtOnceWhenThereAreNone) {
    for (const CRefLoginPopUp* page : DataManager::GetRefLoginPopups(99, now))
        MutableRow(page).LoginPopUpType = 2;  // never changed back, because the next test reloads the tables
    MutableRow(DataManager::GetRefLoginPopups(99, now)[1]).ViewID = STARTER_PACKAGE;
    // The list repeats one ID and contains zeros, so the popup has to cope with both.
    Deliver(CPData_NonPurchaseAck{.ProductIDs = {STARTER_PACKAGE, STARTER_PACKAGE, 0, 0}});
    OpenNews();
    EXPECT_FALSE(popup->IsActive());
    // Even a popup that closes at once must call onOut, or whatever waits for its end would never
    // continue.
    EXPECT_EQ(closeCount, 1);
    EXPECT_FALSE(AreTouchesBlocked());
}
