// Asks for consent to targeted adverts.
#pragma once
#include "core/event.h"
#include "core/flag.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

namespace Quelto::Protocol {
struct CPData_UpdateTargetedAdAck;
}

class PanelGdprTargetedAdPopup : public UIPopupPanel {
public:
    Ref<Object> btnOk, btnCancel, btnText;
    Maybe<Label> labelText;
    FIELDS(btnOk, btnCancel, btnText, labelText)

    // Call it before the popup opens. `action` runs once the choice is saved; with BEFORE_VIDEO, a video plays first.
    using BeforeVideo = Flag<struct BeforeVideoTag>;
    static constexpr BeforeVideo BEFORE_VIDEO = true, NOT_BEFORE_VIDEO = false;
    void SetCallback(BeforeVideo isBeforeVideo, Callback<> action);
    void OnIn(bool isFirstCall) override;
    void OnBackButton() override { SendChoice(false); }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void SendChoice(bool isAllowed);
    void OnUpdateTargetedAdAck(const Quelto::Protocol::CPData_UpdateTargetedAdAck& data);

    bool m_entry_point = false, m_isAllowed = false, m_isAnswered = false;
    Callback<> m_action;
};
