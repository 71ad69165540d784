// A crate that floats in, waits to be shot, and pays whoever breaks it.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/common_enums.h"

class NetworkPlayer;

class SupplyBox : public MonoBehaviourObject {
public:
    int32_t ID = 0;  // 0: it is free
    Vector3 finishPosition{0, 50, 0};
    FIELDS(finishPosition)

    void Play(Vector3 from);
    void Hit_Local(Vector3 at, Ref<NetworkPlayer> by);
    void Hit_Net();
    void Explosion(CommonDefine::Team by);
    void Stop();
};
