/*
 * Presents one purchase or reward at a time. The type of the stored item decides whether OnIn
 * fills the popup from a shop product or from an item. On closing, OnOut counts an item's money up
 * in the top bar and then runs the follow-up.
 */
#include "game/lobby/economy/offers/panel_buy_popup.h"

#include "core/text.h"
#include "game/kit/items.h"
#include "game/kit/money.h"
#include "game/lobby/economy/offers/money_count.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"

COMPONENT(PanelBuyPopup, UIPopupPanel)

void PanelBuyPopup::Init(int32_t productID, FollowUp onClose) {
    // The empty item has type None, which makes OnIn show the product and OnOut count no money.
    m_item = {};
    m_productID = productID;
    m_onClose = std::move(onClose);
    PlaySound(clipBuy);
}
void PanelBuyPopup::Init(EItemType type, int32_t id, int32_t amount, int64_t offset, FollowUp onClose) {
    m_item = {type, id, amount, offset};
    m_onClose = std::move(onClose);
}

void PanelBuyPopup::OnIn(bool) {
    for (const Ref<Object>& button : {btnConfirm, BtnClose}) Clicked(button).Set(this, [this] { Out(); });
    // Glow, grade and bonus are cleared first, because ShowProduct and ShowItem turn them on just
    // where they apply.
    ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spEffectGrade, aniBG}, 0);
    Show(labelGrade, false);
    Show(objBonusRate, false);
    if (m_item.type == EItemType::None)
        ShowProduct();
    else
        ShowItem();
}

void PanelBuyPopup::ShowProduct() {
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(m_productID);
    if (!product) return;
    const RewardLook look = LookOf(*product);
    labelName->SetTerm(look.name);
    labelCount->SetText(Format("{0:n0}", product->Amount));
    Show(objBonusRate, product->BonusRate > 0);
    // A BonusRate of 2000 is written as 20.
    labelBonusRate->SetTerm("CommonStorePopupBonusText", product->BonusRate / 100);
    if (!look.image.empty()) ShowImage(textureIcon, look.image, look.imageKind);
}

void PanelBuyPopup::ShowItem() {
    const RewardLook look = LookOf(m_item.type, m_item.id);
    if (look.image.empty()) return;
    labelName->SetTerm(look.name);
    labelCount->SetText(Format("{0:n0}", m_item.amount));
    ShowImage(textureIcon, look.image, look.imageKind);
    // For grade 0 the glow and the grade label stay off, as OnIn left them.
    if (look.grade == 0) return;
    ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spEffectGrade, aniBG}, look.grade);
    Show(labelGrade);
    WriteInGradeColor(labelGrade, EquipmentManager::GetGrade(look.grade), look.grade);
}

void PanelBuyPopup::OnOut() {
    // Leaves None behind, so that a second call can't count the same money again.
    CountUpMoney(std::exchange(m_item.type, EItemType::None), m_item.amount, m_item.offset);
    m_onClose();
}
