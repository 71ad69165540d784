// Finds players and their items, and checks what the camera sees. Used by the battle's widgets.
#pragma once
#include <string>

#include "core/maths.h"
#include "core/ref.h"
#include "game/net/protocol/shared_records.h"

class GameManager;
class NetworkPlayer;

namespace BattleView {
Ref<GameManager> Battle();  // null outside a battle
Ref<NetworkPlayer> LocalPlayer();
Ref<NetworkPlayer> FindPlayer(int64_t pid);
std::string NameOf(int64_t pid);                     // "" if unknown
const CBattleEquipInfo* LocalItem(EEquipSlot slot);  // null if the local player has none
const CBattleEquipInfo* ItemOf(const NetworkPlayer& player, EEquipSlot slot);
bool IsSeen(Vector3 position);                        // true if in the view of the battle's camera
bool IsSeen(Vector3 position, Vector3& viewportPos);  // `viewportPos`: 0 to 1 from the lower left; z is the depth
}  // namespace BattleView
