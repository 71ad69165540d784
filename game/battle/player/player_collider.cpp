/*
 * Forwards damage and shield hits to the participant on `target`. While that is null, each hit
 * looks up the local player again, and hits that find nobody are dropped.
 */
#include "game/battle/player/player_collider.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"

COMPONENT(PlayerCollider, MonoBehaviourObject)

Ref<NetworkPlayer> PlayerCollider::GetPlayer() {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    m_player = battle ? battle->Player : Ref<NetworkPlayer>();
    // Overwrites a `target` set from outside, and clears it when there is no local player.
    target = m_player ? m_player->Host() : Ref<Object>();
    return m_player;
}

Ref<NetworkPlayer> PlayerCollider::Victim() {
    if (!target) GetPlayer();
    return target ? target->Get<NetworkPlayer>() : Ref<NetworkPlayer>();
}

void PlayerCollider::OnPacketDamage(const CommonDefine::Damage& hit) {
    if (const Ref<NetworkPlayer> victim = Victim()) victim->OnPacketDamage(hit);
}

void PlayerCollider::OnPackHitShield(const CommonDefine::Damage& hit) {
    if (const Ref<NetworkPlayer> victim = Victim()) victim->OnPackHitShield(hit);
}
