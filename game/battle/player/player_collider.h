// Component of the box around the camera. Passes hits on the box to the local player.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/rules/common_define.h"

class PlayerCollider : public MonoBehaviourObject {
public:
    Ref<Object> target;  // the participant's object; null: the local player's, once it exists
    FIELDS(target)

    Ref<NetworkPlayer> GetPlayer();  // the local player
    Ref<NetworkPlayer> Player() const { return m_player; }
    void OnPacketDamage(const CommonDefine::Damage& hit);
    void OnPackHitShield(const CommonDefine::Damage& hit);

private:
    Ref<NetworkPlayer> Victim();
    Ref<NetworkPlayer> m_player;
};
