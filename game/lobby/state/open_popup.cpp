#include "game/lobby/state/open_popup.h"

#include "game/lobby/state/account_manager.h"
#include "game/ui/lobby/home/panel_outgame_top.h"

void ShowMoney() {
    Ref<PanelOutgameTop> bar = PrefabManager::Get<PanelOutgameTop>();
    if (!bar) return;
    bar->PlayGoldEffect(AccountManager::Instance().Gold());
    bar->PlayCashEffect(AccountManager::Instance().Cash());
}
