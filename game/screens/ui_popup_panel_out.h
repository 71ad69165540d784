// Components of layouts that close a screen some seconds after the back key, a tap, or its opening. Not used yet.
#pragma once
#include <vector>

#include "game/screens/ui_popup_panel.h"
#include "ui/touch_area.h"

class UIPopupPanelOutFromBackButton : public Component {
public:
    Ref<UIPopupPanel> outPopupPanel;                  // set at the start: the screen that contains this object
    std::vector<Ref<UIPopupPanel>> outSubPopupPanel;  // screens that close at the same time
    float delayTime = 0;
    bool isFirstOut = false;
    FIELDS(outSubPopupPanel, delayTime, isFirstOut)

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    void DoOut();
    double m_fOutTime = 0;  // 0 if not scheduled
};

class UIPopupPanelOutFromButton : public Component, public Touchable {  // closes screens without their out clips
public:
    bool bIsDelayAutoOut = false;
    Ref<UIPopupPanel> outPopupPanel;  // null for the screen that contains this object
    std::vector<Ref<UIPopupPanel>> outSubPopupPanel;
    float delayAutoTime = 0;  // seconds from opening to automatic closing
    float delayTime = 0;      // seconds from a tap to closing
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
