#include "game/battle/player/player_collider.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"

COMPONENT(PlayerCollider, MonoBehaviourObject)

Ref<NetworkPlayer> PlayerCollider::GetPlayer() {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    return battle ? battle->Player : Ref<NetworkPlayer>();
}

void PlayerCollider::OnPacketDamage(const CommonDefine::Damage& hit) {
    if (const Ref<NetworkPlayer> player = GetPlayer()) player->OnPacketDamage(hit, true);
}

void PlayerCollider::OnPackHitShield(const CommonDefine::Damage& hit) {
    if (const Ref<NetworkPlayer> player = GetPlayer()) player->OnPackHitShield(hit);
}
