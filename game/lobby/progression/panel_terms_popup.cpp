/*
 * Shows four consents, of which the first two unlock the OK button, and saves the result. Proceed
 * derives the state of both buttons from the ticks and runs at every update, so a TermItem needn't
 * report its changes.
 */
#include "game/lobby/progression/panel_terms_popup.h"

#include "core/asset.h"
#include "game/managers/network/quelto_network.h"
#include "io/preferences.h"
#include "ui/touch_area.h"

COMPONENT(TermItem, Component)
COMPONENT(PanelTermsPopup, UIPopupPanel)

void TermItem::OnWake() {
    // Brings the tick mark in line with the initial value of m_bCheck.
    SetCheck(m_bCheck);
    Clicked(btnCheck).Set(this, [this] { SetCheck(!m_bCheck); });
}

void TermItem::SetCheck(bool isOn) {
    m_bCheck = isOn;
    Show(objCheck, isOn);
}

void FillWithText(const Ref<TextList>& list, const std::string& assetPath) {
    if (!list) return;
    // Cleared first, or each opening would add the text once more.
    list->Clear();
    if (const Ref<TextAsset> text = Load<TextAsset>(assetPath)) list->Add(text->text);
}

void PanelTermsPopup::OnIn(bool isFirstCall) {
    if (isFirstCall) {
        Clicked(btnOk).Set(this, [this] { Accept(); });
        Clicked(btnSelectAll).Set(this, [this] { ToggleAll(); });
    }
    FillWithText(textListTerms, "TnC/terms");
    FillWithText(textListConditions, "TnC/conditions");
    FillWithText(textListPush, "TnC/push");
    FillWithText(textListPushNight, "TnC/push_night");
    Show(btnOkDisabled);
}

// With three of four ticked, m_bSelectAll is false, so a tap ticks all four; the next tap clears
// them.
void PanelTermsPopup::ToggleAll() {
    for (const Ref<TermItem>& item : termItems)
        if (item) item->SetCheck(!m_bSelectAll);
    Proceed();
}

bool PanelTermsPopup::Proceed() {
    // A missing item counts as not ticked.
    m_bSelectAll = IsChecked(Terms) && IsChecked(Conditions) && IsChecked(Push) && IsChecked(NightPush);
    Show(objSelectAll, m_bSelectAll);
    const bool canProceed = IsChecked(Terms) && IsChecked(Conditions);
    Show(btnOkDisabled, !canProceed);
    return canProceed;
}

void PanelTermsPopup::Accept() {
    if (!Proceed()) return;
    Preferences::Set("Terms", 1);
    QueltoNetwork& network = QueltoNetwork::Instance();
    network.UpdateConfig(EPlayerConfig::OnPush, IsChecked(Push));
    network.UpdateConfig(EPlayerConfig::OnNightPush, IsChecked(NightPush));
    OutNow();
}
