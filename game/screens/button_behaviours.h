// Small behaviours of buttons, beside their touch areas.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/touch_area.h"

class ParticleSystem;

class ButtonParticle : public Component, public Touchable {  // a burst, some time after the tap
public:
    std::vector<Ref<ParticleSystem>> particles;
    float delayTime = 0;
    FIELDS(particles, delayTime)
    void Click() override { Play(); }
    void Play();  // again before its time: later

protected:
    void OnWake() override { Clicked(Host()); }  // a tap needs an area
    void OnFrame() override;

private:
    double m_fPlayTime = 0;  // 0: none
};

// For events of layouts and clips. `Activate` hides, `Deactivate` shows: layouts rely on it.
class ButtonActivate : public MonoBehaviourObject {
public:
    OPERATIONS(Activate, Deactivate)
    void Activate() { SetActive(false); }
    void Deactivate() { SetActive(true); }
    bool IsActivate() const { return _activeSelf(); }
};

class UIButtonReclickDefence : public Component {};  // a mark without behaviour
