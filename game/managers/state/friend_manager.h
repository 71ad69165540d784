// The player's social friends who play the game.
#pragma once
#include <optional>
#include <vector>

#include "core/singleton.h"
#include "game/net/protocol/shared_records.h"

class FriendManager : public Singleton<FriendManager> {
public:
    const std::vector<CSocialFriendInfo>& ListFriendInfos() const { return m_listFriendInfos; }
    int32_t ListFriendBattleInfosCount() const { return int32_t(m_listFriendInfos.size()); }
    std::optional<CSocialFriendInfo> GetFriendInfoID(int64_t playerPID) const;
    std::vector<CSocialFriendInfo> GiftableFriends() const;  // friends who can be sent a gift now, at most GiftBoxSize

    void AddFriendInfo(const std::vector<CSocialFriendInfo>& infos);
    void Clear() { m_listFriendInfos.clear(); }  // call it when the account changes

private:
    std::vector<CSocialFriendInfo> m_listFriendInfos;
};
