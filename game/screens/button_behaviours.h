// Components of buttons. Not used yet.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/touch_area.h"

class ParticleSystem;

class ButtonParticle : public Component, public Touchable {  // plays particles some time after a tap
public:
    std::vector<Ref<ParticleSystem>> particles;
    float delayTime = 0;
    FIELDS(particles, delayTime)
    void Click() override { Play(); }
    void Play();  // a second call during the delay restarts it

protected:
    void OnWake() override { Clicked(Host()); }  // adds the touch area that taps need
    void OnFrame() override;

private:
    double m_fPlayTime = 0;  // 0 if nothing is scheduled
};

// For events of layouts and clips. Despite their names, Activate hides the object and Deactivate shows it.
class ButtonActivate : public MonoBehaviourObject {
public:
    OPERATIONS(Activate, Deactivate)
    void Activate() { SetActive(false); }
    void Deactivate() { SetActive(true); }
    bool IsActivate() const { return _activeSelf(); }
};

class UIButtonReclickDefence : public Component {};  // has no effect
