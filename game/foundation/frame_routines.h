// Routines that many screens and effects use: they wait, call back each frame, or play clips and particles to their
// end. Start them on a component, wait for them inside another routine, or run them on any object with
// `StartCoroutine`. For a simple delay, use `After` (world/routine.h).
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "core/ref.h"
#include "world/component.h"

class ClipPlayer;
class Object;
class ParticleSystem;

class CoMonoBehaviour : public Component {};  // runs the routines of StartCoroutine; at most one per object

namespace Utility {

// -- starting routines on any object. For a missing or hidden one, nothing runs and the handle is empty
RoutineHandle StartCoroutine(const Ref<Object>& go, Routine routine);
RoutineHandle StartCoroutine(const Ref<Object>& go, float time, std::function<void(Ref<Object>)> callback);
void StopAllCoroutines(const Ref<Object>& go);  // stops the routines started with `StartCoroutine`
void StopCoroutines(const Ref<Object>& go, const RoutineHandle& routine);
void StopCoroutines(const Ref<Object>& go, std::string_view methodName);

// -- waits, in seconds of game time
Routine coWait(float time, std::function<void()> callback);  // 0 waits for one frame
inline Routine CoWaitForSeconds(float sec, std::function<void()> callback) { return coWait(sec, std::move(callback)); }
Routine coWaitForce(float time, std::function<void()> callback);  // 0 calls back at once
Routine coWait(Ref<Object> go, float time, std::function<void(Ref<Object>)> callback);
Routine CoHideGameObject(float sec, Ref<Object> go);
Routine CoWaitForEndOfFrame(std::function<void()> callback);
Routine StateCall(std::function<bool()> stateFunc,
                  std::function<void()> callback = {});  // waits until `stateFunc` returns false

// -- repeats

// Calls callback(delta, false) each frame and, when the time is over, callback(delta, true) as well.
Routine CoUpdate(float time, std::function<void(float delta, bool isDone)> callback);
// Calls back each frame with the share of the time that has passed, from 0 to 1.
Routine coWait(float time, std::function<void(float rate)> timeCallback, std::function<void()> completeCallback);

// -- clips and particles

// If the clip is missing, the callback runs at once.
Routine CoPlayCallback(Ref<ClipPlayer> anim, std::string aniName, float speed = 1, std::function<void()> callback = {});
Routine coAnimaitonPlay(Ref<ClipPlayer> anim, std::string aniName, std::function<void()> callback);
Routine coAnimaitonPlay(Ref<ClipPlayer> anim, float speed, std::string aniName, std::function<void()> callback);
// Plays in real time, also while the game is paused. Stops after `endTime` seconds if that is above 0.
Routine AnimationPlay(Ref<ClipPlayer> ani, std::string clipName, std::function<void()> onComplete, float endTime = -1);
Routine coParticleSystemPlay(Ref<ParticleSystem> particle, std::function<void()> callback = {});

bool HasClip(const Ref<ClipPlayer>& anim, std::string_view clipName);
// Stops all clips and plays this one from its beginning; an empty name plays the default clip. Returns its length in
// seconds, 0 if it can't play.
float Replay(const Ref<ClipPlayer>& anim, std::string_view clipName = {});
RoutineHandle PlayCallback(const Ref<ClipPlayer>& anim, const std::string& clip, std::function<void()> callback);
RoutineHandle PlayCallback(const Ref<ClipPlayer>& anim, const std::string& clip, float speed,
                           std::function<void()> callback);
RoutineHandle PlayAndHide(const Ref<ClipPlayer>& anim, const std::string& clip);
void StopCallback(const Ref<ClipPlayer>& anim);  // stops all `StartCoroutine` routines of its object

}  // namespace Utility
