// The rope between whoever pulls and whoever is pulled.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class NetworkPlayer;

class HarpoonChain : public MonoBehaviourObject {
public:
    void Init(Ref<NetworkPlayer> /*puller*/, Ref<NetworkPlayer> /*pulled*/) {}
    void SetShootTrans(Ref<Object> /*from*/) {}
    void Remove() {}
};
