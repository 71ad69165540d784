/*
 * Runs the popup that joins the mission list with the two chest bars, and shows the player's gold
 * and cash. OnIn sets up the parts and then the balances. A balance label changes either at once,
 * through Refresh, or by counting up in a routine named "Gold" or "Cash", so the two ways can stop
 * each other.
 */
#include "game/lobby/progression/missions/panel_mission_popup.h"

#include "core/text.h"
#include "game/kit/money.h"
#include "game/lobby/progression/missions/chest_bars.h"
#include "game/lobby/progression/missions/ui_outgame_mission_list.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/lobby_screens.h"
#include "ui/touch_area.h"

COMPONENT(PanelMissionPopup, UIPopupPanel)

static AccountManager& Account() { return AccountManager::Instance(); }

void PanelMissionPopup::OnWake() {
    Clicked(btnClose).Set(this, [this] { Out(); });
    const auto linkToShop = [this](const Ref<Object>& button, EShopType section) {
        Clicked(button).Set(this, [=, this] {
            LobbyScreens::Get().OpenShop(section);
            Out();
        });
    };
    linkToShop(btnGameMoney, EShopType::Gold);
    linkToShop(btnCash, EShopType::Cash);
}

void PanelMissionPopup::OnEnable() {
    Listen(QueltoNetwork::Instance().OnOpenChestAck, &PanelMissionPopup::OnOpenChestAck);
}

void PanelMissionPopup::OnOpenChestAck(const std::optional<CChestRewardInfo>&, EErrorCode code) {
    // Hears the answer for whichever chest was opened, since its contents may have changed the
    // balances.
    if (QueltoNetwork::IsSucceeded(code)) Refresh();
}

void PanelMissionPopup::OnIn(bool) {
    if (kill) kill->Init();
    if (freeGift) freeGift->Init();
    if (list) list->Init();
    Refresh();
    if (scroll) scroll->ResetPosition();
}

// -- money

void PanelMissionPopup::Refresh() {
    // A count that is still running would overwrite the final balances set below.
    Stop("Gold");
    Stop("Cash");
    labelGameMoney->SetText(Format("{0:n0}", Account().Gold()));
    labelCash->SetText(Format("{0:n0}", Account().Cash()));
}
void PanelMissionPopup::PlayGoldEffect(int64_t oldGold) {
    // With an old balance of 500 and a current one of 700, the label runs from 500 to 700.
    Restart("Gold", CountTo(labelGameMoney, oldGold, Account().Gold()));
}
void PanelMissionPopup::PlayCashEffect(int64_t oldCash) {
    Restart("Cash", CountTo(labelCash, oldCash, Account().Cash()));
}

static Vector3 PositionOf(const Ref<Object>& object) { return object ? object->Position() : Vector3(); }
Vector3 PanelMissionPopup::GameMoneyPosition() const { return PositionOf(objGameMoney); }
Vector3 PanelMissionPopup::CashPosition() const { return PositionOf(objCash); }
