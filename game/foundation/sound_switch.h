// The player's setting for all sounds except music.
#pragma once
#include "core/ref.h"

class AudioClip;
class AudioSource;

bool IsSoundOn();
// Plays the clip once, in addition to what the source already plays. Both may be null.
void PlayIfSoundOn(const Ref<AudioSource>& source, const Ref<AudioClip>& clip);
