// What the display asks of the battle again and again.
#pragma once
#include <string>

#include "core/maths.h"
#include "core/ref.h"
#include "game/net/protocol/shared_records.h"
#include "ui/label.h"

class GameManager;
class NetworkPlayer;

namespace BattleView {
Ref<GameManager> Battle();  // none outside of one
Ref<NetworkPlayer> Own();   // the local player
Ref<NetworkPlayer> Find(int64_t pid);
std::string NameOf(int64_t pid);                   // "": nobody
const CBattleEquipInfo* OwnItem(EEquipSlot slot);  // null: nothing is worn there
const CBattleEquipInfo* ItemOf(const NetworkPlayer& player, EEquipSlot slot);
void WriteName(const Maybe<Label>& to, const std::string& name);  // cut where it would be too small to read
bool IsSeen(Vector3 place);                                       // by the battle's lens
bool IsSeen(Vector3 place, Vector3& viewport);                    // 0 to 1 from the lower left; z: ahead
}  // namespace BattleView
