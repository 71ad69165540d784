// Comes first in developers' scenes that need tables. Loads the tables and the list of shipped bundles, as the title
// scene does in the game, so that these scenes need neither a server nor an account.
#pragma once
#include "world/component.h"

class SceneLauncher : public Component {
protected:
    void OnWake() override;
};
