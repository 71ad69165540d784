// Components of a layout that close its screen, some seconds after the back key, a tap, or by themselves.
#pragma once
#include <vector>

#include "game/screens/ui_popup_panel.h"
#include "ui/touch_area.h"

class UIPopupPanelOutFromBackButton : public Component {
public:
    Ref<UIPopupPanel> outPopupPanel;                  // found when it starts: on its object or above
    std::vector<Ref<UIPopupPanel>> outSubPopupPanel;  // closed with it
    float delayTime = 0;
    bool isFirstOut = false;
    FIELDS(outSubPopupPanel, delayTime, isFirstOut)

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    void DoOut();
    double m_fOutTime = 0;  // 0: nothing pending
};

class UIPopupPanelOutFromButton : public Component, public Touchable {  // closes at once, without the out clips
public:
    bool bIsDelayAutoOut = false;
    Ref<UIPopupPanel> outPopupPanel;  // none: found when it starts
    std::vector<Ref<UIPopupPanel>> outSubPopupPanel;
    float delayAutoTime = 0;  // from being shown to closing by itself
    float delayTime = 0;      // from the tap to closing
    bool isFirstOut = false;
    FIELDS(bIsDelayAutoOut, outPopupPanel, outSubPopupPanel, delayAutoTime, delayTime, isFirstOut)

    void Click() override;

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override { m_fOutTime = 0; }
    void OnStart() override;
    void OnFrame() override;

private:
    void DoOut();
    double m_fOutTime = 0;
};
