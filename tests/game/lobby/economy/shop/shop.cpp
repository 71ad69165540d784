// The shop: scrolling, its tabs and its sections.
#include "game/foundation/for_a_while.h"
#include "game/kit/money.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/panel_common_reward_popup.h"
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/economy/shop/ui_outgame_shop_chest.h"
#include "game/lobby/economy/shop/ui_outgame_shop_equip.h"
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/lobby/economy/shop/ui_outgame_shop_special.h"
#include "game/lobby/economy/shop/ui_outgame_shop_tap.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/panel_wait_popup.h"
#include "io/settings.h"
#include "services/services.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"
#include "tests/game/products.h"
#include "tests/platform/until.h"
#include "ui/controls.h"
#include "ui/texts.h"

// Opens the shop in a simulated lobby and checks its strip of goods through taps, server messages
// and the texts of its cells. The constructor only prepares the world, so that a test can first
// log in, change tables or resize the screen. Open then visits the shop, expects one request for
// the daily offer and answers it from dailyOffer, which tests may replace beforehand. After that,
// shop holds the panel, and SectionAs gives access to the cells of a section. Screen size,
// language, settings and time zone outlive a test, so tests that change them set them back.
struct Shop : testing::Test {
    HomeWorld home;
    Ref<PanelShop> shop;
    // The cells appear in this order. The last number counts purchases already made out of three:
    // 0 shows "3/3 left" and 3 shows "0/3 left".
    std::vector<CEquipCurationInfo> dailyOffer{
        {EEquipType::Weapon, CROSSBOW, 0},      {EEquipType::Weapon, REVOLVER, 1},
        {EEquipType::Helmet, VIKING_HELMET, 0}, {EEquipType::Armor, TYRE_ARMOUR, 3},
        {EEquipType::Shield, LID_SHIELD, 0},    {EEquipType::Vehicle, CHOPPER, 2}};
    Shop() {
        home.AddInstalledBundles();
        // Package pictures come from a folder of the test world, so they need no network.
        home.Configure("PackageImgUrl", "file://" + (home.Folder() / "download/images/").string());
    }
    using Menu = HomeWorld::Menu;
    void TapLobbyTab(Menu tab) { EXPECT_TRUE(home.touch.Tap(home.Tab(tab))); }
    void DeliverDailyOffer(int secondsLeft = 20000) {
        // The message counts in milliseconds: 20,000 seconds become 20,000,000. The product is an
        // int, which limits the argument to about 2,147,483 seconds.
        home.Deliver(CPData_DailyOfferAck{.RemainTimeInMs = secondsLeft * 1000, .EquipCurations = dailyOffer});
    }
    void Open() {
        home.Open();
        // Discards requests made while the home screen opened, so that the count below covers just
        // the visit to the shop.
        home.Take(C2LSProtocol::DailyOfferReq);
        TapLobbyTab(Menu::Shop);
        home.Run(0.5f);
        shop = PrefabManager::Shown<PanelShop>();
        ASSERT_TRUE(shop);
        EXPECT_EQ(home.Take(C2LSProtocol::DailyOfferReq), 1);
        // The shop blocks touches until its request is answered, so without this a test couldn't
        // tap the goods.
        DeliverDailyOffer();
        home.Run(0.5f);
        // The models in the cells load in the background, and the pictures would lack them without
        // this wait.
        WaitForModels(*home.world);
    }
    template <class Section>
    Ref<Section> SectionAs(const Ref<UIOutgameShopSection>& section) {
        return section.As<Section>();
    }
    std::string ShownShopTab() {
        // Goes by the object that marks a tab as selected. If no tab is marked the result is
        // empty, and the comparison in the test fails.
        for (const auto& tab : shop->uiShopTap->BtnTap)
            if (tab.OnObject->IsActive()) return tab.labelOnName->text;
        return "";
    }
    void TapShopTab(size_t number) {
        EXPECT_TRUE(home.touch.Tap(shop->uiShopTap->BtnTap[number].ButtonObject));
        // The strip needs time to scroll to the section. Reading positions or tapping goods
        // earlier would catch it in motion.
        home.Run(1.2f);
    }
};

TEST_F(Shop, ScrollsToTheTappedTabAndSelectsTheVisibleOne) {
    Open();
    Look(*home.world, "shop");
    EXPECT_EQ(ShownShopTab(), "Special offers");
    const char* tabNames[] = {"Special offers", "Garage sale", "Chests", "Gems", "Coins"};
    // The order jumps both ways along the strip and ends at tab 1, so the swipes below have to
    // change the selection themselves.
    for (const size_t number : {4u, 2u, 3u, 0u, 1u}) {
        TapShopTab(number);
        EXPECT_EQ(ShownShopTab(), tabNames[number]);
        Look(*home.world, "shop-" + std::to_string(number));
    }
    const float width = float(Screen::Width()), height = float(Screen::Height());
    // Swiping to the right pulls the strip back to its start. Four swipes make sure that it gets
    // there, and the tab must follow without being tapped.
    for (int i = 0; i < 4; ++i) home.touch.Swipe({width * 0.2f, height / 2}, {width * 0.9f, height / 2}, 0.1f);
    home.Run(2);
    EXPECT_EQ(ShownShopTab(), "Special offers");
    // Starts from another section, so that OpenShop has to scroll a shop that is already open.
    TapShopTab(1);
    LobbyScreens::Get().OpenShop(EShopType::Gold);
    home.Run(1.5f);
    EXPECT_EQ(ShownShopTab(), "Coins");
    const Ref<UIOutgameShopCoin> coinSection = SectionAs<UIOutgameShopCoin>(shop->uiShopCoin);
    EXPECT_TRUE(home.touch.Tap(coinSection->Cells().back()->Host())) << "the last cell must be fully visible";
}

TEST_F(Shop, EachTabMovesTheGoodsOnLongPhones) {
    const int width = Screen::Width(), height = Screen::Height();
    // On such a wide screen the end of the strip could come into view early, and the last tabs
    // would then have nothing left to scroll.
    Screen::Set(1280, 590, 0, Screen::Orientation());
    Open();
    float previousX = shop->scrollView->Host()->LocalPosition().x;
    for (size_t tab = 1; tab < 5; ++tab) {
        TapShopTab(tab);
        const float x = shop->scrollView->Host()->LocalPosition().x;
        // Scrolling on moves the strip to the left, so its x must fall by more than 100 from one
        // tab to the next, up to the last.
        EXPECT_LT(x, previousX - 100) << ShownShopTab() << " must be further right than the tab before";
        previousX = x;
    }
    Screen::Set(width, height, 0, Screen::Orientation());
}

TEST_F(Shop, LeavesOutSectionsThatTheTableHides) {
    for (const EShopType type : {EShopType::Equip, EShopType::Gold})
        for (const CRefShopSection& row : DataManager::DicRefShopSection())
            if (EShopType(row.ShopType) == type) MutableRow(row).ViewOrder = 0;
    Open();
    // A new offer and a new language both update an open shop. Neither may bring the hidden goods
    // back.
    DeliverDailyOffer();
    EXPECT_TRUE(Texts::SetLanguage("German"));
    home.Run(0.1f);
    Look(*home.world, "shop-hidden-sections");
    EXPECT_TRUE(SectionAs<UIOutgameShopEquip>(shop->uiShopEquip)->Cells().empty());
    EXPECT_TRUE(SectionAs<UIOutgameShopCoin>(shop->uiShopCoin)->Cells().empty());
    // A section that isn't hidden must keep its cells. This shows that the others are empty
    // because of the table and not because the shop failed to fill.
    EXPECT_FALSE(SectionAs<UIOutgameShopCash>(shop->uiShopCash)->Cells().empty());
    EXPECT_TRUE(Texts::SetLanguage("English"));
}

TEST_F(Shop, EnlargesGoodsOnTallerScreens) {
    const int width = Screen::Width(), height = Screen::Height();
    // 4:3 is much taller for its width than 1136 x 640, the size at which the scale must be
    // exactly 1.
    Screen::Set(1024, 768, 0, Screen::Orientation());
    Open();
    TapShopTab(4);
    EXPECT_EQ(ShownShopTab(), "Coins");
    const Ref<Object> cell = SectionAs<UIOutgameShopCoin>(shop->uiShopCoin)->Cells().front()->Host();
    const float scale = shop->table->Host()->LocalScale().y;
    EXPECT_GT(scale, 1.4f);
    EXPECT_TRUE(home.touch.Tap(cell)) << "the cell must be above the menu and within the strip";
    // The size changes while the shop is open, so the scale has to be worked out again and not
    // just when the shop opens.
    Screen::Set(1136, 640, 0, Screen::Orientation());
    home.Run(0.5f);
    EXPECT_EQ(shop->table->Host()->LocalScale().y, 1) << "the strip's size must follow the window";
    Screen::Set(width, height, 0, Screen::Orientation());
}

// -- the daily offer

static std::string Text(const Ref<Component>& cell, const char* widget) { return Read(FindByField(cell, widget)); }

TEST_F(Shop, ShowsPriceAndRemainingNumberOfDailyOffers) {
    home.LogIn();
    // The crossbow has more than enough cards for its next level, and the helmet has reached the
    // highest. The other items of the offer aren't owned.
    home.Deliver(
        CPData_NotifyEquipInfo{.Equips = {{.ID = CROSSBOW, .Type = EEquipType::Weapon, .Level = 1, .Count = 900},
                                          {.ID = VIKING_HELMET, .Type = EEquipType::Helmet, .Level = 10, .Count = 3}}});
    Open();
    TapShopTab(1);
    Look(*home.world, "shop-equip");
    // This is a reference to the section's own list, so it also shows later changes.
    const auto& cells = SectionAs<UIOutgameShopEquip>(shop->uiShopEquip)->Cells();
    ASSERT_EQ(cells.size(), 6u);

    // The crossbow is owned, so it must cost exactly what the table says, without the extra charge
    // for new items.
    const CRefEquipCuration* first = DataManager::GetRefEquipCuration(1, 1, 1);
    EXPECT_EQ(Text(cells[0], "labelCost"), std::to_string(first->Cost));
    EXPECT_EQ(Text(cells[0], "labelLimite"), "3/3 left");
    EXPECT_TRUE(cells[0]->upgradeObject->IsActive());
    EXPECT_EQ(cells[0]->sliderGauge->value, 1);
    EXPECT_EQ(Text(cells[2], "labelAmount"), "Max");
    EXPECT_EQ(cells[2]->sliderGauge->value, 1) << "the gauge must be full if no more cards are needed";
    EXPECT_FALSE(cells[2]->upgradeObject->IsActive());
    // Three of three have been bought, as the last number in dailyOffer says.
    EXPECT_FALSE(cells[3]->labelCost->Host()->IsActive()) << "an item that is sold out must have no price";
    EXPECT_EQ(Text(cells[3], "labelLimite"), "0/3 left");

    // Items that the player doesn't own cost 50 % more, rounded half to even.
    EXPECT_TRUE(cells[1]->newObject->IsActive());
    EXPECT_EQ(Text(cells[1], "labelCost"), "112");  // 75 x 1.5
    // Owning the item must lower the price and remove the mark in the open shop, without a new
    // daily offer.
    home.Deliver(
        CPData_NotifyEquipInfo{.Equips = {{.ID = REVOLVER, .Type = EEquipType::Weapon, .Level = 1, .Count = 1}}});
    EXPECT_EQ(Text(cells[1], "labelCost"), "75");
    EXPECT_FALSE(cells[1]->newObject->IsActive());
}

TEST_F(Shop, ShowsManyOffersInTwoLines) {
    // Seven items are too many for one line. The list is replaced before Open, because Open
    // delivers it.
    dailyOffer = {{EEquipType::Weapon, GOLDEN_CROSSBOW, 0},
                  {EEquipType::Weapon, GOLDEN_AXE, 0},
                  {EEquipType::Weapon, GOLDEN_THREEWAYBOW, 1},
                  {EEquipType::Vehicle, REX_VEHICLE, 0},
                  {EEquipType::Helmet, VIKING_HELMET, 0},
                  {EEquipType::Weapon, FIREWORK, 0},
                  {EEquipType::Shield, AEGIS, 0}};
    home.LogIn();
    // A count of seven digits shows in the picture whether long numbers fit the cell.
    home.Deliver(CPData_NotifyEquipInfo{
        .Equips = {{.ID = GOLDEN_THREEWAYBOW, .Type = EEquipType::Weapon, .Level = 1, .Count = 1234567}}});
    Open();
    TapShopTab(1);
    Look(*home.world, "shop-many");
    const auto& cells = SectionAs<UIOutgameShopEquip>(shop->uiShopEquip)->Cells();
    ASSERT_EQ(cells.size(), 7u);
    // Equal x positions mean that the fifth cell starts the second line, right below the first.
    EXPECT_EQ(cells[4]->Host()->LocalPosition().x, cells[0]->Host()->LocalPosition().x);
    // The last cell must be within reach too, not cut off by the edge of the strip.
    EXPECT_TRUE(home.touch.Tap(cells[6]->Host()));
    EXPECT_TRUE(PrefabManager::Shown<PanelEquipPopup>());
}

TEST_F(Shop, ReplacesAnExpiredOfferAtTheNextTapOrVisit) {
    Open();
    TapShopTab(1);
    const auto& cells = SectionAs<UIOutgameShopEquip>(shop->uiShopEquip)->Cells();
    // After 1.1 of the 3 seconds 1.9 remain, and the label drops the fraction: "1s". Later it must
    // stay at "0s" and not go below.
    DeliverDailyOffer(3);
    home.Run(1.1f);
    EXPECT_EQ(shop->labelTime->text, "1s");
    home.Run(3);
    EXPECT_EQ(shop->labelTime->text, "0s");
    // The end of the countdown alone must send no request. The shop waits until the player does
    // something.
    EXPECT_EQ(home.Take(C2LSProtocol::DailyOfferReq), 0);

    // The goods in this cell have expired, so the tap must fetch a new offer.
    EXPECT_TRUE(home.touch.Tap(cells[0]->Host()));
    EXPECT_EQ(home.Take(C2LSProtocol::DailyOfferReq), 1);
    // The number 2999999 stands for an item that the tables don't know, as a newer server might
    // send. Two of the three items must remain.
    dailyOffer = {
        {EEquipType::Shield, LID_SHIELD, 0}, {EEquipType::Helmet, 2999999, 0}, {EEquipType::Helmet, VIKING_HELMET, 0}};
    DeliverDailyOffer(2);
    ASSERT_EQ(cells.size(), 2u) << "unknown items must be left out";
    EXPECT_TRUE(home.touch.Tap(cells[0]->Host()));
    ASSERT_TRUE(PrefabManager::Shown<PanelEquipPopup>());
    DeliverDailyOffer(2);  // sent by the server without a request
    EXPECT_FALSE(PrefabManager::Shown<PanelEquipPopup>()) << "the card must close when its offer expires";
    EXPECT_EQ(Text(cells[0], "labelName"), "Pot Lid");
    // Filling the section again, even with fewer cells, must not move the player to another tab.
    EXPECT_EQ(ShownShopTab(), "Garage sale");

    // The offer runs out once more. This time the player leaves and returns instead of tapping a
    // cell.
    home.Run(3);
    TapLobbyTab(Menu::Battle);
    home.Run(0.5f);
    TapLobbyTab(Menu::Shop);
    home.Run(0.5f);
    // Touches stay blocked while the request is under way, so nobody can buy from the expired
    // offer.
    EXPECT_TRUE(UIPopupPanelManager::IsActiveInputDefence());
    EXPECT_TRUE(shop->loadingObject->IsActive());
    EXPECT_EQ(home.Take(C2LSProtocol::DailyOfferReq), 1);
    // An error must end the waiting just as an offer does, or the whole shop would stay blocked.
    home.Deliver(CPData_DailyOfferAck{.Result = EErrorCode::DATABASE_ERROR});
    home.Run(0.5f);
    EXPECT_FALSE(shop->loadingObject->IsActive());
    EXPECT_TRUE(home.touch.Tap(SectionAs<UIOutgameShopChest>(shop->uiShopChest)->Cells()[0]->Host()))
        << "the other sections must still work";
}

TEST_F(Shop, FormatsNumbersForTheLanguage) {
    Open();
    // Takes one number from each of three sections, since coins, gems and packages fill their
    // labels separately.
    const auto expectNumbers = [this](const char* coinCount, const char* gemPrice, const char* packagePrice) {
        EXPECT_EQ(Text(SectionAs<UIOutgameShopCoin>(shop->uiShopCoin)->Cells()[1], "labelCount"), coinCount);
        EXPECT_EQ(Text(SectionAs<UIOutgameShopCash>(shop->uiShopCash)->Cells()[0], "labelCost"), gemPrice);
        EXPECT_EQ(Text(SectionAs<UIOutgameShopSpecial>(shop->uiShopSpecial)->Cells()[0], "labelCost"), packagePrice);
    };
    Texts::SetLanguage("German");  // as if chosen in the options, which open above the shop
    // No time passes after the change of language, so the labels must already be new.
    expectNumbers("1.100", "$0,99", "$1,99");
    TapLobbyTab(Menu::Battle);
    home.Run(0.5f);
    // This time the language changes while the shop is out of sight. The labels must be right when
    // the player returns.
    Texts::SetLanguage("English");
    TapLobbyTab(Menu::Shop);
    home.Run(0.5f);
    expectNumbers("1,100", "$0.99", "$1.99");
}

TEST_F(Shop, ShowsTheStoresPricesInTheFormOfTheLanguage) {
    Services::SetPriceList(SimulatedStorePrice);  // as the game does
    Texts::SetLanguage("German");
    // Fetches the prices from the simulated store. The short run after it lets them arrive before
    // the shop fills its cells.
    ShopManager::Instance().InAppInit();
    home.Run(0.1f);
    Open();
    // With a store price the sign follows the number, as is usual in German. Without one, the test
    // above expects "$0,99".
    EXPECT_EQ(Text(SectionAs<UIOutgameShopCash>(shop->uiShopCash)->Cells()[1], "labelCost"), "4,99 $");
    Texts::SetLanguage("English");
    // The price list is shared, and later tests expect prices without a store.
    Services::SetPriceList({});
}

// -- packages

TEST_F(Shop, RemovesPackagesOnceTheyAreBought) {
    home.LogIn();
    ShopManager::PrevArenaID(101);  // marks this arena's offer as shown
    // 100,000 seconds are 27 hours and 46 minutes, which the countdown below shows as "1d 3h".
    home.Deliver(CPData_NotifyUnlockOfferInfo{.ArenaID = 101, .ExpireTime = home.now + TimeSpan::OfSeconds(100000)});
    Open();
    const auto& cells = SectionAs<UIOutgameShopSpecial>(shop->uiShopSpecial)->Cells();
    ASSERT_EQ(cells.size(), 3u);
    // Both helpers look up the cell at the time of the call, so they stay usable after the section
    // is filled again.
    const auto text = [&](size_t cell, const char* widget) { return Read(FindByField(cells[cell], widget)); };
    const auto isShown = [&](size_t cell, const char* widget) { return FindByField(cells[cell], widget)->IsActive(); };
    EXPECT_EQ(text(0, "labelBonus"), "200%");
    EXPECT_EQ(text(0, "labelCost"), "$1.99");
    EXPECT_FALSE(isShown(0, "timeObject")) << "an offer until the year 2099 must have no countdown";
    EXPECT_EQ(text(2, "labelTime"), "1d 3h");
    EXPECT_EQ(text(2, "labelBonus"), "200%") << "the bonus must be the same as in the popup and on the home screen";

    EXPECT_TRUE(home.touch.Tap(cells[0]->Host()));
    EXPECT_EQ(home.Take<CPData_CheckIAPReq>().at(0).ProductID, STARTER_PACKAGE);
    // The server refuses before the store is involved. The waiting popup must go at once, and the
    // key then closes the message about the refusal.
    home.Deliver(CPData_CheckIAPAck{.Result = EErrorCode::SHOP_CAN_NOT_REPURCHASE});
    EXPECT_FALSE(PrefabManager::Shown<PanelWaitPopup>());
    home.Run(0.5f);
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    // The message only says what can't be bought any more. Refresh then takes the two packages
    // out, so one of three is left.
    home.Deliver(CPData_NonPurchaseAck{.ProductIDs = {STARTER_PACKAGE, PIT_CREW_PACKAGE}});
    shop->Refresh(EShopType::Package);
    ASSERT_EQ(cells.size(), 1u);
    TapShopTab(2);
    EXPECT_EQ(ShownShopTab(), "Chests") << "the tab must be selected although the strip is shorter now";
    home.Deliver(CPData_NonPurchaseAck{.ProductIDs = {ARENA_PACKAGE}});
    shop->Refresh(EShopType::Package);
    // There is still one cell, but no longer a package: with everything bought it shows a message
    // instead of the goods.
    ASSERT_EQ(cells.size(), 1u);
    EXPECT_TRUE(isShown(0, "msgObject"));
    EXPECT_FALSE(isShown(0, "infoObject"));
    TapShopTab(0);
    Look(*home.world, "shop-bought");
    EXPECT_TRUE(home.touch.Tap(cells[0]->Host()));
    // The message cell can be tapped like the others, but there is nothing behind it to buy.
    EXPECT_TRUE(home.Take<CPData_CheckIAPReq>().empty());
}

// The end is in UTC. Clocks in Seoul are 9 hours ahead.
TEST_F(Shop, SellsAPackageUntilItsEndInEachTimeZone) {
    // The C library reads TZ again only when tzset is called. Setting the variable alone would not
    // be enough.
    const auto useTimeZone = [](const char* zone) { setenv("TZ", zone, 1), tzset(); };
    // Runs at the end of the test, even if an assertion ends it early, so later tests get UTC
    // back.
    const ScopeExit restoreTimeZone([&] { useTimeZone("UTC"); });
    // In this notation the sign is reversed: -9 means 9 hours ahead of UTC.
    useTimeZone("KST-9");
    // Five hours are fewer than the nine between Seoul and UTC. If the end were taken for local
    // time, it would have passed 5 - 9 = -4 hours ago, and the package would be missing.
    MutableRow(DataManager::GetRefShopProduct(STARTER_PACKAGE)).EndTime = home.now + TimeSpan::OfSeconds(5 * 3600);
    Open();
    EXPECT_EQ(SectionAs<UIOutgameShopSpecial>(shop->uiShopSpecial)->Cells().at(0)->ID(), STARTER_PACKAGE);
}

// -- chests and money

TEST_F(Shop, ShowsAChestsContentsBeforeThePurchase) {
    Open();
    TapShopTab(2);
    const auto& cells = SectionAs<UIOutgameShopChest>(shop->uiShopChest)->Cells();
    ASSERT_EQ(cells.size(), 2u);
    EXPECT_EQ(Read(FindByField(cells[1], "labelArena")), "Arena 1");
    EXPECT_TRUE(home.touch.Tap(cells[1]->Host()));
    home.Run(0.5f);
    const Ref<PanelBoxPopup> chestPopup = PrefabManager::Shown<PanelBoxPopup>();
    ASSERT_TRUE(chestPopup);
    EXPECT_TRUE(home.touch.Tap(chestPopup->BtnOnlyCash));
    // The whole visit must produce one request, sent by the button in the popup. The tap on the
    // cell only shows the contents.
    const auto requests = home.Take<CPData_BuyProductReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].ProductID, GOLDEN_CHEST);
}

TEST_F(Shop, RemovesProductsThatAreSoldOut) {
    Open();
    const Ref<UIOutgameShopCoin> coinSection = SectionAs<UIOutgameShopCoin>(shop->uiShopCoin);
    home.Deliver(CPData_NonPurchaseAck{.ProductIDs = {2002, 77}});
    shop->Refresh(EShopType::Gold);
    ASSERT_EQ(coinSection->Cells().size(), 5u);
    // The next product moves up: 2003 takes the place of 2002, with no gap between the cells.
    EXPECT_EQ(coinSection->Cells()[1]->ID(), 2003);
}

TEST_F(Shop, ShowsKoreansHowToCancelAPurchase) {
    home.Connect(EServerType::Lobby);
    home.LogIn();
    // The country comes with the login, so it must arrive before the shop decides whether to show
    // the notice.
    home.DeliverLogin(7, "kr");
    Open();
    EXPECT_TRUE(shop->korCancelObject->IsActive());
    TapShopTab(4);
    const float width = float(Screen::Width()), height = float(Screen::Height());
    // The notice stands beyond the coins, so the strip has to be pulled on past the last tab.
    home.touch.Swipe({width * 0.9f, height / 2}, {width * 0.2f, height / 2}, 0.1f);
    home.Run(2);
    Look(*home.world, "shop-korea");
    EXPECT_TRUE(home.touch.Tap(shop->BtnMsg));
    // The simulated services note their calls as text. Only the start and the end of the entry are
    // compared, because the site in between comes from the settings.
    EXPECT_EQ(std::ranges::count_if(home.services->calls,
                                    [](const std::string& call) {
                                        return call.starts_with("handset.OpenAddress") &&
                                               call.ends_with("/desktop/eula_page/subscription_withdrawal.html");
                                    }),
              1);
}

TEST_F(Shop, HidesTheCancellationLinkIfNoAddressIsSet) {
    Settings::Override(Value::Record{{"shop", Value::Record{{"site", ""}}}});
    home.LogIn();
    home.DeliverLogin(7, "kr");
    Open();
    // The settings are shared, so the usual ones are loaded again as soon as the shop has been
    // built.
    Settings::Use("settings/practice.json");
    // The notice itself must stay; only its button depends on the address.
    EXPECT_TRUE(shop->korCancelObject->IsActive());
    EXPECT_FALSE(shop->BtnMsg->IsActive());
}

// The shop hides BtnFreeCoin. The test shows it, and checks that it would work.
TEST_F(Shop, GivesGoldForAVideo) {
    home.services->On("adverts.Show");
    Open();
    EXPECT_FALSE(shop->BtnFreeCoin->IsActive());
    Show(shop->BtnFreeCoin);
    // The strip is hidden so that it can't take the tap meant for the button.
    Show(shop->scrollView, false);
    EXPECT_TRUE(home.touch.Tap(shop->BtnFreeCoin));
    // The request is sent when the video is over, which takes some time, so the test asks
    // repeatedly for up to 5 seconds.
    ASSERT_TRUE(Until(
        *home.world, [this] { return home.Take(C2LSProtocol::RewardAdReq) == 1; }, 5));
    // No message names the reward. The 100 in the text comes from the balance, which rises from
    // 1,000 to 1,100.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1100, .Cash = 50});
    home.Run(0.5f);
    const Ref<PanelCommonRewardPopup> rewardPopup = PrefabManager::Shown<PanelCommonRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    EXPECT_EQ(rewardPopup->labelReward->text, "100 coins for watching. Easy money!");
}

// -- interruptions

TEST_F(Shop, RequestsDailyOffersAgainAfterReconnecting) {
    // Opens the home screen without the fixture's Open, which would answer the request. Here it
    // must still be unanswered when the line drops.
    home.Open();
    TapLobbyTab(Menu::Shop);
    home.Run(0.5f);
    home.Take(C2LSProtocol::DailyOfferReq);
    home.line->OfflineServerHandler();
    home.Run(1);
    home.line->JoinServerHandler();
    home.Run(0.5f);
    // The old request died with the connection, so the shop must repeat it exactly once, or it
    // would wait for ever.
    EXPECT_EQ(home.Take(C2LSProtocol::DailyOfferReq), 1);
    EXPECT_TRUE(UIPopupPanelManager::IsActiveInputDefence());
    DeliverDailyOffer();
    home.Run(0.5f);
    TapLobbyTab(Menu::Battle);
    home.Run(0.5f);
    // The mission button is on the home screen, so this tap shows that the touch block has gone
    // along with the loading.
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
}

TEST_F(Shop, UnblocksTouchesWhenLeftWhileCoinsFly) {
    Open();
    TapShopTab(4);
    EXPECT_TRUE(home.touch.Tap(SectionAs<UIOutgameShopCoin>(shop->uiShopCoin)->Cells()[1]->Host()));
    // The new balance arrives before the purchase is confirmed: 1,000 and the 1,100 bought make
    // 2,100. The top bar may show it only later, once the coins have landed.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 2100, .Cash = 0});
    home.Deliver(CPData_BuyProductAck{});
    home.Run(0.5f);
    const Ref<PanelBuyPopup> purchasePopup = PrefabManager::Shown<PanelBuyPopup>();
    ASSERT_TRUE(purchasePopup);
    EXPECT_TRUE(home.touch.Tap(purchasePopup->btnConfirm));
    home.Run(0.4f);
    // Arrives while the coins fly and updates the goods. The player must stay at the coins
    // section.
    home.Deliver(CPData_NonPurchaseAck{});
    Look(*home.world, "shop-flying");
    EXPECT_EQ(ShownShopTab(), "Coins");
    TapLobbyTab(Menu::Battle);
    home.Run(2);
    // Leaving the shop interrupts the flight, but the top bar must still end at the full balance
    // and touches must be accepted again.
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "2,100");
    EXPECT_EQ(Read(FindByField(home.top, "labelCash")), "0");
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
}

TEST_F(Shop, ReportsAnOutageDuringAPurchase) {
    Open();
    TapShopTab(1);
    EXPECT_TRUE(home.touch.Tap(SectionAs<UIOutgameShopEquip>(shop->uiShopEquip)->Cells()[1]->Host()));
    home.Run(1);
    const Ref<PanelEquipPopup> itemPopup = PrefabManager::Shown<PanelEquipPopup>();
    ASSERT_TRUE(itemPopup);
    EXPECT_TRUE(home.touch.Tap(itemPopup->m_uiPanelEquip->NoConsumableBuy.Btn));
    // One revolver of this offer has already been bought, so this purchase is the second.
    EXPECT_EQ(home.Take<CPData_BuyEquipReq>().at(0).TryCount, 2);
    // The line drops before the server answers. Reconnecting doesn't bring the answer back, so the
    // waiting popup must close and a message must take its place.
    home.line->OfflineServerHandler();
    home.Run(1);
    home.line->JoinServerHandler();
    home.Run(0.5f);
    EXPECT_FALSE(PrefabManager::Shown<PanelWaitPopup>());
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonPopup>()) << "the card can't know whether the item was bought";
}
