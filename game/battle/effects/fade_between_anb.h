// Makes a team mate transparent who stands in the line of sight. Sits on his object.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class NetworkPlayer;

class FadeBetweenAnB : public MonoBehaviourObject {
public:
    Ref<Object> target;                           // whoever looks: the camera
    float alpha = 0.2f, attackableDistance = 20;  // the latter: how far from the line that is
    FIELDS(target, alpha, attackableDistance)
    void Reset();

protected:
    void OnStart() override;
    void OnLate() override;

private:
    bool IsInTheWay() const;
    Ref<NetworkPlayer> m_player;
    bool m_isFaded = false;
};
