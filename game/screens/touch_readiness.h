// Shows whether the buttons next to it accept taps.
#pragma once
#include "world/component.h"
#include "world/object.h"

class TouchReadiness : public Component {
public:
    Ref<Object> objReady;  // shown while touches are accepted
    Ref<Object> objWait;   // shown while they are blocked
    FIELDS(objReady, objWait)

protected:
    void OnFrame() override;
};
