// The built-in terms of use and privacy policy, opened from the options.
#pragma once
#include "game/screens/ui_popup_panel.h"
#include "ui/controls.h"

class PanelOptionPrivacyPopup : public UIPopupPanel {
public:
    Ref<Object> btnOk;
    Ref<TextList> textListTerms, textListPrivacyPolicy;
    FIELDS(btnOk, textListTerms, textListPrivacyPolicy)

    void OnIn(bool isFirstCall) override;
};
