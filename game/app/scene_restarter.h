// For developers: a button that loads the current scene anew.
#pragma once
#include "world/component.h"

class SceneRestarter : public Component {
protected:
    void OnFrame() override;
};
