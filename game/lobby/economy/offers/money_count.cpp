/*
 * Turns the amounts that popups announce into a count in the lobby's top bar, worked out backwards
 * from the account's balance.
 */
#include "game/lobby/economy/offers/money_count.h"

#include "game/lobby/bars/panel_outgame_top.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/prefab_manager.h"

// Counts from the balance minus `startDeduction` to the balance minus `endDeduction`.
static void AnimateMoneyCount(EItemType type, int64_t startDeduction, int64_t endDeduction) {
    const Ref<PanelOutgameTop> topBar = PrefabManager::Shown<PanelOutgameTop>();
    if (!topBar) return;
    const int64_t gold = AccountManager::Instance().Gold(), cash = AccountManager::Instance().Cash();
    if (type == EItemType::Gold) topBar->PlayGoldEffect(gold - startDeduction, gold - endDeduction);
    if (type == EItemType::Cash) topBar->PlayCashEffect(cash - startDeduction, cash - endDeduction);
}

// With a balance of 1000, an amount of 200 and an offset of 300, the bar counts from 500 to 700.
void CountUpMoney(EItemType type, int64_t amount, int64_t offset) {
    if (amount > 0) AnimateMoneyCount(type, offset + amount, offset);
}
// Start and end are equal, so with the same numbers the bar goes from 500 to 500 and stays there.
void HoldBackMoney(EItemType type, int64_t amount, int64_t offset) {
    if (amount > 0) AnimateMoneyCount(type, offset + amount, offset + amount);
}
