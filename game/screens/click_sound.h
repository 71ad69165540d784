// Plays a sound with each click on the object's touch area.
#pragma once
#include "ui/touch_area.h"

class AudioClip;

class ClickSound : public Component, public Touchable {
public:
    Ref<AudioClip> clip;
    FIELDS(clip)
    void Click() override;
};
