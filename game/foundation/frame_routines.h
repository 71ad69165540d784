// Routines that many screens and effects use: waits, repeats, clips and particles to their end. Start them on a
// component, wait for them inside another routine, or run them on any object with `StartCoroutine`. `After`
// (world/routine.h) is the plain delay.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "core/ref.h"
#include "world/component.h"

class ClipPlayer;
class Object;
class ParticleSystem;

class CoMonoBehaviour : public Component {};  // carries the routines below; at most one an object

namespace Utility {

// -- on any object: a missing or hidden one runs nothing, and the handle is empty
RoutineHandle StartCoroutine(const Ref<Object>& go, Routine routine);
RoutineHandle StartCoroutine(const Ref<Object>& go, float time, std::function<void(Ref<Object>)> callback);
void StopAllCoroutines(const Ref<Object>& go);  // of `StartCoroutine` alone
void StopCoroutines(const Ref<Object>& go, const RoutineHandle& routine);
void StopCoroutines(const Ref<Object>& go, std::string_view methodName);

// -- waits, in seconds of game time
Routine coWait(float time, std::function<void()> callback);  // 0: one frame
inline Routine CoWaitForSeconds(float sec, std::function<void()> callback) { return coWait(sec, std::move(callback)); }
Routine coWaitForce(float time, std::function<void()> callback);  // 0: at once
Routine coWait(Ref<Object> go, float time, std::function<void(Ref<Object>)> callback);
Routine CoHideGameObject(float sec, Ref<Object> go);
Routine CoWaitForEndOfFrame(std::function<void()> callback);
Routine StateCall(std::function<bool()> stateFunc, std::function<void()> callback = {});  // once it is false

// -- repeats

// Each frame the time since the last one and false; in the last frame once more with true.
Routine CoUpdate(float time, std::function<void(float delta, bool isDone)> callback);
// Each frame how much of the time has passed, from 0 to 1.
Routine coWait(float time, std::function<void(float rate)> timeCallback, std::function<void()> completeCallback);

// -- clips and particles

// A missing clip ends at once. The callback runs at the end, also then.
Routine CoPlayCallback(Ref<ClipPlayer> anim, std::string aniName, float speed = 1, std::function<void()> callback = {});
Routine coAnimaitonPlay(Ref<ClipPlayer> anim, std::string aniName, std::function<void()> callback);  // beside others
Routine coAnimaitonPlay(Ref<ClipPlayer> anim, float speed, std::string aniName, std::function<void()> callback);
// In real time, also while the game is halted; to the clip's end, or for `endTime` seconds when that is above 0.
Routine AnimationPlay(Ref<ClipPlayer> ani, std::string clipName, std::function<void()> onComplete, float endTime = -1);
Routine coParticleSystemPlay(Ref<ParticleSystem> particle, std::function<void()> callback = {});

bool HasClip(const Ref<ClipPlayer>& anim, std::string_view clipName);
// From its beginning, in place of what plays; no name: the default clip. Gives its length in seconds, 0 without a clip.
float Replay(const Ref<ClipPlayer>& anim, std::string_view clipName = {});
RoutineHandle PlayCallback(const Ref<ClipPlayer>& anim, const std::string& clip, std::function<void()> callback);
RoutineHandle PlayCallback(const Ref<ClipPlayer>& anim, const std::string& clip, float speed,
                           std::function<void()> callback);
RoutineHandle PlayAndHide(const Ref<ClipPlayer>& anim, const std::string& clip);
void StopCallback(const Ref<ClipPlayer>& anim);  // and all else that runs on its object

}  // namespace Utility
