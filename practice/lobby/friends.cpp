// Friends of the social network: players who linked it, and bots, whose social IDs end with their PID (three digits).
#include "practice/lobby/friends.h"

#include <algorithm>
#include <array>
#include <ranges>

#include "core/text.h"
#include "game/rules/social_id.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"

namespace Practice {

static std::string CutName(const std::string& name) {
    constexpr int MAX_CHARACTERS = 50;
    size_t end = 0;
    for (int count = 0; count < MAX_CHARACTERS && end < name.size(); ++count) NextCharacter(name, end);
    return name.substr(0, end);
}

void SetName(Account& account, const std::string& first, const std::string& last) {
    account.firstName = CutName(first);
    account.lastName = CutName(last);
}

std::string LastDigits(int64_t pid) { return std::to_string(100000 + pid % 100000).substr(1); }

// The lobby shows players without a linked account their PID, so they recognise it in their name.
static std::string StageName(int64_t pid) {
    static constexpr std::array WORDS = {
        "Agent",  "Bagel",  "Baron",  "Bun",    "Carrot", "Champ",  "Chef",   "Coach",  "Cookie", "Cousin", "Crumb",
        "Doctor", "Donut",  "Grape",  "Gravy",  "Jelly",  "Judge",  "Kebab",  "Lemon",  "Major",  "Mango",  "Mayor",
        "Melon",  "Muffin", "Nacho",  "Ninja",  "Noodle", "Nugget", "Olive",  "Onion",  "Pasta",  "Peanut", "Pepper",
        "Pickle", "Pilot",  "Pirate", "Pizza",  "Plum",   "Potato", "Radish", "Ranger", "Scone",  "Sprout", "Taco",
        "Toast",  "Toffee", "Tofu",   "Turnip", "Viking", "Waffle", "Walnut", "Wizard"};
    constexpr int64_t STEP = 19;  // between the words of neighbours
    const auto word = size_t(pid / 1000 + pid % 1000 * STEP) % WORDS.size();
    return Format("{0} {1}", WORDS[word], LastDigits(pid));
}

std::string ShownName(const Account& account) {
    return account.firstName.empty() ? StageName(account.PID) : account.firstName;
}

CPData_SearchInterlockedFacebookPlayerAck SearchInterlockedFacebookPlayer(
    Player& player, const CPData_SearchInterlockedFacebookPlayerReq& request) {
    const Account* owner = player.lobby.accounts.FindByFacebookID(request.FacebookUserID);
    if (!owner) return Refusal{EErrorCode::SOCIAL_NOT_EXIST_INTERLOCKED_FACEBOOK_PLAYER};
    return {.PlayerPID = owner->PID, .Gold = owner->gold, .Cash = owner->cash, .TotalTrophy = owner->Totals().Trophy};
}

CPData_InterlockFacebookAck InterlockFacebook(Player& player, const CPData_InterlockFacebookReq& request) {
    Account& account = player.account;
    if (!IsSocialID(request.FacebookUserID)) return Refusal{EErrorCode::SOCIAL_NOT_EXIST_INTERLOCKED_FACEBOOK_PLAYER};
    const Account* linkedAccount = player.lobby.accounts.FindByFacebookID(request.FacebookUserID);
    if (linkedAccount && linkedAccount != &account)  // the player continues with the linked account
        return {.InterlockedPlayerPID = linkedAccount->PID,
                .AccessKey = Accounts::AddKey(*player.lobby.accounts.Find(linkedAccount->PID)),
                .FacebookUserID = request.FacebookUserID};
    if (!linkedAccount) {
        // The player's new identity may have been a friend of the old one. Now it's the other way round.
        const std::string oldID = std::exchange(account.facebookID, request.FacebookUserID);
        for (CSocialFriendInfo& friendInfo : account.friends)
            if (friendInfo.FacebookUserID == account.facebookID) friendInfo.FacebookUserID = oldID;
        if (!std::ranges::count(account.socialRewards, ESocialRewardType::InterlockedFacebook)) {
            account.socialRewards.push_back(ESocialRewardType::InterlockedFacebook);
            AddGiftChest(account, EGiftType::InterlockFacebok);
        }
    }
    SetName(account, request.FacebookFirstName, request.FacebookLastName);
    return {
        .InterlockedPlayerPID = account.PID, .AccessKey = player.accessKey, .FacebookUserID = request.FacebookUserID};
}

std::string SocialIDFor(const Account& viewer, const Account& owner) {
    const bool isKnown = &viewer == &owner ||
                         std::ranges::count(viewer.friends, owner.facebookID, &CSocialFriendInfo::FacebookUserID) > 0;
    return isKnown ? owner.facebookID : "";
}

// -- friends and their gifts

static int64_t FriendPID(const Accounts& accounts, const std::string& facebookID) {
    if (const int64_t linkedPID = accounts.FindPIDByFacebookID(facebookID)) return linkedPID;
    const auto number = Parse<int64_t>(facebookID);
    const int64_t botPID = number.value_or(0) % 1000;
    return IsBot(botPID) ? botPID : 0;
}

static CSocialFriendInfo* FindFriend(Account& account, int64_t pid) {
    const auto found = std::ranges::find(account.friends, pid, &CSocialFriendInfo::PID);
    return found == account.friends.end() ? nullptr : &*found;
}

// A friend's PID is a bot's until the friend links an account here. The bot's gifts and the pauses between them don't
// apply to the friend. If another friend had this account before, that friend gets the bot's PID.
static void ChangePID(Account& account, CSocialFriendInfo& friendInfo, int64_t pid) {
    const int64_t oldPID = friendInfo.PID;
    if (oldPID == pid) return;
    CSocialFriendInfo newInfo{.PID = pid, .LastLoginTime = friendInfo.LastLoginTime};
    CSocialFriendInfo* previousUser = FindFriend(account, pid);
    CSocialFriendInfo& info = previousUser ? *previousUser : newInfo;
    std::swap(info, friendInfo);
    std::swap(info.FacebookUserID, friendInfo.FacebookUserID);
    if (IsBot(oldPID)) std::erase_if(account.socialGifts, [=](const auto& gift) { return gift.FriendPID == oldPID; });
    for (CSocialGiftInfo& gift : account.socialGifts)
        if (gift.FriendPID == oldPID)
            gift.FriendPID = pid;
        else if (gift.FriendPID == pid)
            gift.FriendPID = oldPID;
}

void ReplaceBotsByFriends(Account& account, const Accounts& accounts) {
    for (CSocialFriendInfo& friendInfo : account.friends)
        if (IsBot(friendInfo.PID) && !friendInfo.FacebookUserID.empty())
            if (const int64_t linkedPID = accounts.FindPIDByFacebookID(friendInfo.FacebookUserID))
                ChangePID(account, friendInfo, linkedPID);
}

static CSocialFriendInfo& AddOrUpdateFriend(Account& account, int64_t pid, const std::string& facebookID) {
    const auto found = std::ranges::find(account.friends, facebookID, &CSocialFriendInfo::FacebookUserID);
    if (!facebookID.empty() && found != account.friends.end()) {
        ChangePID(account, *found, pid);
        return *found;
    }
    if (CSocialFriendInfo* friendInfo = FindFriend(account, pid)) {
        // A player may have linked another ID since. A bot stands in for several friends, and keeps the first one's ID.
        if (friendInfo->FacebookUserID.empty() || (!facebookID.empty() && !IsBot(pid)))
            friendInfo->FacebookUserID = facebookID;
        return *friendInfo;
    }
    account.friends.push_back({.PID = pid, .FacebookUserID = facebookID, .LastLoginTime = DateTime::SteadyNow()});
    return account.friends.back();
}

static void AddSocialGift(Account& receiver, const CSocialFriendInfo& sender, DateTime now) {
    std::erase_if(receiver.socialGifts, [&](const CSocialGiftInfo& gift) { return gift.FriendPID == sender.PID; });
    receiver.socialGifts.push_back({.PID = receiver.PID,
                                    .FriendPID = sender.PID,
                                    .GiftType = ESocialGiftType::Normal,
                                    .GiftGold = DataManager::GetRefCommonconfigValueToInt("GiftGoldAmount"),
                                    .CreateTime = now,
                                    .FriendExpireRecvGiftCoolTime = sender.ExpireRecvGiftCoolTime});
}

// Bots send a gift as soon as the player may receive another one from them and has room for it.
void RefreshSocialGifts(Account& account, DateTime now) {
    const auto maxGifts = size_t(DataManager::GetRefCommonconfigValueToInt("GiftBoxSize"));
    for (CSocialFriendInfo& person : account.friends) {
        if (account.socialGifts.size() >= maxGifts) return;
        if (!IsBot(person.PID) || person.ExpireRecvGiftCoolTime > now) continue;
        const bool hasGift = std::ranges::count(account.socialGifts, person.PID, &CSocialGiftInfo::FriendPID);
        if (!hasGift) AddSocialGift(account, person, now);
    }
}

// A friend may have sent a gift before the player linked an account. The bot that stood in for the player received it.
static void DeliverGiftSentToBot(Account& receiver, const CSocialFriendInfo& sender, const Accounts& accounts) {
    if (IsBot(sender.PID)) return;
    const DateTime now = DateTime::SteadyNow();
    const std::vector<CSocialFriendInfo>& sendersFriends = accounts.Find(sender.PID)->friends;
    const auto bot = std::ranges::find(sendersFriends, receiver.facebookID, &CSocialFriendInfo::FacebookUserID);
    const bool hasSentGift = bot != sendersFriends.end() && IsBot(bot->PID) && bot->ExpireSendGiftCoolTime > now;
    if (hasSentGift && sender.ExpireRecvGiftCoolTime <= now) AddSocialGift(receiver, sender, now);
}

void NotifySocialFriends(Player& player, const CPData_NotifySocialFriendFacebookInfo& request) {
    Account& account = player.account;
    // Limits the work: each ID needs a database query, and all friends are written after each change of the account.
    constexpr size_t MAX_FRIENDS = 200;
    for (const std::string& id : request.FriendFacebookUserIDs | std::views::take(MAX_FRIENDS)) {
        if (!IsSocialID(id)) continue;
        const int64_t pid = FriendPID(player.lobby.accounts, id);
        const bool isKnown = std::ranges::count(account.friends, id, &CSocialFriendInfo::FacebookUserID) > 0;
        if (pid && pid != account.PID && (isKnown || account.friends.size() < MAX_FRIENDS))
            DeliverGiftSentToBot(account, AddOrUpdateFriend(account, pid, id), player.lobby.accounts);
    }
    player.ForgetSentRecord<CPData_NotifyGiftInfo>();
}

void NotifyInvitedFriends(Player&, const CPData_NotifyInviteFacebookFriendInfo&) {}  // the social network invites them

static bool SendGiftTo(Player& player, int64_t pid, DateTime now) {
    CSocialFriendInfo* friendInfo = FindFriend(player.account, pid);
    if (!friendInfo || friendInfo->ExpireSendGiftCoolTime > now) return false;
    Accounts& accounts = player.lobby.accounts;
    const std::string& facebookID = friendInfo->FacebookUserID;  // the stored PID may still be a bot's
    const int64_t receiverPID = facebookID.empty() ? pid : FriendPID(accounts, facebookID);
    Account* receiver = accounts.Find(receiverPID);
    if (receiver) ChangePID(player.account, *friendInfo, receiverPID);
    friendInfo->ExpireSendGiftCoolTime = After(now, SocialGiftPauseSeconds());
    if (!receiver) return true;  // a bot
    const Account& sender = player.account;
    constexpr size_t MAX_NEW_FRIENDS = 100;  // then only known friends can send gifts; others could be invented
    const bool isKnown = FindFriend(*receiver, sender.PID) || !SocialIDFor(*receiver, sender).empty();
    if (receiver->friends.size() >= MAX_NEW_FRIENDS && !isKnown) return true;
    // Receivers learn social IDs only from their own friend list: a stranger may have linked the ID of a friend.
    AddSocialGift(*receiver, AddOrUpdateFriend(*receiver, sender.PID, SocialIDFor(*receiver, sender)), now);
    return true;
}

CPData_SendSocialGiftAck SendSocialGift(Player& player, const CPData_SendSocialGiftReq& request) {
    CPData_SendSocialGiftAck answer;
    for (const int64_t pid : request.SendFriendPIDs | std::views::take(player.account.friends.size()))
        if (SendGiftTo(player, pid, DateTime::SteadyNow())) answer.SentFriendPIDs.push_back(pid);
    if (answer.SentFriendPIDs.empty()) answer.ErrorCode = EErrorCode::SOCIAL_NO_SENT_SOCIAL_GIFT;
    return answer;
}

CPData_RecvAndSendSocialGiftAck RecvAndSendSocialGift(Player& player, const CPData_RecvAndSendSocialGiftReq& request) {
    static constexpr int64_t ALL_FRIENDS = -1;
    Account& account = player.account;
    const DateTime now = DateTime::SteadyNow();
    CPData_RecvAndSendSocialGiftAck answer;
    for (const CSocialGiftInfo& gift : std::vector(account.socialGifts)) {
        CSocialFriendInfo* sender = FindFriend(account, gift.FriendPID);
        if ((request.FriendPID != ALL_FRIENDS && request.FriendPID != gift.FriendPID) || !sender) continue;
        if (sender->ExpireRecvGiftCoolTime > now) continue;
        account.gold += gift.GiftGold;
        sender->ExpireRecvGiftCoolTime = After(now, SocialGiftPauseSeconds());
        answer.RecvFriendPIDs.push_back(gift.FriendPID);
    }
    std::erase_if(account.socialGifts, [&](const CSocialGiftInfo& gift) {
        return std::ranges::count(answer.RecvFriendPIDs, gift.FriendPID) > 0;
    });
    for (const int64_t pid : answer.RecvFriendPIDs) SendGiftTo(player, pid, now);  // may change the friend's PID
    if (answer.RecvFriendPIDs.empty()) answer.ErrorCode = EErrorCode::SOCIAL_NO_RECVED_SOCIAL_GIFT;
    return answer;
}

}  // namespace Practice
