// The straw through which health is drawn.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class NetworkPlayer;

class VampireChain : public MonoBehaviourObject {
public:
    void Init(Ref<NetworkPlayer> /*attacker*/, Ref<NetworkPlayer> /*victim*/) {}
    void SetShootTrans(Ref<Object> /*from*/) {}
};
