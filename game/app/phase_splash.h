// The first scene. It only opens the title.
#pragma once
#include "world/component.h"

class PhaseSplash : public Component {
protected:
    void OnStart() override;
};
