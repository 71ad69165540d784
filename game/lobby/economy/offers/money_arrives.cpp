/*
 * Makes the lobby's top bar, if it is shown, count gold or cash up to the balance minus the
 * offset.
 */
#include "game/lobby/economy/offers/money_arrives.h"

#include "game/lobby/bars/panel_outgame_top.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/prefab_manager.h"

void MoneyArrives(EItemType type, int64_t amount, int64_t offset) {
    const Ref<PanelOutgameTop> bar = PrefabManager::Shown<PanelOutgameTop>();
    if (!bar || amount <= 0) return;
    // With a balance of 1000, an offset of 300 and an amount of 200, the bar counts from 500 to
    // 700.
    const int64_t gold = AccountManager::Instance().Gold() - offset, cash = AccountManager::Instance().Cash() - offset;
    if (type == EItemType::Gold) bar->PlayGoldEffect(gold - amount, gold);
    if (type == EItemType::Cash) bar->PlayCashEffect(cash - amount, cash);
}
