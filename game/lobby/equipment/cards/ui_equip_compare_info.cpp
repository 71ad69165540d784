/*
 * Draws one card of the comparison from an EquipState computed on the spot. SetInfo stores the
 * item, computes the state, switches between the item and the empty view, and then updates
 * contents and buttons in that order. Calling it again is how a card picks up new counts or
 * levels. Buttons are only shown or hidden here; their handlers come from the owner.
 */
#include "game/lobby/equipment/cards/ui_equip_compare_info.h"

#include "core/text.h"
#include "game/kit/pictures.h"
#include "game/rules/money_text.h"

COMPONENT(UIEquipCompareInfo, MonoBehaviourObject)

void UIEquipCompareInfo::SetInfo(int32_t id, int32_t level, EEquipSlot slot, Equipped isEquiped) {
    m_ID = id;
    m_level = level;
    m_slot = slot;
    m_isEquiped = isEquiped;
    m_state = EquipState::Of(id, level, slot);
    Show(objItem, m_state.Exists());
    Show(objEmpty, !m_state.Exists());
    SetUI();
    SetButtons();
}
// Goes through SetInfo, so the previous item's id, level and state are replaced too and the
// getters don't return them.
void UIEquipCompareInfo::SetEmpty() { SetInfo(0, 0, EEquipSlot::None, UIEquipCompareInfo::EQUIPPED); }

void UIEquipCompareInfo::SetUI() {
    // Without an item the widgets keep their last contents, but SetInfo has already hidden
    // objItem.
    if (!m_state.Exists()) return;
    WriteHeader({labelName, labelGrade, labelDistance, labelEquipLevel, m_equipLevelBack, sprGauge, sprGaugeBack},
                m_state.look, m_level);
    ShowItemImage(uiTexture, m_ID);
    ShowBackground(sprBG, {objEffectGradeEpic, objEffectGradeLegend, sprGradeEpic, aniBG}, m_state);
    Show(objEquiped, m_state.isEquipped);
    Show(objLevelGauge, !m_state.isStackable);
    Show(objConsumable, m_state.isStackable);
    labelConsumableNum->SetText(Format("x{0}", m_state.count));
    ShowCardProgress(labelLevelCardAmount, sliderGauge, m_state.level, m_state.count);
    Show(objMaxLevel, m_state.isMaxLevel);
    Show(objUpgradeEffect, m_state.canLevelUp);
}

void UIEquipCompareInfo::SetButtons() {
    const bool hasItem = m_state.Exists(), lacksCards = m_state.lock == EquipState::Lock::Cards;
    // A lock alone isn't enough: an owned item that lacks cards has Lock::Cards but can still be
    // equipped, so it gets the upgrade guide and no ObjLock.
    const bool isLocked = m_state.lock != EquipState::Lock::None && !m_state.canEquip;
    Show(BtnEquiped, hasItem && m_state.canEquip && m_isEquiped);
    Show(BtnEquip, hasItem && m_state.canEquip && !m_isEquiped);
    Show(BtnLevelUp, hasItem && m_state.canLevelUp);
    labelLevelUpPrice->SetText(IntException::ToGold(m_state.level.gold));
    Show(objNeedCountLevelUpGuide, hasItem && lacksCards);
    Show(ObjLock, hasItem && isLocked);
    m_state.WriteLockReason(lacksCards ? labelNeedCountLevelUpGuide : labelLock);
    // Both packs are hidden first, because the return below would otherwise leave those of the
    // previous item on the card.
    for (CBuy* pack : {&ConsumableBuy_1, &ConsumableBuy_2}) pack->SetActive(false);
    if (!hasItem || !m_state.canBuy) return;
    ConsumableBuy_1.ShowPack(m_ID, PackSize(1));
    ConsumableBuy_2.ShowPack(m_ID, PackSize(2));
}
