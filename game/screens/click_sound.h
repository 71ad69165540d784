// Sits on whatever is tapped, beside its touch area, and is heard with each click while effects are switched on.
#pragma once
#include "ui/touch_area.h"

class AudioClip;

class ClickSound : public Component, public Touchable {
public:
    Ref<AudioClip> clip;
    FIELDS(clip)
    void Click() override;
};
