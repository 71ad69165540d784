/*
 * Gives widgets null-tolerant access to the running battle: player lookups start at Battle(), so
 * without a battle they end in an empty reference, an empty name or a null item.
 */
#include "game/battle/display/battle_view.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/utility_shapes.h"
#include "game/managers/network/quelto_network_extension.h"
#include "world/camera.h"

namespace BattleView {

Ref<GameManager> Battle() { return GameManager::Instance_noneCreate(); }

Ref<NetworkPlayer> LocalPlayer() {
    const Ref<GameManager> battle = Battle();
    return battle ? battle->Player : Ref<NetworkPlayer>();
}

Ref<NetworkPlayer> FindPlayer(int64_t pid) {
    const Ref<GameManager> battle = Battle();
    return battle ? battle->FindPlayer(pid) : Ref<NetworkPlayer>();
}

std::string NameOf(int64_t pid) {
    const Ref<NetworkPlayer> player = FindPlayer(pid);
    return player ? player->Name : "";
}

const CBattleEquipInfo* ItemOf(const NetworkPlayer& player, EEquipSlot slot) {
    return QueltoNetworkExtension::Get(player.EquipInfos, slot);
}

const CBattleEquipInfo* LocalItem(EEquipSlot slot) {
    const Ref<NetworkPlayer> player = LocalPlayer();
    return player ? ItemOf(*player, slot) : nullptr;
}

bool IsSeen(Vector3 position) {
    Vector3 viewportPos;
    return IsSeen(position, viewportPos);
}

bool IsSeen(Vector3 position, Vector3& viewportPos) {
    // The helper returns true for a position out of view, hence the negation. StepEnemyArrow reads
    // `viewportPos` after a false result, so it must be filled for unseen positions too.
    return !Utility::Get3DPostoWorldPoint2(CameraManager::Instance().Cam(), position, viewportPos);
}

}  // namespace BattleView
