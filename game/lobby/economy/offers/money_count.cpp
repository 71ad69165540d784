#include "game/lobby/economy/offers/money_count.h"

#include "game/lobby/bars/panel_outgame_top.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/prefab_manager.h"

// Counts from the balance minus `before` to the balance minus `after`.
static void Count(EItemType type, int64_t before, int64_t after) {
    const Ref<PanelOutgameTop> bar = PrefabManager::Shown<PanelOutgameTop>();
    if (!bar) return;
    const int64_t gold = AccountManager::Instance().Gold(), cash = AccountManager::Instance().Cash();
    if (type == EItemType::Gold) bar->PlayGoldEffect(gold - before, gold - after);
    if (type == EItemType::Cash) bar->PlayCashEffect(cash - before, cash - after);
}

void CountUpMoney(EItemType type, int64_t amount, int64_t offset) {
    if (amount > 0) Count(type, offset + amount, offset);
}
void HoldBackMoney(EItemType type, int64_t amount, int64_t offset) {
    if (amount > 0) Count(type, offset + amount, offset + amount);
}
