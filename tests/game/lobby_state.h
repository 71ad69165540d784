// Forgets all that the lobby's servers have told, as a program does that ends.
#pragma once
#include "game/lobby/state/account_manager.h"
#include "game/lobby/state/chest_manager.h"
#include "game/lobby/state/equipment_manager.h"
#include "game/lobby/state/friend_manager.h"
#include "game/lobby/state/gift_box_manager.h"
#include "game/lobby/state/gift_manager.h"
#include "game/lobby/state/mission_manager.h"
#include "game/lobby/state/rank_manager.h"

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
