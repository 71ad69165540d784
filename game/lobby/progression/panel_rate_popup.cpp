/*
 * Asks for a rating and opens the store's address if the player agrees. OnIn records in
 * AccountManager and the preferences that the question was shown, and OnOut runs the callback
 * whichever button closed the popup.
 */
#include "game/lobby/progression/panel_rate_popup.h"

#include "core/datetime.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/rules/common_define.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/preferences.h"
#include "services/services.h"
#include "ui/touch_area.h"

COMPONENT(PanelRatePopup, UIPopupPanel)

void PanelRatePopup::OnIn(bool) {
    m_isShown = true;
    Clicked(BtnOK).Set(this, [this] { Rate(); });
    for (const Ref<Object>& button : {BtnClose, BtnCancle}) Clicked(button).Set(this, [this] { Out(); });
    UIPopupPanelManager::Instance().CloseTouchDefence();
    AccountManager& account = AccountManager::Instance();
    ++account.RatePopCnt;
    account.IsRatePlayPopUp = true;
    // Stores only the day of the month, so the same day of another month gives an equal value.
    Preferences::Set(CommonDefine::playerprefs_popuprateday, DateTime::LocalNow().Day());
}

// Without the store's address the popup stays open.
void PanelRatePopup::Rate() {
    AccountManager::Instance().RatePopup(true);
    const std::string link = DataManager::GetRefCommonconfigValue("Market_Address");
    // m_isShown keeps a tap during closing from opening the store again.
    if (link.empty() || !m_isShown) return;
    Services::Get().handset->OpenAddress(link);
    Out();
}

void PanelRatePopup::OnOut() {
    m_isShown = false;
    m_callBack();
}
