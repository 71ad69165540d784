/*
 * Presents one received gift, which is either a shop product or a single item. An Init call stores
 * the gift, OnIn holds back its money and draws it, and OnOut releases the money and runs the
 * follow-up. Both money calls read m_type, m_amount and m_offsetCount, so these must not change
 * while the popup is open.
 */
#include "game/lobby/progression/social/panel_common_gift_popup.h"

#include "core/text.h"
#include "game/kit/items.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/offers/money_count.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"

COMPONENT(PanelCommonGiftPopup, UIPopupPanel)

static const char* TitleOf(EGiftType gift) {
    switch (gift) {
        case EGiftType::RestorePurchase: return "PopupTitleRestore";
        case EGiftType::InterlockFacebok: return "PopupTitleFBLogin";
        case EGiftType::FacebookLike: return "FacebookLike";
        case EGiftType::RefundEntryFee: return "RefundEntryFee";
        default: return "PopupTitleGMgift";
    }
}

void PanelCommonGiftPopup::Init(EItemType type, EGiftType giftType, int32_t id, int32_t amount, int64_t offset,
                                FollowUp onClose) {
    m_type = type;
    m_gifttype = giftType;
    m_ID = id;
    m_amount = amount;
    m_productID = 0;
    m_offsetCount = offset;
    m_onClose = std::move(onClose);
}
void PanelCommonGiftPopup::Init(int32_t productID, EGiftType giftType, EItemType type, FollowUp onClose) {
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(productID);
    // A product that the tables don't contain gives an amount of 0; OnIn then shows the title
    // without a picture.
    Init(type, giftType, 0, product ? product->Amount : 0, 0, std::move(onClose));
    // Has to come after the other Init, which resets m_productID to 0. With 0, OnIn would draw an
    // item with ID 0 instead of the product.
    m_productID = productID;
}

void PanelCommonGiftPopup::OnIn(bool) {
    HoldBackMoney(m_type, m_amount, m_offsetCount);
    Clicked(btnConfirm).Set(this, [this] { Out(); });
    // Everything optional is hidden first, because ShowItem may return without drawing and the
    // previous gift's picture, grade or count would remain.
    for (const Ref<Picture>& picture : {textureChestBox, textureGoods, textureEquip}) Show(picture, false);
    ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spEffectGrade, aniBG}, 0);
    Show(labelGrade, false);
    Show(labelCount, false);
    labelName->SetText("");
    lableTitle->SetTerm(TitleOf(m_gifttype));
    if (m_productID == 0)
        ShowItem();
    else if (const CRefShopProduct_new* product = DataManager::GetRefShopProduct(m_productID))
        ShowLook(textureGoods, LookOf(*product));
}

// For items that the player doesn't own or the tables don't contain, only the title is shown.
void PanelCommonGiftPopup::ShowItem() {
    const RewardLook look = LookOf(m_type, m_ID);
    if (look.image.empty()) return;
    if (m_type == EItemType::Chest) {
        ShowLook(textureChestBox, look);
        // ShowLook has just turned the count on; a chest is shown without one.
        Show(labelCount, false);
    } else if (m_type != EItemType::Equip) {
        ShowLook(textureGoods, look);
    } else if (EquipmentManager::Instance().GetMyEquipment(m_ID)) {
        ShowLook(textureEquip, look);
        // The last name isn't in the list that OnIn resets; here the grade of the equipment
        // decides about the glow.
        ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spEffectGrade, aniBG, "EquipPopupGradeEffectLegend"},
                 look.grade);
        Show(labelGrade);
        WriteInGradeColor(labelGrade, EquipmentManager::GetGrade(look.grade), look.grade);
    }
}

void PanelCommonGiftPopup::ShowLook(const Ref<Picture>& picture, const RewardLook& look) {
    labelName->SetTerm(look.name);
    Show(labelCount);
    labelCount->SetText(Format("{0:n0}", m_amount));
    Show(picture);
    if (!look.image.empty()) ShowImage(picture, look.image, look.imageKind);
}

void PanelCommonGiftPopup::OnOut() {
    // Leaves None behind, so that a repeated call wouldn't count up the same money again.
    CountUpMoney(std::exchange(m_type, EItemType::None), m_amount, m_offsetCount);
    m_onClose();
}
