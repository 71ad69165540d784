// The dialog for errors and questions, what holds back touches, and what the player waits at.
#include "core/flag.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/panel_wait_popup.h"
#include "game/screens/user_touch_defence.h"
#include "screen_world.h"
#include "ui/texts.h"

using Buttons = NoticeButtonType;

namespace {
class NoticeWorld : public ScreenWorld {
public:
    Ref<PanelCommonPopup> popup = Screens().panelCommonPopup();
    std::string told;
    std::function<void()> Deliver(char letter) {
        return [this, letter] { told += letter; };
    }
    std::string Said(const char* widget) { return Read(Named(popup, widget)); }
};
}  // namespace

TEST(Notices, EachButtonAnswersOnce) {
    struct {
        Buttons buttons;
        std::vector<std::pair<const char*, const char*>> answers;  // of those that are shown
        const char* backKey;
    } cases[] = {
        {Buttons::Ok, {{"m_CenterOkBtn", "y"}}, "y"},
        {Buttons::CancelOk, {{"m_RightOkBtn", "y"}, {"m_LeftCancel", "n"}}, "n"},
        {Buttons::OkClose, {{"m_CenterOkBtn", "y"}, {"m_btnClose", "n"}}, ""},
        {Buttons::CenterCancel, {{"m_CenterCancelBtn", "n"}}, ""},
    };
    NoticeWorld world;
    const auto ask = [&](Buttons buttons) {
        world.told = "";
        world.Screens().SetNoticePopup("Ready?", NoticeType::None, buttons, world.Deliver('y'), world.Deliver('n'));
        world.touch.Wait(0.5f);
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(int(one.buttons));
        ask(one.buttons);
        int shown = 0;
        for (const char* name : {"m_btnClose", "m_CenterOkBtn", "m_RightOkBtn", "m_LeftCancel", "m_CenterCancelBtn"})
            shown += Named(world.popup, name)->IsActive();
        EXPECT_EQ(shown, int(one.answers.size()));
        for (const auto& [button, answer] : one.answers) {
            ask(one.buttons);
            EXPECT_TRUE(world.touch.Tap(Named(world.popup, button))) << button;
            world.popup->OnClickFunction(Named(world.popup, button));
            EXPECT_EQ(world.told, answer) << button;
            EXPECT_FALSE(world.popup->IsActive());
        }
        ask(one.buttons);
        world.touch.Strike(Key::Escape);
        EXPECT_EQ(world.told, one.backKey);
        EXPECT_FALSE(world.popup->IsActive());
    }
}

TEST(Notices, ATapForTheLastOneAnswersNoOther) {
    NoticeWorld world;
    const auto ask = [&](char answer) {
        world.Screens().SetNoticePopup("Ready?", NoticeType::None, Buttons::Ok, world.Deliver(answer));
    };
    const auto tapAtOnce = [&] {
        world.touch.Touch(PixelOf(Named(world.popup, "m_CenterOkBtn")));
        world.touch.Release();
    };
    ask('a');
    world.touch.Wait(1);
    ask('b');  // in the same popup
    world.touch.Wait(0.1f);
    tapAtOnce();
    EXPECT_EQ(world.told, "");
    world.touch.Wait(1);
    tapAtOnce();
    EXPECT_EQ(world.told, "b");

    world.Screens().SetNoticePopup("One more?", NoticeType::None, Buttons::Ok, [&] { ask('d'); });
    world.touch.Wait(1);
    tapAtOnce();
    tapAtOnce();  // a double tap
    EXPECT_EQ(world.told, "b");
    EXPECT_TRUE(world.popup->IsActive());
}

TEST(Notices, SayWhatTheirTypeSays) {
    NoticeWorld world;
    (void)Texts::SetLanguage("English");
    world.Screens().SetNoticePopup(NoticeType::Quit, Buttons::CancelOk);
    EXPECT_EQ(world.Said("m_TitleLabel"), Texts::Translate("CommonTitleNotice"));
    const std::string english = world.Said("m_NoticeLabel");
    EXPECT_EQ(english, Texts::Translate("CommonMsgQuit"));
    (void)Texts::SetLanguage("German");
    EXPECT_NE(world.Said("m_NoticeLabel"), english);
    EXPECT_EQ(world.Said("m_NoticeLabel"), Texts::Translate("CommonMsgQuit"));
    (void)Texts::SetLanguage("English");

    world.Screens().SetNoticeError(987654);  // in the same popup
    EXPECT_EQ(world.Said("m_NoticeLabel"), "Error_987654");
    EXPECT_EQ(world.Said("m_TitleLabel"), Texts::Translate("CommonTitleSorry"));
    world.Screens().SetNoticePopup("Hello", "Title", NoticeType::None, Buttons::Ok);
    EXPECT_EQ(world.Said("m_TitleLabel") + world.Said("m_NoticeLabel"), "TitleHello");
    world.popup->OutNow();
    world.Step();
    EXPECT_FALSE(UIPopupPanelManager::CurrentMainPopupPanel()) << "opened once, refilled twice";
}

TEST(Notices, ThatAreWaitedForHaveATitleToo) {
    NoticeWorld world;
    world.Screens().AskError(987654, world.Deliver('x'));
    EXPECT_EQ(world.Said("m_TitleLabel"), Texts::Translate("CommonTitleSorry"));
    world.Screens().Ask({.msg = "Hello", .title = "Title"});
    EXPECT_EQ(world.Said("m_TitleLabel"), "Title");
}

TEST(Notices, AnAnswerMayOpenTheNext) {
    NoticeWorld world;
    world.Screens().SetNoticePopup("First", NoticeType::None, Buttons::Ok, world.Deliver('x'));
    world.Screens().SetNoticePopup("Second", NoticeType::None, Buttons::Ok, [&] {
        world.Screens().SetNoticePopup("Third", NoticeType::None, Buttons::Ok, world.Deliver('3'));
    });
    world.touch.Wait(0.5f);
    EXPECT_TRUE(world.touch.Tap(world.popup->m_CenterOkBtn));
    world.touch.Wait(0.5f);
    EXPECT_EQ(world.Said("m_NoticeLabel"), "Third");
    EXPECT_TRUE(world.touch.Tap(world.popup->m_CenterOkBtn));
    EXPECT_EQ(world.told, "3");
}

// -- the touch defence

TEST(TouchDefence, HoldsBackAllThatIsOpen) {
    ScreenWorld world;
    Ref<Sheet> sheet = world.Make("", 11);
    UIPopupPanelManager::PlayPopup(sheet, SILENTLY);
    EXPECT_TRUE(world.touch.Tap(sheet->button));
    world.Screens().OpenTouchDefence();
    EXPECT_FALSE(world.touch.Tap(sheet->button));
    world.touch.Strike(Key::Escape);
    EXPECT_EQ(sheet->Told(), "I");
    world.Screens().CloseTouchDefence();
    EXPECT_TRUE(world.touch.Tap(sheet->button));
}

TEST(TouchDefence, LetsThroughWhatOpensUnderIt) {
    NoticeWorld world;
    Ref<Sheet> before = world.Make("", 11), after = world.Make("", 11);
    UIPopupPanelManager::PlayPopup(before, SILENTLY);
    world.Screens().OpenTouchDefence();
    UIPopupPanelManager::PlayPopup(after, SILENTLY);
    after->button->SetLocalPosition({300, 0, 0});
    EXPECT_TRUE(world.touch.Tap(after->button));
    EXPECT_FALSE(world.touch.Tap(before->button)) << "the rest stays held back";
    after->OutNow();
    world.Step();
    EXPECT_FALSE(world.touch.Tap(before->button));

    world.Screens().SetNoticeError(1);
    world.touch.Wait(0.5f);
    world.Screens().OpenTouchDefence();  // a new wait holds back the notice, too
    EXPECT_FALSE(world.touch.Tap(world.popup->m_CenterOkBtn));
    world.Screens().SetNoticeError(2);  // until it has something to say
    world.touch.Wait(0.5f);             // a faster tap would count as the second of a double tap
    EXPECT_TRUE(world.touch.Tap(world.popup->m_CenterOkBtn));
    EXPECT_TRUE(world.Screens().IsTouchDefence());
    world.Screens().CloseTouchDefence();
    EXPECT_TRUE(world.touch.Tap(before->button));
}

TEST(TouchDefence, EndsWhenItsTimeIsUp) {
    ScreenWorld world;
    UIPopupPanelManager& screens = world.Screens();
    int told = 0;
    const auto isUpAfter = [&](float seconds) {
        world.touch.Wait(seconds);
        return screens.IsTouchDefence();
    };
    screens.OpenTouchDefence(1);
    screens.SetInvokeTouchDefenceDelegate([&] { ++told; });
    EXPECT_TRUE(isUpAfter(0.8f));
    screens.OpenTouchDefence(1);  // counts from now
    EXPECT_TRUE(isUpAfter(0.8f));
    EXPECT_FALSE(isUpAfter(0.3f));
    EXPECT_EQ(told, 1);
    screens.OpenTouchDefence(1);
    screens.SetInvokeTouchDefenceDelegate([&] { ++told; });
    screens.OpenTouchDefence();  // leaves the earlier end pending, without its call
    EXPECT_FALSE(isUpAfter(1.1f));
    EXPECT_EQ(told, 1);
}

TEST(TouchDefence, DarkensTheScreenAfterAWhile) {
    ScreenWorld world;
    UIPopupPanelManager& screens = world.Screens();
    Ref<UserTouchDefence> overlay = world.Root()->Below<UserTouchDefence>();
    ASSERT_TRUE(overlay);
    const auto isDark = [&] { return overlay->m_goBlackBack->IsActive(); };
    screens.SetInputDefenceBlackBack(true, 0, 1);
    world.touch.Wait(0.9f);
    EXPECT_FALSE(isDark());
    screens.CloseTouchDefence();
    world.touch.Wait(0.3f);
    EXPECT_FALSE(isDark());

    screens.SetInputDefenceBlackBack(true, 0, 1);
    world.touch.Wait(1.05f);
    EXPECT_TRUE(isDark());
    EXPECT_NEAR(overlay->Back->tint.a, 180 / 255.f, 1e-4f);
    std::string seen = Read(overlay->Label->Host());
    for (int i = 0; i < 4; ++i) {
        world.touch.Wait(0.53f);
        seen += "|" + Read(overlay->Label->Host());
    }
    EXPECT_EQ(seen, "Loading...|Loading|Loading.|Loading..|Loading...");
    screens.SetInputDefenceBlackBack(false, 0, 1);
    EXPECT_FALSE(isDark());
    EXPECT_TRUE(screens.IsTouchDefence());
    screens.CloseTouchDefence();
    EXPECT_EQ(overlay->Back->tint, (Color{0, 0, 0, 1}));
}

TEST(WaitPopup, CountsItsDotsAndIgnoresTheBackKey) {
    ScreenWorld world;
    world.Screens().PlayWaitPopup("Wait");
    world.touch.Wait(0.7f);
    world.Screens().PlayWaitPopup("Wait");
    Ref<PanelWaitPopup> popup = PrefabManager::Get<PanelWaitPopup>();
    std::string seen = Read(popup->labelText->Host());
    world.touch.Wait(0.5f);
    for (int i = 0; i < 4; ++i) {
        world.touch.Wait(1);
        seen += "|" + Read(popup->labelText->Host());
    }
    EXPECT_EQ(seen, "Wait.|Wait..|Wait...|Wait.|Wait..");
    world.touch.Strike(Key::Escape);
    EXPECT_TRUE(popup->IsActive());
    world.Screens().StopWaitPopup();
    EXPECT_FALSE(popup->IsActive());
    world.Screens().StopWaitPopup();
}

TEST(Questions, ComeBackUntilTheyAreAnswered) {
    NoticeWorld world;
    world.Screens().Ask({.msg = "Connection lost", .okCallback = world.Deliver('l')});
    world.Screens().SetNoticePopup("No gold", NoticeType::None, Buttons::Ok, world.Deliver('g'));
    for (const char* said : {"No gold", "Connection lost"}) {
        world.touch.Wait(0.5f);
        EXPECT_EQ(world.Said("m_NoticeLabel"), said);
        EXPECT_TRUE(world.touch.Tap(world.popup->m_CenterOkBtn));
    }
    world.touch.Wait(0.5f);
    EXPECT_FALSE(world.popup->IsActive());
    EXPECT_EQ(world.told, "gl");
}

TEST(Questions, AreWithdrawnWhenNobodyWaitsAnyMore) {
    NoticeWorld world;
    const int search = world.Screens().Ask(
        {.msg = "Searching", .btnType = Buttons::CenterCancel, .cancelCallback = world.Deliver('c')});
    world.touch.Wait(0.5f);
    world.touch.Strike(Key::Escape);  // says nothing here
    world.touch.Wait(0.5f);
    EXPECT_TRUE(world.popup->IsActive());
    world.Screens().Withdraw(search);
    world.touch.Wait(0.5f);
    EXPECT_FALSE(world.popup->IsActive());

    world.Screens().SetNoticePopup("No gold", NoticeType::None, Buttons::Ok);
    world.Screens().Withdraw(search);  // is no other notice's business
    EXPECT_TRUE(world.popup->IsActive());
    EXPECT_EQ(world.told, "");
}
