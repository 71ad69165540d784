/*
 * Presents a gift with its picture, amount and description. Init stores what to show and OnIn
 * draws it. OnOut counts gift money up in the top bar, refreshes the coin and cash shops if they
 * are shown, and then runs the follow-up.
 */
#include "game/lobby/economy/offers/panel_purchase_bonus_popup.h"

#include "core/text.h"
#include "game/kit/items.h"
#include "game/kit/money.h"
#include "game/lobby/economy/offers/money_count.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"

COMPONENT(PanelPurchaseBonusPopup, UIPopupPanel)

void PanelPurchaseBonusPopup::Init(EItemType type, EGiftType, int32_t id, int32_t amount,
                                   const std::string& descriptionTerm, int64_t offset, FollowUp onClose) {
    m_type = type;
    m_ID = id;
    m_amount = amount;
    m_offsetCount = offset;
    m_desKey = descriptionTerm;
    m_onClose = std::move(onClose);
}

void PanelPurchaseBonusPopup::OnIn(bool) {
    for (const Ref<Object>& button : {btnConfirm, btnClose}) Clicked(button).Set(this, [this] { Out(); });
    const RewardLook look = LookOf(m_type, m_ID);
    const bool hasImage = !look.image.empty();
    // Comes before the image check, so that a gift without a picture also sets the glow to its own
    // grade.
    ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spEffectGrade, aniBG, "EquipPopupGradeEffectLegend"},
             look.grade);
    Show(textureIcon, hasImage);
    Show(labelCount, hasImage);
    labelDescription->SetTerm(m_desKey);
    // Without a picture the popup shows the description alone: icon and amount are hidden, and the
    // name isn't written.
    if (!hasImage) return;
    labelName->SetTerm(look.name);
    labelCount->SetText(Format("x{0:n0}", m_amount));
    ShowImage(textureIcon, look.image, look.imageKind);
}

void PanelPurchaseBonusPopup::OnOut() {
    // The type becomes None, so a second call can't count the same money again.
    CountUpMoney(std::exchange(m_type, EItemType::None), m_amount, m_offsetCount);
    if (const Ref<PanelShopCoinPopup> shop = PrefabManager::Shown<PanelShopCoinPopup>()) shop->Refresh();
    if (const Ref<PanelShopCashPopup> shop = PrefabManager::Shown<PanelShopCashPopup>()) shop->Refresh();
    m_onClose();
}
