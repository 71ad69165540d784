// Stands first in each scene for developers: loads what the title would have, from what ships with the game. So these
// scenes need neither a server nor an account.
#pragma once
#include "world/component.h"

class SceneLauncher : public Component {
protected:
    void OnWake() override;
};
