// Consents, legal texts and the question for a rating.
#include "game/lobby/progression/panel_date_popup.h"
#include "game/lobby/progression/panel_gdpr_privacy_popup.h"
#include "game/lobby/progression/panel_gdpr_targeted_ad_popup.h"
#include "game/lobby/progression/panel_option_privacy_popup.h"
#include "game/lobby/progression/panel_rate_popup.h"
#include "game/lobby/progression/panel_terms_popup.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/presentation/audio_manager.h"
#include "io/preferences.h"
#include "tests/game/look.h"
#include "tests/game/popup_world.h"
#include "tests/platform/until.h"

// Opens consent, terms, rating and date popups, operates them by touch and the Escape key, and
// checks what the game sends, saves or calls. Server answers are delivered by the test, since
// PopupWorld has no server of its own; requests are collected with Take. Calls to the device or
// the store end up in the world's services, where their results can also be set. The long texts
// are read by dragging: ReadToTheEnd joins the pages that VisibleLines returns, and WordsOf makes
// them comparable with the text files.
TEST(PrivacyPolicy, CanBeScrolledAndConfirmed) {
    PopupWorld world;
    world.LogIn();
    Ref<PanelGdprPrivacyPopup> popup = world.Open<PanelGdprPrivacyPopup>();
    const Ref<CustomUIWrapContent> termsList = popup->wrapContentsTerms;
    // The text is split into entries after the popup has opened. The entries are objects named by
    // their index, so "0" can be looked up only after this wait.
    ASSERT_TRUE(Until(*world.world, [&] { return termsList->maxIndex > 20; }));
    const std::string firstText = Read(termsList->Host()->Find("0"));
    EXPECT_FALSE(firstText.empty());
    // A quick swipe lets the list run on, so it gets two seconds to come to rest.
    world.touch.Swipe({500, 380}, {500, 460}, 0.1f);
    world.Run(2);
    EXPECT_FALSE(termsList->Host()->Find("0")) << "entries that were scrolled away must be removed";

    world.touch.Tap(popup->btnOk);  // has no effect until the player ticks the notice
    world.touch.PressKey(Key::Escape);
    EXPECT_TRUE(world.touch.Tap(popup->btnReadNotice));
    world.touch.Tap(popup->btnOk);
    const auto requests = world.Take<CPData_UpdatePrivacyPolicyReq>();
    // One request in total shows that neither the first tap on OK nor the Escape key has sent
    // anything.
    ASSERT_EQ(requests.size(), 1u);
    // Year 1 and month 1 give 1 * 100 + 1 = 101, the value of an unset date.
    EXPECT_EQ(requests[0].BirthOfYear * 100 + requests[0].BirthOfMonth, 101)
        << "the request must contain no date, since none was asked for";
    world.Deliver(CPData_UpdatePrivacyPolicyAck{});
    world.Run(1);
    EXPECT_FALSE(popup->IsActive()) << "the popup must close when the server has accepted the answer";
}

TEST(PrivacyPolicy, AsksChildrenForTheirMonthOfBirth) {
    PopupWorld world;
    world.LogIn();
    Ref<PanelGdprPrivacyPopup> popup = world.Open<PanelGdprPrivacyPopup>();
    // Lets the device's date picker succeed; it returns the date that is set in services->date.
    world.services->On("handset.PickDate").otherwise = Outcome::Success;
    world.touch.Tap(popup->btnReadNotice);
    world.touch.Tap(popup->btnCheckUnder16);
    // With the box for players under 16 ticked, the popup can't go on before a date has been
    // chosen.
    EXPECT_FALSE(popup->Proceed());
    // The ticked box and the date must agree: a birth in 2009 is too early for a player under 16
    // and blocks the popup, while 2012 is accepted. The accepted year comes last, because the
    // request below is sent with it.
    for (const auto& [year, isChild] : {std::pair(2009, false), {2012, true}}) {
        world.services->date = DateTime::Of(year, 12, 24);
        EXPECT_TRUE(world.touch.Tap(popup->btnDateOfBirth));
        world.Run(0.1f);
        EXPECT_EQ(popup->Proceed(), isChild) << year;
        EXPECT_TRUE(popup->labelDateOfBirth->Host()->IsActive());
        EXPECT_EQ(popup->labelDateOfBirth->text, "December " + std::to_string(year))
            << "the label must show the date that was chosen";
    }
    world.touch.Tap(popup->btnOk);
    const auto requests = world.Take<CPData_UpdatePrivacyPolicyReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_TRUE(requests[0].IsUnderAge16);
    // The choice was December 2012. The next month is January 2013, so the year has to change too:
    // 2013 * 100 + 1 = 201301.
    EXPECT_EQ(requests[0].BirthOfYear * 100 + requests[0].BirthOfMonth, 201301)
        << "the request must name the first day of the next month";
}

TEST(TargetedAds, SecondTapOnOkDoesNotRunTheCallbackAgain) {
    PopupWorld world;
    world.LogIn();
    Ref<PanelGdprTargetedAdPopup> popup = PrefabManager::Get<PanelGdprTargetedAdPopup>();
    for (const bool isRefused : {false, true}) {
        int callCount = 0;
        // The callback is set again in each round, since the popup doesn't keep it after an
        // answer.
        popup->SetCallback(PanelGdprTargetedAdPopup::NOT_BEFORE_VIDEO, {nullptr, [&] { ++callCount; }});
        world.Open<PanelGdprTargetedAdPopup>();
        world.touch.Tap(popup->btnOk);
        world.touch.Tap(popup->btnOk);
        // The second tap comes before the first answer, so both are sent. The callback must be
        // limited when the answers arrive and not when the button is tapped.
        EXPECT_EQ(world.Take<CPData_UpdateTargetedAdReq>().size(), 2u);
        for (int i = 0; i < 2; ++i)
            world.Deliver(
                CPData_UpdateTargetedAdAck{.Result = isRefused ? EErrorCode::NOT_ENOUGH_GOLD : EErrorCode::SUCCESS});
        // Two successful answers run the callback once, two refusals not at all.
        EXPECT_EQ(callCount, isRefused ? 0 : 1);
        // The first round has already given the consent, so the second one checks that a refusal
        // doesn't take it away.
        EXPECT_TRUE(AccountManager::Instance().IsAllowTargetedAd());
        world.Run(1);
        EXPECT_FALSE(popup->IsActive());
    }
}

TEST(TargetedAds, AskForConsentBeforeTheFirstVideo) {
    PopupWorld world;
    AudioManager::Instance().Init();
    // The video ends at once, so a missing reward below can only mean that the popup is holding it
    // back.
    world.services->On("adverts.Show").delaySeconds = 0;
    world.LogIn();
    // The privacy policy is already accepted and the player is not under 16, which leaves the
    // consent to targeted ads as the only open question.
    world.Deliver(CPData_NotifyPrivacyPolicyInfo{
        .PrivacyPolicy = {.IsEnablePrivacyPolicy = true, .IsCheckPrivacyPolicy = true, .IsUnderAge16 = false}});
    int rewardCount = 0;
    AdsManager::Instance().Show({nullptr, [&] { ++rewardCount; }});
    const Ref<PanelGdprTargetedAdPopup> popup = PrefabManager::Get<PanelGdprTargetedAdPopup>();
    ASSERT_TRUE(popup->IsActive());
    world.Run(0.1f);
    EXPECT_EQ(rewardCount, 0);
    EXPECT_TRUE(world.touch.Tap(popup->btnOk));
    const auto requests = world.Take<CPData_UpdateTargetedAdReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_TRUE(requests[0].IsAllowTargetedAd);
    // The server's answer lets the waiting video start, and the reward follows without another
    // call to Show.
    world.Deliver(CPData_UpdateTargetedAdAck{});
    world.Run(1);
    EXPECT_EQ(rewardCount, 1);
    EXPECT_FALSE(popup->IsActive());
}

// Both consents link to the privacy notice.
TEST(Consents, OpenThePrivacyNoticeAtATouchOfTheLink) {
    PopupWorld world;
    world.LogIn();
    // The place of the link depends on the layout of the text, so this searches a grid of 8 pixels
    // around the label's centre, up to 400 pixels to the sides and 80 up and down. It touches the
    // first link found; if there is none, nothing is called and the check afterwards fails.
    const auto touchLink = [&](const Label& text) {
        const Vector2 center = PixelOf(text.Host());
        for (float y = -80; y <= 80; y += 8)
            for (float x = -400; x <= 400; x += 8)
                if (const Vector2 pixel = center + Vector2(x, y); !text.LinkAt(pixel).empty()) {
                    world.touch.Touch(pixel);
                    return world.touch.Release();
                }
    };
    const auto expectNotice = [&](const Maybe<Label>& text) {
        touchLink(*text);
        EXPECT_TRUE(world.services->calls.back().ends_with("/download/texts/privacy_notice_english.txt"))
            << world.services->calls.back();
        // The empty entry becomes the last call, so the next check can't pass with the call made
        // by the previous popup.
        world.services->calls.emplace_back();
    };
    const auto privacy = world.Open<PanelGdprPrivacyPopup>();
    expectNotice(privacy->labelText);
    // The first popup has to be gone before the second one opens, or it could take the touch.
    privacy->OutNow();
    const auto adverts = world.Open<PanelGdprTargetedAdPopup>();
    Look(*world.world, "targeted-adverts");
    expectNotice(adverts->labelText);
}

TEST(Terms, CanBeAcceptedWhenTheFirstTwoBoxesAreTicked) {
    PopupWorld world;
    world.LogIn();
    Ref<PanelTermsPopup> popup = world.Open<PanelTermsPopup>();
    EXPECT_NE(popup->textListTerms->label->text, "");
    world.touch.Tap(popup->btnOk);
    EXPECT_TRUE(popup->IsActive());
    // Ticks all items but the second, which is one of the two that are required.
    for (const int item : {0, 2, 3}) EXPECT_TRUE(world.touch.Tap(popup->termItems[size_t(item)]->btnCheck));
    world.touch.PressKey(Key::Escape);
    EXPECT_TRUE(popup->IsActive());
    EXPECT_FALSE(popup->objSelectAll->IsActive());
    world.touch.Tap(popup->termItems[1]->btnCheck);
    EXPECT_TRUE(popup->objSelectAll->IsActive());
    // With all items ticked, the button clears them all, so the popup can't go on. The next tap
    // ticks them all again.
    world.touch.Tap(popup->btnSelectAll);
    EXPECT_FALSE(popup->Proceed());
    world.touch.Tap(popup->btnSelectAll);
    // The fourth item is optional, so OK must still work without it.
    world.touch.Tap(popup->termItems[3]->btnCheck);
    // Ticking alone saves nothing; the value is written only on OK.
    EXPECT_EQ(Preferences::GetInt("Terms"), 0);
    EXPECT_TRUE(world.touch.Tap(popup->btnOk));
    EXPECT_EQ(Preferences::GetInt("Terms"), 1);
    EXPECT_FALSE(popup->IsActive());
    std::string sentSettings;
    for (const auto& request : world.Take<CPData_UpdateConfigReq>())
        sentSettings += Format("{0}:{1} ", int(request.Configkey), int(request.ConfigValue));
    // The two optional items are sent: the third is ticked and gives 1, the fourth is not and
    // gives 0. Each entry ends with a space.
    EXPECT_EQ(sentSettings, "2:1 3:0 ");
}

// Returns the lines of a long text that a player sees at the moment, from top to bottom.
static std::vector<std::string> VisibleLines(const Ref<Object>& list) {
    // A TextList keeps just the lines on show in its one label. Other lists have a label for each
    // entry and are cut off by the window of the layer above them, which the rest of this function
    // handles.
    if (const Ref<TextList> textList = list->Get<TextList>()) return Split(textList->label->text, "\n");
    const Ref<DrawLayer> layer = list->Above<DrawLayer>();
    const Rect window = layer->Window();
    // Heights grow upwards, so the descending order puts the top line first.
    std::map<float, std::string, std::greater<>> linesByHeight;
    for (const Ref<Label>& label : list->AllBelow<Label>(ONLY_SHOWN)) {
        const float top = layer->Host()->ToLocal(label->Host()->Position()).y;
        // Counts only lines that are completely inside the window, with a tolerance of 1 for
        // rounding. In a window from -100 to 100, a line of height 30 with its top at 100.5 is
        // included, while one with its top at -80 ends at -110 and is left out until the text is
        // dragged further.
        if (top < window.y + window.height + 1 && top - float(label->height) > window.y - 1)
            linesByHeight[top] = label->text;
    }
    std::vector<std::string> lines;
    for (const auto& [height, line] : linesByHeight) lines.push_back(line);
    return lines;
}

// Joins the words with single spaces, so that line breaks made by the layout don't matter in a
// comparison: "a  b" and "c" on the next line become "a b c ".
static std::string WordsOf(const std::string& text) {
    std::istringstream stream(text);
    std::string words;
    for (std::string word; stream >> word;) words += word + " ";
    return words;
}

// Drags a long text until nothing new appears, and returns its words in the order in which the player reads them.
static std::string ReadToTheEnd(PopupWorld& world, const Ref<Object>& list) {
    const Ref<DrawLayer> layer = list->Above<DrawLayer>();
    // A list of single entries is moved by the drag, so the touch aims at its layer, which stays
    // in place.
    const Vector2 touchedPixel = PixelOf(list->Get<TextList>() ? list : Ref<Object>(layer->Host()));
    std::vector<std::string> lines;
    // Ends after three drags in a row that show nothing new. The limit of 500 lines stops a list
    // that would never end.
    for (int dragsWithoutChange = 0; dragsWithoutChange < 3 && lines.size() < 500;) {
        const std::vector<std::string> page = VisibleLines(list);
        // Looks for the largest overlap between the end of the collected lines and the start of
        // the page. If A B C D is collected and the page shows C D E, three lines don't match but
        // two do, so only E is added. With 0 the compared ranges are empty and equal, which ends
        // the loop.
        size_t repeatedLines = std::min(lines.size(), page.size());
        while (!std::equal(lines.end() - ptrdiff_t(repeatedLines), lines.end(), page.begin(),
                           page.begin() + ptrdiff_t(repeatedLines)))
            --repeatedLines;
        // If the whole page is already known, the drag has moved nothing.
        dragsWithoutChange = repeatedLines == page.size() ? dragsWithoutChange + 1 : 0;
        lines.insert(lines.end(), page.begin() + ptrdiff_t(repeatedLines), page.end());
        world.touch.Touch(touchedPixel);
        // Moves 60 pixels in four steps. Pages must overlap, because a drag longer than the window
        // would skip lines without any sign of it here.
        for (int step = 1; step <= 4; ++step) world.touch.MoveTo(touchedPixel + Vector2(0, 15 * step));
        world.touch.Wait(0.3f);  // so that the text doesn't coast
        world.touch.Release();
        world.Run(0.3f);
    }
    std::string text;
    for (const std::string& line : lines) text += line + "\n";
    return WordsOf(text);
}

TEST(LegalTexts, CanBeReadFromBeginningToEnd) {
    PopupWorld world;
    world.LogIn();
    const auto expectText = [&](const Ref<Object>& list, const std::string& file) {
        // The file's name is printed on failure, since this check runs for several texts.
        EXPECT_EQ(ReadToTheEnd(world, list), WordsOf(ToText(Files::Read("assets/" + file).value()))) << file;
    };
    const auto policy = world.Open<PanelOptionPrivacyGdprPopup>();
    // As long as the entries are missing, the reader would find empty pages and stop after three
    // drags.
    ASSERT_TRUE(Until(*world.world, [&] { return policy->wrapContentsTerms->maxIndex > 20; }));
    expectText(policy->wrapContentsTerms->Host(), "web/privacy_policy_english.txt");
    EXPECT_TRUE(world.touch.Tap(policy->btnOk));
    world.Run(1);
    const auto policyToAccept = world.Open<PanelGdprPrivacyPopup>();
    ASSERT_TRUE(Until(*world.world, [&] { return policyToAccept->wrapContentsTerms->maxIndex > 20; }));
    expectText(policyToAccept->wrapContentsTerms->Host(), "web/privacy_policy_english.txt");
    // Closes the popup at once, so that it doesn't cover the next one.
    policyToAccept->OutNow();
    const auto options = world.Open<PanelOptionPrivacyPopup>();
    expectText(options->textListTerms->Host(), "builtin/TnC/terms_eng.txt");
    expectText(options->textListPrivacyPolicy->Host(), "builtin/TnC/privacy_policy_eng.txt");
    options->OutNow();
    const auto terms = world.Open<PanelTermsPopup>();
    expectText(terms->textListTerms->Host(), "builtin/TnC/terms.txt");
    expectText(terms->textListConditions->Host(), "builtin/TnC/conditions.txt");
    expectText(terms->textListPush->Host(), "builtin/TnC/push.txt");
    expectText(terms->textListPushNight->Host(), "builtin/TnC/push_night.txt");
}

TEST(LegalTexts, UseTheCountrysLanguage) {
    PopupWorld world;
    std::string shownTexts[2];
    for (int i = 0; i < 2; ++i) {
        // The country comes with the login, so each round logs in again before it opens the popup.
        // One code is in capitals and the other is not.
        world.DeliverLogin(7, i ? "kr" : "DE");
        Ref<PanelOptionPrivacyPopup> popup = world.Open<PanelOptionPrivacyPopup>();
        // The terms come first, so the checks below look at the beginning of the terms.
        shownTexts[i] = popup->textListTerms->label->text + popup->textListPrivacyPolicy->label->text;
        EXPECT_TRUE(world.touch.Tap(popup->btnOk));
        world.Run(1);
        EXPECT_FALSE(popup->IsActive());
    }
    EXPECT_TRUE(shownTexts[0].starts_with("TERMS")) << shownTexts[0];
    EXPECT_TRUE(shownTexts[1].starts_with("이용약관")) << shownTexts[1];
}

TEST(RatePopup, OpensTheStore) {
    PopupWorld world;
    Ref<PanelRatePopup> popup = world.Open<PanelRatePopup>();
    EXPECT_TRUE(world.touch.Tap(popup->BtnOK));
    // Only the end of the address is compared, because its beginning depends on the server in use.
    EXPECT_TRUE(world.services->calls.back().ends_with("/download/texts/store_page.txt"));
    world.Run(1);
    EXPECT_FALSE(popup->IsActive());
}

TEST(RatePopup, RunsItsCallbackOnceHoweverOftenItIsClosed) {
    PopupWorld world;
    // Without an address OK can't open a store, which is checked further down.
    LobbyWorld::Configure("Market_Address", "");
    Ref<PanelRatePopup> popup = PrefabManager::Get<PanelRatePopup>();
    int callCount = 0;
    popup->SetCallBack([&] { ++callCount; });
    // Input is blocked before the popup opens, and opening it must lift the block, or the player
    // couldn't answer.
    UIPopupPanelManager::Instance().OpenTouchDefence();
    world.Open<PanelRatePopup>();
    EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
    // Opening the popup is enough to mark the question as asked and to store today's day of the
    // month; no answer is needed.
    EXPECT_TRUE(AccountManager::Instance().IsRatePlayPopUp);
    EXPECT_EQ(Preferences::GetInt("plaerpref_popuprateday"), DateTime::LocalNow().Day());
    EXPECT_TRUE(world.touch.Tap(popup->BtnOK));
    EXPECT_TRUE(AccountManager::Instance().RatePopup());
    world.Run(1);
    EXPECT_TRUE(popup->IsActive()) << "the popup must stay open without an address of a store";
    // The first round closes with BtnClose, the second with BtnCancle. The further tap and the
    // Escape key follow before the popup has had time to close, and they must not run the callback
    // again, so the count equals the number of openings.
    for (int opening = 1; opening <= 2; ++opening) {
        world.touch.Tap(opening == 1 ? popup->BtnClose : popup->BtnCancle);
        world.touch.Tap(popup->BtnCancle);
        world.touch.PressKey(Key::Escape);
        world.Run(1);
        EXPECT_FALSE(popup->IsActive());
        EXPECT_EQ(callCount, opening);
        if (opening == 1) {
            popup->SetCallBack([&] { ++callCount; });  // each opening needs its own callback
            world.Open<PanelRatePopup>();
        }
    }
}

TEST(DatePopup, ReturnsTheChosenMonth) {
    PopupWorld world;
    std::vector<std::optional<DateTime>> chosenMonths;
    const auto askForMonth = [&] {
        // Records every answer, including the empty one that stands for a cancelled choice.
        PanelDatePopup::AskForMonth().Finished().Add(
            nullptr, [&](const std::optional<DateTime>& month) { chosenMonths.push_back(month); });
        world.Run(0.5f);
        return PrefabManager::Get<PanelDatePopup>();
    };
    Ref<PanelDatePopup> popup = askForMonth();
    // From June 2014, one year back gives June 2013, two months back April 2013, and one month
    // forward May 2013.
    for (const Ref<Object>& button :
         {popup->btnYearBack, popup->btnMonthBack, popup->btnMonthBack, popup->btnMonthNext})
        EXPECT_TRUE(world.touch.Tap(button));
    EXPECT_TRUE(world.touch.Tap(popup->btnOk));
    world.Run(1);
    askForMonth();
    // Escape must still report an answer, but an empty one, so that whoever asked doesn't wait
    // forever.
    world.touch.PressKey(Key::Escape);
    world.Run(1);
    askForMonth();
    // Fourteen years from June 2014 would lead to June 2028. The taps still reach the button, but
    // the choice must stop at June 2026, and the month button must not get past it either.
    for (int i = 0; i < 14; ++i) EXPECT_TRUE(world.touch.Tap(popup->btnYearNext));
    EXPECT_TRUE(world.touch.Tap(popup->btnMonthNext));
    EXPECT_TRUE(world.touch.Tap(popup->btnOk));
    world.Run(1);
    ASSERT_EQ(chosenMonths.size(), 3u);
    EXPECT_EQ(chosenMonths[0], DateTime::Of(2013, 5, 1));  // the popup starts at June 2014; the taps go back 13 months
    EXPECT_FALSE(chosenMonths[1]);
    EXPECT_EQ(chosenMonths[2], DateTime::Of(2026, 6, 1)) << "months in the future must not be offered";
}
