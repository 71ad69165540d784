// UIOutgameEquipSlot: a cell's item, its badges, and the popups that a tap opens.
#include "game/lobby/equipment/ui_outgame_equip_slot.h"

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/equipment/cards/panel_equip_compare_popup.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameEquipSlot, MonoBehaviourObject)

static EquipmentManager& Equipment() { return EquipmentManager::Instance(); }

// SlotType isn't a parameter and must be set beforehand, because the item's kind, the category
// label and the badge count depend on it.
void UIOutgameEquipSlot::Init(std::optional<CEquipInfo> item, OnChosen onChosen, CategorySlot isCategorySlot) {
    m_acBtnCallBack = std::move(onChosen);
    m_equipInfo = item;
    m_isCategorySlot = isCategorySlot;
    m_isThrowOrConsumable = SlotType == EEquipSlot::ThrowWeapon || SlotType == EEquipSlot::Consumable;
    // Reads m_equipInfo and m_isCategorySlot, so it has to follow their assignment. SetUI comes
    // later and hides the badge again if the slot is empty.
    if (!m_isCategorySlot) SetObjLvUpActive(true);
    SetUI();
    SetBtnSlotActive(true);
    Clicked(BtnSlot).Set(this, &UIOutgameEquipSlot::OnClickFuction);
    Utility::Replay(UISlotEquipInfo.aniSelect, "MainEquipedDefault");
}

// Keeps the callback and the kind of cell from the last Init. It doesn't bring back the level-up
// badge, so a selected slot stays without one when its item changes.
void UIOutgameEquipSlot::ChangeEquip(std::optional<CEquipInfo> item) {
    m_equipInfo = item;
    SetUI();
    Utility::Replay(UISlotEquipInfo.aniSelect, "MainEquipedChange");
}

// -- badges

void UIOutgameEquipSlot::SetBtnSlotActive(bool isActive) { Show(BtnSlot, isActive); }
void UIOutgameEquipSlot::SetObjNewActive(bool isActive) {
    Show(UISlotEquipInfo.objNew, isActive);
    if (isActive && !m_isCategorySlot)
        UISlotEquipInfo.labelNewBadge->SetText(Format("{0:n0}", Equipment().NewEquipCount(SlotType)));
}

void UIOutgameEquipSlot::SetObjLvUpActive(bool isActive) {
    // Thrown weapons and consumables have no levels, but show the count of all weapons, too.
    const bool hasCount = isActive && !m_isCategorySlot && m_equipInfo;
    // Without an item the count is 0, which hides the badge; m_equipInfo is read only if hasCount
    // is true.
    const int32_t count = hasCount ? Equipment().PossibleLvUpCount(m_equipInfo->Type) : 0;
    Show(UISlotEquipInfo.objLvUpBadge, count > 0);
    if (count > 0) UISlotEquipInfo.labelLvUpBadge->SetText(Format("{0:n0}", count));
}

// Passing false doesn't restore the badges; the caller has to show them again. In a grid cell the
// mark stands for the item's own Slot value, set through SetUI, and the cell isn't enlarged.
void UIOutgameEquipSlot::SetSelectActive(bool isSelected) {
    if (UISlotEquipInfo.objSelect) {
        UISlotEquipInfo.objSelect->SetActive(isSelected);
        Host()->SetLocalScale(Vector3(isSelected && !m_isCategorySlot ? 1.1f : 1.f));
    }
    if (isSelected) {
        SetObjNewActive(false);
        SetObjLvUpActive(false);
    }
    UISlotEquipInfo.labelCategory->SetTint(isSelected ? EquipmentManager::EquipNameColor[0]
                                                      : EquipmentManager::EquipCategoryColor);
}

// -- taps

void UIOutgameEquipSlot::OnClickFuction() {
    // While this popup is shown a tap does nothing at all, so not even the tutorial's callback
    // runs.
    if (PrefabManager::Shown<PanelEquipPopup>()) return;
    OnClickTutorial();
    if (m_isCategorySlot) return OpenItem();
    const Ref<Object> selectionMark = UISlotEquipInfo.objSelect;
    if (!selectionMark) return;
    // The mark itself stores the selection: the first tap on an equipped slot selects it, the next
    // one opens its card.
    if (selectionMark->IsActive())
        OpenCard<PanelEquipPopup>();
    else
        ChooseSlot();
}

void UIOutgameEquipSlot::ChooseSlot() {
    constexpr bool isRefresh = false;
    // The callback runs first, so that this slot ends up selected even if the callback clears the
    // selection of the slots.
    m_acBtnCallBack(SlotType, isRefresh);
    SetSelectActive(true);
    Utility::Replay(UISlotEquipInfo.aniSelect, "MainEquipedSelect");
}

void UIOutgameEquipSlot::OpenItem() {
    // In both arena views the item isn't owned, and SetRefUI shows no new badge for it, so there
    // is nothing to mark.
    if (m_eEquipLevelViewType != LevelView::ARENA && m_eEquipLevelViewType != LevelView::ARENA_NO_COUNT) MarkAsSeen();
    if (OpensComparison())
        OpenCard<PanelEquipComparePopup>();
    else
        OpenCard<PanelEquipPopup>();
}

template <class Card>
void UIOutgameEquipSlot::OpenCard() {
    // An empty slot opens no card. Each Card type used here must have an Init that takes the ID,
    // the level and the slot.
    if (m_equipInfo) OpenPopup<Card>([this](Card& card) { card.Init(m_equipInfo->ID, m_equipInfo->Level, SlotType); });
}

void UIOutgameEquipSlot::MarkAsSeen() {
    if (!Equipment().IsNewEquip(GetEquipID())) return;
    // Comes before SetEquipBadge, so that the menu's badge is updated after the item's state has
    // changed.
    Equipment().SetNewEquip(GetEquipID());
    if (const Ref<PanelOutgameBottom> menu = PrefabManager::Shown<PanelOutgameBottom>()) menu->SetEquipBadge();
    SetObjNewActive(false);
}

// True if a tap compares the item with the equipped one, false if it opens the item's own card.
bool UIOutgameEquipSlot::OpensComparison() const {
    // Any setting other than 1 turns comparisons off, and a tap then opens the item's own card.
    if (DataManager::GetRefCommonconfigValueToInt("EquipmentCompareOnOff") != 1) return false;
    const std::optional<CEquipInfo> equippedItem = Equipment().GetMyEquipment(SlotType);
    // An empty slot still leads to the comparison popup, not to the item's card.
    if (!equippedItem) return true;
    // Count belongs to the equipped item, but the look to the tapped one: if the equipped stock is
    // used up and the tapped item is of the kind hidden when unowned, its own card opens.
    if (m_isThrowOrConsumable && equippedItem->Count == 0 && ItemLook::Of(GetEquipID()).isHiddenIfUnowned) return false;
    // The equipped item isn't compared with itself.
    return equippedItem->ID != GetEquipID();
}
