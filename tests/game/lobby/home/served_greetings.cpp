// Gifts shown after the home screen opens, with the practice server's real messages.
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/managers/state/gift_manager.h"
#include "practice/lobby/gifts.h"
#include "served_home.h"

namespace {

TEST(GiftsFromServer, AreShownOneByOneAndCounted) {
    ServedHome home;
    home.Account().privacy = {};
    home.Account().gold = 100;
    Practice::AddGift(home.Account(), EGiftType::System, EItemType::Gold, 0, 500);
    Practice::AddGift(home.Account(), EGiftType::System, EItemType::Cash, 0, 50);
    Practice::AddGift(home.Account(), EGiftType::System, EItemType::Gold, 0, 7);
    ShopManager::PrevArenaID(101);  // marks this arena's offer as shown
    ASSERT_TRUE(home.LogInToServer());
    home.Open();
    const auto popup = [] { return PrefabManager::Shown<PanelCommonGiftPopup>(); };
    for (int gift = 0; gift < 3; ++gift) {
        ASSERT_TRUE(home.Until([&] { return popup() && popup()->IsStopAnimation(); }, 5)) << gift;
        home.touch.PressKey(Key::Escape);
        home.Run(0.5f);
    }
    home.Run(3);
    EXPECT_FALSE(GiftManager::Instance().IsPanelBattleRecvGiftProcessing);
    EXPECT_EQ(home.Account().gold, 607);
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "607");
}

}  // namespace
