// The aiming area: accepts one touch at a time, which turns the view and fires.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class PanelIngameInput : public MonoBehaviourObject {
public:
    Ref<Object> m_objInput;
    FIELDS(m_objInput)

protected:
    void OnWake() override;
    void OnDisable() override { currentTouchID = -1; }

private:
    void Press(bool isDown);
    int currentTouchID = -1;  // -1 without a touch
};
