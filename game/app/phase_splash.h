// The first scene: it only starts the chain.
#pragma once
#include "world/component.h"

class PhaseSplash : public Component {
protected:
    void OnStart() override;
};
