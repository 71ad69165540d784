/*
 * Fills an item's card from a snapshot of the item's state. Init stores which item to show, takes
 * the snapshot, blanks the card, binds the buttons and then shows the details. Refresh() and the
 * end of a level-up go through Init again, so opening and updating share one path. The parts read
 * m_state rather than asking anew, so a change to the item shows up after the next Init.
 */
#include "game/lobby/equipment/cards/ui_panel_equip.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/money_text.h"
#include "game/rules/offer_price.h"

COMPONENT(UIPanelEquip, MonoBehaviourObject)

void UIPanelEquip::Init(int32_t equipID, int32_t equipLevel, EEquipSlot slot, std::optional<CurationData> curation) {
    m_EquipID = equipID;
    m_EquipLevel = equipLevel;
    m_SlotType = slot;
    m_curationData = curation;
    // Lets the buttons react again after a level-up.
    m_isLevelUp = false;
    m_state = EquipState::Of(equipID, equipLevel, slot);
    Reset();
    BindButtons();
    // An item that doesn't exist leaves a blank card, with the buttons that Reset hid.
    if (m_state.Exists()) SetInfo();
}

void UIPanelEquip::Reset() {
    // Stopped before anything is cleared, since a running animation could go on changing the card
    // while it is filled.
    for (const char* routine : {"LevelUp", "PlayCardPayment"}) Stop(routine);
    if (aniEquipPopup) Utility::Reset(aniEquipPopup, "EquipLevelUp");
    for (const auto& part :
         {objLeftLock, objRightLock, m_maxLevel, m_btnUpgrade, BtnLevelUpOut, NoConsumableBuy.Btn, ConsumableBuy_1.Btn,
          ConsumableBuy_2.Btn, BtnConfirm, objConsumable, m_btnEquip, BtnEquipLimited})
        Show(part, false);
    for (const Maybe<Label>& label : {labelName, labelDesc, labelGrade, labelDistance, labelEquipLevel})
        label->SetText("");
    spIcon->SetSprite("");
    // An empty list has an even size, so no padding cell is added.
    FillStatRows(m_infoList, m_statNormalInfo, m_contentRoot, {}, StatColor_1, StatColor_2);
}

void UIPanelEquip::SetInfo() {
    ShowItemLook();
    ShowCardCount();
    SetButtons();
    FillStatRows(m_infoList, m_statNormalInfo, m_contentRoot, StatsOf(m_EquipID, m_EquipLevel, m_state.canLevelUp),
                 StatColor_1, StatColor_2);
}

void UIPanelEquip::ShowItemLook() {
    // The slider or its foreground may be missing, or the foreground may not be a sprite; the
    // header then gets null for the gauge.
    const Ref<Sprite> gauge = sliderGauge ? sliderGauge->foreground.As<Sprite>() : Ref<Sprite>();
    WriteHeader({labelName, labelGrade, labelDistance, labelEquipLevel, m_equipLevelBack, gauge, spGaugeBack},
                m_state.look, m_EquipLevel);
    ShowBackground(sprBG, {objEffectGradeEpic, m_equipEffectGradeLegend, spGradeEpic, aniBG}, m_state);
    spIcon->SetSprite(m_state.look.icon);
    labelDesc->SetTerm(m_state.look.text);
    Show(m_equipped, m_state.isEquipped);
}

void UIPanelEquip::ShowCardCount() {
    // A stackable item shows its count, such as "x3", and other items show the gauge of their
    // cards instead.
    Show(objConsumable, m_state.isStackable);
    labelConsumableNum->SetText(Format("x{0}", m_state.count));
    Show(m_cardBar, !m_state.isStackable);
    if (m_detailsGrid) m_detailsGrid->Reposition();  // the description moves up if the gauge is hidden
    Show(m_maxLevel, m_state.isMaxLevel);
    Show(m_equipUpgradeEffect, m_state.canLevelUp);
    ShowCardProgress(m_cardAmount, sliderGauge, m_state.level, m_state.count);
}

// On a card of the daily offer, a button that buys the item or closes the card replaces the equip button.
void UIPanelEquip::SetButtons() {
    // ShowDailyOffer() also fills and shows the buy button, so it is called once and its result
    // kept. The test of m_curationData must come first, because the function reads it unchecked.
    // If the limit is reached, the close button takes over; on a card without BtnConfirm the
    // normal equip button stays.
    const bool canBuyOffer = m_curationData && ShowDailyOffer(),
               hasOfferButton = canBuyOffer || (m_curationData && BtnConfirm);
    const bool hasLeftLock = m_state.lock == EquipState::Lock::Arena || m_state.lock == EquipState::Lock::Cards;
    const bool hasRightLock = m_state.lock == EquipState::Lock::Purchase && !hasOfferButton;
    Show(objLeftLock, hasLeftLock);
    Show(objRightLock, hasRightLock);
    // The two locks exclude each other, so one call is enough. Without a lock the right label is
    // the one passed.
    m_state.WriteLockReason(hasLeftLock ? labelLeftLock : labelRightLock);

    // Picks between the two equip buttons, of which at most one is shown. Both are filled below
    // all the same.
    const bool hasLimitedStock = m_state.isStackable && m_state.look.isHiddenIfUnowned;
    Show(m_btnEquip, m_state.canEquip && !hasLimitedStock && !hasOfferButton);
    Show(BtnEquipLimited, m_state.canEquip && hasLimitedStock && !hasOfferButton);
    SetEquipButton(m_btnEquip, labelBtnEquip, uiPlaySoundEquip);
    SetEquipButton(BtnEquipLimited, labelBtnEquipLimited, uiPlaySoundEquipLimited);
    Show(m_btnUpgrade, m_state.canLevelUp);
    // Blue beside an offer that can be bought, else gold. In the second case SetEquipButton paints
    // the equip button blue or grey, so the two don't compete.
    PaintButton(m_btnUpgrade, canBuyOffer ? "ButtonBlue" : "ButtonGold");
    m_upgradePrice->SetText(IntException::ToGold(m_state.level.gold));
    // Otherwise the pack buttons stay hidden, as Reset left them.
    if (m_state.canBuy) {
        ConsumableBuy_1.ShowPack(m_EquipID, PackSize(1));
        ConsumableBuy_2.ShowPack(m_EquipID, PackSize(2));
    }
    // With an offer, this appears once the limit is reached. Without one, it appears if the item
    // can be neither equipped nor bought.
    Show(BtnConfirm, hasOfferButton ? !canBuyOffer : !m_state.canEquip && !m_state.canBuy);
}

void UIPanelEquip::SetEquipButton(const Ref<Object>& button, const Maybe<Label>& label, const Ref<ClickSound>& sound) {
    if (!button) return;
    // Uses the same test as Equip(), so that the label, sound and colour match what a tap does.
    label->SetTerm(IsEquipped() ? "EquiplabelEquiped" : "EquipBtnEquip");
    if (sound) sound->clip = IsEquipped() ? audioClick : audioEquip;
    const bool canUpgradeOrBuy = m_state.canLevelUp || m_state.canBuy;
    PaintButton(button, IsEquipped() ? "ButtonGrey" : canUpgradeOrBuy ? "ButtonBlue" : "ButtonGold");
}

// Shows the price of the next purchase. Returns false if the limit is reached.
bool UIPanelEquip::ShowDailyOffer() {
    const int32_t type = int32_t(m_curationData->EquipType), purchaseNumber = m_curationData->BuyCount + 1;
    const CRefEquipCuration* row = DataManager::GetRefEquipCuration(type, m_state.look.grade, purchaseNumber);
    // With a limit of 3 and 3 purchases made, the next is number 4 and is refused. A missing row
    // is treated the same way, as it leaves no price to show.
    if (!row || purchaseNumber > DataManager::GetRefEquipCurationMaxCount(type, m_state.look.grade)) return false;
    NoConsumableBuy.SetActive(true);
    NoConsumableBuy.SetAmount("1");
    NoConsumableBuy.SetCost(IntException::ToGold(OfferPrice(*row, m_state.isOwned)), ECostType(row->CostType));
    return true;
}
