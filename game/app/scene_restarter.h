// For developers: a button that reloads the current scene. Not used yet.
#pragma once
#include "world/component.h"

class SceneRestarter : public Component {
protected:
    void OnFrame() override;
};
