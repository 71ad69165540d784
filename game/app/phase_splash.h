// Opens the title, from the first scene.
#pragma once
#include "world/component.h"

class PhaseSplash : public Component {
protected:
    void OnStart() override;
};
