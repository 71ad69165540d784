/*
 * Starts routines on any active object and supplies the waits, repeats and clip players to run
 * there. Routines started through an object share one runner component, which is added when first
 * needed, so stopping all of them also ends those of other callers. The clip and particle routines
 * still call their callback when the clip or effect is missing, without waiting for it.
 */
#include "game/foundation/frame_routines.h"

#include <algorithm>

#include "game/foundation/for_a_while.h"
#include "render/effects.h"
#include "world/clip.h"
#include "world/object.h"

COMPONENT(CoMonoBehaviour, Component)

namespace Utility {

static void CallIfSet(const std::function<void()>& callback) {
    if (callback) callback();
}

// -- starting routines on any object

static CoMonoBehaviour* FindOrAddRunner(const Ref<Object>& go) {
    // An inactive object gets no runner: starting returns an empty handle and drops the routine,
    // and the stop functions do nothing.
    if (!go || !go->IsActiveSelf()) return nullptr;
    const Ref<CoMonoBehaviour> runner = go->Get<CoMonoBehaviour>();
    return runner ? &*runner : &*go->Add<CoMonoBehaviour>();
}

RoutineHandle StartCoroutine(const Ref<Object>& go, Routine routine) {
    CoMonoBehaviour* runner = FindOrAddRunner(go);
    return runner ? runner->Start(std::move(routine)) : RoutineHandle();
}

RoutineHandle StartCoroutine(const Ref<Object>& go, float time, std::function<void(Ref<Object>)> callback) {
    return StartCoroutine(go, coWait(go, time, std::move(callback)));
}

void StopAllCoroutines(const Ref<Object>& go) {
    if (CoMonoBehaviour* runner = FindOrAddRunner(go)) runner->StopAll();
}

void StopCoroutines(const Ref<Object>& go, const RoutineHandle& routine) {
    // The runner only shows that the object exists and is active; the handle does the stopping.
    if (FindOrAddRunner(go)) routine.Stop();
}

void StopCoroutines(const Ref<Object>& go, std::string_view methodName) {
    if (CoMonoBehaviour* runner = FindOrAddRunner(go)) runner->Stop(methodName);
}

// -- waits

Routine coWait(float time, std::function<void()> callback) {
    // A time of 0 still waits one frame, so the callback never runs within the starting call.
    if (time == 0)
        co_await NextFrame();
    else
        co_await Seconds(time);
    CallIfSet(callback);
}

Routine coWaitForce(float time, std::function<void()> callback) {
    // Unlike coWait, a time of 0 calls back without waiting a frame.
    if (time != 0) co_await Seconds(time);
    CallIfSet(callback);
}

Routine coWait(Ref<Object> go, float time, std::function<void(Ref<Object>)> callback) {
    // An object that is inactive now gets no callback at all. It isn't tested again after the
    // wait, so the callback must cope with what has changed since.
    if (!go || !go->IsActiveSelf()) co_return;
    co_await Seconds(time);
    if (callback) callback(go);
}

Routine CoHideGameObject(float sec, Ref<Object> go) {
    if (sec == 0)
        co_await NextFrame();
    else
        co_await Seconds(sec);
    if (go) go->SetActive(false);
}

Routine CoWaitForEndOfFrame(std::function<void()> callback) {
    co_await EndOfFrame();
    CallIfSet(callback);
}

Routine StateCall(std::function<bool()> stateFunc, std::function<void()> callback) {
    while (stateFunc()) co_await NextFrame();
    // If the state is already false at the start, this is reached without a wait.
    CallIfSet(callback);
}

// -- repeats

Routine CoUpdate(float time, std::function<void(float, bool)> callback) {
    const double start = WorldClock().now;
    double previousTime = start;
    while (true) {
        co_await NextFrame();
        const double now = WorldClock().now;
        const float delta = float(now - previousTime);
        previousTime = now;
        if (callback) callback(delta, false);
        if (now - start < time) continue;
        // The last frame makes two calls with the same delta. With a time of 1 and frames of 0.4
        // seconds, `false` comes at 0.4, 0.8 and 1.2, then `true` at 1.2. A callback that sums up
        // delta must leave out the final call.
        if (callback) callback(delta, true);
        co_return;
    }
}

Routine coWait(float time, std::function<void(float)> timeCallback, std::function<void()> completeCallback) {
    const double start = WorldClock().now;
    while (true) {
        // With a time of 2, the rate is 0.25 after half a second and is held at 1 from 2 seconds
        // on. The first call comes at once with 0. A time of 0 or less avoids the division and
        // gives a single call with 1.
        const float rate = time > 0 ? std::clamp(float(WorldClock().now - start) / time, 0.f, 1.f) : 1;
        if (timeCallback) timeCallback(rate);
        if (rate >= 1) break;
        co_await NextFrame();
    }
    CallIfSet(completeCallback);
}

// -- clips and particles

Routine CoPlayCallback(Ref<ClipPlayer> anim, std::string aniName, float speed, std::function<void()> callback) {
    if (anim && anim->IsPlaying()) anim->Stop();
    Ref<ClipState> state = anim ? anim->State(aniName) : Ref<ClipState>();
    if (state) {
        state->Stop();  // rewinds a clip that has ended
        state->speed = speed;
        // The loop below waits until the player is idle, not just for this clip, so another clip
        // started on it delays the callback.
        anim->Play(aniName);
        while (anim && anim->IsPlaying()) co_await NextFrame();
    }
    CallIfSet(callback);
    // Reset after the callback, so a speed that the callback sets on this state is overwritten.
    if (state) state->speed = 1;
}

static Routine PlayClipCopy(Ref<ClipPlayer> anim, float speed, std::string aniName, std::function<void()> callback) {
    float remainingSeconds = 0;
    if (HasClip(anim, aniName))
        if (const Ref<ClipState> state = anim->Play(aniName, {.playsCopy = true})) {
            state->speed = speed;
            // A clip of 2 seconds at speed 4 lasts 0.5 seconds. Speed 0 leaves the time at 0 and a
            // negative speed makes it negative; both call back at once.
            if (speed != 0) remainingSeconds = state->Length() / speed;
        }
    // Counts down in game time, so the callback also waits while the game is paused.
    for (; remainingSeconds > 0; remainingSeconds -= WorldClock().delta) co_await NextFrame();
    CallIfSet(callback);
}

Routine coAnimaitonPlay(Ref<ClipPlayer> anim, std::string aniName, std::function<void()> callback) {
    return PlayClipCopy(std::move(anim), 1, std::move(aniName), std::move(callback));
}

Routine coAnimaitonPlay(Ref<ClipPlayer> anim, float speed, std::string aniName, std::function<void()> callback) {
    return PlayClipCopy(std::move(anim), speed, std::move(aniName), std::move(callback));
}

Routine AnimationPlay(Ref<ClipPlayer> ani, std::string clipName, std::function<void()> onComplete, float endTime) {
    const double start = WorldClock().realNow;
    if (HasClip(ani, clipName)) {
        ani->Stop();
        ani->Play(clipName);
        // A positive endTime cuts the clip off after that many real seconds; 0 or less sets no
        // limit. In a paused game the clip moves on by the real delta alone. If game time runs
        // faster than real time, the extra is 0 and the clip follows game time.
        while (ani && ani->IsPlaying(clipName) && (endTime <= 0 || WorldClock().realNow - start < endTime)) {
            co_await NextFrame();
            // The world advances the clip by game time. This adds the difference to real time.
            if (ani) ani->Advance(std::max(WorldClock().realDelta - WorldClock().delta, 0.f));
        }
        if (ani) ani->Stop();
    }
    CallIfSet(onComplete);
}

Routine coParticleSystemPlay(Ref<ParticleSystem> particle, std::function<void()> callback) {
    if (particle) particle->Play();
    while (particle && particle->IsPlaying()) co_await NextFrame();
    CallIfSet(callback);
}

float Replay(const Ref<ClipPlayer>& anim, std::string_view clipName) {
    if (!anim) return 0;
    // Stopping first makes a clip that is already playing start over. The returned length doesn't
    // take the state's speed into account, and is 0 for a missing clip.
    anim->Stop();
    const Ref<ClipState> state = anim->Play(clipName);
    return state ? state->Length() : 0;
}

bool HasClip(const Ref<ClipPlayer>& anim, std::string_view clipName) { return anim && anim->State(clipName); }

RoutineHandle PlayCallback(const Ref<ClipPlayer>& anim, const std::string& clip, std::function<void()> callback) {
    return PlayCallback(anim, clip, 1, std::move(callback));
}

RoutineHandle PlayCallback(const Ref<ClipPlayer>& anim, const std::string& clip, float speed,
                           std::function<void()> callback) {
    // The routine runs on the player's own object. If that is inactive, nothing starts and the
    // callback is never called.
    return anim ? StartCoroutine(anim->Host(), CoPlayCallback(anim, clip, speed, std::move(callback)))
                : RoutineHandle();
}

RoutineHandle PlayAndHide(const Ref<ClipPlayer>& anim, const std::string& clip) {
    if (!anim) return {};
    // ForAWhile also calls `onChange(false)` when the routine is stopped, so the object is hidden
    // then too, and at once if the clip is missing.
    return StartCoroutine(anim->Host(), ForAWhile(anim, clip, [anim](bool on) {
                              if (!on && anim) anim->Host()->SetActive(false);
                          }));
}

void StopCallback(const Ref<ClipPlayer>& anim) {
    // Ends everything on the object's shared runner, not just the clip's routine, and the pending
    // callbacks are dropped. The clip itself isn't stopped here.
    if (anim) StopAllCoroutines(anim->Host());
}

}  // namespace Utility
