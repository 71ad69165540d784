/*
 * Keeps the list of friends up to date and picks those who can get a gift now. The first list is
 * taken over whole; later ones update or append, and friends they leave out stay. GiftBoxManager
 * looks senders up here, so each update ends by letting it sort its waiting gifts again.
 */
#include "game/managers/state/friend_manager.h"

#include <algorithm>

#include "game/managers/network/quelto_network.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/refdata/data_manager.h"

std::optional<CSocialFriendInfo> FriendManager::GetFriendInfoID(int64_t playerPID) const {
    const auto found = std::ranges::find(m_listFriendInfos, playerPID, &CSocialFriendInfo::PID);
    return found == m_listFriendInfos.end() ? std::nullopt : std::optional(*found);
}

std::vector<CSocialFriendInfo> FriendManager::GiftableFriends() const {
    const DateTime now = QueltoNetwork::Instance().ServerTime();
    const int32_t limit = NORQ::ReferenceTable::DataManager::GetRefCommonconfigValueToInt("GiftBoxSize");
    std::vector<CSocialFriendInfo> giftableFriends;
    // A cool time that ends exactly now counts as over. With a limit of 20 and 30 friends ready,
    // the first 20 in list order are returned.
    for (const CSocialFriendInfo& info : m_listFriendInfos)
        if (info.ExpireSendGiftCoolTime <= now && int32_t(giftableFriends.size()) < limit)
            giftableFriends.push_back(info);
    return giftableFriends;
}

void FriendManager::AddFriendInfo(const std::vector<CSocialFriendInfo>& infos) {
    if (m_listFriendInfos.empty()) {
        m_listFriendInfos = infos;
    } else {
        for (const CSocialFriendInfo& info : infos) {
            const auto knownFriend = std::ranges::find_if(m_listFriendInfos, [&](const CSocialFriendInfo& entry) {
                // Without the test for an empty ID, two friends who both lack one would match, and
                // one would overwrite the other.
                const bool isSameUser = !info.FacebookUserID.empty() && entry.FacebookUserID == info.FacebookUserID;
                return entry.PID == info.PID || isSameUser;  // a friend may get another account
            });
            if (knownFriend == m_listFriendInfos.end()) {
                m_listFriendInfos.push_back(info);
                continue;
            }
            // The server sends this friend's gift again, from the new account.
            if (knownFriend->PID != info.PID) GiftBoxManager::Instance().OpenedInBox({knownFriend->PID});
            *knownFriend = info;
        }
    }
    GiftBoxManager::Instance().TakeWaitingGifts();
}
