#include "game/battle/player/sound_control.h"

COMPONENT(SoundControl, MonoBehaviourObject)

void SoundControl::PlayVehicleEffect(std::string_view, int) {}
void SoundControl::PlayVehicleEffect(Ref<AudioClip>) {}
void SoundControl::PlayVehiclePartsEffect(Ref<AudioClip>) {}
void SoundControl::PlayCharacterEffect(std::string_view, int) {}
void SoundControl::PlayEquipmentEffect(std::string_view, bool) {}
void SoundControl::PlayCharacterVoice(std::string_view, int) {}
void SoundControl::Death() {}
void SoundControl::Respawn() {}
