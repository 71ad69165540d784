// Components that play clips, or that react when a clip ends or raises an event: they call functions, play particles
// and sounds, or hide objects.
#pragma once
#include <string>
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"
#include "render/effects.h"
#include "world/clip.h"

// Can hide its object when the clips have ended. Not used yet.
class AnimationEndFunction : public MonoBehaviourObject {
public:
    bool m_isDoneToDisable = false;
    Ref<ClipPlayer> m_animation;
    FIELDS(m_isDoneToDisable, m_animation)

protected:
    void OnLateFrame() override;
};

class AnimationEventFunction : public MonoBehaviourObject {
public:
    Ref<Object> m_Target;
    std::vector<std::string> m_Functions;  // names from the target's OPERATIONS
    FIELDS(m_Target, m_Functions)
    OPERATIONS(DoEvent)
    void DoEvent(int index);
};

class AnimationEventListener : public MonoBehaviourObject {  // Not used yet.
public:
    bool m_isUseIndex = false;  // true: each event calls the next function until a name is empty; false: each calls all
    Ref<Object> m_Target;
    std::vector<std::string> m_Functions;
    FIELDS(m_isUseIndex, m_Target, m_Functions)
    OPERATIONS(DoEvent)
    void DoEvent();

protected:
    void OnEnable() override { index = 0; }

private:
    size_t index = 0;
};

class AnimationEventParticle : public MonoBehaviourObject {  // Not used yet.
public:
    std::vector<Ref<ParticleSystem>> particle1, particle2, particle3, particle4, particle5;
    FIELDS(particle1, particle2, particle3, particle4, particle5)
    OPERATIONS(Play1, Play2, Play3, Play4, Play5)
    void Play1() { Play(particle1); }
    void Play2() { Play(particle2); }
    void Play3() { Play(particle3); }
    void Play4() { Play(particle4); }
    void Play5() { Play(particle5); }

private:
    static void Play(const std::vector<Ref<ParticleSystem>>& systems);
};

class AnimationEventSound : public MonoBehaviourObject {
public:
    Ref<AudioClip> m_audioClip;
    FIELDS(m_audioClip)
    OPERATIONS(OnEvent)
    void OnEvent();
};

class AnimationObject : public MonoBehaviourObject {  // starts several clip players together
public:
    bool deactiveWhenAnimationEnd = false;
    std::vector<Ref<ClipPlayer>> animationObjects;  // empty: all clip players on and below this object
    FIELDS(deactiveWhenAnimationEnd, animationObjects)
    OPERATIONS(InitAnimation, PlayAnimation)
    bool IsPlaying() const;
    void InitAnimation();
    void PlayAnimation();  // plays the default clip of each player from the beginning

protected:
    void OnFrame() override;

private:
    bool m_isInitAnimation = false;
};

class AnimationQueue : public MonoBehaviourObject {  // Plays clips one after another. Not used yet.
public:
    Ref<ClipPlayer> animationObject;  // null for the one on this object
    std::vector<std::string> animations;
    bool PlayAutomatically = true;
    FIELDS(animationObject, animations, PlayAutomatically)
    OPERATIONS(Play)
    void Play();

protected:
    void OnWake() override;
    void OnEnable() override;
};
