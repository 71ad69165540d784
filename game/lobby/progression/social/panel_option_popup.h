// The options: a row for each setting, the link to the social network, and the build's version.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"

namespace Quelto::Protocol {
struct CPData_InterlockFacebookAck;
}

// Renaming a value orphans what the player has stored: SetData no longer finds the key and writes
// the default under the new name.
enum class Option_State {  // their names are the keys of the preferences
    NONE,
    SOUND_EFFECT,
    LOBBY_BGM,
    GAME_BGM,
    PUSH,
    NIGHT_PUSH,
    VIBRATAION,
    AUTO_ROTATION,
    SENSITIVITY,
    GRAPHIC_QUALITY,
    LANGUAGE,
    PRIVACY_POLICY,
    SUPPORT,
    GDPR,
    TARGETED_AD,
    PRIVACY_NOTICE,
    TERMS_CONDITION
};
NAMES(Option_State, NONE, SOUND_EFFECT, LOBBY_BGM, GAME_BGM, PUSH, NIGHT_PUSH, VIBRATAION, AUTO_ROTATION, SENSITIVITY,
      GRAPHIC_QUALITY, LANGUAGE, PRIVACY_POLICY, SUPPORT, GDPR, TARGETED_AD, PRIVACY_NOTICE, TERMS_CONDITION)
enum class Option_Button_Type { CLICK, SLIDE, INPUT };  // button, on/off switch, number with plus and minus
NAMES(Option_Button_Type, CLICK, SLIDE, INPUT)

class PanelOptionPopupItem : public MonoBehaviourObject {
public:
    // Chooses which setting the row reads and writes; IsOffered, IsSwitchedOn and both click
    // handlers branch on it.
    Option_State option_state{};
    // Must suit option_state: a tap on btnClick goes to OnClickSlide for SLIDE and otherwise to
    // OnClickButton, which does nothing for settings that it has no case for.
    Option_Button_Type option_type{};
    Ref<Object> btnClick, btnPlus, btnMinus;
    Maybe<Label> labelInput;
    // May be null; PlaySwitch then still records the new state but shows no movement.
    Ref<ClipPlayer> animSwitch;
    FIELDS(option_state, option_type, btnClick, btnPlus, btnMinus, labelInput, animSwitch)

    bool IsOffered() const;  // some settings are only for certain countries or ages
    // Stores the default if the setting has no value yet, then refreshes the number or the switch.
    // ChangeValue calls it again after each step it accepts.
    void SetData();
    void OnClickButton();
    void OnClickSlide();

protected:
    void OnWake() override;

private:
    // Reads the stored setting, from the account or the preferences, whereas m_bOnOff holds what
    // the switch shows.
    bool IsSwitchedOn() const;
    // The step is in hundredths: 1 turns a displayed 1.00 into 1.01.
    void ChangeValue(int step);
    void AskToAllowTargetedAds();
    void RefuseTargetedAds();
    void PlaySwitch(bool isOn, AtOnce isAtOnce = false);

    // Set by PlaySwitch and negated by OnClickSlide to get the wanted state. It can differ from
    // the stored setting while an answer from the server is pending.
    bool m_bOnOff = false;
};

class PanelOptionPopup : public UIPopupPanel {
public:
    Ref<Object> btnOk;
    std::vector<Ref<PanelOptionPopupItem>> items;
    Ref<Grid> grid;
    Maybe<Label> labelVersion, labelLike;
    Ref<Object> BtnFacebookLogin, FacebookLogin, BtnFacebookLike, BtnFacebookRefresh;
    Ref<Picture> textureReward;
    Ref<DrawLayer> uipanelItemList;
    Ref<ScrollView> uiScrollview;
    Ref<Object> objspringPanel;
    FIELDS(btnOk, items, grid, labelVersion, labelLike, BtnFacebookLogin, FacebookLogin, BtnFacebookLike,
           BtnFacebookRefresh, textureReward, uipanelItemList, uiScrollview, objspringPanel)

    void OnIn(bool isFirstCall) override;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    void ShowSettings();
    void ShowSocialButtons(bool isLoggedIn);
    void ShowLikeText();
    void RefreshProfile();
    void OnInterlockFacebookAck(const Quelto::Protocol::CPData_InterlockFacebookAck& data);
};
