/*
 * Keeps the last known chest of each slot by merging the server's lists, and tells listeners which
 * slots changed. The events go out after the whole list is merged, so a listener that reads it
 * sees the final state of all slots. The reward is kept apart, and a refused opening empties it.
 */
#include "game/managers/state/chest_manager.h"

#include <algorithm>

// The first list contains all slots. Later ones may contain only some.
void ChestManager::OnNotifyWinChestInfoEvent(const std::vector<CWinChestInfo>& infos) {
    std::vector<uint8_t> changedSlots;
    // The comparison below then finds each slot equal to itself, so the first list raises no
    // events.
    if (m_listWinChestInfo.empty()) m_listWinChestInfo = infos;
    for (const CWinChestInfo& info : infos) {
        const auto oldInfo = std::ranges::find(m_listWinChestInfo, info.Slot, &CWinChestInfo::Slot);
        if (oldInfo == m_listWinChestInfo.end()) continue;
        const auto isLocked = [](const CWinChestInfo& chest) { return chest.OpenTime == DateTime{}; };
        if (oldInfo->ChestID != info.ChestID || isLocked(*oldInfo) != isLocked(info)) changedSlots.push_back(info.Slot);
        *oldInfo = info;
    }
    m_isOnNotifyWinChestInfo = true;
    for (const uint8_t slot : changedSlots) OnWinChestChanged(slot);
}

void ChestManager::OpenChestAckEvent(const std::optional<CChestRewardInfo>& reward, EErrorCode code) {
    m_chestRewardInfo = code == EErrorCode::SUCCESS ? reward : std::nullopt;
}

void ChestManager::RemoveWinChestInfo(uint8_t slot) {
    for (CWinChestInfo& chest : m_listWinChestInfo)
        if (chest.Slot == slot) chest.ChestID = 0;
    OnWinChestChanged(slot);
}

void ChestManager::Clear() {
    m_listWinChestInfo.clear();
    m_chestRewardInfo.reset();
}
