/*
 * Advances a fade by the frame's time and derives the source's volume from its progress.
 */
#include "game/presentation/sound/sound_fade.h"

#include <algorithm>

#include "audio/audio.h"
#include "world/world.h"

bool SoundFade::Step(AudioSource& source) {
    if (!source.IsPlaying()) return true;
    time += WorldClock().delta;
    // A maxTime of 0 completes the fade at once.
    const float progress = maxTime > 0 ? std::clamp(time / maxTime, 0.f, 1.f) : 1;
    source.volume = type == FadeType::IN ? progress : 1 - progress;
    if (progress < 1) return false;
    if (type == FadeType::OUT) source.Stop();
    return true;
}
