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
        const AnimationEvent ended = *m_currentAnimationEvent;
        CallAnimationDelegate(animationEndDelegate, ended);
        m_currentAnimationEvent.reset();
        PlayAnimation(defaultAnimationName);
    }
    const auto next = std::ranges::find_if(m_vAnimationEvents, [=](const AnimationEvent& one) {
        return one.fStartTime <= currentTime && currentTime < one.fEndTime;
    });
    if (next == m_vAnimationEvents.end()) return;
    const AnimationEvent begun = *next;  // copied, because the callback may add elements to the vector
    m_currentAnimationEvent = begun;
    CallAnimationDelegate(animationStartDelegate, begun);
    PlayAnimation(begun.animaionName);
}

void AnimationTimeLine::CallAnimationDelegate(const AnimationDelegate& callback, const AnimationEvent& span) {
    callback(span.animaionName, span.fStartTime, span.fEndTime);
}

void AnimationTimeLine::PauseAnimationTimeLine() {
    m_isPause = true;
    PauseAnimation();
}
void AnimationTimeLine::ResumeAnimationTimeLine() {
    m_isPause = false;
    ResumeAnimation();
}

void AnimationTimeLine::SetSpeed(float speed) {
    if (!m_currentAnimationEvent || !animationObject) return;
    if (const Ref<ClipState> state = animationObject->State(m_currentAnimationEvent->animaionName))
        state->speed = speed;
}

void AnimationTimeLine::PlayAnimation(const std::string& animationName) {
    if (animationObject && !animationName.empty()) animationObject->Play(animationName, {.fadeSeconds = blendTime});
}
