// Shrinks its object if the visible area is narrower than `width`. Layers on and below it count as large enough for it,
// so a layout for wide screens fits an upright one, too.
#pragma once
#include "world/component.h"

class FitWidth : public Component {
public:
    int width = 1136;  // design units
    FIELDS(width)
    float Scale() const;  // at most 1
    void Changed() override;

protected:
    void OnEnable() override { Changed(); }
};
