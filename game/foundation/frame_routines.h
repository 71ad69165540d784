// Routines that many screens use: play a clip or particles to the end, and count over a time. Start them on a
// component, or wait for them inside another routine. `After` (world/routine.h) is the plain delay.
#pragma once
#include <functional>
#include <string>

#include "core/ref.h"
#include "world/routine.h"

class ClipPlayer;
class ParticleSystem;

namespace Utility {

// A missing clip ends at once. The callback runs at the end, also then.
Routine CoPlayCallback(Ref<ClipPlayer> anim, std::string aniName, float speed = 1, std::function<void()> callback = {});
// Each frame the time since the last one and false; in the last frame once more with true.
Routine CoUpdate(float time, std::function<void(float delta, bool isDone)> callback);
Routine coParticleSystemPlay(Ref<ParticleSystem> particle, std::function<void()> callback = {});

}  // namespace Utility
