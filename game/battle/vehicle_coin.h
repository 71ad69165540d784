// A coin that flies out of a wreck to whoever made it.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class VehicleCoin : public MonoBehaviourObject {
public:
    void Play(const Ref<Object>& from, int64_t to);
};
