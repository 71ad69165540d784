// The home screen: the start of a match, and the download of what it still needs.
#include "core/text.h"
#include "game/lobby/state/account_manager.h"
#include "game/lobby/state/mission_manager.h"
#include "game/lobby/state/open_popup.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/tutorial/tutorial_arena_click.h"
#include "game/ui/lobby/economy/panel_shop_coin_popup.h"
#include "game/ui/lobby/home/arena_colors.h"
#include "game/ui/lobby/home/panel_battle.h"
#include "game/ui/lobby/home/panel_outgame_bottom.h"

// Decides whether a match may start and, once the checks have passed, stores the chosen mode and
// tells the listeners. StartGame asks about missions, the arena, gold, the current tab and then
// the bundles, and returns at the first check that stops it. SetGameModeButton reads the same
// selected arena and shows the start buttons that fit its mode.
static AccountManager& Account() { return AccountManager::Instance(); }

// The screen itself sends nothing: the lobby's controller does, once it is told that the match may start.
void PanelBattle::StartGame(EMatchMode mode) {
    const CRefArena* arena = DataManager::GetRefArena(Account().SelectedArenaID);
    // This also rejects a null arena, so it must stay ahead of the entry fee, which is read
    // through the pointer.
    if (MissionManager::Instance().HasCount() > 0 || Account().SelectedArenaID > Account().MaxUnlockArenaID || !arena)
        return;
    // Gold equal to the fee is enough: with a fee of 100, a player with 100 goes on and one with
    // 99 gets the coin shop. Nothing is deducted here.
    if (Account().Gold() < arena->EntryFee) {
        OpenPopup<PanelShopCoinPopup>(true);
        return;
    }
    Ref<PanelOutgameBottom> menu = PrefabManager::Get<PanelOutgameBottom>();
    if (!menu || menu->CurrentMenu() != CommonDefine::eOutgameMenu::Battle) return;

    m_listRemnantBundle = MissingBundles(*arena);
    if (!m_listRemnantBundle.empty()) {
        DownloadBundles();
        return;
    }
    // The mode is stored before the callbacks run, so a listener that reads it from the account
    // gets the new one. Either callback may be unset.
    Account().MatchMode = mode;
    if (OnGameStarted) OnGameStarted();
    if (OnClickStart) OnClickStart();
}

// Names are lowered and not made unique: two weapons that share an asset give it twice. An arena
// with "Land,Sky" adds "land" and "sky".
std::vector<std::string> PanelBattle::MatchBundles(const CRefArena& arena) {
    std::vector<std::string> names;
    for (const CRefWeapon& weapon : DataManager::DicRefWeapon()) names.push_back(Lower(weapon.WeaponAssetID));
    for (const CRefVehicle& vehicle : DataManager::DicRefVehicle()) names.push_back(Lower(vehicle.VehicleAssetID));
    for (const std::string& part : Split(arena.ArenaAssetID, ",")) names.push_back(Lower(part));
    return names;
}

std::vector<std::string> PanelBattle::MissingBundles(const CRefArena&) const { return {}; }
void PanelBattle::DownloadBundles() {}
void PanelBattle::StartBundleCheck() {}

void PanelBattle::SetGameModeButton() {
    const CRefArena* arena = DataManager::GetRefArena(Account().SelectedArenaID);
    if (!IsSelectLayout() || !arena) return;
    // Mode 3 shows both select buttons and hides the two plain ones; a mode outside 1 to 3 hides
    // all four.
    Show(BtnStartKill, arena->Mode == 1);
    Show(BtnStartCrown, arena->Mode == 2);
    Show(BtnStartSelectKill, arena->Mode == 3);
    Show(BtnStartSelectCrown, arena->Mode == 3);
}
