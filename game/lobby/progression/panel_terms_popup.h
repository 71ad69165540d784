// Asks for consent to the terms of use and to push messages, only in Korea.
#pragma once
#include <array>

#include "game/screens/ui_popup_panel.h"
#include "ui/controls.h"

class TermItem : public Component {
public:
    Ref<Object> btnCheck, objCheck;
    bool m_bCheck = false;
    FIELDS(btnCheck, objCheck, m_bCheck)

    void SetCheck(bool isOn);
    bool GetCheck() const { return m_bCheck; }

protected:
    void OnWake() override;
};

class PanelTermsPopup : public UIPopupPanel {
public:
    enum { Terms, Conditions, Push, NightPush };  // the first two are required
    std::array<Ref<TermItem>, 4> termItems;
    Ref<Object> btnSelectAll, objSelectAll, btnOk, btnOkDisabled;
    Ref<TextList> textListTerms, textListConditions, textListPush, textListPushNight;
    FIELDS(termItems, btnSelectAll, objSelectAll, btnOk, btnOkDisabled, textListTerms, textListConditions, textListPush,
           textListPushNight)

    void OnIn(bool isFirstCall) override;
    void OnUpdate() override { Proceed(); }
    void OnBackButton() override { Accept(); }
    bool Proceed();  // updates the button; true if the player may continue
    void Accept();

private:
    bool IsChecked(int item) const { return termItems[size_t(item)] && termItems[size_t(item)]->GetCheck(); }
    void ToggleAll();

    bool m_bSelectAll = false;
};

void FillWithText(const Ref<TextList>& list, const std::string& assetPath);
