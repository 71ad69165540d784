// Opens the title scene. Used by the first scene.
#pragma once
#include "world/component.h"

class PhaseSplash : public Component {
protected:
    void OnStart() override;
};
