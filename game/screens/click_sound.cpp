#include "game/screens/click_sound.h"

#include "game/presentation/audio_manager.h"

COMPONENT(ClickSound, Component)

void ClickSound::Click() { AudioManager::Instance().PlayAudioClip(clip); }
