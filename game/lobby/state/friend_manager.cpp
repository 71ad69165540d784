/*
 * Finds friends by their PID and merges incoming records into the list, then lets the gift box
 * manager continue with what was waiting.
 */
#include "game/lobby/state/friend_manager.h"

#include "game/lobby/state/gift_box_manager.h"

std::optional<CSocialFriendInfo> FriendManager::GetFriendInfoID(int64_t playerPID) const {
    const auto found = std::ranges::find(m_listFriendInfos, playerPID, &CSocialFriendInfo::PID);
    // Returns a copy, so changes to it don't reach the list.
    return found == m_listFriendInfos.end() ? std::nullopt : std::optional(*found);
}

void FriendManager::AddFriendInfo(const std::vector<CSocialFriendInfo>& infos) {
    if (m_listFriendInfos.empty()) {
        m_listFriendInfos = infos;
    } else {
        // A known friend is overwritten in place; friends missing from infos stay.
        for (const CSocialFriendInfo& info : infos) {
            const auto held = std::ranges::find(m_listFriendInfos, info.PID, &CSocialFriendInfo::PID);
            if (held == m_listFriendInfos.end())
                m_listFriendInfos.push_back(info);
            else
                *held = info;
        }
    }
    GiftBoxManager::Instance().TakeWaiting();
}
