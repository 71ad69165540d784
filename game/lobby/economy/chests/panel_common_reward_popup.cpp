/*
 * Fills a small reward popup from the type and amount that SetData stores, so SetData has to run
 * before OnIn reads them.
 */
#include "game/lobby/economy/chests/panel_common_reward_popup.h"

#include "game/kit/money.h"
#include "game/net/protocol/extension_method.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"

COMPONENT(PanelCommonRewardPopup, UIPopupPanel)

void PanelCommonRewardPopup::SetData(EItemType type, double amount) {
    m_type = type;
    m_amount = amount;
}

void PanelCommonRewardPopup::OnIn(bool) {
    Clicked(btnOk).Set(this, [this] { Out(); });
    // For other types the icon and text stay untouched, but the button already closes the popup.
    if (!IsMoney(m_type)) return;
    const RewardLook money = LookOf(m_type, 0, 2);
    ShowImage(texIcon, money.image, money.imageKind);
    if (m_type == EItemType::Gold)
        labelReward->SetTerm("SuccessAdReward_Desc", m_amount);
    else
        labelReward->SetText("");
}
