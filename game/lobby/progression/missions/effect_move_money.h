// Money that flies from where it was won to the player's balance.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/enums.h"
#include "render/effects.h"

class EffectMoveMoney : public MonoBehaviourObject {
public:
    enum class State { NONE, MOVE, END };
    Ref<ParticleSystem> mainParticle, subParticle;  // mainParticle plays during the flight, subParticle on arrival
    float timeValue = 0.001f;                       // seconds per unit of distance; the screen is two units high
    EItemType itemType{};
    float moveTime = 1;  // multiplies the speed, despite its name
    FIELDS(mainParticle, subParticle, timeValue, itemType, moveTime)

    void Play(Vector3 start, Vector3 end, const Ref<Object>& parent = {});  // world positions; activates the object
    void Stop();                                                            // destroys the object

protected:
    void OnFrame() override;
    void OnDisable() override;  // ends the flight, so that a reopened screen doesn't show it

private:
    Vector3 m_startPosition, m_endPosition;
    float m_time = 0, m_maxTime = 0;
    State m_state = State::NONE;
};

// Makes a dozen copies fly one after the other, as children of `parent`.
Routine FlyMoney(Ref<EffectMoveMoney> original, Ref<Object> parent, Vector3 from, Vector3 to);
