// For developers: passes the chosen group of servers to a callback. Choosing another group deletes the saved data.
#pragma once
#include <functional>

#include "game/net/engine/enums.h"
#include "game/screens/ui_popup_panel.h"

class Label;

class PanelServerForceSelect : public UIPopupPanel {
public:
    struct CBtn {
        Ref<Object> BtnServer, objCheck;
        FIELDS(BtnServer, objCheck)
    };
    CBtn BtnDev, BtnQA, BtnReview, BtnRelease;
    Ref<Object> BtnClose, BtnOK;
    Ref<Label> labelCountDown;
    FIELDS(BtnDev, BtnQA, BtnReview, BtnRelease, BtnClose, BtnOK, labelCountDown)

    void Init(std::function<void(EServerGroupType)> callback) { m_callBack = std::move(callback); }
    void SelectServer(EServerGroupType group);
    void OnIn(bool isFirstCall) override;
    void OnOut() override;

protected:
    void OnWake() override;

private:
    std::function<void(EServerGroupType)> m_callBack;
    EServerGroupType m_eBeforeServerType{}, m_eServerType{};
};
