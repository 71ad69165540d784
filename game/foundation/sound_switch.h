// The player's switch for all sounds but music.
#pragma once
#include "core/ref.h"

class AudioClip;
class AudioSource;

bool IsSoundOn();
// Once, on top of what the source plays already. Either may be missing.
void PlayIfSoundOn(const Ref<AudioSource>& source, const Ref<AudioClip>& clip);
