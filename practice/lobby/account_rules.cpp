#include "game/refdata/data_manager.h"
#include "practice/lobby/rules.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

static constexpr uint8_t WIN_CHEST_SLOTS = 4;

DateTime After(DateTime now, double seconds) { return now + Span::OfSeconds(seconds); }
DateTime NextMidnight(DateTime now) { return After(now.Date(), 86400); }

static EEquipSlot StartingSlot(const Account& account, const CRefEquipInfo& item) {
    const auto type = EEquipType(item.Equiptype);
    if (type != EEquipType::Weapon) return EEquipSlot(int(EEquipSlot::Helmet) + int(type) - int(EEquipType::Helmet));
    const CRefWeapon* weapon = DataManager::GetRefWeapon(item.ID);
    const auto kind = EWeaponType(weapon ? weapon->WeaponType : 0);
    if (kind == EWeaponType::Throw) return EEquipSlot::ThrowWeapon;
    if (kind == EWeaponType::Consumable) return EEquipSlot::Consumable;
    const bool isFirstTaken = std::ranges::count(account.equips, EEquipSlot::Weapon1, &CEquipInfo::Slot);
    return isFirstTaken ? EEquipSlot::Weapon2 : EEquipSlot::Weapon1;
}

void FillNewAccount(Account& account) {
    for (const CRefAccountdefault& row : DataManager::GetRefAccountDefault()) {
        if (row.Itemtype == int(EItemType::Gold)) account.gold += row.Amount;
        if (row.Itemtype == int(EItemType::Cash)) account.cash += row.Amount;
        const CRefEquipInfo* item = DataManager::GetRefEquipInfo(row.ItemID);
        if (row.Itemtype != int(EItemType::Equip) || !item) continue;
        const EEquipSlot slot = StartingSlot(account, *item);
        const bool isStock = slot == EEquipSlot::ThrowWeapon || slot == EEquipSlot::Consumable;
        account.equips.push_back({.ID = row.ItemID,
                                  .Type = EEquipType(item->Equiptype),
                                  .Slot = row.IsEquiped ? slot : EEquipSlot::None,
                                  .Level = 1,
                                  .Count = isStock ? row.Amount : 0});
    }
    for (uint8_t slot = 1; slot <= WIN_CHEST_SLOTS; ++slot) account.winChests.push_back({.Slot = slot});
    for (const CRefArena& arena : DataManager::DicRefArena())
        if (arena.UnlockTrophy == 0) account.maxArena = std::max(account.maxArena, arena.ArenaID);
    account.Record(account.maxArena);
    BeginOffer(account, account.maxArena);

    for (const CRefGDPRUrl& one : CReferenceManager::Instance().GetRefGDPRUrls())
        if (one.Countrycode == account.country) account.privacy.IsEnablePrivacyPolicy = true;
    account.privacy.IsEnableTargetedAd = account.privacy.IsEnablePrivacyPolicy;
    account.config = {
        {EPlayerConfig::DisableViewEquip, false}, {EPlayerConfig::OnPush, true}, {EPlayerConfig::OnNightPush, false}};
}

void Refresh(Account& account, DateTime now) {
    RefreshChests(account, now);
    RefreshMissions(account, now);
    RefreshSeasons(account, now);
    RefreshSocialGifts(account, now);
    RefreshVideoRewards(account, now);
}

}  // namespace Practice
