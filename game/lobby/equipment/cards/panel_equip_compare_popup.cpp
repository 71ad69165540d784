/*
 * Shows a chosen item beside the one its slot holds now, and sends the equip, level-up and
 * purchase requests of both cards. Init stores the item that OnIn then draws. The equipped item is
 * read again from EquipmentManager at each redraw, while the compared item's level is kept in
 * m_equipLevel and has to be advanced here. A successful equip closes the popup; a level-up or a
 * purchase redraws the cards.
 */
#include "game/lobby/equipment/cards/panel_equip_compare_popup.h"

#include <algorithm>

#include "game/lobby/equipment/cards/panel_equip_upgrade.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/equipment_manager.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"

COMPONENT(PanelEquipComparePopup, UIPopupPanel)

static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }
static EquipmentManager& Equipment() { return EquipmentManager::Instance(); }

void PanelEquipComparePopup::Init(int32_t equipID, int32_t equipLevel, EEquipSlot slot) {
    m_equipID = equipID;
    m_equipLevel = equipLevel;
    m_slotType = slot;
}

void PanelEquipComparePopup::OnIn(bool) {
    Clicked(BtnClose).Set(this, [this] { OutNow(); });
    // Both cards get the same handlers. Which buttons can be pressed depends on what each card
    // shows for its own state.
    BindButtons(uiEquiped);
    BindButtons(uiEquipCompare);
    SetEquippedItem();
    SetComparedItem();
    SetStat();
}

// -- display

void PanelEquipComparePopup::SetEquippedItem() {
    if (!uiEquiped) return;
    const std::optional<CEquipInfo> item = Equipment().GetMyEquipment(m_slotType);
    if (item)
        uiEquiped->SetInfo(item->ID, item->Level, m_slotType, UIEquipCompareInfo::EQUIPPED);
    else
        uiEquiped->SetEmpty();
}
void PanelEquipComparePopup::SetComparedItem() {
    if (uiEquipCompare) uiEquipCompare->SetInfo(m_equipID, m_equipLevel, m_slotType, UIEquipCompareInfo::NOT_EQUIPPED);
}

void PanelEquipComparePopup::SetStat() {
    // An item that doesn't exist gives no stats. The next level's values are asked for only when
    // the player can level up now, so an item that lacks cards shows its present values alone.
    const auto readStats = [this](int32_t id, int32_t level) {
        const EquipState state = EquipState::Of(id, level, m_slotType);
        return state.Exists() ? StatsOf(id, level, state.canLevelUp) : UIEquipCompareStat::Stats();
    };
    const std::optional<CEquipInfo> item = Equipment().GetMyEquipment(m_slotType);
    const auto equippedStats = item ? readStats(item->ID, item->Level) : UIEquipCompareStat::Stats();
    const auto comparedStats = readStats(m_equipID, m_equipLevel);
    // The longer list decides the layout: 5 and 7 stats make 7 rows, which uses B.
    const size_t count = std::max(equippedStats.size(), comparedStats.size());
    const auto& table = count >= 8 ? uiEquipCompareStat_A : count >= 6 ? uiEquipCompareStat_B : uiEquipCompareStat_C;
    for (const auto& row : {uiEquipCompareStat_A, uiEquipCompareStat_B, uiEquipCompareStat_C}) Show(row, row == table);
    if (table) table->Set(equippedStats, comparedStats, int32_t(count));
}

// -- requests. Touches are blocked until the answer arrives.

void PanelEquipComparePopup::BindButtons(const Ref<UIEquipCompareInfo>& card) {
    if (!card) return;
    Clicked(card->BtnEquiped).Set(this, [this] { Out(); });
    Clicked(card->BtnEquip).Set(this, [this] { Equip(); });
    Clicked(card->BtnLevelUp).Set(this, [this, card] { LevelUp(card); });
    Clicked(card->ConsumableBuy_1.Btn).Set(this, [this, card] { BuyPack(card, PackSize(1)); });
    Clicked(card->ConsumableBuy_2.Btn).Set(this, [this, card] { BuyPack(card, PackSize(2)); });
}

void PanelEquipComparePopup::Equip() {
    // The handler is attached before the request goes out, so the answer can't arrive unheard.
    // LevelUp and BuyPack keep the same order.
    AwaitAnswer(Network().OnAttachEquipAck, this, [this](EErrorCode code) {
        if (code == EErrorCode::SUCCESS) return OutNow();
        UIPopupPanelManager::Instance().SetNoticeError(int(code));
    });
    // Sends the compared item whichever card was pressed. That fits because SetButtons shows
    // BtnEquip only on a card that was set as NOT_EQUIPPED.
    Network().AttachEquipReq(SlotToEquip(m_slotType), m_equipID);
}

void PanelEquipComparePopup::LevelUp(Ref<UIEquipCompareInfo> card) {
    AwaitAnswer(Network().OnLevelUpEquipAckEvent, this, [this](EErrorCode code, int32_t equipID) {
        if (code != EErrorCode::SUCCESS) return ShowRefusal(code);
        // The answer's id picks the card. If the compared item is also the one in the slot, both
        // cards have this id and the compared card is used.
        if (const auto& target = equipID == m_equipID ? uiEquipCompare : uiEquiped) ShowLevelUp(*target);
    });
    Network().LevelUpEquipReq(card->GetID());
}

void PanelEquipComparePopup::ShowLevelUp(const UIEquipCompareInfo& card) {
    // The popup may be gone by the time the animation is closed, so the reference is checked
    // before the call.
    const auto onClosed = [self = Ref<PanelEquipComparePopup>(this)](int32_t id) {
        if (self) self->LevelUpEffectCallBack(id);
    };
    const bool isOpen = OpenPopupSilently<PanelEquipUpgrade>([&](PanelEquipUpgrade& popup) {
        // The card hasn't been redrawn since the answer, so its getters still return the level and
        // cards from before the level-up, which the animation starts from.
        popup.Init(card.GetID(), card.GetLevel(), card.GetSlot(), card.GetCurAmount(), card.GetNeedLevelUpCardAmount(),
                   onClosed);
    });
    // Without the upgrade popup nobody would call onClosed, and the cards would keep the old
    // level.
    if (!isOpen) LevelUpEffectCallBack(card.GetID());
}

void PanelEquipComparePopup::LevelUpEffectCallBack(int32_t equipID) {
    // The compared item's level is a copy, so it is raised by hand, say from 4 to 5. The equipped
    // item's level comes from EquipmentManager in SetEquippedItem.
    if (equipID == m_equipID) ++m_equipLevel;
    SetEquippedItem();
    SetComparedItem();
    SetStat();
}

void PanelEquipComparePopup::BuyPack(Ref<UIEquipCompareInfo> card, int32_t count) {
    AwaitAnswer(Network().OnBuyWeaponAck, this, [this, card](EErrorCode code) {
        if (code != EErrorCode::SUCCESS) return ShowRefusal(code);
        // The cards are redrawn for the new counts. The stat table stays as it is, because a pack
        // changes no level.
        SetEquippedItem();
        SetComparedItem();
        if (card) OnPackBought(card->GetID(), m_slotType);
    });
    Network().BuyWeaponReq(card->GetID(), count);
}
