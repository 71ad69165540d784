// The dialog for errors and questions, the overlay that blocks touches, and the wait popup.
#include "core/flag.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/panel_wait_popup.h"
#include "game/screens/user_touch_defence.h"
#include "screen_world.h"
#include "ui/texts.h"

using Buttons = NoticeButtonType;

namespace {
// Adds the shared notice popup to a ScreenWorld and records callbacks as letters. The base class
// is constructed first, so the screens are initialized before the popup is fetched. Every notice
// in these tests refills this one popup, so the reference stays valid throughout a test.
class NoticeWorld : public ScreenWorld {
public:
    Ref<PanelCommonPopup> popup = Screens().panelCommonPopup();
    std::string answers;
    // Each run appends its letter, so the string shows the order of the callbacks and also whether
    // one ran twice. The callback keeps a pointer to this object and must not outlive it.
    std::function<void()> AnswerCallback(char letter) {
        return [this, letter] { answers += letter; };
    }
    std::string TextOf(const char* widget) { return Read(FindByField(popup, widget)); }
};
}  // namespace

// For each set of buttons, checks which buttons are visible, what each answers and what the back
// key answers. With OkClose, the back key closes the notice without running either callback, hence
// the empty string.
TEST(Notices, EachButtonRunsItsCallbackOnlyOnce) {
    struct {
        Buttons buttons;
        std::vector<std::pair<const char*, const char*>> answers;  // visible buttons and their answers
        const char* backKeyAnswer;
    } cases[] = {
        {Buttons::Ok, {{"m_CenterOkBtn", "y"}}, "y"},
        {Buttons::CancelOk, {{"m_RightOkBtn", "y"}, {"m_LeftCancel", "n"}}, "n"},
        {Buttons::OkClose, {{"m_CenterOkBtn", "y"}, {"m_btnClose", "n"}}, ""},
        {Buttons::CenterCancel, {{"m_CenterCancelBtn", "n"}}, "n"},
    };
    NoticeWorld world;
    const auto ask = [&](Buttons buttons) {
        world.answers = "";
        world.Screens().SetNoticePopup("Ready?", NoticeType::None, buttons, world.AnswerCallback('y'),
                                       world.AnswerCallback('n'));
        // A tap shortly after a notice was filled is ignored, so wait until the buttons accept
        // taps.
        world.touch.Wait(0.5f);
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(int(test.buttons));
        ask(test.buttons);
        // The loop below taps every listed button successfully. If the count matches as well, no
        // unlisted button can be visible.
        int visibleButtonCount = 0;
        for (const char* name : {"m_btnClose", "m_CenterOkBtn", "m_RightOkBtn", "m_LeftCancel", "m_CenterCancelBtn"})
            visibleButtonCount += FindByField(world.popup, name)->IsActive();
        EXPECT_EQ(visibleButtonCount, int(test.answers.size()));
        for (const auto& [button, answer] : test.answers) {
            ask(test.buttons);
            EXPECT_TRUE(world.touch.Tap(FindByField(world.popup, button))) << button;
            // Clicks again after the tap has closed the popup. The click is sent directly because
            // a hidden button can't be tapped. If the callback were still set, the answers would
            // be "yy" instead of "y".
            world.popup->OnClickFunction(FindByField(world.popup, button));
            EXPECT_EQ(world.answers, answer) << button;
            EXPECT_FALSE(world.popup->IsActive());
        }
        ask(test.buttons);
        world.touch.PressKey(Key::Escape);
        EXPECT_EQ(world.answers, test.backKeyAnswer);
        EXPECT_FALSE(world.popup->IsActive());
    }
}

TEST(Notices, IgnoreTapsMeantForThePreviousNotice) {
    NoticeWorld world;
    const auto ask = [&](char answer) {
        world.Screens().SetNoticePopup("Ready?", NoticeType::None, Buttons::Ok, world.AnswerCallback(answer));
    };
    // Has no result to check, because the recorded answers tell whether the tap counted.
    const auto tapAtOnce = [&] {
        world.touch.Touch(PixelOf(FindByField(world.popup, "m_CenterOkBtn")));
        world.touch.Release();
    };
    ask('a');
    world.touch.Wait(1);
    ask('b');  // reuses the popup
    world.touch.Wait(0.1f);
    tapAtOnce();
    // The tap came 0.1 s after the second notice replaced the first, so it may have been meant for
    // the first. It must answer neither: 'a' was dropped with its notice, and 'b' still waits.
    EXPECT_EQ(world.answers, "");
    world.touch.Wait(1);
    tapAtOnce();
    EXPECT_EQ(world.answers, "b");

    // The callback refills the popup while the tap is being handled, so the second tap of a double
    // tap lands on the button of notice 'd'.
    world.Screens().SetNoticePopup("One more?", NoticeType::None, Buttons::Ok, [&] { ask('d'); });
    world.touch.Wait(1);
    tapAtOnce();
    tapAtOnce();  // a double tap
    // A 'd' here would mean that the second tap answered a notice that the player had no time to
    // read. The popup stays open because that notice is still unanswered.
    EXPECT_EQ(world.answers, "b");
    EXPECT_TRUE(world.popup->IsActive());
}

TEST(Notices, ShowTheTextsOfTheirType) {
    NoticeWorld world;
    (void)Texts::SetLanguage("English");
    // No text is passed, so both the title and the message come from the notice type.
    world.Screens().SetNoticePopup(NoticeType::Quit, Buttons::CancelOk);
    EXPECT_EQ(world.TextOf("m_TitleLabel"), Texts::Translate("CommonTitleNotice"));
    const std::string englishText = world.TextOf("m_NoticeLabel");
    EXPECT_EQ(englishText, Texts::Translate("CommonMsgQuit"));
    (void)Texts::SetLanguage("German");
    // The open notice follows the change of language without being filled again. The texts must
    // differ, or else the next check would also pass with a label that was never updated.
    EXPECT_NE(world.TextOf("m_NoticeLabel"), englishText);
    EXPECT_EQ(world.TextOf("m_NoticeLabel"), Texts::Translate("CommonMsgQuit"));
    (void)Texts::SetLanguage("English");

    world.Screens().SetNoticeError(987654);  // reuses the popup
    // For an error number without a text of its own, the label shows the key itself.
    EXPECT_EQ(world.TextOf("m_NoticeLabel"), "Error_987654");
    EXPECT_EQ(world.TextOf("m_TitleLabel"), Texts::Translate("CommonTitleSorry"));
    world.Screens().SetNoticePopup("Hello", "Title", NoticeType::None, Buttons::Ok);
    EXPECT_EQ(world.TextOf("m_TitleLabel") + world.TextOf("m_NoticeLabel"), "TitleHello");
    // The popup was filled three times by now. If each filling had left its own entry in the
    // stack, one closing would leave the others behind.
    world.popup->OutNow();
    world.Step();
    EXPECT_FALSE(UIPopupPanelManager::CurrentMainPopupPanel())
        << "one closing must be enough, however often the notice was refilled";
}

// Covers the two ways to ask: an error to confirm gets the same title as an error notice, and a
// question can bring its own. The second question takes over the popup at once, although the first
// is unanswered.
TEST(Notices, QuestionsHaveATitle) {
    NoticeWorld world;
    world.Screens().AskToConfirmError(987654, world.AnswerCallback('x'));
    EXPECT_EQ(world.TextOf("m_TitleLabel"), Texts::Translate("CommonTitleSorry"));
    world.Screens().Ask({.msg = "Hello", .title = "Title"});
    EXPECT_EQ(world.TextOf("m_TitleLabel"), "Title");
}

// The tap on "Second" refills the popup from within its own click handling, so closing the
// answered notice must not close "Third" too. The final "3" also shows that the callback of the
// replaced "First" never ran.
TEST(Notices, CanOpenTheNextOneFromTheirCallback) {
    NoticeWorld world;
    world.Screens().SetNoticePopup("First", NoticeType::None, Buttons::Ok, world.AnswerCallback('x'));
    world.Screens().SetNoticePopup("Second", NoticeType::None, Buttons::Ok, [&] {
        world.Screens().SetNoticePopup("Third", NoticeType::None, Buttons::Ok, world.AnswerCallback('3'));
    });
    world.touch.Wait(0.5f);
    EXPECT_TRUE(world.touch.Tap(world.popup->m_CenterOkBtn));
    world.touch.Wait(0.5f);
    EXPECT_EQ(world.TextOf("m_NoticeLabel"), "Third");
    EXPECT_TRUE(world.touch.Tap(world.popup->m_CenterOkBtn));
    EXPECT_EQ(world.answers, "3");
}

// The question whether to quit appears without the animation in which the notice before it was interrupted.
TEST(Notices, QuestionWhetherToQuitHasItsFullSizeAtOnce) {
    NoticeWorld world;
    world.Screens().SetNoticeError(1);
    // Three frames are only 0.05 s, so the notice is still in its opening animation.
    world.Step(3);
    world.touch.PressKey(Key::Escape);
    world.Screens().AskToQuit();
    // An interrupted opening clip could leave the window at a partial scale, which no running clip
    // would correct any more.
    EXPECT_EQ(world.popup->Host()->Find("window")->LocalScale(), Vector3(1));
    EXPECT_FALSE(world.popup->m_ani->IsPlaying());
}

// -- the touch defence

TEST(TouchDefence, BlocksAllOpenScreens) {
    ScreenWorld world;
    Ref<Sheet> sheet = world.AddSheet("", 11);
    UIPopupPanelManager::PlayPopup(sheet, SILENTLY);
    EXPECT_TRUE(world.touch.Tap(sheet->button));
    world.Screens().OpenTouchDefence();
    EXPECT_FALSE(world.touch.Tap(sheet->button));
    world.touch.PressKey(Key::Escape);
    // The only letter is from the opening. A 'b' would mean that the back key got past the
    // overlay.
    EXPECT_EQ(sheet->TakeCalls(), "I");
    world.Screens().CloseTouchDefence();
    EXPECT_TRUE(world.touch.Tap(sheet->button));
}

// Opening a popup lifts it above the overlay, while everything that was open before stays blocked.
// The same holds for the notice popup, although it is reused: each new notice lifts it again, and
// each new defence covers it again.
TEST(TouchDefence, AllowsPopupsThatOpenLater) {
    NoticeWorld world;
    Ref<Sheet> firstSheet = world.AddSheet("", 11), secondSheet = world.AddSheet("", 11);
    UIPopupPanelManager::PlayPopup(firstSheet, SILENTLY);
    world.Screens().OpenTouchDefence();
    UIPopupPanelManager::PlayPopup(secondSheet, SILENTLY);
    // Both buttons start at the same place. Moving this one by 300, more than their width of 200,
    // makes sure that the tap for the first sheet can't hit the second.
    secondSheet->button->SetLocalPosition({300, 0, 0});
    EXPECT_TRUE(world.touch.Tap(secondSheet->button));
    EXPECT_FALSE(world.touch.Tap(firstSheet->button)) << "the rest must stay blocked";
    secondSheet->OutNow();
    world.Step();
    EXPECT_FALSE(world.touch.Tap(firstSheet->button));

    world.Screens().SetNoticeError(1);
    world.touch.Wait(0.5f);
    world.Screens().OpenTouchDefence();  // a new wait blocks the notice, too
    EXPECT_FALSE(world.touch.Tap(world.popup->m_CenterOkBtn));
    world.Screens().SetNoticeError(2);  // a new notice can be answered
    world.touch.Wait(0.5f);
    EXPECT_TRUE(world.touch.Tap(world.popup->m_CenterOkBtn));
    // Answering a notice above the overlay doesn't end the defence. Only the call below frees the
    // first sheet.
    EXPECT_TRUE(world.Screens().IsTouchDefence());
    world.Screens().CloseTouchDefence();
    EXPECT_TRUE(world.touch.Tap(firstSheet->button));
}

// Opening with a time restarts the delay and keeps the callback; opening without a time keeps the
// delay and drops the callback.
TEST(TouchDefence, EndsWhenItsTimeIsUp) {
    ScreenWorld world;
    UIPopupPanelManager& screens = world.Screens();
    int callbackCount = 0;
    const auto isBlockedAfter = [&](float seconds) {
        world.touch.Wait(seconds);
        return screens.IsTouchDefence();
    };
    screens.OpenTouchDefence(1);
    screens.SetInvokeTouchDefenceDelegate([&] { ++callbackCount; });
    EXPECT_TRUE(isBlockedAfter(0.8f));
    screens.OpenTouchDefence(1);  // starts a new delay of one second
    EXPECT_TRUE(isBlockedAfter(0.8f));
    // The restart came after 0.8 s, so the defence ends at 1.8 s. It is still there at 1.6 s and
    // gone at 1.9 s.
    EXPECT_FALSE(isBlockedAfter(0.3f));
    EXPECT_EQ(callbackCount, 1);
    screens.OpenTouchDefence(1);
    screens.SetInvokeTouchDefenceDelegate([&] { ++callbackCount; });
    screens.OpenTouchDefence();  // the running delay continues, but its callback is removed
    EXPECT_FALSE(isBlockedAfter(1.1f));
    EXPECT_EQ(callbackCount, 1);
}

TEST(TouchDefence, DarkensTheScreenAfterADelay) {
    ScreenWorld world;
    UIPopupPanelManager& screens = world.Screens();
    Ref<UserTouchDefence> overlay = world.Root()->Below<UserTouchDefence>();
    ASSERT_TRUE(overlay);
    const auto isDark = [&] { return overlay->m_goBlackBack->IsActive(); };
    screens.SetInputDefenceBlackBack(true, 0, 1);
    world.touch.Wait(0.9f);
    EXPECT_FALSE(isDark());
    // Closing must also cancel the pending darkening: at 0.9 + 0.3 = 1.2 s the delay of one second
    // would have passed.
    screens.CloseTouchDefence();
    world.touch.Wait(0.3f);
    EXPECT_FALSE(isDark());

    screens.SetInputDefenceBlackBack(true, 0, 1);
    world.touch.Wait(1.05f);
    EXPECT_TRUE(isDark());
    EXPECT_NEAR(overlay->Back->tint.a, 180 / 255.f, 1e-4f);
    std::string shownTexts = Read(overlay->Label->Host());
    // The text changes about every half second, so each sample sees the next one. There are four
    // texts, and the fifth sample is back at the first.
    for (int i = 0; i < 4; ++i) {
        world.touch.Wait(0.53f);
        shownTexts += "|" + Read(overlay->Label->Host());
    }
    EXPECT_EQ(shownTexts, "Loading...|Loading|Loading.|Loading..|Loading...");
    // Takes away only the darkness; touches stay blocked until the defence is closed, which also
    // resets the tint to opaque black.
    screens.SetInputDefenceBlackBack(false, 0, 1);
    EXPECT_FALSE(isDark());
    EXPECT_TRUE(screens.IsTouchDefence());
    screens.CloseTouchDefence();
    EXPECT_EQ(overlay->Back->tint, (Color{0, 0, 0, 1}));
}

TEST(WaitPopup, AnimatesItsDotsAndIgnoresTheBackKey) {
    ScreenWorld world;
    world.Screens().PlayWaitPopup("Wait");
    world.touch.Wait(0.7f);
    // Starts the dots again from one. Without the restart, the 0.7 s that have passed would shift
    // the later samples, and the first of them would already show three dots.
    world.Screens().PlayWaitPopup("Wait");
    Ref<PanelWaitPopup> popup = PrefabManager::Get<PanelWaitPopup>();
    std::string shownTexts = Read(popup->labelText->Host());
    // The dots change once a second. Half a second of offset puts each sample midway between two
    // changes, at 1.5 s, 2.5 s and so on.
    world.touch.Wait(0.5f);
    for (int i = 0; i < 4; ++i) {
        world.touch.Wait(1);
        shownTexts += "|" + Read(popup->labelText->Host());
    }
    EXPECT_EQ(shownTexts, "Wait.|Wait..|Wait...|Wait.|Wait..");
    world.touch.PressKey(Key::Escape);
    EXPECT_TRUE(popup->IsActive());
    world.Screens().StopWaitPopup();
    EXPECT_FALSE(popup->IsActive());
    // The popup is hidden already; a second stop must be tolerated.
    world.Screens().StopWaitPopup();
}

// Unlike a plain notice, which is lost when another replaces it, a question is kept until it is
// answered. The notice is answered first and then the question returns, hence "gl".
TEST(Questions, AreShownAgainAfterANoticeThatReplacedThem) {
    NoticeWorld world;
    world.Screens().Ask({.msg = "Connection lost", .okCallback = world.AnswerCallback('l')});
    world.Screens().SetNoticePopup("No gold", NoticeType::None, Buttons::Ok, world.AnswerCallback('g'));
    for (const char* notice : {"No gold", "Connection lost"}) {
        world.touch.Wait(0.5f);
        EXPECT_EQ(world.TextOf("m_NoticeLabel"), notice);
        EXPECT_TRUE(world.touch.Tap(world.popup->m_CenterOkBtn));
    }
    world.touch.Wait(0.5f);
    EXPECT_FALSE(world.popup->IsActive());
    EXPECT_EQ(world.answers, "gl");
}

TEST(Questions, CanBeWithdrawn) {
    NoticeWorld world;
    // The number identifies the question for a later withdrawal. Withdrawing closes the popup
    // without running the cancel callback, so the answers stay empty to the end.
    const int questionNumber = world.Screens().Ask(
        {.msg = "Searching", .btnType = Buttons::OkClose, .cancelCallback = world.AnswerCallback('c')});
    world.touch.Wait(0.5f);
    world.touch.PressKey(Key::Escape);  // the back key doesn't answer this question
    world.touch.Wait(0.5f);
    EXPECT_TRUE(world.popup->IsActive());
    world.Screens().WithdrawQuestion(questionNumber);
    world.touch.Wait(0.5f);
    EXPECT_FALSE(world.popup->IsActive());

    world.Screens().SetNoticePopup("No gold", NoticeType::None, Buttons::Ok);
    world.Screens().WithdrawQuestion(questionNumber);  // doesn't affect other notices
    EXPECT_TRUE(world.popup->IsActive());
    EXPECT_EQ(world.answers, "");
}
