// Stands where one of the simulated vehicles is.
#pragma once
#include "world/component.h"

class TestVehicleView : public Component {
public:
    int64_t PID = 0;
    FIELDS(PID)

protected:
    void OnLate() override;
};
