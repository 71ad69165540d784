// The chests won in battle, and what the chest opened last gave.
#pragma once
#include <optional>
#include <vector>

#include "core/event.h"
#include "core/singleton.h"
#include "game/net/protocol/shared_records.h"

class ChestManager : public Singleton<ChestManager> {
public:
    const std::vector<CWinChestInfo>& GetListWinChestInfo() const { return m_listWinChestInfo; }  // one a slot
    const std::optional<CChestRewardInfo>& GetChestInfo() const { return m_chestRewardInfo; }
    bool IsOnNotifyWinChestInfo() const { return m_isOnNotifyWinChestInfo; }
    void IsOnNotifyWinChestInfo(bool value) { m_isOnNotifyWinChestInfo = value; }

    Event<uint8_t> OnWinChestTaken;         // the slot that it leaves empty
    void RemoveWinChestInfo(uint8_t slot);  // the slot is empty until the server says otherwise
    void ResetChestRewradInfo() { m_chestRewardInfo.reset(); }
    void Clear();  // for another account

    // -- from the network
    void OnNotifyWinChestInfoEvent(const std::vector<CWinChestInfo>& infos);
    void OpenChestAckEvent(const std::optional<CChestRewardInfo>& reward, EErrorCode code);

private:
    bool m_isOnNotifyWinChestInfo = false;
    std::vector<CWinChestInfo> m_listWinChestInfo;
    std::optional<CChestRewardInfo> m_chestRewardInfo;
};
