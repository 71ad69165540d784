// Money on its way from where it was won to the player's counter.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/enums.h"
#include "render/effects.h"

class EffectMoveMoney : public MonoBehaviourObject {
public:
    enum class State { NONE, MOVE, END };
    Ref<ParticleSystem> mainParticle, subParticle;  // on the way, and on arrival
    float timeValue = 0.001f;                       // seconds a unit of the way; the screen is two units high
    EItemType itemType{};
    float moveTime = 1;  // by which it is faster
    FIELDS(mainParticle, subParticle, timeValue, itemType, moveTime)

    void Play(Vector3 start, Vector3 end, const Ref<Object>& parent = {});  // in the world; shows it
    void Stop();                                                            // its object goes

protected:
    void OnFrame() override;
    void OnDisable() override;  // a screen that comes back shows no old flight

private:
    Vector3 m_startPosition, m_endPosition;
    float m_time = 0, m_maxTime = 0;
    State m_state = State::NONE;
};

// A dozen copies leave one after the other, below `parent`.
Routine FlyMoney(Ref<EffectMoveMoney> original, Ref<Object> parent, Vector3 from, Vector3 to);
