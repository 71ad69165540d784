// Plays each clip from a start time to an end time, and calls back at both. The owner sets the time with UpdateTime.
// Not used yet.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "world/clip.h"

class AnimationTimeLine : public MonoBehaviourObject {
public:
    struct AnimationEvent {
        std::string animaionName;
        float fStartTime = 0, fEndTime = 0;  // the end is exclusive
    };
    using AnimationDelegate = Callback<std::string, float, float>;  // clip, start, end

    Ref<ClipPlayer> animationObject;   // null for the one on this object
    std::string defaultAnimationName;  // plays when an event's end time is reached
    float blendTime = 0.2f;            // seconds
    FIELDS(animationObject, defaultAnimationName, blendTime)
    OPERATIONS(PauseAnimationTimeLine, ResumeAnimationTimeLine)

    void SetAnimationStartDelegate(AnimationDelegate callback) { animationStartDelegate = std::move(callback); }
    void SetAnimationEndDelegate(AnimationDelegate callback) { animationEndDelegate = std::move(callback); }
    void AddAnimationEvent(std::string animationName, float startTime, float endTime);
    void UpdateTime(float currentTime);  // skips events that start and end between two calls
    void PauseAnimationTimeLine();
    void ResumeAnimationTimeLine();
    void PauseAnimation() { SetSpeed(0); }
    void ResumeAnimation() { SetSpeed(1); }
    void PlayAnimation(const std::string& animationName);

protected:
    void OnWake() override;

private:
    static void CallAnimationDelegate(const AnimationDelegate& callback, const AnimationEvent& event);
    void SetSpeed(float speed);
    AnimationDelegate animationStartDelegate, animationEndDelegate;
    std::vector<AnimationEvent> m_vAnimationEvents;
    std::optional<AnimationEvent> m_currentAnimationEvent;
    bool m_isPause = false;
};
