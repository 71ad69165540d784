// Chests won in battle, and the content of the chest last opened in the lobby.
#pragma once
#include <optional>
#include <vector>

#include "core/event.h"
#include "core/singleton.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"

class ChestManager : public Singleton<ChestManager> {
public:
    const std::vector<CWinChestInfo>& GetListWinChestInfo() const { return m_listWinChestInfo; }  // one per chest slot
    const std::optional<CChestRewardInfo>& GetChestInfo() const { return m_chestRewardInfo; }
    bool IsOnNotifyWinChestInfo() const { return m_isOnNotifyWinChestInfo; }
    void IsOnNotifyWinChestInfo(bool value) { m_isOnNotifyWinChestInfo = value; }

    Event<uint8_t> OnWinChestChanged;       // slot whose chest is new, gone or begins to unlock
    void RemoveWinChestInfo(uint8_t slot);  // empties the slot until the server's next notification
    void ResetChestRewradInfo() { m_chestRewardInfo.reset(); }
    void Clear();  // call it when the account changes

    // -- from the network
    void OnNotifyWinChestInfoEvent(const std::vector<CWinChestInfo>& infos);
    void OpenChestAckEvent(const std::optional<CChestRewardInfo>& reward, EErrorCode code);

private:
    bool m_isOnNotifyWinChestInfo = false;
    std::vector<CWinChestInfo> m_listWinChestInfo;
    std::optional<CChestRewardInfo> m_chestRewardInfo;
};
