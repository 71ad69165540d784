// The options and the choice of the language.
#include <algorithm>
#include <map>

#include "game/lobby/progression/panel_gdpr_targeted_ad_popup.h"
#include "game/lobby/progression/panel_option_privacy_popup.h"
#include "game/lobby/progression/social/panel_option_language_popup.h"
#include "game/lobby/progression/social/panel_option_popup.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/panel_common_popup.h"
#include "io/preferences.h"
#include "social_world.h"
#include "tests/game/items.h"
#include "ui/texts.h"

using Option = Option_State;

// Logs a player in with a given country and age, opens the options through the lobby's settings
// button, and operates their rows. `popup` is set by OpenOptions and must be set again after the
// popup was closed. Row, Tap, IsOn and IsRowShown address a row by its option, not by its
// position, because the visible rows depend on the player.
struct Options : SocialWorld {
    Ref<PanelOptionPopup> popup;
    // The language outlives a test, so it is reset here, where it also happens after a failed
    // assertion.
    ~Options() override { Texts::SetLanguage("English"); }
    void LogInAndOpen(const std::string& country = "DE", bool isUnder16 = false) {
        Preferences::Set("Terms", 1);
        LogIn();
        // Delivers the login for player 7 with the wanted country. This and the settings below
        // must arrive before the options open, since the rows shown depend on them.
        DeliverLogin(7, country);
        CPrivacyPolicyInfo policy;
        policy.IsEnablePrivacyPolicy = policy.IsCheckPrivacyPolicy = policy.IsEnterTargetedAdEntryPoint = true;
        policy.IsAllowTargetedAd = true;
        policy.IsUnderAge16 = isUnder16;
        Deliver(CPData_NotifyPrivacyPolicyInfo{.PrivacyPolicy = policy});
        // The push switches take their state from the server, unlike the sound switches, which are
        // kept in Preferences.
        Deliver(
            CPData_NotifyConfigInfo{.Configs = {{EPlayerConfig::OnPush, true}, {EPlayerConfig::OnNightPush, false}}});
        HomeWorld::Open();
        OpenOptions();
    }
    void OpenOptions() {
        EXPECT_TRUE(touch.Tap(top->btnSettings));
        Run(1.5f);
        popup = PrefabManager::Shown<PanelOptionPopup>();
        ASSERT_TRUE(popup);
    }
    // The option must be among the popup's items, because the search result is dereferenced
    // without a check for the end.
    Ref<PanelOptionPopupItem> Row(Option option) {
        return *std::ranges::find(popup->items, option, &PanelOptionPopupItem::option_state);
    }
    void Tap(Option option) {
        EXPECT_TRUE(touch.Tap(Row(option)->btnClick));
        // Gives the knob time to reach its new side, which IsOn reads.
        Run(0.5f);
    }
    // A knob to the right of the centre means on.
    bool IsOn(Option option) { return Row(option)->Host()->Find("knob")->LocalPosition().x > 0; }
    bool IsRowShown(Option option) { return Row(option)->Host()->IsActive(); }
};

TEST_F(Options, SaveTheStateOfEachSwitch) {
    Preferences::Set("GAME_BGM", 2);  // neither on nor off
    LogInAndOpen();
    Look("options");
    // The stored value 2 for GAME_BGM has to count as off. The tap further down must then turn it
    // into 1, not 3 or 0.
    for (const auto& [option, isOn] : {std::pair(Option::SOUND_EFFECT, true),
                                       {Option::GAME_BGM, false},
                                       {Option::PUSH, true},
                                       {Option::TARGETED_AD, true}})
        EXPECT_EQ(IsOn(option), isOn) << NameOf(option);
    // The test has set neither value. Opening the options must have stored the defaults.
    EXPECT_EQ(Preferences::GetInt("SOUND_EFFECT"), 1);
    EXPECT_EQ(Preferences::GetInt("SENSITIVITY"), 100);

    Tap(Option::SOUND_EFFECT);
    Tap(Option::GAME_BGM);
    Tap(Option::LOBBY_BGM);
    EXPECT_FALSE(IsOn(Option::SOUND_EFFECT));
    EXPECT_EQ(Preferences::GetInt("SOUND_EFFECT"), 0);
    EXPECT_EQ(Preferences::GetInt("GAME_BGM"), 1);
    EXPECT_EQ(Preferences::GetInt("LOBBY_BGM"), 0);
    EXPECT_FALSE(AudioManager::Instance().IsOnAudioType(AudioType::BGM)) << "the music must stop at once";
    Tap(Option::LOBBY_BGM);
    EXPECT_TRUE(AudioManager::Instance().IsOnAudioType(AudioType::BGM));

    Tap(Option::PUSH);
    // A push switch sends a request with the new value instead of saving it on the device.
    const auto requests = Take<CPData_UpdateConfigReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].Configkey, EPlayerConfig::OnPush);
    EXPECT_FALSE(requests[0].ConfigValue);
    touch.PressKey(Key::Escape);
    Run(0.5f);
    // No answer has been delivered, so the reopened popup must show PUSH as it was before the tap,
    // while SOUND_EFFECT keeps its change.
    OpenOptions();
    EXPECT_NE(Describe(popup->Host()), "") << "the popup must be visible again";
    EXPECT_TRUE(IsOn(Option::PUSH)) << "the option must not change before the server has confirmed it";
    EXPECT_FALSE(IsOn(Option::SOUND_EFFECT));
}

TEST_F(Options, ChangedRightBeforeTheGameEndsAreSaved) {
    // Switches whose state is kept on the device. PUSH and TARGETED_AD are left out, because
    // LogInAndOpen delivers fixed values for them and would undo a change.
    constexpr Option SWITCHES[] = {Option::SOUND_EFFECT, Option::LOBBY_BGM,     Option::GAME_BGM,
                                   Option::VIBRATAION,   Option::AUTO_ROTATION, Option::GRAPHIC_QUALITY};
    LogInAndOpen();
    std::map<Option, bool> oldStates;
    for (const Option option : SWITCHES) {
        // The old states are remembered, so that the check after the restart holds for whatever
        // defaults the switches have.
        oldStates[option] = IsOn(option);
        Tap(option);
    }
    EXPECT_TRUE(touch.Tap(Row(Option::SENSITIVITY)->btnPlus));
    // The options are still open here, so the changes must have been saved at the tap and not when
    // the popup closes.
    Restart();
    Interface::Attach(*world);
    LogInAndOpen();
    for (const Option option : SWITCHES) EXPECT_EQ(IsOn(option), !oldStates[option]) << NameOf(option);
    EXPECT_EQ(Row(Option::SENSITIVITY)->labelInput->text, "1.01");
}

TEST_F(Options, LimitTheSensitivity) {
    LogInAndOpen();
    const Ref<PanelOptionPopupItem> row = Row(Option::SENSITIVITY);
    EXPECT_EQ(row->labelInput->text, "1.00");
    // The preference holds hundredths: 100 is shown as "1.00", and one tap changes it by 1. The
    // limits are 1 and 200, so plus at 200 still shows "2.00" and minus at 1 still shows "0.01".
    for (const auto& [from, button, shown] : {std::tuple(100, row->btnPlus, "1.01"),
                                              {199, row->btnPlus, "2.00"},
                                              {200, row->btnPlus, "2.00"},
                                              {1, row->btnMinus, "0.01"}}) {
        Preferences::Set("SENSITIVITY", from);
        // Makes the row read the preference again. Setting it directly spares a hundred taps to
        // get from 1.00 to 2.00.
        row->SetData();
        EXPECT_TRUE(touch.Tap(button));
        EXPECT_EQ(row->labelInput->text, shown);
    }
}

TEST_F(Options, DependOnCountryAndAge) {
    constexpr bool isUnder16 = true;
    LogInAndOpen("kr", isUnder16);
    EXPECT_FALSE(popup->uiScrollview->verticalBar->thumb->Host()->IsActive())
        << "the bar must be hidden while all rows fit";
    EXPECT_TRUE(IsRowShown(Option::NIGHT_PUSH));
    EXPECT_TRUE(IsRowShown(Option::TERMS_CONDITION));
    EXPECT_FALSE(IsRowShown(Option::TARGETED_AD));
    EXPECT_TRUE(IsRowShown(Option::PRIVACY_POLICY));

    touch.PressKey(Key::Escape);
    Run(0.5f);
    // Only the age changes between the two openings, so the additional row comes from it alone.
    // That one row is also what makes the list too long for its view, hence the opposite
    // expectations for the scroll bar.
    AccountManager::Instance().Under16(false);
    OpenOptions();
    Look("options-kr");
    EXPECT_TRUE(IsRowShown(Option::TARGETED_AD));
    EXPECT_TRUE(popup->uiScrollview->verticalBar->thumb->Host()->IsActive())
        << "the bar must appear with one row more than fits";
    // Scrolls the list, so that the row tapped next is within reach.
    touch.Swipe({700, 200}, {700, 400}, 0.3f);
    Run(1);
    Tap(Option::TERMS_CONDITION);
    EXPECT_TRUE(PrefabManager::Shown<PanelOptionPrivacyPopup>());
}

TEST_F(Options, AllowTargetedAdsOnceTheServerAnswers) {
    LogInAndOpen();
    // The error must come first. It puts the switch back to on, so the second pass can turn it off
    // again. After a success the switch is off, and a tap on it asks for consent instead.
    for (const EErrorCode result : {EErrorCode::DATABASE_ERROR, EErrorCode::SUCCESS}) {
        Tap(Option::TARGETED_AD);
        // The switch moves at once, but touches stay blocked until the answer decides whether it
        // may keep its new place.
        EXPECT_FALSE(IsOn(Option::TARGETED_AD));
        EXPECT_TRUE(AreTouchesBlocked());
        EXPECT_FALSE(Take<CPData_UpdateTargetedAdReq>().at(0).IsAllowTargetedAd);
        Deliver(CPData_UpdateTargetedAdAck{.Result = result});
        Run(0.5f);
        EXPECT_FALSE(AreTouchesBlocked());
        EXPECT_EQ(IsOn(Option::TARGETED_AD), result != EErrorCode::SUCCESS);
    }

    // Turning the ads on needs consent. Cancelling comes first, since it leaves the switch off and
    // the second pass can ask again.
    for (const bool isAllowed : {false, true}) {
        Tap(Option::TARGETED_AD);
        const Ref<PanelGdprTargetedAdPopup> consentPopup = PrefabManager::Shown<PanelGdprTargetedAdPopup>();
        ASSERT_TRUE(consentPopup);
        EXPECT_TRUE(touch.Tap(isAllowed ? consentPopup->btnOk : consentPopup->btnCancel));
        Deliver(CPData_UpdateTargetedAdAck{});
        Run(0.5f);
        EXPECT_EQ(IsOn(Option::TARGETED_AD), isAllowed);
    }
    // The switch is on here, so this tap sends a request at once and blocks touches. Closing the
    // popup must lift the block, as no answer follows.
    Tap(Option::TARGETED_AD);
    popup->OutNow();  // closed before the answer
    Run(0.1f);
    EXPECT_FALSE(AreTouchesBlocked());
}

TEST_F(Options, OpenMailAndWebPages) {
    LogInAndOpen();
    TakeCalls("");
    Tap(Option::SUPPORT);
    // TakeCalls compares only the beginning of a call, so the address may go on after "v." with
    // text that isn't fixed here. %5B and %5D are encoded square brackets.
    EXPECT_EQ(TakeCalls("handset.OpenAddress mailto:support@localhost?subject=%5BGoogle%5D%5Bv."), 1);
    Tap(Option::PRIVACY_NOTICE);
    EXPECT_EQ(TakeCalls("handset.OpenAddress https://127.0.0.1:28443/download/texts/privacy_notice_english.txt"), 1);
}

TEST_F(Options, ShowNameAndPortraitAfterLinkingASocialAccount) {
    MakeFriends(1);
    // SocialWorld gives the user no picture. The friend's image file is borrowed, so that there is
    // a portrait to load.
    services->user.picture = services->friends[0].picture;
    LogInAndOpen();
    Look("options-guest");
    const auto hasPortrait = [&] {
        return top->textureProfile->texture != FacebookManager::Instance().DefaultTexture();
    };
    EXPECT_FALSE(hasPortrait());
    EXPECT_FALSE(popup->BtnFacebookRefresh->IsActive());
    services->On("social.Login");
    // Links the account as a player would. The first message says that no other player is linked
    // to it, and `answer` then decides whether linking succeeds.
    const auto linkAccount = [&](const CPData_InterlockFacebookAck& answer) {
        EXPECT_TRUE(touch.Tap(popup->BtnFacebookLogin));
        Run(0.5f);
        Deliver(CPData_SearchInterlockedFacebookPlayerAck{
            .ErrorCode = EErrorCode::SOCIAL_NOT_EXIST_INTERLOCKED_FACEBOOK_PLAYER});
        Deliver(answer);
        Run(0.5f);
    };
    linkAccount({.ErrorCode = EErrorCode::DATABASE_ERROR, .InterlockedPlayerPID = 7});
    EXPECT_EQ(Read(FindByField(top, "labelUserName")), "7") << "the account must not look as if it were linked";
    // Closes the error message, so that the login button can be tapped again.
    EXPECT_TRUE(touch.Tap(PrefabManager::Get<PanelCommonPopup>()->m_CenterOkBtn));
    Run(0.5f);
    linkAccount({.InterlockedPlayerPID = 7, .AccessKey = "new", .FacebookUserID = "42"});
    EXPECT_FALSE(popup->BtnFacebookLogin->IsActive());
    EXPECT_EQ(Read(FindByField(top, "labelUserName")), "Robin");
    // The portrait is loaded after the answer, so the test waits for it instead of checking at
    // once.
    EXPECT_TRUE(UntilWithModels(*this, hasPortrait, 3));
    Look("options-linked");
    // Both taps must hit the button, but the second must not send another request while the first
    // is unanswered.
    for (int tap = 0; tap < 2; ++tap) EXPECT_TRUE(touch.Tap(popup->BtnFacebookRefresh));
    EXPECT_EQ(Take<CPData_UpdatePrivacyInfoReq>().size(), 1u);
    Deliver(CPData_UpdatePrivacyInfoAck{});
    Run(0.5f);
    EXPECT_TRUE(touch.Tap(PrefabManager::Get<PanelCommonPopup>()->m_CenterOkBtn));
    Run(0.5f);
    EXPECT_FALSE(AreTouchesBlocked());
}

TEST_F(Options, ChangeTheLanguageAtOnceAndRestoreItOnEscape) {
    LogInAndOpen();
    // 2000 is written 2,000 in English and 2.000 in German, so a label that groups its digits has
    // to follow the language too.
    Deliver(CPData_NotifyEquipInfo{
        .Equips = {{.ID = GRENADE, .Type = EEquipType::Weapon, .Slot = EEquipSlot::ThrowWeapon, .Count = 2000}}});
    // Opens the list and taps a row without confirming. The list is returned, so that the caller
    // can choose between its OK button and Escape.
    const auto chooseLanguage = [&](int row) {
        Tap(Option::LANGUAGE);
        const Ref<PanelOptionLanguagePopup> list = PrefabManager::Shown<PanelOptionLanguagePopup>();
        EXPECT_TRUE(list);
        Run(1);
        Look("languages");
        EXPECT_TRUE(touch.Tap(list->grid->Host()->Find(Format("{0:000}", row))));
        return list;
    };
    chooseLanguage(1);
    EXPECT_EQ(Texts::Language(), "German");
    EXPECT_EQ(Read(popup->Host()->Find("labelTitle")), "Optionen");
    // Without OK, Escape has to bring back the language that was set before the list opened.
    touch.PressKey(Key::Escape);
    Run(0.5f);
    EXPECT_EQ(Texts::Language(), "English");

    EXPECT_TRUE(touch.Tap(chooseLanguage(1)->btnOk));
    Run(0.5f);
    EXPECT_EQ(Texts::Language(), "German");
    // Closes the options. The language was confirmed, so this Escape must not restore English.
    touch.PressKey(Key::Escape);
    Run(1);
    // Collects the descriptions of all labels on the screen and in the two bars. Other lines are
    // dropped, because the comparison is about texts.
    const auto readLabels = [&] {
        std::vector<std::string> lines =
            Split(Describe(screen->Host()) + Describe(top->Host()) + Describe(menu->Host()), "\n");
        std::erase_if(lines,
                      [](const std::string& description) { return description.find(" Label ") == description.npos; });
        return lines;
    };
    // These labels were built in English and changed while they were shown. They must equal labels
    // built in German from the start, so one that misses the change makes the test fail.
    const std::vector<std::string> changedLines = readLabels();
    HomeWorld::Open();  // builds the screens again, in the new language
    EXPECT_EQ(changedLines, readLabels());
}

// IsDescription needs no player or popup, so this test does without the fixture. Names in Latin
// and Cyrillic letters are kept, while headings in Korean, Chinese and Thai characters count as
// remarks, even where they name a language.
TEST(LanguageList, OmitsTableColumnsWithRemarks) {
    for (const auto& [name, isRemark] :
         {std::pair("English", false), {"Русский", false}, {"", true}, {"한국어", true}, {"注意", true}, {"ไทย", true}})
        EXPECT_EQ(PanelOptionLanguagePopup::IsDescription(name), isRemark) << name;
}
