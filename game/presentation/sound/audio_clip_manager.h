// Banks of sounds, by their names.
#pragma once
#include <string_view>

#include "audio/audio.h"
#include "world/component.h"

class AudioClipManager : public Component {
public:
    static AudioClipManager& Instance();
    Ref<AudioClip> Get(std::string_view bank, int index = -1) const;  // -1: any but the last one
};
