// Gold that friends have sent and the player has not yet taken.
#pragma once
#include <vector>

#include "core/singleton.h"
#include "game/net/protocol/shared_records.h"

struct FacebookInvitableFriend;

class GiftBoxManager : public Singleton<GiftBoxManager> {
public:
    const std::vector<CSocialGiftInfo>& GetInBox() const { return m_listInBox; }
    int32_t InBoxCount() const { return int32_t(m_listInBox.size()); }
    const std::vector<FacebookInvitableFriend>& GetInviteFriends() const;
    int32_t InviteFriendsCount() const;

    void AddInBox(const std::vector<CSocialGiftInfo>& gifts);
    void OpenedInBox(const std::vector<int64_t>& friendPIDs);
    void TakeWaitingGifts();  // call it when friends were added
    void Clear();             // call it when the account changes

private:
    std::vector<CSocialGiftInfo> m_listInBox;
    std::vector<CSocialGiftInfo> m_waitingGifts;  // gifts of senders who aren't in the friend list yet
};
