// The cloud above whom the hammer has struck: it grows with each blow, and discharges.
#pragma once
#include "core/ref.h"
#include "game/foundation/mono_behaviour_object.h"

class NetworkPlayer;

class ShockCloud : public MonoBehaviourObject {
public:
    void Init(Ref<NetworkPlayer> victim);
    void Add(int count);
    void Shock();
    void Remove();
};
