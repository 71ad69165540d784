// Forgets all that the lobby's servers have told, as a program does that ends.
#pragma once
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/managers/state/rank_manager.h"

inline void ForgetLobby() {
    AccountManager::Reset();
    ChestManager::Reset();
    EquipmentManager::Reset();
    FriendManager::Reset();
    GiftBoxManager::Reset();
    GiftManager::Reset();
    MissionManager::Reset();
    RankManager::Reset();
}
