// Asks for a rating in the store.
#pragma once
#include <functional>

#include "game/ui/framework/ui_popup_panel.h"

class PanelRatePopup : public UIPopupPanel {
public:
    Ref<Object> BtnClose, BtnOK, BtnCancle;
    FIELDS(BtnClose, BtnOK, BtnCancle)

    void SetCallBack(std::function<void()> onOut) { m_callBack = std::move(onOut); }  // once a showing
    void OnIn(bool isFirstCall) override;
    void OnOut() override;
    void OnBackButton() override { Out(); }

private:
    void Rate();

    std::function<void()> m_callBack;
    bool m_isShown = false;  // and has not gone out yet
};
