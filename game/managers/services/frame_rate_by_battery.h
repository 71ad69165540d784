// Reads the battery level. Despite its name, the class doesn't change the frame rate. Not used yet.
#pragma once
#include "world/component.h"

class FrameRateByBattery : public Component {
public:
    void ChangeFrame() {}
    static float GetBatteryLevel();  // per cent
};
