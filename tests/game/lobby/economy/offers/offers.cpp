// The popups that show what was bought, and the offers.
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/offers/panel_offer_special_popup.h"
#include "game/lobby/economy/offers/panel_offer_unlock_popup.h"
#include "game/lobby/economy/offers/panel_purchase_bonus_popup.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "io/files.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"
#include "tests/game/products.h"
#include "ui/texts.h"

// Opens purchase and offer popups above a running home screen and checks what they show, when they
// close and how they change the shop's state. The fixture's constructor adds the bundles and then
// opens the home screen, so the tests start in the lobby. A popup is filled by the callback given
// to OpenPopup and then fetched with ShownPanel. Close callbacks raise closeCount, which reveals a
// callback that runs twice or not at all. The last two tests open no popup: they compare package
// contents with the pictures and the translated texts.
struct OfferPopups : testing::Test {
    HomeWorld home;
    int closeCount = 0;
    OfferPopups() {
        home.AddInstalledBundles();
        home.Open();
    }
    std::string Gold() { return Read(FindByField(home.top, "labelGameMoney")); }
    template <class Panel>
    Ref<Panel> ShownPanel() {
        // The popup gets one second to open before it is fetched. The result is empty if it isn't
        // shown, so callers assert it first.
        home.Run(1);
        return PrefabManager::Shown<Panel>();
    }
};

// A package contains gold twice, each part with its own popup. The first popup must not count the second part's gold.
TEST_F(OfferPopups, CountUpTheMoneyOfEachItemSeparately) {
    // The balance already contains both parts. The first popup must therefore stop at 2,000 - 300
    // = 1,700, and the second at 2,000.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 2000, .Cash = 50});
    const auto openAndClose = [&](int32_t amount, int64_t pendingAmount) {
        OpenPopup<PanelBuyPopup>([&](PanelBuyPopup& popup) {
            popup.Init(EItemType::Gold, 0, amount, pendingAmount, [this] { ++closeCount; });
        });
        const Ref<PanelBuyPopup> popup = ShownPanel<PanelBuyPopup>();
        ASSERT_TRUE(popup);
        Look(*home.world, "bought-gold");
        EXPECT_TRUE(home.touch.Tap(popup->btnConfirm));
        // The result is ignored because the button may be gone already. What matters is
        // closeCount: two popups must give 2, not 4.
        home.touch.Tap(popup->btnConfirm);  // a second tap while it closes
        home.Run(1.5f);
    };
    openAndClose(500, 300);
    EXPECT_EQ(Gold(), "1,700");
    openAndClose(300, 0);
    EXPECT_EQ(Gold(), "2,000");
    EXPECT_EQ(closeCount, 2);
}

TEST_F(OfferPopups, ShowAGiftThatCameWithAPurchase) {
    OpenPopup<PanelPurchaseBonusPopup>([&](PanelPurchaseBonusPopup& popup) {
        popup.Init(EItemType::Equip, EGiftType::PurchaseEvent, CROSSBOW, 3, "CommonMsgUnlockTrophies", 0,
                   [this] { ++closeCount; });
    });
    const Ref<PanelPurchaseBonusPopup> popup = ShownPanel<PanelPurchaseBonusPopup>();
    ASSERT_TRUE(popup);
    Look(*home.world, "bonus");
    EXPECT_EQ(popup->labelCount->text, "x3");
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_EQ(closeCount, 1);
}

TEST_F(OfferPopups, StayOpenUntilAPurchaseSucceeds) {
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(STARTER_PACKAGE);
    ASSERT_TRUE(product);
    OpenPopup<PanelOfferSpecialPopup>([&](PanelOfferSpecialPopup& popup) {
        popup.Init(*product);
        popup.onOut = [this] { ++closeCount; };
    });
    const Ref<PanelOfferSpecialPopup> popup = ShownPanel<PanelOfferSpecialPopup>();
    ASSERT_TRUE(popup);
    Look(*home.world, "offer-special");
    EXPECT_TRUE(home.touch.Tap(popup->btnBuy));
    // The outcome is reported directly, so the test needs no answer from a store.
    ShopManager::Instance().onEndProduct(false);
    EXPECT_TRUE(popup->IsActive()) << "the offer must stay open after a purchase that fails";
    ShopManager::Instance().onEndProduct(true);
    EXPECT_FALSE(popup->IsActive());
    EXPECT_EQ(closeCount, 1);
}

TEST_F(OfferPopups, ShowANewArenasOfferOnlyOnce) {
    ShopManager::PrevArenaID(0);
    // 90,000 seconds are 25 hours. ShownPanel lets one second pass, so 24 hours and 59 minutes
    // remain, shown as "1d 0h".
    ShopManager::Instance().UnlockOffer(101, home.now + TimeSpan::OfSeconds(90000));
    EXPECT_TRUE(ShopManager::Instance().IsUnlockOfferShowWindow());
    OpenPopup<PanelOfferUnlockPopup>();
    const Ref<PanelOfferUnlockPopup> popup = ShownPanel<PanelOfferUnlockPopup>();
    ASSERT_TRUE(popup);
    Look(*home.world, "offer-unlock");
    EXPECT_EQ(popup->labelTime->text, "1d 0h");
    EXPECT_EQ(popup->labelMsg->text, Texts::Translate("OfferUnlockInfo1", 1));
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_FALSE(popup->IsActive());
    EXPECT_FALSE(ShopManager::Instance().IsUnlockOfferShowWindow());
}

TEST_F(OfferPopups, NewArenasOfferHasAPictureWithTheAmounts) {
    for (const CRefUnlockOffer& offer : DataManager::DicRefUnlockOffer()) {
        // A missing picture reads as empty text, so the check below fails and names it.
        const std::string picture = ToText(Files::Read("assets/web/" + offer.OfferImageID + ".svg").value_or(Bytes()));
        for (const auto& [type, id, amount] : DataManager::GetRefShopPackage(offer.ProductID)->Items())
            EXPECT_TRUE(amount == 0 || picture.find(Format(">{0}</text>", amount)) != picture.npos)
                << offer.OfferImageID << ": " << amount;
    }
}

TEST_F(OfferPopups, SayHowMuchTheyContain) {
    for (const std::string& language : Texts::Languages()) {
        ASSERT_TRUE(Texts::SetLanguage(language));
        for (const CRefShopPackage& offer : DataManager::DicRefShopPackage())
            for (const auto& [type, id, amount] : offer.Items()) {
                // Amounts of 0 and 1 needn't be mentioned. The space after the number stops 100
                // from matching the start of 1000.
                const std::string text = Texts::Translate(offer.PackageDescription);
                EXPECT_TRUE(amount < 2 || text.find(Format("{0:n0} ", amount)) != text.npos) << text;
            }
    }
    // The language is shared with later tests, so it goes back to English.
    EXPECT_TRUE(Texts::SetLanguage("English"));
}
