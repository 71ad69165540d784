// PanelOptionPopupItem: shows and changes one setting.
#include "game/lobby/progression/social/panel_option_popup.h"
#include "core/flag.h"
#include "core/text.h"
#include "device/device_facts.h"
#include "game/kit/links.h"
#include "game/lobby/progression/panel_gdpr_targeted_ad_popup.h"
#include "game/lobby/progression/panel_option_privacy_popup.h"
#include "game/lobby/progression/privacy_policy_panel.h"
#include "game/lobby/progression/social/panel_option_language_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "io/preferences.h"
#include "io/settings.h"
#include "ui/touch_area.h"

COMPONENT(PanelOptionPopupItem, MonoBehaviourObject)

static constexpr const char *SWITCH_ON = "OptionSwitchOn", *SWITCH_OFF = "OptionSwitchOff";
// The row displays these divided by 100, so the range is 0.01 to 2.00 and the default is 1.00.
static constexpr int MAX_SENSITIVITY = 200, MIN_SENSITIVITY = 1, DEFAULT_SENSITIVITY = 100;  // in hundredths

static AccountManager& Account() { return AccountManager::Instance(); }
static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }

void PanelOptionPopupItem::OnWake() {
    Clicked(btnPlus).Set(this, [this] { ChangeValue(1); });
    Clicked(btnMinus).Set(this, [this] { ChangeValue(-1); });
    // The type is read at the time of the tap, so a change of option_type needs no new handler.
    Clicked(btnClick).Set(this, [this] {
        if (option_type == Option_Button_Type::SLIDE)
            OnClickSlide();
        else
            OnClickButton();
    });
}

bool PanelOptionPopupItem::IsOffered() const {
    switch (option_state) {
        case Option_State::NIGHT_PUSH:
        // The country code is converted to upper case first, so "kr" matches as well.
        case Option_State::TERMS_CONDITION: return Upper(Account().CountryCode()) == "KR";
        // Both conditions must hold: a player under 16 doesn't get this row even where the privacy
        // policy is enabled.
        case Option_State::TARGETED_AD: return Account().IsEnablePrivacyPolicy() && !Account().IsUnder16();
        case Option_State::PRIVACY_POLICY:
        case Option_State::PRIVACY_NOTICE: return Account().IsEnablePrivacyPolicy();
        default: return true;
    }
}

// -- display

void PanelOptionPopupItem::SetData() {
    const std::string key = NameOf(option_state);
    // For a switch, 1 means on, so settings kept in the preferences start switched on.
    const int defaultValue = option_state == Option_State::SENSITIVITY ? DEFAULT_SENSITIVITY : 1;
    // Only a missing key is written, so a value that the player has chosen survives each refresh.
    if (!Preferences::Has(key)) Preferences::Set(key, defaultValue);
    if (option_type == Option_Button_Type::INPUT)
        labelInput->SetText(Format("{0:N2}", Preferences::GetInt(key, defaultValue) * 0.01));
    // The switch goes straight to its final position here, because nothing has changed that an
    // animation should show.
    if (option_type == Option_Button_Type::SLIDE) PlaySwitch(IsSwitchedOn(), AT_ONCE);
}

// Some settings are stored on the server.
bool PanelOptionPopupItem::IsSwitchedOn() const {
    // A push setting that the account doesn't have counts as off. In the preferences only the
    // value 1 counts as on, which matches the 0 or 1 that OnClickSlide writes.
    switch (option_state) {
        case Option_State::PUSH: return Account().Config(EPlayerConfig::OnPush).value_or(false);
        case Option_State::NIGHT_PUSH: return Account().Config(EPlayerConfig::OnNightPush).value_or(false);
        case Option_State::TARGETED_AD: return Account().IsAllowTargetedAd();
        default: return Preferences::GetInt(NameOf(option_state), 1) == 1;
    }
}

void PanelOptionPopupItem::PlaySwitch(bool isOn, AtOnce isAtOnce) {
    // Recorded before the clip is looked up, so a row without an animation still toggles correctly
    // on the next tap.
    m_bOnOff = isOn;
    const char* clip = isOn ? SWITCH_ON : SWITCH_OFF;
    const Ref<ClipState> state = animSwitch ? animSwitch->State(clip) : Ref<ClipState>();
    if (!state) return;
    state->Stop();
    animSwitch->Play(clip);
    if (!isAtOnce) return;
    // Moves the clip to its end and applies that pose now, so the switch doesn't slide into place.
    state->time = state->Length();
    animSwitch->ApplyPose();
}

// -- changing the setting

void PanelOptionPopupItem::OnClickSlide() {
    // The new state is the opposite of what the player sees, not of what is stored.
    const bool isOn = !m_bOnOff;
    switch (option_state) {
        // The request is sent and the switch moves at the end of this method, without waiting for
        // an answer.
        case Option_State::PUSH: Network().UpdateConfig(EPlayerConfig::OnPush, isOn); break;
        case Option_State::NIGHT_PUSH: Network().UpdateConfig(EPlayerConfig::OnNightPush, isOn); break;
        case Option_State::TARGETED_AD:
            // Returns before the switch is moved: it stays off until the popup reports back and
            // the account confirms the consent.
            if (isOn) return AskToAllowTargetedAds();
            RefuseTargetedAds();
            break;
        default:
            // The lobby music has to react at once; for the other settings in this branch only the
            // preference is written.
            if (option_state == Option_State::LOBBY_BGM) AudioManager::Instance().BGMOnOff(isOn);
            Preferences::Set(NameOf(option_state), int(isOn));
    }
    PlaySwitch(isOn);
}

// The callback looks at the account instead of assuming that the player agreed. If consent wasn't
// given, nothing happens and the switch stays off.
void PanelOptionPopupItem::AskToAllowTargetedAds() {
    OpenPopup<PanelGdprTargetedAdPopup>([this](PanelGdprTargetedAdPopup& popup) {
        popup.SetCallback(PanelGdprTargetedAdPopup::NOT_BEFORE_VIDEO, {this, [this] {
                                                                           if (Account().IsAllowTargetedAd())
                                                                               PlaySwitch(true);
                                                                       }});
    });
}

// Withdraws the consent. OnClickSlide moves the switch to off right after this call, and a failure
// moves it back to the state the account holds.
void PanelOptionPopupItem::RefuseTargetedAds() {
    constexpr bool wasAsked = true, isAllowed = false;
    Network().UpdateTargetedAdReq(wasAsked, isAllowed);
    // Keeps the player from tapping further until the answer arrives; onAnswer lifts the block.
    UIPopupPanelManager::Instance().BlockWhileWaiting(this);
    const auto showConsent = [this] { PlaySwitch(IsSwitchedOn()); };  // after a failure, adverts are still targeted
    // Captures by value because the answer arrives after this method has returned, when its local
    // variables no longer exist.
    const auto onAnswer = [=](const CPData_UpdateTargetedAdAck& answer) {
        UIPopupPanelManager::Instance().CloseTouchDefence();
        // Success needs no further step, since the switch already shows off.
        if (answer.Result != EErrorCode::SUCCESS) showConsent();
    };
    AwaitAnswer(Network().OnUpdateTargetedAdAck, this, onAnswer, showConsent);
}

// A step that would leave the range is dropped, not clamped: at 200 a tap on plus gives 201 and
// returns, at 1 a tap on minus gives 0 and returns. The limits are those of the sensitivity,
// whatever option_state the row has.
void PanelOptionPopupItem::ChangeValue(int step) {
    const std::string key = NameOf(option_state);
    const int value = Preferences::GetInt(key, DEFAULT_SENSITIVITY) + step;
    if (value < MIN_SENSITIVITY || value > MAX_SENSITIVITY) return;
    Preferences::Set(key, value);
    // The label is built from the stored value, so this must come after the new value is written.
    SetData();
}

// -- links

namespace {
struct SupportSettings {
    std::string supportMail;
    FIELDS(supportMail)
};
}  // namespace

static void WriteToSupport() {
    const std::string mailbox = Settings::Find<SupportSettings>("app").supportMail;
    if (mailbox.empty()) return OpenLink("");
    // The subject is part of a link, so its brackets are percent-encoded: %5B is [ and %5D is ].
    // With version 1.2 and a PID of 42, the last two parts read [v.1.2][42].
    const std::string subject =
        Format("%5B{0}%5D%5B{1}%5D%5B{2}%5D", std::string("Google"),
               Format("v.{0}", DeviceFacts::Get().applicationVersion), std::to_string(Account().PID()));
    OpenLink("mailto:" + mailbox + "?subject=" + subject);
}

void PanelOptionPopupItem::OnClickButton() {
    switch (option_state) {
        case Option_State::LANGUAGE: OpenPopup<PanelOptionLanguagePopup>(); break;
        case Option_State::PRIVACY_POLICY: OpenPopup<PanelOptionPrivacyGdprPopup>(); break;
        case Option_State::TERMS_CONDITION: OpenPopup<PanelOptionPrivacyPopup>(); break;
        case Option_State::PRIVACY_NOTICE:
            // Without an address the tap has no effect.
            if (const std::string address = PrivacyNoticeAddress(); !address.empty()) OpenLink(address);
            break;
        case Option_State::SUPPORT: WriteToSupport(); break;
        default: break;
    }
}
