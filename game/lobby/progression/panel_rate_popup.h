// Asks for a rating in the store.
#pragma once
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"

class PanelRatePopup : public UIPopupPanel {
public:
    Ref<Object> BtnClose, BtnOK, BtnCancle;
    FIELDS(BtnClose, BtnOK, BtnCancle)

    void SetCallBack(FollowUp onOut) { m_callBack = std::move(onOut); }
    void OnIn(bool isFirstCall) override;
    void OnOut() override;

private:
    void Rate();

    FollowUp m_callBack;
    bool m_isShown = false;  // false once the popup begins to close
};
