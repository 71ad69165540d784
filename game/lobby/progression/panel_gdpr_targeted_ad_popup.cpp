/*
 * Sends the player's choice on targeted adverts to the server and continues with the stored action
 * once it is saved. SetCallback comes first, then OnIn resets the state, a button or the back key
 * calls SendChoice, and the answer handler stores the choice in AccountManager. The action then
 * runs directly or is handed to AdsManager with the video.
 */
#include "game/lobby/progression/panel_gdpr_targeted_ad_popup.h"

#include "game/lobby/progression/panel_gdpr_privacy_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/answers.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelGdprTargetedAdPopup, UIPopupPanel)

void PanelGdprTargetedAdPopup::SetCallback(BeforeVideo isBeforeVideo, Callback<> action) {
    m_entry_point = isBeforeVideo;
    m_action = std::move(action);
}

void PanelGdprTargetedAdPopup::OnIn(bool isFirstCall) {
    if (isFirstCall) {
        Clicked(btnOk).Set(this, [this] { SendChoice(true); });
        Clicked(btnCancel).Set(this, [this] { SendChoice(false); });
        Clicked(btnText).Set(this, [this] { OpenTouchedLink(*labelText); });
    }
    // Reset at each opening, or the first answer would be taken for a repeated one and ignored.
    m_isAnswered = false;
    labelText->SetTerm("GdprTargetedAd_Text", PrivacyNoticeAddress());
    UIPopupPanelManager::Instance().CloseTouchDefence();
}

void PanelGdprTargetedAdPopup::OnEnable() {
    Listen(QueltoNetwork::Instance().OnUpdateTargetedAdAck, &PanelGdprTargetedAdPopup::OnUpdateTargetedAdAck);
}

void PanelGdprTargetedAdPopup::OnDisable() { m_action = {}; }

// Only the server's answer closes the popup.
void PanelGdprTargetedAdPopup::SendChoice(bool isAllowed) {
    m_isAllowed = isAllowed;
    // A second tap sends its choice too but joins the wait already running. The address of
    // m_isAnswered identifies that wait.
    if (!Waiting::HasWait(*this)) Waiting::Begin(*this, &m_isAnswered, {}, {.screen = this});
    constexpr bool wasAsked = true;
    QueltoNetwork::Instance().UpdateTargetedAdReq(wasAsked, isAllowed);
}

void PanelGdprTargetedAdPopup::OnUpdateTargetedAdAck(const CPData_UpdateTargetedAdAck& data) {
    if (std::exchange(m_isAnswered, true)) return;  // the answer to a second tap
    Waiting::End(*this, &m_isAnswered);
    const Callback<> action = m_action;  // closing the popup clears m_action
    if (data.Result == EErrorCode::SUCCESS) {
        AccountManager& account = AccountManager::Instance();
        account.EnterTargetAdEntryPoint(true);  // or Show would ask for consent again
        account.AllowTargetedAd(m_isAllowed);
        if (m_entry_point)
            AdsManager::Instance().Show(action);
        else
            action();
    }
    // Closes after a failure as well, but then the choice isn't stored and the action doesn't run.
    Out();
}
