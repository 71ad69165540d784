#include "game/lobby/economy/shop/ui_outgame_shop_equip.h"

#include "game/kit/items.h"
#include "game/kit/pictures.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/offer_price.h"
#include "game/screens/open_popup.h"
#include "ui/controls.h"
#include "ui/touch_area.h"
#include "world/clip.h"

COMPONENT(UIOutgameShopEquipItem, MonoBehaviourObject)
COMPONENT(UIOutgameShopEquip, UIOutgameShopSection)

static ShopManager& Shop() { return ShopManager::Instance(); }
static int32_t MaxPurchases() { return DataManager::GetRefCommonconfigValueToInt("EquipCurationMaxCnt"); }

// -- the shop's equipment section

void UIOutgameShopEquip::Init() {
    std::vector<CEquipCurationInfo> offers = Shop().EquipInfo();
    // A newer server may offer items that this client doesn't know.
    std::erase_if(offers, [](const auto& one) { return ItemLook::Of(one.EquipID).grade == 0; });
    FillCells(offers.size(), [&](UIOutgameShopEquipItem& cell, size_t i) { cell.Init(offers[i]); });
}

void UIOutgameShopEquip::Refresh() {
    for (const Ref<UIOutgameShopEquipItem>& cell : Cells()) cell->Refresh();
}

// -- a cell of the section

void UIOutgameShopEquipItem::Init(const CEquipCurationInfo& offer) {
    m_id = offer.EquipID;
    m_type = offer.EquipType;
    Clicked(btnBuy).Set(this, [this] { OpenItem(); });
    ShowItem();
    Refresh();
}

void UIOutgameShopEquipItem::ShowItem() {
    const ItemLook item = ItemLook::Of(m_id);
    m_grade = item.grade;
    WriteInGradeColor(labelName, item.name, m_grade);
    WriteInGradeColor(labelGrade, EquipmentManager::GetGrade(m_grade), m_grade);
    ShowItemImage(textureIcon, m_id);
    spriteLevelBack->SetSprite(GradeSprite("IconLevel", m_grade));
    spriteGaugeBack->SetSprite(GradeSprite("CommonGuageBack", m_grade));
    sprigeGauge->SetSprite(GradeSprite("CommonGuage", m_grade));
    spriteGrade->SetTint(EquipmentManager::EquipGradeColor[std::clamp(m_grade - int32_t(EEquipGrade::Rare), 0, 1)]);
}

void UIOutgameShopEquipItem::Refresh() {
    const std::optional<CEquipInfo> ownedItem = EquipmentManager::Instance().GetMyEquipment(m_id);
    Show(newObject, !ownedItem);
    ShowLevel(ownedItem ? ownedItem->Level : 1, ownedItem ? ownedItem->Count : 0);
    ShowStockAndPrice(bool(ownedItem));
}

void UIOutgameShopEquipItem::ShowLevel(int32_t level, int64_t cards) {
    const LevelUpCost levelUpCost = LevelUpCostOf(m_id, level);
    labelLevel->SetText(std::to_string(level));
    ShowCardProgress(labelAmount, sliderGauge, levelUpCost, cards, COMPACT);
    ShowUpgrade(levelUpCost.AreCardsEnough(cards));
}

void UIOutgameShopEquipItem::ShowUpgrade(bool canUpgrade) {
    Show(upgradeObject, canUpgrade);
    PaintBackground(spriteBG, canUpgrade);
    const bool isLegend = m_grade == int32_t(EEquipGrade::Legend);
    Show(spriteGrade, !canUpgrade && m_grade > int32_t(EEquipGrade::Normal));
    Show(legendObject, !canUpgrade && isLegend);
    if (!aniBG) return;
    if (!canUpgrade && isLegend)
        aniBG->Play("EquipPopupBGLegendEffect");
    else
        aniBG->Stop();
}

void UIOutgameShopEquipItem::ShowStockAndPrice(bool isOwned) {
    const int32_t boughtCount = Shop().GetBuyCount(m_id), limit = MaxPurchases();
    labelLimite->SetTerm("ShopItemStock", limit - boughtCount, limit);
    Show(spritePriceIcon, boughtCount < limit);
    Show(labelCost, boughtCount < limit);
    const CRefEquipCuration* price = DataManager::GetRefEquipCuration(int32_t(m_type), m_grade, boughtCount + 1);
    if (!price || boughtCount >= limit) return;
    ShowPrice(spritePriceIcon, labelCost, price->CostType, OfferPrice(*price, isOwned));
}

void UIOutgameShopEquipItem::OpenItem() {
    if (!Shop().IsOnDailyInfo()) return Shop().Load();  // the offer has expired while shown: load the next one
    Shop().onEquipItemRefresh = {this, &UIOutgameShopEquipItem::Refresh};
    const std::optional<CEquipInfo> ownedItem = EquipmentManager::Instance().GetMyEquipment(m_id);
    OpenPopup<PanelEquipPopup>([&](PanelEquipPopup& card) {
        card.Init(m_id, ownedItem ? ownedItem->Level : 1, ownedItem ? ownedItem->Slot : EEquipSlot::None,
                  PanelEquipPopup::DAILY_OFFER, m_type, Shop().GetBuyCount(m_id));
    });
}
