/*
 * Shows an amount of money with the name and picture that LookOf gives for its type, and closes on
 * either button.
 */
#include "game/lobby/progression/rankings/panel_reward_view_popup.h"

#include "core/text.h"
#include "game/kit/money.h"
#include "game/net/protocol/extension_method.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"

COMPONENT(PanelRewardViewPopup, UIPopupPanel)

void PanelRewardViewPopup::Init(EItemType type, int64_t amount) {
    // Other item types close the popup before a label or picture is touched.
    if (!IsMoney(type)) return Out();
    const RewardLook money = LookOf(type, 0);
    labelName->SetTerm(money.name);
    ShowImage(textureIcon, money.image, money.imageKind);
    labelCount->SetText(Format("{0:N0}", amount));
}

void PanelRewardViewPopup::OnIn(bool) {
    for (const Ref<Object>& button : {btnConfirm, btnClose}) Clicked(button).Set(this, [this] { Out(); });
}
