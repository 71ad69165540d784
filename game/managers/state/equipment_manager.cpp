/*
 * Merges each item list from the server into the owned items by ID and reports the result as a
 * single event. Items that a list leaves out stay as they are; only Clear removes them. The first
 * list after Clear sets the starting state: it adds nothing to the new items and settles which
 * marks count as seen. The marks are saved under the item's ID alone, so they outlast Clear and
 * all accounts on the device share them.
 */
#include "game/managers/state/equipment_manager.h"

#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/item_level.h"
#include "io/preferences.h"

using CommonDefine::eNotifyEquipInfoType;

enum SeenMark { New, Seen };  // saved under the item's id; no entry means new
static bool IsSeen(int32_t id) { return Preferences::GetInt(std::to_string(id)) == Seen; }
static void SaveMark(int32_t id, SeenMark mark) {  // writes only what changes: each write goes to the disk
    if (IsSeen(id) != (mark == Seen)) Preferences::Set(std::to_string(id), int(mark));
}

template <class Test>
static std::optional<CEquipInfo> Find(const std::vector<CEquipInfo>& items, Test&& fits) {
    const auto found = std::ranges::find_if(items, fits);
    return found == items.end() ? std::nullopt : std::optional(*found);
}

// -- owned items

std::optional<CEquipInfo> EquipmentManager::GetMyEquipment(int32_t id) const {
    return Find(m_listMyEquipment, [=](const CEquipInfo& item) { return item.ID == id; });
}
std::optional<CEquipInfo> EquipmentManager::GetMyEquipment(EEquipSlot slot) const {
    return Find(m_listMyEquipment, [=](const CEquipInfo& item) { return item.Slot == slot; });
}
std::optional<CEquipInfo> EquipmentManager::GetNewEquipment(int32_t id) const {
    return Find(m_listNewEquipment, [=](const CEquipInfo& item) { return item.ID == id; });
}

std::vector<CBattleEquipInfo> EquipmentManager::GetListMyBattleEquipInfos() const {
    std::vector<CBattleEquipInfo> infos;
    for (const CEquipInfo& item : m_listMyEquipment)
        infos.push_back({.Type = item.Type,
                         .Slot = item.Slot,
                         .ID = item.ID,
                         .Level = item.Level,
                         .Count = item.Count,
                         .Stats = QueltoNetwork::CreateDummyStatInfos(item.ID)});
    return infos;
}

// A used-up stack stays among the owned items with a count of 0. An item that the player doesn't
// own gives false.
bool EquipmentManager::isThrowOrConsumableCount(int32_t id) const {
    const std::optional<CEquipInfo> item = GetMyEquipment(id);
    return IsStackable(id) && item && item->Count == 0;
}

int32_t EquipmentManager::PossibleLvUpCount(EEquipType type) const {
    return int32_t(std::ranges::count_if(m_listMyEquipment, [=](const CEquipInfo& item) {
        return (type == EEquipType::None || item.Type == type) && HasCardsForNextLevel(item);
    }));
}

// -- from the network

void EquipmentManager::Add(const std::vector<CEquipInfo>& equips) {
    m_listNewEquipment.clear();
    // One event covers the whole list, so the last item that changed decides its kind. If one item
    // gains a level and a later one moves to another slot, listeners get EQUIP_CHANGE. New or
    // unchanged items don't alter the kind, so a list of these alone gives ADD.
    eNotifyEquipInfoType change = eNotifyEquipInfoType::ADD;
    for (const CEquipInfo& equip : equips) {
        const auto ownedItem = std::ranges::find(m_listMyEquipment, equip.ID, &CEquipInfo::ID);
        if (ownedItem == m_listMyEquipment.end()) {
            m_listMyEquipment.push_back(equip);
            if (m_isOnNotifyEquipInfo) m_listNewEquipment.push_back(equip);
            continue;
        }
        // The order is a priority within one item: if the level goes from 3 to 4 while the count
        // grows from 5 to 8, the kind is LEVELUP. A falling count matches no kind by itself but is
        // still stored.
        if (equip.Level != ownedItem->Level) {
            change = eNotifyEquipInfoType::LEVELUP;
        } else if (equip.Count > ownedItem->Count) {
            change = eNotifyEquipInfoType::CONSUMABLE_BUY;
        } else if (equip.Slot != ownedItem->Slot) {
            change = eNotifyEquipInfoType::EQUIP_CHANGE;
            if (equip.Slot == EEquipSlot::ThrowWeapon) IsThrowingEquipLimitedCount = false;
        }
        *ownedItem = equip;
    }
    // Has to follow the merge, since it looks up the default items and the thrown weapon among the
    // owned ones.
    if (!m_isOnNotifyEquipInfo) OnFirstItemList();
    OnNotifyEquipInfoEvent(change);
}

// Called for the first list after Clear. Marks the default items as seen, which SetNewEquip does despite its name.
void EquipmentManager::OnFirstItemList() {
    for (const CRefAccountdefault& row : DataManager::GetRefAccountDefault())
        if (row.Itemtype == int32_t(EItemType::Equip) || row.Itemtype == int32_t(EItemType::Package))
            SetNewEquip(row.ItemID);
    // MarkOwnedItemsSeen does nothing while this is false.
    m_isOnNotifyEquipInfo = true;
    MarkOwnedItemsSeen();

    if (AccountManager::Instance().PlayerResultInfo) return;  // after a battle, a used-up weapon still needs its notice
    const std::optional<CEquipInfo> thrownWeapon = GetMyEquipment(EEquipSlot::ThrowWeapon);
    const CRefWeapon* weapon = thrownWeapon ? DataManager::GetRefWeapon(thrownWeapon->ID) : nullptr;
    // A weapon that is already used up when the first list arrives gives no notice. Equipping
    // another one in Add allows the notice again.
    IsThrowingEquipLimitedCount = weapon && weapon->Haveview == 1 && thrownWeapon->Count == 0;
}

// Needs both the item list and a linked account, and returns early if either is absent, so callers
// needn't know which comes first. OnInterlockFacebookAck sets the flag itself when the player
// links the account here, which keeps the marks already on this device.
void EquipmentManager::MarkOwnedItemsSeen() {
    AccountManager& account = AccountManager::Instance();
    if (!m_isOnNotifyEquipInfo || !account.IsFacebookLogin() || account.FacebookUserNewEquipInit()) return;
    const auto markNew = [](const auto& table) {
        // Items that the player doesn't own are reset too, or a leftover mark would make them
        // count as seen as soon as they are won. The owned ones get their mark afterwards.
        for (const auto& row : table) SaveMark(row.ID, New);
    };
    markNew(DataManager::DicRefWeapon());
    markNew(DataManager::DicRefArmor());
    markNew(DataManager::DicRefHelmet());
    markNew(DataManager::DicRefShield());
    markNew(DataManager::DicRefVehicle());
    for (const CEquipInfo& item : m_listMyEquipment) SaveMark(item.ID, Seen);
    account.FacebookUserNewEquipInit(true);
}

void EquipmentManager::Clear() {
    m_isOnNotifyEquipInfo = false;
    m_listMyEquipment.clear();
    m_listNewEquipment.clear();
}

// -- marks for new items

bool EquipmentManager::IsNewEquip(int32_t id) const { return !IsSeen(id); }
void EquipmentManager::SetNewEquip(int32_t id) {
    if (GetMyEquipment(id)) SaveMark(id, Seen);
}
int32_t EquipmentManager::NewEquipCount() const {
    return int32_t(std::ranges::count_if(m_listMyEquipment, [](const CEquipInfo& item) { return !IsSeen(item.ID); }));
}
void EquipmentManager::ClearNewEquip() {
    for (const CEquipInfo& item : m_listMyEquipment) SaveMark(item.ID, New);
}

// Goes by the item's table, not by where it is equipped, so items in no slot count too. Weapon1
// and Weapon2 give the same number, as both count the weapons that aren't stackable. Rows with a
// ListSort of 0 are left out.
int32_t EquipmentManager::NewEquipCount(EEquipSlot slot) const {
    const auto isListed = [](const auto* row) { return row && row->ListSort != 0; };
    const auto isListedWeapon = [&](const CEquipInfo& item) {
        const CRefWeapon* row = DataManager::GetRefWeapon(item.ID);
        if (!isListed(row)) return false;
        if (slot == EEquipSlot::ThrowWeapon) return row->WeaponType == int32_t(EWeaponType::Throw);
        if (slot == EEquipSlot::Consumable) return row->WeaponType == int32_t(EWeaponType::Consumable);
        return !IsStackable(item.ID);
    };
    const auto isListedInSlot = [&](const CEquipInfo& item) {
        switch (slot) {
            case EEquipSlot::Weapon1:
            case EEquipSlot::Weapon2:
            case EEquipSlot::ThrowWeapon:
            case EEquipSlot::Consumable: return isListedWeapon(item);
            case EEquipSlot::Helmet: return isListed(DataManager::GetRefHelmet(item.ID));
            case EEquipSlot::Armor: return isListed(DataManager::GetRefArmor(item.ID));
            case EEquipSlot::Shield: return isListed(DataManager::GetRefShield(item.ID));
            case EEquipSlot::Vehicle: return isListed(DataManager::GetRefVehicle(item.ID));
            default: return false;
        }
    };
    return int32_t(std::ranges::count_if(
        m_listMyEquipment, [&](const CEquipInfo& item) { return isListedInSlot(item) && !IsSeen(item.ID); }));
}
