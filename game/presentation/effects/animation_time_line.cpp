/*
 * Runs a schedule of clips against the time passed to UpdateTime, with at most one event current.
 * Until that event's end time nothing happens; then its end is reported, the default clip plays
 * and the next event is looked up. While paused, times are ignored, so an end that passes
 * meanwhile is handled by the first UpdateTime after resuming.
 */
#include "game/presentation/effects/animation_time_line.h"

#include <algorithm>

COMPONENT(AnimationTimeLine, MonoBehaviourObject)

void AnimationTimeLine::OnWake() {
    if (!animationObject) animationObject = _animation();
}

void AnimationTimeLine::AddAnimationEvent(std::string animationName, float startTime, float endTime) {
    m_vAnimationEvents.push_back({std::move(animationName), startTime, endTime});
}

void AnimationTimeLine::UpdateTime(float currentTime) {
    if (m_isPause) return;
    if (m_currentAnimationEvent) {
        if (currentTime < m_currentAnimationEvent->fEndTime) return;
        const AnimationEvent endedEvent = *m_currentAnimationEvent;
        CallAnimationDelegate(animationEndDelegate, endedEvent);
        m_currentAnimationEvent.reset();
        PlayAnimation(defaultAnimationName);
    }
    // Also runs right after an event has ended, so that adjacent events leave no gap: with 0 to 2
    // and 2 to 5, time 2 ends the first and starts the second. If events overlap, the one added
    // first wins.
    const auto nextEvent = std::ranges::find_if(m_vAnimationEvents, [=](const AnimationEvent& one) {
        return one.fStartTime <= currentTime && currentTime < one.fEndTime;
    });
    if (nextEvent == m_vAnimationEvents.end()) return;
    const AnimationEvent begunEvent = *nextEvent;  // copied, because the callback may add elements to the vector
    m_currentAnimationEvent = begunEvent;
    CallAnimationDelegate(animationStartDelegate, begunEvent);
    PlayAnimation(begunEvent.animaionName);
}

void AnimationTimeLine::CallAnimationDelegate(const AnimationDelegate& callback, const AnimationEvent& event) {
    callback(event.animaionName, event.fStartTime, event.fEndTime);
}

void AnimationTimeLine::PauseAnimationTimeLine() {
    m_isPause = true;
    PauseAnimation();
}
void AnimationTimeLine::ResumeAnimationTimeLine() {
    m_isPause = false;
    ResumeAnimation();
}

// Affects only the clip of the current event; between events, the default clip keeps its speed.
void AnimationTimeLine::SetSpeed(float speed) {
    if (!m_currentAnimationEvent || !animationObject) return;
    if (const Ref<ClipState> state = animationObject->State(m_currentAnimationEvent->animaionName))
        state->speed = speed;
}

void AnimationTimeLine::PlayAnimation(const std::string& animationName) {
    if (animationObject && !animationName.empty()) animationObject->Play(animationName, {.fadeSeconds = blendTime});
}
