/*
 * Keeps three views in step with one selected slot, `m_currentSlotType`: the cells of equipped
 * items, the category list of items that fit the slot, and the 3D stage. Opening the tab, clicking
 * a cell and a change of equipment all end in `CallBackBtnEquippedEquipment`, which stores the
 * slot and then updates the list and the stage. A click on the selected slot does nothing, so the
 * other two paths pass `REFRESH`. They also rebuild the cells and their badges first, because the
 * last step hides some of those badges again.
 */
#include "game/lobby/equipment/panel_equip.h"

#include <algorithm>

#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/item_row.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/texts.h"
#include "world/world.h"

COMPONENT(PanelEquip, UIPopupPanel)

static EquipmentManager& Equipment() { return EquipmentManager::Instance(); }
// The thrown weapon and consumable slots also take their items from the weapon table, but they
// have no twin slot and so don't count here.
static bool IsWeaponSlot(EEquipSlot slot) { return slot == EEquipSlot::Weapon1 || slot == EEquipSlot::Weapon2; }

// -- items that fit into a slot

static void Add(std::vector<CEquipInfo>& items, const auto& table, EEquipType type, bool hasLevels, auto&& isListed) {
    // The result keeps the order of the table. A `ListSort` of 0 keeps a row out of the list even
    // if the player owns the item.
    for (const auto& row : table) {
        if (row.ListSort == 0 || !isListed(row)) continue;
        const bool isHiddenIfUnowned = row.Haveview == 1;
        if (const std::optional<CEquipInfo> item = Equipment().GetMyEquipment(row.ID)) {
            // A count of 0 can still belong to an item that was levelled up. With `Haveview` 1,
            // Count 0 and Level 3, a helmet is listed because its level isn't 1, but a thrown
            // weapon isn't, since its caller passes `hasLevels` as false.
            if (!isHiddenIfUnowned || item->Count > 0 || (hasLevels && item->Level != 1)) items.push_back(*item);
        } else if (!isHiddenIfUnowned) {
            // An item the player doesn't own appears as a level 1 entry with count 0, unless its
            // row hides unowned items.
            items.push_back({.ID = row.ID, .Type = type, .Slot = EEquipSlot::None, .Level = 1, .Count = 0});
        }
    }
}

// Builds a new list on each call by walking a whole table. A slot without a case yields an empty
// list, which `InitEquippedEquipmentSlot` takes to mean that nothing fits.
static std::vector<CEquipInfo> ItemsFor(EEquipSlot slot) {
    std::vector<CEquipInfo> items;
    const auto addTableItems = [&](const auto& table, EEquipType type) {
        Add(items, table, type, true, [](const auto&) { return true; });
    };
    const auto addStackableItems = [&](EWeaponType weaponType) {
        Add(items, DataManager::DicRefWeapon(), EEquipType::Weapon, false,
            [=](const CRefWeapon& row) { return row.WeaponType == int32_t(weaponType); });
    };
    switch (slot) {
        case EEquipSlot::Weapon1:
        case EEquipSlot::Weapon2:
            // Both weapon slots get the same list: each weapon type except the two that have slots
            // of their own.
            Add(items, DataManager::DicRefWeapon(), EEquipType::Weapon, true, [](const CRefWeapon& row) {
                return row.WeaponType != int32_t(EWeaponType::Throw) &&
                       row.WeaponType != int32_t(EWeaponType::Consumable);
            });
            break;
        case EEquipSlot::ThrowWeapon: addStackableItems(EWeaponType::Throw); break;
        case EEquipSlot::Consumable: addStackableItems(EWeaponType::Consumable); break;
        case EEquipSlot::Helmet: addTableItems(DataManager::DicRefHelmet(), EEquipType::Helmet); break;
        case EEquipSlot::Armor: addTableItems(DataManager::DicRefArmor(), EEquipType::Armor); break;
        case EEquipSlot::Shield: addTableItems(DataManager::DicRefShield(), EEquipType::Shield); break;
        case EEquipSlot::Vehicle: addTableItems(DataManager::DicRefVehicle(), EEquipType::Vehicle); break;
        default: break;
    }
    return items;
}

// -- opening and closing

void PanelEquip::OnEnable() {
    Show(m_lockArenaInfo, false);
    Listen(Equipment().OnNotifyEquipInfoEvent, &PanelEquip::OnNotifyEquipInfo);
    Listen(Texts::OnLanguageChanged, &PanelEquip::OnNotifyEquipInfo);  // number formats depend on it
}

// Gives the vehicle back to the lobby's character and clears the callback that points to this
// panel.
void PanelEquip::OnDisable() { ReturnVehicle(); }

void PanelEquip::OnIn(bool) {
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::Inventory);
    // The search is repeated at the next opening if it found nothing; a figure once found is kept.
    if (!m_figure) m_figure = World::Current().Find<SelectEquipmentViewer>();
    InitEquippedEquipmentSlot();
    SetWeaponEquip();
    // The slot is already the current one, so without `REFRESH` the call would return at once and
    // leave the list and the stage unfilled.
    CallBackBtnEquippedEquipment(m_currentSlotType, REFRESH);
}

void PanelEquip::OnBackButton() { UIPopupPanelManager::Instance().AskToQuit(); }

// -- equipped items

Ref<UIOutgameEquipSlot> PanelEquip::CellOf(EEquipSlot slot) const {
    // Returns null if no cell has this slot, so callers must check the result. Null entries in the
    // list are skipped.
    const auto found = std::ranges::find_if(m_uiEquippedEquipmentSlot,
                                            [=](const auto& cell) { return cell && cell->SlotType == slot; });
    return found == m_uiEquippedEquipmentSlot.end() ? Ref<UIOutgameEquipSlot>() : *found;
}

void PanelEquip::InitEquippedEquipmentSlot() {
    for (const Ref<UIOutgameEquipSlot>& cell : m_uiEquippedEquipmentSlot) {
        if (!cell) continue;
        const std::optional<CEquipInfo> item = Equipment().GetMyEquipment(cell->SlotType);
        Show(cell, item || !ItemsFor(cell->SlotType).empty());  // hides an empty slot if nothing fits
        cell->Init(item, {this, &PanelEquip::CallBackBtnEquippedEquipment}, UIOutgameEquipSlot::EQUIPPED_SLOT);
    }
}

void PanelEquip::SetWeaponEquip() {
    const Ref<UIOutgameEquipSlot> selectedCell = CellOf(m_currentSlotType);
    for (const Ref<UIOutgameEquipSlot>& cell : m_uiEquippedEquipmentSlot) {
        if (!cell) continue;
        cell->SetObjNewActive(Equipment().isPanelEquipSeletedNewMark(cell->SlotType));
        // If no cell belongs to the current slot, the selection frames stay as they are.
        if (selectedCell) cell->SetSelectActive(cell == selectedCell);
    }
}

void PanelEquip::SetNewMark(EEquipSlot slot, int32_t id, bool isShown) {
    // Concerns the cells of the category list, not those of the equipped items. Without a cell for
    // the item there is nothing to mark.
    if (!m_uiEquipCategory) return;
    if (const Ref<UIOutgameEquipSlot> cell = m_uiEquipCategory->GetCategorySlot(slot, id))
        cell->SetObjNewActive(isShown);
}

// -- selecting a slot

void PanelEquip::ShowBadges(EEquipSlot slot) {
    const Ref<UIOutgameEquipSlot> cell = CellOf(slot);
    if (!cell) return;
    // This method only turns badges on. Hiding them is left to `CallBackBtnEquippedEquipment`.
    cell->SetObjLvUpActive(true);
    if (Equipment().isPanelEquipSeletedNewMark(slot)) cell->SetObjNewActive(true);
}

static EEquipSlot OtherWeaponSlot(EEquipSlot weapon) {
    // Any slot other than `Weapon1` gives `Weapon1`, so callers check `IsWeaponSlot` first.
    return weapon == EEquipSlot::Weapon1 ? EEquipSlot::Weapon2 : EEquipSlot::Weapon1;
}

void PanelEquip::CallBackBtnEquippedEquipment(EEquipSlot slot, UIOutgameEquipSlot::IsRefresh isRefresh) {
    if (slot == m_currentSlotType && !isRefresh) return;
    // Must be looked up before `m_currentSlotType` changes below, or the old cell would keep its
    // selection frame.
    const Ref<UIOutgameEquipSlot> previousCell = CellOf(m_currentSlotType);
    if (!isRefresh && previousCell) {
        previousCell->SetSelectActive(false);
        ShowBadges(m_currentSlotType);
        // Selecting a weapon slot hid its twin's badges, so leaving it brings them back. From
        // Weapon1 to Helmet both weapon cells show theirs again; from Weapon1 to Weapon2 the code
        // below then hides those of Weapon1.
        if (IsWeaponSlot(m_currentSlotType)) ShowBadges(OtherWeaponSlot(m_currentSlotType));
    }
    m_currentSlotType = slot;
    // Both weapon slots can hold the same items, so selecting one slot also hides the other slot's badges.
    if (const Ref<UIOutgameEquipSlot> otherCell =
            IsWeaponSlot(slot) ? CellOf(OtherWeaponSlot(slot)) : Ref<UIOutgameEquipSlot>()) {
        otherCell->SetObjNewActive(false);
        otherCell->SetObjLvUpActive(false);
    }
    if (m_uiEquipCategory) m_uiEquipCategory->Play(slot, ItemsFor(slot), isRefresh);
    // Reads `m_currentSlotType`, so it has to follow the assignment above.
    Change3DViewer();
}

void PanelEquip::OnNotifyEquipInfo() {
    InitEquippedEquipmentSlot();  // all slots, since rewards may contain items for each
    SetWeaponEquip();
    // The selected slot also plays its animation. If it is a weapon slot, the other one does, too.
    const auto refreshCell = [this](EEquipSlot slot) {
        // An empty slot passes an empty optional, so the cell also learns that its item is gone.
        if (const Ref<UIOutgameEquipSlot> cell = CellOf(slot)) cell->ChangeEquip(Equipment().GetMyEquipment(slot));
    };
    refreshCell(m_currentSlotType);
    if (IsWeaponSlot(m_currentSlotType)) refreshCell(OtherWeaponSlot(m_currentSlotType));
    // Comes last because `SetWeaponEquip` may have turned on the "new" badge of the other weapon
    // slot, which this call hides.
    CallBackBtnEquippedEquipment(m_currentSlotType, REFRESH);
}
