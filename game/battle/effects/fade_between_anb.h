// Added to each teammate: makes the teammate transparent while in the local player's line of sight.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class NetworkPlayer;

class FadeBetweenAnB : public MonoBehaviourObject {
public:
    Ref<Object> target;                           // the camera
    float alpha = 0.2f, attackableDistance = 20;  // a teammate this close to the line of sight gets `alpha`
    FIELDS(target, alpha, attackableDistance)
    void Reset();

protected:
    void OnStart() override;
    void OnEnable() override;

private:
    bool IsInTheWay() const;
    void Update();
    Ref<NetworkPlayer> m_player;
    bool m_isFaded = false;
};
