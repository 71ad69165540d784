// Moves its object to the position of a simulated vehicle.
#pragma once
#include "world/component.h"

class TestVehicleView : public Component {
public:
    int64_t PID = 0;
    FIELDS(PID)

protected:
    void OnLateFrame() override;
};
