#include "game/foundation/frame_routines.h"

#include "render/effects.h"
#include "world/clip.h"

namespace Utility {

Routine CoPlayCallback(Ref<ClipPlayer> anim, std::string aniName, float speed, std::function<void()> callback) {
    if (anim && anim->IsPlaying()) anim->Stop();
    Ref<ClipState> state = anim ? anim->State(aniName) : Ref<ClipState>();
    if (state) {
        state->Stop();  // one that has ended rests at its end
        state->speed = speed;
        anim->Play(aniName);
        while (anim && anim->IsPlaying()) co_await NextFrame();
    }
    if (callback) callback();
    if (state) state->speed = 1;
}

Routine CoUpdate(float time, std::function<void(float, bool)> callback) {
    const double start = GameTime().now;
    double last = start;
    while (true) {
        co_await NextFrame();
        const double now = GameTime().now;
        const float delta = float(now - last);
        last = now;
        if (callback) callback(delta, false);
        if (now - start < time) continue;
        if (callback) callback(delta, true);
        co_return;
    }
}

Routine coParticleSystemPlay(Ref<ParticleSystem> particle, std::function<void()> callback) {
    if (particle) particle->Play();
    while (particle && particle->IsPlaying()) co_await NextFrame();
    if (callback) callback();
}

}  // namespace Utility
