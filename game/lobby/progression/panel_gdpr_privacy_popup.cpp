/*
 * Collects two ticks and, for players under 16, a date of birth, and sends them to the server.
 * Each change goes through SetReadNotice or SetUnder16, which redraw their part and call Proceed
 * to update the OK button. Accept runs the same check before sending, because the back button
 * leads there too, and the server's success answer closes the popup.
 */
#include "game/lobby/progression/panel_gdpr_privacy_popup.h"

#include "core/text.h"
#include "game/connection/network_manager.h"
#include "game/kit/links.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/lobby_messages.h"
#include "services/services.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(PanelGdprPrivacyPopup, PrivacyPolicyPanel)

static constexpr int CHILDHOOD_DAYS = 16 * 365;

void OpenTouchedLink(const Label& text) {
    const std::string link = text.LinkAt(CurrentTouch().Position);
    if (!link.empty()) OpenLink(link);
}

void PanelGdprPrivacyPopup::OnIn(bool isFirstCall) {
    if (isFirstCall) {
        Clicked(btnOk).Set(this, [this] { Accept(); });
        Clicked(btnText).Set(this, [this] { OpenTouchedLink(*labelText); });
        Clicked(btnDateOfBirth).Set(this, [this] { SetDate(); });
        Clicked(btnReadNotice).Set(this, [this] {
            m_bReadNotice = !m_bReadNotice;
            SetReadNotice();
        });
        Clicked(btnCheckUnder16).Set(this, [this] {
            m_bUnder16 = !m_bUnder16;
            SetUnder16();
        });
    }
    // Both ticks start empty at each opening, but a date picked earlier is kept and shown again
    // once the under-16 box is ticked.
    m_bReadNotice = m_bUnder16 = false;
    SetReadNotice();
    SetUnder16();
    labelText->SetTerm("GdprPrivacy_Text", PrivacyNoticeAddress());
    ShowPolicy();
}

void PanelGdprPrivacyPopup::SetReadNotice() {
    Show(objReadNoticeOn, m_bReadNotice);
    Show(objReadNoticeOff, !m_bReadNotice);
    Proceed();
}

void PanelGdprPrivacyPopup::SetUnder16() {
    Show(objCheckUnder16On, m_bUnder16);
    Show(objCheckUnder16Off, !m_bUnder16);
    Show(btnDateOfBirth, m_bUnder16);
    const bool hasDate = m_date != DateTime();
    Show(objInputDate, !hasDate);
    Show(labelDateOfBirth, hasDate);
    if (hasDate) {
        // An m_date of 1 June 2010 goes back one day to 31 May 2010, so the label shows May 2010,
        // the month picked.
        const DateTime pickedMonth = m_date - TimeSpan::OfSeconds(86400);  // m_date is the first day after that month
        labelDateOfBirth->SetText(Texts::Translate(Format("Month_{0}", pickedMonth.Month())) +
                                  Format(" {0}", pickedMonth.Year()));
    }
    Proceed();
}

// The notice must be ticked. If the under-16 box is ticked as well, a date is needed that lies at
// most 5840 days (16 * 365) before the server's time. Leap days aren't added, so the limit falls a
// few days before the sixteenth birthday.
bool PanelGdprPrivacyPopup::Proceed() {
    const auto isChild = [this] {
        const TimeSpan age = CNetworkManager::Instance().ServerTime() - m_date;
        return m_date != DateTime() && age.TotalSeconds() <= CHILDHOOD_DAYS * 86400.0;
    };
    const bool canProceed = m_bReadNotice && (!m_bUnder16 || isChild());
    Show(objOkDisable, !canProceed);
    return canProceed;
}

void PanelGdprPrivacyPopup::SetDate() {
    Services::Get().handset->PickDate().Finished().Add(this, [this](const std::optional<DateTime>& pickedDate) {
        // A cancelled choice keeps the earlier date.
        if (!pickedDate) return;
        const bool isDecember = pickedDate->Month() == 12;
        // December 2012 becomes 1 January 2013: isDecember adds 1 to the year. Other months only
        // move on by one.
        m_date = DateTime::Of(pickedDate->Year() + isDecember, isDecember ? 1 : pickedDate->Month() + 1, 1);
        SetUnder16();
    });
}

// The popup stays open until the server has accepted the answer.
void PanelGdprPrivacyPopup::Accept() {
    if (!Proceed()) return;
    const bool hasDate = m_date != DateTime();
    // Without a date, year 1 and month 1 are sent in its place.
    QueltoNetwork::Instance().UpdatePrivacyPolicyReq(m_bUnder16, hasDate ? m_date.Year() : 1,
                                                     hasDate ? m_date.Month() : 1);
}

void PanelGdprPrivacyPopup::OnEnable() {
    Listen(QueltoNetwork::Instance().OnUpdatePrivacyPolicyAck, &PanelGdprPrivacyPopup::OnUpdatePrivacyPolicyAck);
}

void PanelGdprPrivacyPopup::OnUpdatePrivacyPolicyAck(const CPData_UpdatePrivacyPolicyAck& data) {
    if (data.Result == EErrorCode::SUCCESS) Out();
}
