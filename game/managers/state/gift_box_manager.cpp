/*
 * Sorts gifts by whether FriendManager knows the sender: known ones go into the box, the rest wait
 * until TakeWaitingGifts puts them through the same check again. Opening removes all gifts of a
 * sender from both lists.
 */
#include "game/managers/state/gift_box_manager.h"

#include <algorithm>

#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/friend_manager.h"

const std::vector<FacebookInvitableFriend>& GiftBoxManager::GetInviteFriends() const {
    return FacebookManager::Instance().InvitableFriendList();
}

int32_t GiftBoxManager::InviteFriendsCount() const { return int32_t(GetInviteFriends().size()); }

static void AddOrReplace(std::vector<CSocialGiftInfo>& box, const CSocialGiftInfo& gift) {
    const auto earlierGift = std::ranges::find(box, gift.FriendPID, &CSocialGiftInfo::FriendPID);
    if (earlierGift == box.end())
        box.push_back(gift);
    else
        *earlierGift = gift;  // replaces an earlier gift of the same sender
}

void GiftBoxManager::AddInBox(const std::vector<CSocialGiftInfo>& gifts) {
    // Read once before the loop, or the first gift added would end the special case. Two gifts
    // from one friend both enter an empty box, but in a filled one the second replaces the first.
    const bool wasEmpty = m_listInBox.empty();
    for (const CSocialGiftInfo& gift : gifts) {
        if (!FriendManager::Instance().GetFriendInfoID(gift.FriendPID))
            AddOrReplace(m_waitingGifts, gift);
        else if (wasEmpty)
            m_listInBox.push_back(gift);  // an empty box accepts several gifts from one sender
        else
            AddOrReplace(m_listInBox, gift);
    }
}

void GiftBoxManager::TakeWaitingGifts() {
    // Empties the member first, since AddInBox puts gifts of still unknown senders back into it
    // and must not change the list it loops over.
    if (!m_waitingGifts.empty()) AddInBox(std::exchange(m_waitingGifts, {}));
}

void GiftBoxManager::OpenedInBox(const std::vector<int64_t>& friendPIDs) {
    const auto isOpened = [&](const CSocialGiftInfo& gift) {
        return std::ranges::find(friendPIDs, gift.FriendPID) != friendPIDs.end();
    };
    std::erase_if(m_listInBox, isOpened);
    std::erase_if(m_waitingGifts, isOpened);
}

void GiftBoxManager::Clear() {
    m_listInBox.clear();
    m_waitingGifts.clear();
}
