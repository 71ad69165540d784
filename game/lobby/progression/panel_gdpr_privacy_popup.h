// Where the law requires it, asks whether the player has read the privacy notice, and whether the player is under 16.
#pragma once
#include "core/datetime.h"
#include "game/lobby/progression/privacy_policy_panel.h"

namespace Quelto::Protocol {
struct CPData_UpdatePrivacyPolicyAck;
}  // namespace Quelto::Protocol

class PanelGdprPrivacyPopup : public PrivacyPolicyPanel {
public:
    Ref<Object> objOkDisable;  // covers the button while it is disabled
    Ref<Object> btnReadNotice, objReadNoticeOn, objReadNoticeOff;
    Ref<Object> btnCheckUnder16, objCheckUnder16On, objCheckUnder16Off;
    Ref<Object> btnDateOfBirth, objInputDate, btnText;
    Maybe<Label> labelDateOfBirth, labelText;  // labelText contains links, which `btnText` opens
    FIELDS(objOkDisable, btnReadNotice, objReadNoticeOn, objReadNoticeOff, btnCheckUnder16, objCheckUnder16On,
           objCheckUnder16Off, btnDateOfBirth, objInputDate, btnText, labelDateOfBirth, labelText)

    void OnIn(bool isFirstCall) override;
    void OnBackButton() override { Accept(); }
    bool Proceed();  // updates the button; true if the player may confirm
    void Accept();
    void SetReadNotice();
    void SetUnder16();
    void SetDate();

protected:
    void OnEnable() override;

private:
    void OnUpdatePrivacyPolicyAck(const Quelto::Protocol::CPData_UpdatePrivacyPolicyAck& data);
    bool m_bReadNotice = false, m_bUnder16 = false;
    DateTime m_date;  // date of birth: the first day after the chosen month, so that the age is never too high
};

void OpenTouchedLink(const Label& text);  // opens the link at the touch position, if there is one
