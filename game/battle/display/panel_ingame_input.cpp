/*
 * Follows one finger on the input area and forwards its presses and moves to InputController.
 * Other touches are ignored until that finger lifts or the component is disabled.
 */
#include "game/battle/display/panel_ingame_input.h"

#include "game/battle/input_controller.h"
#include "ui/touch_area.h"

COMPONENT(PanelIngameInput, MonoBehaviourObject)

void PanelIngameInput::OnWake() {
    Pressed(m_objInput).Set(this, [this](Ref<Object>, bool isDown) { Press(isDown); });
    Dragged(m_objInput).Set(this, [this] {
        if (CurrentTouch().ID == currentTouchID) InputController::Instance().Move(CurrentTouch().Position);
    });
}

void PanelIngameInput::Press(bool isDown) {
    const int touchID = CurrentTouch().ID;
    // The first touch claims the area. If touch 0 holds it, touch 1 is dropped by the next check,
    // even on release.
    if (currentTouchID < 0) currentTouchID = touchID;
    if (touchID != currentTouchID) return;
    InputController::Instance().Pressed(isDown);
    if (!isDown) currentTouchID = -1;
}
