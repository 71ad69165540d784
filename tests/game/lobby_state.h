// Resets managers that store data of the lobby server, like a restart of the program.
#pragma once
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/managers/state/rank_manager.h"

inline void ResetLobby() {
    AccountManager::Reset();
    ChestManager::Reset();
    EquipmentManager::Reset();
    FriendManager::Reset();
    GiftBoxManager::Reset();
    GiftManager::Reset();
    MissionManager::Reset();
    RankManager::Reset();
}
