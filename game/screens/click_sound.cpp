#include "game/screens/click_sound.h"

#include "game/foundation/frame_routines.h"
#include "game/presentation/audio_manager.h"

COMPONENT(ClickSound, Component)

// Plays in the next frame, because the button's handler may stop all sounds, for example to leave a battle.
void ClickSound::Click() {
    const auto play = [sound = clip] { AudioManager::Instance().PlayAudioClip(sound); };
    Utility::StartCoroutine(AudioManager::Instance().Host(), Utility::coWait(0, play));
}
