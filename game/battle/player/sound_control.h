// The sounds of one participant, from where he is.
#pragma once
#include <string_view>

#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"

class SoundControl : public MonoBehaviourObject {
public:
    // An index outside the bank: any of its sounds.
    void PlayVehicleEffect(std::string_view bank, int index = -1);
    void PlayVehicleEffect(Ref<AudioClip> clip);
    void PlayVehiclePartsEffect(Ref<AudioClip> clip);
    void PlayCharacterEffect(std::string_view bank, int index = -1);
    void PlayEquipmentEffect(std::string_view bank, bool isBroken = false);
    void PlayCharacterVoice(std::string_view bank, int index = -1);
    void Death();
    void Respawn();
};
