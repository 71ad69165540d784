// A tap on a list that moves fast only stops it. A tap on a resting list opens the product.
#include "game/lobby/economy/shop/panel_shop.h"
#include "tests/game/lobby/home/served_home.h"
#include "ui/scroll_view.h"

namespace {

// Swipes the product list back and forth and taps while it still coasts, which must not open a
// popup. After a rest, taps at the same places must open one.
TEST(Shop, TapOpensProductOnlyWhenListStandsStill) {
    ServedHome home;
    ASSERT_TRUE(home.GoHome());
    ASSERT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Shop)));
    home.Run(1);
    const Ref<PanelShop> shop = PrefabManager::Shown<PanelShop>();
    ASSERT_TRUE(shop);
    const Ref<ScrollView> list = shop->Host()->Below<ScrollView>(ONLY_SHOWN);
    ASSERT_TRUE(list);
    const Vector2 screenSize(Screen::Width(), Screen::Height());
    // The places vary, as a tap may miss a product: tap 10 lands at 0.35 of the width and 0.55 of
    // the height.
    const auto tapOpensPopup = [&](int tapNumber) {
        home.touch.Touch(screenSize *
                         Vector2(0.3f + 0.05f * float(tapNumber % 9), 0.45f + 0.1f * float(tapNumber % 3)));
        home.touch.Release();
        home.Run(0.5f);
        return bool(UIPopupPanelManager::CurrentMainPopupPanel());
    };
    int tapsWhileCoasting = 0;
    for (int attempt = 0; attempt < 24; ++attempt) {
        home.touch.Swipe(screenSize * 0.5f, screenSize * 0.5f + Vector2(attempt % 2 ? 300 : -300, 0), 0.1f);
        home.Run(0.05f * float(attempt % 4));
        if (!list->IsCoasting()) continue;
        ++tapsWhileCoasting;
        ASSERT_FALSE(tapOpensPopup(attempt)) << "in turn " << attempt;
    }
    // Swipes after which the list already rests are skipped, so this makes sure enough taps were
    // really tested.
    EXPECT_GT(tapsWhileCoasting, 8);
    home.Run(2);
    bool isPopupOpen = false;
    for (int attempt = 0; attempt < 24 && !isPopupOpen; ++attempt) isPopupOpen = tapOpensPopup(attempt);
    EXPECT_TRUE(isPopupOpen);
}

}  // namespace
