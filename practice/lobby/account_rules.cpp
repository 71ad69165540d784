/*
 * Sets up a new account from the reference tables and brings an existing one up to date.
 * FillNewAccount adds the default money and items, the empty chest slots and the starting arena.
 * Refresh runs the rules of the other lobby modules on the account in a fixed order, as some steps
 * build on what earlier ones have corrected.
 */
#include "practice/lobby/account_rules.h"

#include "practice/lobby/adverts.h"
#include "practice/lobby/chances.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/friends.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"
#include "practice/lobby/rankings.h"
#include "practice/lobby/trophy_road.h"

namespace Practice {

static constexpr uint8_t WIN_CHEST_SLOTS = 4;

// Takes the lowest free slot that fits, or None if all fitting slots are occupied.
static EEquipSlot FindFreeSlot(const Account& account, const CEquipInfo& item) {
    for (int slot = int(EEquipSlot::Weapon1); slot < int(EEquipSlot::Max); ++slot)
        if (FitsSlot(item, EEquipSlot(slot)) && !account.EquipIn(EEquipSlot(slot))) return EEquipSlot(slot);
    return EEquipSlot::None;
}

void FillNewAccount(Account& account) {
    for (const CRefAccountdefault& row : DataManager::GetRefAccountDefault()) {
        if (row.Itemtype == int(EItemType::Gold)) account.gold += row.Amount;
        if (row.Itemtype == int(EItemType::Cash)) account.cash += row.Amount;
        const CRefEquipInfo* item = DataManager::GetRefEquipInfo(row.ItemID);
        if (row.Itemtype != int(EItemType::Equip) || !item) continue;
        CEquipInfo equip{.ID = row.ItemID, .Type = EEquipType(item->Equiptype), .Level = 1, .Count = row.Amount};
        // The slot is chosen before the item joins the account, and the next item's search then
        // sees it as taken.
        if (row.IsEquiped) equip.Slot = FindFreeSlot(account, equip);
        account.equips.push_back(equip);
    }
    for (uint8_t slot = 1; slot <= WIN_CHEST_SLOTS; ++slot) account.winChests.push_back({.Slot = slot});
    // The start is the highest arena that needs no trophies, whatever the order of the table.
    for (const CRefArena& arena : DataManager::DicRefArena())
        if (arena.UnlockTrophy == 0) account.maxArena = std::max(account.maxArena, arena.ArenaID);
    account.Record(account.maxArena);
    BeginOffer(account, account.maxArena);

    for (const CRefGDPRUrl& url : CReferenceManager::Instance().GetRefGDPRUrls())
        if (url.Countrycode == account.country) account.privacy.IsEnablePrivacyPolicy = true;
    account.privacy.IsEnableTargetedAd = account.privacy.IsEnablePrivacyPolicy;
    account.config = {
        {EPlayerConfig::DisableViewEquip, false}, {EPlayerConfig::OnPush, true}, {EPlayerConfig::OnNightPush, false}};
}

// A player who has never finished a match still has progress if there are stakes or receipts.
bool HasProgress(const Account& account) {
    return account.Totals().PlayCnt || !account.stakes.empty() || !account.receipts.empty();
}

void Refresh(Account& account, DateTime now, const Accounts* accounts) {
    account.wonTrophies = std::max(account.wonTrophies, account.Totals().Trophy);  // earlier versions didn't count them
    UnlockArenas(account);  // the tables may have required more trophies before
    MoveExcessTrophies(account);
    KeepFee(account);
    // This must precede the refreshes below. They wait until a stored date has passed, so a date
    // too far ahead would hold them up.
    CorrectDates(account, now);
    RemoveExpiredGifts(account, now);
    RefreshFreeChances(account, now);
    RefreshMissions(account, now);
    RefreshSeasons(account, now, accounts);
    RefreshSocialGifts(account, now);
    RefreshVideoRewards(account, now);
}

}  // namespace Practice
