#include "game/managers/state/chest_manager.h"

#include <algorithm>

// The first list contains all slots. Later ones may contain only some.
void ChestManager::OnNotifyWinChestInfoEvent(const std::vector<CWinChestInfo>& infos) {
    if (m_listWinChestInfo.empty())
        m_listWinChestInfo = infos;
    else
        for (const CWinChestInfo& info : infos)
            std::ranges::replace_if(
                m_listWinChestInfo, [&](const CWinChestInfo& current) { return current.Slot == info.Slot; }, info);
    m_isOnNotifyWinChestInfo = true;
}

void ChestManager::OpenChestAckEvent(const std::optional<CChestRewardInfo>& reward, EErrorCode code) {
    m_chestRewardInfo = code == EErrorCode::SUCCESS ? reward : std::nullopt;
}

void ChestManager::RemoveWinChestInfo(uint8_t slot) {
    for (CWinChestInfo& current : m_listWinChestInfo)
        if (current.Slot == slot) current.ChestID = 0;
    OnWinChestTaken(slot);
}

void ChestManager::Clear() {
    m_listWinChestInfo.clear();
    m_chestRewardInfo.reset();
}
