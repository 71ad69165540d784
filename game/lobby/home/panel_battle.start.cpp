// The home screen: the start of a match, and the download of missing bundles.
#include "game/lobby/home/panel_battle.h"
#include "core/text.h"
#include "game/lobby/bars/arena_colors.h"
#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/home/tutorial_arena_click.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/screen_assets.h"

// Checks whether a match can start, downloads what it needs and shows the progress. StartGame
// either raises OnGameStarted or stores the missing bundles in m_listRemnantBundle and leaves
// InGameAssetBundleCheck to follow them. That routine ends when they have all arrived but starts
// no match. CoInGameAssetBundleCheck holds the running check, so further taps don't start a second
// one.
static AccountManager& Account() { return AccountManager::Instance(); }

// If a match can start, calls OnGameStarted. MainManager then searches for opponents.
void PanelBattle::StartGame(EMatchMode mode) {
    const CRefArena* arena = DataManager::GetRefArena(Account().SelectedArenaID);
    // A waiting free chest or a locked arena stops the start without a message. A lack of gold,
    // tested next, leads to an offer instead.
    if (MissionManager::Instance().HasCount() > 0 || Account().SelectedArenaID > Account().MaxUnlockArenaID || !arena)
        return;
    if (Account().Gold() < arena->EntryFee) return LobbyScreens::Get().OfferGold();
    Ref<PanelOutgameBottom> menuBar = PrefabManager::Get<PanelOutgameBottom>();
    if (!menuBar || menuBar->CurrentMenu() != CommonDefine::eOutgameMenu::Battle) return;

    // Worked out anew at each tap, because the bundles depend on the selected arena and some may
    // have arrived since.
    m_listRemnantBundle = MissingBundles(BundlesForMatch(*arena));
    FetchBundles(m_listRemnantBundle);
    if (!m_listRemnantBundle.empty()) {  // the player must tap again after the download
        if (!CoInGameAssetBundleCheck) StartBundleCheck();
        return;
    }
    // Set before the event, so that its listeners already find the chosen mode.
    Account().MatchMode = mode;
    OnGameStarted();
    OnClickStart();
}

std::vector<std::string> PanelBattle::BundlesForMatch(const CRefArena& arena) {
    std::vector<std::string> bundles;
    for (const CRefWeapon& weapon : DataManager::DicRefWeapon()) bundles.push_back(Lower(weapon.WeaponAssetID));
    for (const CRefVehicle& vehicle : DataManager::DicRefVehicle()) bundles.push_back(Lower(vehicle.VehicleAssetID));
    // An arena may name several grounds, separated by commas, and each is a bundle of its own.
    for (const std::string& ground : Split(arena.ArenaAssetID, ",")) bundles.push_back(Lower(ground));
    return bundles;
}

void PanelBattle::StartBundleCheck() {
    // Restart runs the routine up to its first wait. If it finishes there, it clears the handle
    // itself, but this assignment then overwrites that. The next line clears it again, using the
    // emptied list as the sign.
    CoInGameAssetBundleCheck = Restart("InGameAssetBundleCheck", InGameAssetBundleCheck());
    if (m_listRemnantBundle.empty()) CoInGameAssetBundleCheck = {};  // nothing was missing any more: it has ended
}

Routine PanelBattle::InGameAssetBundleCheck() {
    const Ref<Object> overlay = Pick(objAssetBundleDownload, objAssetBundleDownloadSelect),
                      glow = Pick(objGlowEffect, objGlowEffectSelect);
    const Maybe<Sprite> gauge = Pick(sprAssetBundleDownloadGauge, sprAssetBundleDownloadGaugeSelect),
                        background = Pick(sprAssetBundleDownloadBack, sprAssetBundleDownloadBackSelect);
    const Ref<TutorialArenaClick> hint = Host()->Get<TutorialArenaClick>();
    Show(overlay);
    Show(glow, false);
    if (hint) hint->SetHighLightActive(false);
    if (const CRefArena* arena = DataManager::GetRefArena(Account().SelectedArenaID); arena && gauge && background) {
        const ArenaColors colors = ArenaColors::Of(arena->EmblemRGB);
        if (colors.upper) gauge->SetTint(*colors.upper);
        if (colors.middle) background->SetTint(*colors.middle);
    }

    // Taken once as the divisor for the progress, so the routine must begin with at least one
    // bundle in the list.
    const float bundleCount = float(m_listRemnantBundle.size());
    while (true) {
        // Counts again every 0.1 s: with 10 bundles and 4 missing, the gauge stands at 0.6 and the
        // label at 60%. The test for 0 comes after the drawing, so the full gauge is set before
        // the loop ends.
        const size_t missingCount = MissingBundles(m_listRemnantBundle).size();
        const float progress = (bundleCount - float(missingCount)) / bundleCount;
        Pick(labelAssetBundleDownload, labelAssetBundleDownloadSelect)->SetText(Format("{0:#,0.#}%", progress * 100));
        gauge->SetAmount(progress);
        if (missingCount == 0) break;
        co_await Seconds(0.1f);
    }
    Show(overlay, false);
    Show(glow);
    if (hint) hint->CheckHighlight();
    // The empty list tells StartBundleCheck that the routine has ended, and the cleared handle
    // lets StartGame begin another check.
    m_listRemnantBundle.clear();
    CoInGameAssetBundleCheck = {};
}

void PanelBattle::SetGameModeButton() {
    const CRefArena* arena = DataManager::GetRefArena(Account().SelectedArenaID);
    if (!UsesSelectWidgets() || !arena) return;
    // Modes 1 and 2 show one button each, and mode 3 shows the two selection buttons together.
    // Another value hides all four.
    Show(BtnStartKill, arena->Mode == 1);
    Show(BtnStartCrown, arena->Mode == 2);
    Show(BtnStartSelectKill, arena->Mode == 3);
    Show(BtnStartSelectCrown, arena->Mode == 3);
}
