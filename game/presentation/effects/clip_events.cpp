/*
 * Small components that connect clips with other objects. Some are called by name through their
 * OPERATIONS and pass the call on to a target, to particles or to the AudioManager. Others start
 * clips themselves, or check each frame whether their clips have ended and then deactivate their
 * object.
 */
#include "game/presentation/effects/clip_events.h"

#include <algorithm>

#include "core/bundle_rules.h"
#include "game/presentation/audio_manager.h"

COMPONENT(AnimationEndFunction, MonoBehaviourObject)
COMPONENT(AnimationEventFunction, MonoBehaviourObject)
COMPONENT(AnimationEventListener, MonoBehaviourObject)
COMPONENT(AnimationEventParticle, MonoBehaviourObject)
COMPONENT(AnimationEventSound, MonoBehaviourObject)
COMPONENT(AnimationObject, MonoBehaviourObject)
COMPONENT(AnimationQueue, MonoBehaviourObject)
FOR_BUNDLES(AnimationEndFunction)
FOR_BUNDLES(AnimationEventFunction)
FOR_BUNDLES(AnimationEventListener)
FOR_BUNDLES(AnimationEventParticle)
FOR_BUNDLES(AnimationEventSound)
FOR_BUNDLES(AnimationObject)
FOR_BUNDLES(AnimationQueue)

void AnimationEndFunction::OnLateFrame() {
    // Tests only that nothing is playing, so an object whose clip hasn't been started is hidden
    // too.
    if (m_isDoneToDisable && m_animation && !m_animation->IsPlaying()) SetActive(false);
}

// -- calling functions

void AnimationEventFunction::DoEvent(int index) {
    if (index < 0 || index >= int(m_Functions.size()) || m_Functions[size_t(index)].empty() || !m_Target) return;
    m_Target->Send(m_Functions[size_t(index)]);
}

void AnimationEventListener::DoEvent() {
    if (!m_Target) return;
    if (m_isUseIndex) {
        // After the last name, or at an empty one, the index stays where it is and further events
        // do nothing until OnEnable sets it to 0.
        if (index < m_Functions.size() && !m_Functions[index].empty()) m_Target->Send(m_Functions[index++]);
        return;
    }
    // Held locally for the same reason as the names, and tested before each call because a
    // function may also destroy the target.
    const Ref<Object> target = m_Target;
    for (const std::string& name : std::vector(m_Functions))  // a copy, since a function may destroy this component
        if (!name.empty() && target) target->Send(name);
}

void AnimationEventParticle::Play(const std::vector<Ref<ParticleSystem>>& systems) {
    for (const Ref<ParticleSystem>& system : systems)
        if (system) system->Play();
}

// Plays once in the effect layer, the default of this overload. A null clip is ignored there.
void AnimationEventSound::OnEvent() { AudioManager::Instance().PlayAudioClip(m_audioClip); }

// -- several clip players, several clips

bool AnimationObject::IsPlaying() const {
    return std::ranges::any_of(animationObjects, [](const Ref<ClipPlayer>& one) { return one && one->IsPlaying(); });
}

void AnimationObject::InitAnimation() {
    m_isInitAnimation = true;
    // A list that was filled in beforehand is kept; only an empty one is replaced by the players
    // found.
    if (animationObjects.empty()) animationObjects = Host()->AllBelow<ClipPlayer>();
}

void AnimationObject::PlayAnimation() {
    if (!m_isInitAnimation) InitAnimation();
    if (animationObjects.empty()) return;
    // OnFrame may have hidden the object after an earlier run, so it is shown again before its
    // clips start.
    if (!_activeSelf()) SetActive(true);
    for (const Ref<ClipPlayer>& player : animationObjects) {
        if (!player) continue;
        player->Stop();
        player->Play();
    }
}

void AnimationObject::OnFrame() {
    // Without the test for an empty list, an object with no players would be hidden at once, since
    // IsPlaying is false for it.
    if (deactiveWhenAnimationEnd && !animationObjects.empty() && !IsPlaying()) SetActive(false);
}

void AnimationQueue::OnWake() {
    if (!animationObject) animationObject = _animation();
}
void AnimationQueue::OnEnable() {
    if (PlayAutomatically) Play();
}

void AnimationQueue::Play() {
    if (!animationObject || animations.empty()) return;
    animationObject->Stop();  // otherwise Play would continue a clip that is already playing
    animationObject->Play(animations[0]);
    // The first clip starts at once and the others wait in order: for A, B and C, A plays while B
    // and C are queued.
    for (size_t i = 1; i < animations.size(); ++i) animationObject->Play(animations[i], {.isQueued = true});
}
