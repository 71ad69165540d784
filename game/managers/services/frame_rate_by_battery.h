// How much is left in the battery. The frame rate stays the same.
#pragma once
#include "world/component.h"

class FrameRateByBattery : public Component {
public:
    void ChangeFrame() {}
    static float GetBatteryLevel();  // per cent; 100 where there is no battery
};
