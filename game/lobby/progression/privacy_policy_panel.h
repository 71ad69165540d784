// What the screens that show the downloaded privacy policy have in common: its text on a recycled list, a row a line.
#pragma once
#include <string>
#include <vector>

#include "game/screens/custom_ui_wrap_content.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class PrivacyPolicyPanel : public UIPopupPanel {
public:
    Ref<Object> btnOk;
    Maybe<Label> labelSample;  // gives the font, size and width of the rows
    Ref<CustomUIWrapContent> wrapContentsTerms;
    Maybe<Label> labelState;  // in the text's place, as long as there is none
    FIELDS(btnOk, labelSample, wrapContentsTerms, labelState)

    void OnUpdateItemTerms(Ref<Object> row, int wrapIndex, int dataIndex);

protected:
    void ShowPolicy();

private:
    Routine LoadStringData(Ref<Label> sample);
    std::vector<std::string> m_listTermsData;  // empty while, and where, there is no text
};

class PanelOptionPrivacyGdprPopup : public PrivacyPolicyPanel {  // opened from the options, to read it again
public:
    void OnIn(bool isFirstCall) override;
    void OnBackButton() override { Out(); }
};
