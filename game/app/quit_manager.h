// Ends the program. Used by the scene "quit".
#pragma once
#include "world/component.h"

class QuitManager : public Component {
public:
    float delayTime = 0.2f;  // seconds
    FIELDS(delayTime)

protected:
    void OnStart() override;
};
