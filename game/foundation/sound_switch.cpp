/*
 * Reads the preference at each call, so a change applies from the next sound on. Without a stored
 * value, sounds are on.
 */
#include "game/foundation/sound_switch.h"

#include "audio/audio.h"
#include "io/preferences.h"

bool IsSoundOn() { return Preferences::GetInt("SOUND_EFFECT", 1) != 0; }

void PlayIfSoundOn(const Ref<AudioSource>& source, const Ref<AudioClip>& clip) {
    if (source && clip && IsSoundOn()) source->PlayOnce(clip);
}
