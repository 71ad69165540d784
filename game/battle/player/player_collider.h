// On what takes the hits of the local player, whose own parts have no colliders: hands them on.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/rules/common_define.h"

class NetworkPlayer;

class PlayerCollider : public MonoBehaviourObject {
public:
    Ref<NetworkPlayer> GetPlayer();  // the local one; none outside of a battle
    void OnPacketDamage(const CommonDefine::Damage& hit);
    void OnPackHitShield(const CommonDefine::Damage& hit);
};
