// Base of the screens that show the downloaded privacy policy, in a list with recycled rows, one per line.
#pragma once
#include <string>
#include <vector>

#include "game/screens/custom_ui_wrap_content.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class PrivacyPolicyPanel : public UIPopupPanel {
public:
    Ref<Object> btnOk;
    Maybe<Label> labelSample;  // breaks the text into lines for the rows
    Ref<CustomUIWrapContent> wrapContentsTerms;
    Maybe<Label> labelState;  // shown while there is no text
    FIELDS(btnOk, labelSample, wrapContentsTerms, labelState)

    void OnUpdateItemTerms(Ref<Object> row, int poolIndex, int dataIndex);

protected:
    void ShowPolicy();

private:
    Routine LoadStringData(Ref<Label> sample);
    std::vector<std::string> m_listTermsData;  // lines of the text; empty if there is none
};

std::string PrivacyNoticeAddress();  // in the player's country and language; empty if there is none

class PanelOptionPrivacyGdprPopup : public PrivacyPolicyPanel {  // opened from the options, to read the policy again
public:
    void OnIn(bool isFirstCall) override;
};
