/*
 * Manages an account's gift box and the fees of its matches. Gifts enter through AddGift and leave
 * when they are received or have expired. A paid fee stays in account.stakes, from where Refund
 * returns it as a gift, or as plain gold if the box is full. The same path tops up players who
 * can't afford the first fee any more.
 */
#include "practice/lobby/gifts.h"

#include <algorithm>

#include "core/text.h"
#include "practice/lobby/chests.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"
#include "practice/lobby/shop.h"
#include "practice/lobby/trophy_road.h"

namespace Practice {

// Counts lastGift up for each gift, so the ID of a removed gift isn't used again. It doesn't check
// MAX_GIFTS; GiveBack does that itself before the call.
void AddGift(Account& account, EGiftType type, EItemType itemType, int64_t id, int64_t amount, std::string comments) {
    account.gifts.push_back({.GiftID = ++account.lastGift,
                             .PlayerPID = account.PID,
                             .GiftType = type,
                             .ItemType = itemType,
                             .ItemID = id,
                             .ItemValue = amount,
                             .Comments = std::move(comments),
                             .ExpireTime = After(DateTime::SteadyNow(), GIFT_EXPIRY_SECONDS)});
}

// The chest is chosen for the highest arena at this moment. Reaching a higher arena before opening
// the gift doesn't change it.
void AddGiftChest(Account& account, EGiftType type) {
    const int32_t rewardID = DataManager::GetRefCommonconfigValueToInt("GiftChestRewardID");
    AddGift(account, type, EItemType::Chest, ChestFor(rewardID, account.maxArena), 1);
}

// Doesn't check the balance, so the caller must. A free match leaves no stake: KeepFee takes any
// stake as a sign that a fee is paid.
void PayStake(Account& account, int64_t room, int64_t gold) {
    account.gold -= gold;
    if (gold) account.stakes.push_back({room, gold});
}

static void GiveBack(Account& account, int64_t gold) {
    if (account.gifts.size() < MAX_GIFTS)
        AddGift(account, EGiftType::RefundEntryFee, EItemType::Gold, 0, gold);
    else
        account.gold += gold;
}

// Erases the stakes after returning them, so a second call for the same room gives nothing.
void Refund(Account& account, int64_t room) {
    for (const PaidStake& stake : account.stakes)
        if (stake.room == room) GiveBack(account, stake.gold);
    std::erase_if(account.stakes, [&](const PaidStake& stake) { return stake.room == room; });
}

// Coins of refunds count although the player hasn't collected them yet. Otherwise each refund would bring new ones.
static int64_t MissingFee(const Account& account) {
    int64_t gold = account.gold, fee = 0;
    for (const CGiftInfo& gift : account.gifts)
        if (gift.GiftType == EGiftType::RefundEntryFee) gold += gift.ItemValue;
    // Takes the highest fee among the arenas that need no trophies. With a fee of 100, 30 coins
    // and an uncollected refund of 50, 20 are missing.
    for (const CRefArena& arena : DataManager::DicRefArena())
        if (arena.UnlockTrophy == 0) fee = std::max<int64_t>(fee, arena.EntryFee);
    return std::max<int64_t>(fee - gold, 0);
}

// Repeated calls add nothing, because MissingFee counts the gift made here: with 30 coins and a
// fee of 100, the first call gives 70 and the second finds 0 missing.
void RefundMissingFee(Account& account) {
    if (const int64_t gold = MissingFee(account)) GiveBack(account, gold);
}

void KeepFee(Account& account) {
    if (account.stakes.empty()) account.gold += MissingFee(account);  // else the fee is paid already
}

// Such gifts have an ExpireTime too, but both the cleanup and ReceiveGift ignore it.
static bool CanExpire(const CGiftInfo& gift) {  // false for gifts that the player has paid for
    return gift.GiftType != EGiftType::RestorePurchase && gift.GiftType != EGiftType::RefundEntryFee &&
           gift.GiftType != EGiftType::PurchaseEvent;
}

void RemoveExpiredGifts(Account& account, DateTime now) {
    std::erase_if(account.gifts, [&](const CGiftInfo& gift) { return gift.ExpireTime < now && CanExpire(gift); });
}

EErrorCode ReceiveGift(Account& account, int64_t giftID, std::optional<CChestRewardInfo>& openedChest) {
    const auto found = std::ranges::find(account.gifts, giftID, &CGiftInfo::GiftID);
    if (found == account.gifts.end()) return EErrorCode::GIFT_BOX_NOT_EXIST_GIFT;
    // Copied because erasing invalidates `found`. The gift leaves the box before anything is
    // given, so it can't be received twice, and an expired one is gone as well.
    const CGiftInfo gift = *found;
    account.gifts.erase(found);
    if (gift.ExpireTime < DateTime::SteadyNow() && CanExpire(gift)) return EErrorCode::GIFT_BOX_EXPIRED_GIFT;
    // A restored purchase carries its product ID as text in Comments. If that leads to no product,
    // the gift's item fields decide below.
    const CRefShopProduct_new* product = gift.GiftType == EGiftType::RestorePurchase
                                             ? DataManager::GetRefShopProduct(Parse<int32_t>(gift.Comments).value_or(0))
                                             : nullptr;
    // Chests must not reach GiveItem, which would take the chest ID for a reward ID and look up
    // another chest.
    if (product)
        openedChest = GiveProduct(account, *product);
    else if (gift.GiftType == EGiftType::RestorePurchase && gift.ItemType == EItemType::Chest)
        openedChest = OpenReturnedChest(account, int32_t(gift.ItemID));
    else if (gift.ItemType == EItemType::Chest)  // ItemID is the chest's own ID, not a reward ID
        openedChest = GiveChest(account, int32_t(gift.ItemID));
    else
        GiveItem(account, int32_t(gift.ItemType), int32_t(gift.ItemID), gift.ItemValue);
    return EErrorCode::SUCCESS;
}

CPData_RecvGiftAck RecvGift(Player& player, const CPData_RecvGiftReq& request) {
    const EErrorCode code = ReceiveGift(player.account, request.GiftID, player.rewards.openedChest);
    return {.ErrorCode = code, .RecvedGiftID = request.GiftID};
}

// The entry in socialRewards limits this reward to once per account.
CPData_FacebookLikeRewardAck FacebookLikeReward(Player& player) {
    auto& rewards = player.account.socialRewards;
    if (std::ranges::count(rewards, ESocialRewardType::FacebookLike))
        return Refusal{EErrorCode::SOCIAL_ALREADY_RECVED_REWARD};
    rewards.push_back(ESocialRewardType::FacebookLike);
    AddGiftChest(player.account, EGiftType::FacebookLike);
    return {};
}

// Works only if the lobby allows cheats. With a gift type, the item goes to the gift box;
// otherwise it is given at once. For chests, ItemID is then a reward ID, while in a gift it is the
// chest's own ID.
void NotifyCheat(Player& player, const CPData_NotifyCheatCommand& request) {
    if (!player.lobby.areCheatsEnabled) return;
    Account& account = player.account;
    if (request.GiftType != EGiftType::None) {
        AddGift(account, request.GiftType, request.ItemType, request.ItemID, request.ItemValue);
    } else if (request.ItemType == EItemType::Trophy) {
        CArenaRecordInfo& record = account.Record(account.maxArena);
        record.Trophy += request.ItemValue;
        // A negative value lowers Trophy but leaves the best result as it was.
        record.BestTrophy = std::max(record.BestTrophy, record.Trophy);
        UnlockArenas(account);
    } else {
        player.rewards.openedChest = GiveItem(account, int32_t(request.ItemType), request.ItemID, request.ItemValue);
    }
}

}  // namespace Practice
