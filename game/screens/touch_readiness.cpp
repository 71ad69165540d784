/*
 * Shows one of two objects in each frame, depending on whether the popup manager blocks touches.
 */
#include "game/screens/touch_readiness.h"

#include "game/screens/ui_popup_panel_manager.h"
#include "ui/widget.h"

COMPONENT(TouchReadiness, Component)

void TouchReadiness::OnFrame() {
    const bool isBlocked = UIPopupPanelManager::IsActiveInputDefence();
    Show(objReady, !isBlocked);
    Show(objWait, isBlocked);
}
