// Screens that are closed while they still open, or before an answer arrives.
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/lobby/progression/social/panel_giftbox.h"
#include "game/lobby/progression/social/panel_login_news_popup.h"
#include "game/lobby/progression/social/panel_option_language_popup.h"
#include "game/lobby/progression/social/panel_option_popup.h"
#include "game/managers/state/gift_manager.h"
#include "game/screens/open_popup.h"
#include "social_world.h"
#include "tests/game/news.h"

// Closes lobby screens at awkward moments and checks that nothing stays behind: no visible popup,
// no blocked touches, no unclaimed gift. OpenAndCloseEarly does this for a panel type at several
// points of its opening. The second test leaves the gift tab between a request and its answer, and
// therefore depends on the exact order of its messages and taps.
struct EarlyClosing : SocialWorld {
    template <class Panel>
    void OpenAndCloseEarly() {
        for (const float seconds : {0.f, 0.05f, 0.3f}) {
            ASSERT_TRUE(OpenPopup<Panel>());
            Run(seconds);
            touch.PressKey(Key::Escape);
            // The second key press comes while the popup may already be closing. It must not reach
            // the lobby screen underneath, which is checked by IsActive below.
            touch.PressKey(Key::Escape);
            Run(0.5f);
            EXPECT_FALSE(PrefabManager::Shown<Panel>()) << seconds;
            EXPECT_FALSE(AreTouchesBlocked()) << seconds;
            EXPECT_TRUE(screen->IsActive());
        }
        // After three interrupted openings, a complete one must still show something. An animation
        // that was cut off could otherwise leave the panel open but invisible.
        OpenPopup<Panel>();
        Run(1);
        EXPECT_NE(Describe(PrefabManager::Get<Panel>()->Host()), "");
        touch.PressKey(Key::Escape);
        Run(0.5f);
    }
};

TEST_F(EarlyClosing, WorksDuringAPopupsOpeningAnimation) {
    HomeWorld::Open();
    OpenAndCloseEarly<PanelOptionPopup>();
    OpenAndCloseEarly<PanelOptionLanguagePopup>();
    // The news popup closes by itself if it has no pages, so it needs some before it is opened.
    ShowNewsOfEachKind();
    OpenAndCloseEarly<PanelLoginNewsPopup>();
    OpenAndCloseEarly<PanelCommonGiftPopup>();
}

// The screen closes after it has requested the gift for liking the page, but before the answer arrives.
TEST_F(EarlyClosing, DoesNotPreventTheRewardForLikingThePage) {
    MakeFriends(1);
    LogIn();
    LogInToSocialNetwork();
    HomeWorld::Open();
    menu->InitButton(int(CommonDefine::eOutgameMenu::Gift));
    Run(1);
    EXPECT_TRUE(touch.Tap(PrefabManager::Get<PanelGiftbox>()->uiInBox->EmptyGiftInBox->BtnLike));
    Deliver(CPData_NotifyGiftInfo{.GiftInfos = {{.GiftID = 9, .GiftType = EGiftType::FacebookLike}}});
    Deliver(CPData_FacebookLikeRewardAck{});
    // Leaves the gift tab while the answer for gift 9 is still outstanding.
    menu->InitButton(int(CommonDefine::eOutgameMenu::Battle));
    Run(0.1f);
    Deliver(CPData_RecvGiftAck{.RecvedGiftID = 9});
    Deliver(CPData_RecvGiftAck{.RecvedGiftID = 9});  // sent twice
    Run(2);
    // The repeated answer must neither leave a gift in the list nor disturb the count.
    EXPECT_EQ(GiftManager::Instance().GetCount(), 0);
    touch.PressKey(Key::Escape);  // closes the popup that shows the gift
    Run(0.5f);
    EXPECT_EQ(TakeCalls("handset.OpenAddress"), 1);
    EXPECT_FALSE(AreTouchesBlocked());
}
