/*
 * Opens chests of all kinds and handles the offer that may follow. OpenChestFor draws the content
 * and either gives it at once or keeps it in account.offeredChest while the player may pay for
 * another draw. An account holds only one offer, so the other ways to open a chest first settle
 * the old one through AcceptOfferedChest. An offer that was left open returns as a gift, and
 * OpenReturnedChest shows it again.
 */
#include "practice/lobby/chests.h"

#include <algorithm>

#include "game/rules/chest_unlock.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"
#include "practice/lobby/operations.h"

namespace Practice {

// Gives the content of an opened chest. Until then, the player could pay to exchange it for new random content.
void AcceptOfferedChest(Account& account) {
    GiveReward(account, account.offeredChest.reward);
    // Clearing the offer keeps a second call from giving the same content again.
    account.offeredChest = {};
}

static constexpr int32_t OFFERED_CHEST = 0;  // the gift's ItemID. Clients take the chest's ID from its content

void ReturnOfferedChest(Account& account) {
    // The gift is only a reminder, as the content stays in offeredChest. One is enough, however
    // often this runs.
    const bool isReturned = std::ranges::any_of(account.gifts, [](const CGiftInfo& gift) {
        return gift.ItemType == EItemType::Chest && gift.ItemID == OFFERED_CHEST;
    });
    if (account.offeredChest.reward.ChestID && !isReturned)
        AddGift(account, EGiftType::RestorePurchase, EItemType::Chest, OFFERED_CHEST, 1);
}

std::optional<CChestRewardInfo> OpenReturnedChest(Account& account, int32_t chestID) {
    if (chestID != OFFERED_CHEST) {
        // Opening another chest may overwrite the offer, so its content must be given first.
        AcceptOfferedChest(account);
        return OpenChestFor(account, EChestType::Win, 0, chestID);
    }
    OfferedChest& chest = account.offeredChest;
    const CRefChestInfo* row = DataManager::GetRefChestInfo(chest.reward.ChestID);
    if (!row) return {};                      // accepted since: the client had only lost its session
    chest.type = EChestType(row->ChestType);  // as the client calls a gift's chest
    // OpenChest recognises an offer by type and slot, so both must match what the client sends for
    // this chest from now on.
    chest.slot = 0;
    return chest.reward;
}

CChestRewardInfo OpenChestFor(Account& account, EChestType type, int32_t slot, int32_t chestID) {
    const CRefChestInfo* row = DataManager::GetRefChestInfo(chestID);
    CChestRewardInfo reward = RandomChestContent(chestID);
    if (row && row->RetryableCnt > 0) {
        reward.RemainRetryCnt = row->RetryableCnt;
        reward.NextRetryCost = row->BaseRetryCost;
        // Nothing is given yet: the account gets this content only through AcceptOfferedChest.
        account.offeredChest = {type, slot, reward};
    } else {
        GiveReward(account, reward);
    }
    // The mission counts the opening itself, so later exchanges of the content don't advance it.
    AdvanceMissions(account, EMissionType::OpenChest, 1);
    return reward;
}

static CPData_OpenChestAck RefillOfferedChest(Account& account) {
    CChestRewardInfo& reward = account.offeredChest.reward;
    if (reward.RemainRetryCnt <= 0) return Refusal{EErrorCode::CHEST_EXCEED_RETRY_CNT};
    // Payment comes before the draw, so a player who can't pay keeps the old offer.
    if (const auto code = Pay(account, ECostType::Cash, reward.NextRetryCost); code != EErrorCode::SUCCESS)
        return Refusal{code};
    const CRefChestInfo* row = DataManager::GetRefChestInfo(reward.ChestID);
    CChestRewardInfo newReward = RandomChestContent(reward.ChestID);
    newReward.RemainRetryCnt = reward.RemainRetryCnt - 1;
    // The price rises with each exchange. With a base of 10, a rise of 5 and two exchanges, the
    // player pays 10 and then 15.
    newReward.NextRetryCost = reward.NextRetryCost + (row ? row->IncRetryCost : 0);
    reward = newReward;
    // After the last exchange there is nothing left to decide, so the content is given at once.
    // That clears the offer, and `reward` with it, which is why the answer uses the separate copy.
    if (!newReward.RemainRetryCnt) AcceptOfferedChest(account);
    return {.ChestRewardInfo = newReward};
}

static bool IsSet(EOpenChestOptions options, EOpenChestOptions option) { return int32_t(options) & int32_t(option); }

static CPData_OpenChestAck OpenWinChest(Account& account, const CPData_OpenChestReq& request) {
    CWinChestInfo* slot = account.FindWinChest(request.Slot);
    const CRefChestInfo* chest = slot ? DataManager::GetRefChestInfo(slot->ChestID) : nullptr;
    if (!chest) return Refusal{EErrorCode::CHEST_EMPTY_WIN_CHEST_SLOT};
    const DateTime now = DateTime::SteadyNow();
    // An unset OpenTime means that unlocking has not begun, and a later one that it is still
    // running. Both need payment: the full price before the start, and a price for the remaining
    // time after it. A past OpenTime makes the chest free.
    if (slot->OpenTime == DateTime{} || slot->OpenTime > now) {
        if (!IsSet(request.Options, EOpenChestOptions::ReduceOpenTime))
            return Refusal{EErrorCode::CHEST_REMAIN_OPEN_TIME};
        const int32_t price =
            slot->OpenTime == DateTime{} ? chest->OpenCost : OpenNowPrice(*chest, slot->OpenTime - now);
        if (const auto code = Pay(account, ECostType::Cash, price); code != EErrorCode::SUCCESS) return Refusal{code};
    }
    *slot = {.Slot = slot->Slot};
    // The slot is already empty here, but `chest` points to the table's row and stays valid.
    return {.ChestRewardInfo = OpenChestFor(account, EChestType::Win, request.Slot, chest->ChestID)};
}

static CPData_OpenChestAck OpenFreeChest(Account& account) {
    if (account.freeChests.count <= 0) return Refusal{EErrorCode::CHEST_NOT_ENOUGH_FREE_CHEST_CHANCE_CNT};
    --account.freeChests.count;
    const int32_t chestID = ChestFor(DataManager::GetRefCommonconfigValueToInt("FreeChestRewardID"), account.maxArena);
    return {.ChestRewardInfo = OpenChestFor(account, EChestType::Free, 0, chestID)};
}

static CPData_OpenChestAck OpenKillChest(Account& account) {
    KillChest& killChest = account.killChest;
    // Needs both a chance left for today and enough kills. Opening uses up one chance and all
    // kills, including those above the required number.
    if (killChest.chances <= 0 || killChest.kills < DataManager::GetRefCommonconfigValueToInt("MaxKillCnt"))
        return Refusal{EErrorCode::CHEST_NOT_ENOUGH_KILL_CHEST_CHANCE_CNT};
    --killChest.chances;
    killChest.kills = 0;
    const int32_t chestID = ChestFor(DataManager::GetRefCommonconfigValueToInt("KillChestRewardID"), account.maxArena);
    return {.ChestRewardInfo = OpenChestFor(account, EChestType::Kill, 0, chestID)};
}

std::optional<CPData_OpenChestAck> OpenChest(Player& player, const CPData_OpenChestReq& request) {
    Account& account = player.account;
    const OfferedChest& offeredChest = account.offeredChest;
    // A request for the same type and slot refers to the open offer: with Retry it buys new
    // content, otherwise it accepts the old.
    if (offeredChest.reward.ChestID && offeredChest.type == request.ChestType && offeredChest.slot == request.Slot) {
        if (IsSet(request.Options, EOpenChestOptions::Retry)) return RefillOfferedChest(account);
        AcceptOfferedChest(account);
        return {};  // sends no answer: the client would take it for the next chest's
    }
    // The player has moved on to another chest, so the old offer is settled before a new one can
    // replace it.
    AcceptOfferedChest(account);
    switch (request.ChestType) {
        case EChestType::Win: return OpenWinChest(account, request);
        case EChestType::Free: return OpenFreeChest(account);
        case EChestType::Kill: return OpenKillChest(account);
        default: return CPData_OpenChestAck{.ErrorCode = EErrorCode::CHEST_EMPTY_WIN_CHEST_SLOT};
    }
}

std::optional<CPData_OpenChestAck> OpenReservedChest(Account& account, EOpenChestOptions options) {
    const bool isRetry = IsSet(options, EOpenChestOptions::Retry);
    // Any open offer is taken as the reserved chest's, without a comparison of type or slot.
    if (account.offeredChest.reward.ChestID) {
        if (isRetry) return RefillOfferedChest(account);
        AcceptOfferedChest(account);
        return {};
    }
    const CRefChestInfo* chest = DataManager::GetRefChestInfo(account.reservedChest);
    if (!chest) return CPData_OpenChestAck{.ErrorCode = EErrorCode::CHEST_NOT_EXSIT_RESERVE_WIN_CHEST};
    const EErrorCode code = Pay(account, ECostType::Cash, chest->OpenCost);
    if (code != EErrorCode::SUCCESS) return CPData_OpenChestAck{.ErrorCode = code};
    // Cleared only after payment, so a player who can't pay keeps the chest.
    account.reservedChest = 0;
    return CPData_OpenChestAck{.ChestRewardInfo = OpenChestFor(account, EChestType::Win, 0, chest->ChestID)};
}

CPData_UnlockWinChestAck UnlockWinChest(Player& player, const CPData_UnlockWinChestReq& request) {
    Account& account = player.account;
    const DateTime now = DateTime::SteadyNow();
    CWinChestInfo* slot = account.FindWinChest(request.Slot);
    const CRefChestInfo* chest = slot ? DataManager::GetRefChestInfo(slot->ChestID) : nullptr;
    if (!chest) return {.ErrorCode = EErrorCode::CHEST_EMPTY_WIN_CHEST_SLOT, .Slot = request.Slot};
    if (slot->OpenTime != DateTime{})
        return {.ErrorCode = EErrorCode::CHEST_ALREADY_UNLOCKED_WIN_CHEST, .Slot = request.Slot};
    // Only one chest can be unlocking at a time. Chests whose time has run out may stay in their
    // slots without blocking others.
    for (const CWinChestInfo& other : account.winChests)
        if (other.ChestID && other.OpenTime > now)
            return {.ErrorCode = EErrorCode::CHEST_ALREADY_EXIST_UNLOCKED_WIN_CHEST, .Slot = request.Slot};
    slot->OpenTime = now + UnlockDuration(*chest, account.division);
    return {.Slot = request.Slot};
}

CPData_ReduceOpenWinChestTimeAck ReduceOpenWinChestTime(Player& player,
                                                        const CPData_ReduceOpenWinChestTimeReq& request) {
    const DateTime now = DateTime::SteadyNow();
    CWinChestInfo* slot = player.account.FindWinChest(request.Slot);
    if (!slot) return {.ErrorCode = EErrorCode::CHEST_EMPTY_WIN_CHEST_SLOT, .Slot = request.Slot};
    // The limiter is asked only if the chest has begun to unlock, as the first condition ends the
    // test.
    if (slot->OpenTime == DateTime{} || !player.account.advertLimit.Allow(now))
        return {.ErrorCode = EErrorCode::CHEST_IMPOSSIBLE_REDUCE_OPEN_WIN_CHEST, .Slot = request.Slot};
    if (slot->OpenTime <= now) return {.Slot = request.Slot};  // its time ran out during the advert
    // If the advert saves more time than is left, OpenTime becomes now, which OpenWinChest accepts
    // as ready.
    slot->OpenTime = std::max(now, slot->OpenTime - TimeSpan::OfSeconds(SecondsSavedByAd(slot->OpenTime - now)));
    return {.Slot = request.Slot};
}

}  // namespace Practice
