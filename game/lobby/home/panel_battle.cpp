// The home screen: its controls, opening and closing, and the thrown weapon's button.
#include "game/lobby/home/panel_battle.h"

#include "core/flag.h"
#include "core/text.h"
#include "game/content/quelto_asset_enum.h"
#include "game/kit/items.h"
#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/lobby/economy/roulette/panel_roulette.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/home/tutorial_arena_click.h"
#include "game/lobby/progression/rankings/panel_rank.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "game/screens/screen_assets.h"
#include "game/screens/ui_scroll_view_smooth.h"
#include "ui/texts.h"
#include "ui/touch_area.h"
#include "world/world.h"

// Connects the home screen's controls to their actions, prepares the screen each time it opens and
// keeps the thrown weapon's button current. OnWake binds the controls, while OnEnable subscribes
// to the managers whose changes need a redraw. OnIn then reads the layout setting, builds the
// carousel on the first call or reselects the stored arena on later ones, and starts the queue of
// greetings. Selection and battle result are shared with other screens through AccountManager, and
// OnDisable clears the rewards once they have been shown.
COMPONENT(PanelBattle, UIPopupPanel)

static AccountManager& Account() { return AccountManager::Instance(); }

static void OpenTab(CommonDefine::eOutgameMenu tab) {
    if (Ref<PanelOutgameBottom> menuBar = PrefabManager::Get<PanelOutgameBottom>()) menuBar->InitButton(int(tab));
}

// -- controls

void PanelBattle::OnWake() {
    // The conversion to NextArena matters: a plain bool would promote to int and pick
    // SetArena(int), jumping to arena 0 or 1 instead of moving one page.
    if (scrollViewSmooth) scrollViewSmooth->onCenter = [this](bool isNext) { SetArena(NextArena(isNext)); };
    Clicked(BtnStart).Set(this, [this] {
        // In mode 2 this button does nothing, because the other layout has a start button for each
        // match mode.
        if (m_config_mode_value == 0 || m_config_mode_value == 1)
            StartGame(m_config_mode_value == 1 ? EMatchMode::CrownMode : EMatchMode::KillMode);
    });
    for (const auto& button : {BtnStartKill, BtnStartSelectKill})
        Clicked(button).Set(this, [this] { StartGame(EMatchMode::KillMode); });
    for (const auto& button : {BtnStartCrown, BtnStartSelectCrown})
        Clicked(button).Set(this, [this] { StartGame(EMatchMode::CrownMode); });
    for (const auto& button : {BtnTrophyInfo, BtnTrophyInfoSelect})
        Pressed(button).Set(this, [this](Ref<Object>, bool isPressed) { TrophyInfo(isPressed); });
    Clicked(BtnArrowLeft).Set(this, [this] { SetArena(PREVIOUS); });
    Clicked(BtnArrowRight).Set(this, [this] { SetArena(NEXT); });
    Clicked(BtnFreeReward).Set(this, [this] { OpenFreeChest(); });
    Clicked(BtnMissionList).Set(this, [this] { OpenQuestsOrChest(); });
    Clicked(side.btnSidePopup).Set(this, [this] { ShowRollingPopup(); });
    Clicked(BtnThrowing).Set(this, [this] { OpenInventory(EEquipSlot::ThrowWeapon); });
    Clicked(BtnEquipVehicle).Set(this, [this] { OpenInventory(EEquipSlot::Vehicle); });
    // The handlers outlive the loop, so each one captures its own copy of isFree.
    for (const bool isFree : {true, false})
        Clicked(isFree ? BtnFreeRoulette : BtnPremiumRoulette).Set(this, [=, this] { OpenRoulette(isFree); });
    for (const Ref<UIWinChestBox>& slot : uiWinChestInfos)
        if (slot) slot->OnChanged = {this, &PanelBattle::RefreshWinChestBox};
    ChestManager::Instance().OnWinChestChanged.Add(this, &PanelBattle::RemoveWinChestBox);
    Clicked(btnGoldRush).Set(this, [] {
        Ref<PanelRank> rankings = PrefabManager::Get<PanelRank>();
        if (rankings && !rankings->IsActive()) OpenTab(CommonDefine::eOutgameMenu::Rank);
    });
}

void PanelBattle::OpenRoulette(FreeWheel isFree) {
    OpenPopupSilently<PanelRoulette>([=, this](PanelRoulette& roulette) {
        roulette.SetType(isFree);
        // The home screen may be gone or closed when the roulette closes. Skipping the refresh is
        // fine then, since OnIn calls SetRoulette on the next opening.
        roulette.onOut = [self = Ref<PanelBattle>(this)] {
            if (self && self->IsActive()) self->SetRoulette();
        };
    });
}

void PanelBattle::OpenInventory(EEquipSlot slot) {
    // The category is set before the tab opens, so the inventory already has the wanted slot. If
    // the panel isn't found, the tab is still opened.
    if (Ref<PanelEquip> inventory = PrefabManager::Get<PanelEquip>()) inventory->SetCategoryType(slot);
    OpenTab(CommonDefine::eOutgameMenu::Equip);
}

void PanelBattle::OnEnable() {
    MissionManager& missions = MissionManager::Instance();
    for (Event<>* event : {&missions.onRefreshMission, &missions.onRefreshFree, &missions.onRefreshKill})
        Listen(*event, &PanelBattle::OnRefreshQuest);
    Listen(QueltoNetwork::Instance().OnRewardVideoAdsAck, &PanelBattle::OnRewardVideoAdsAck);
    Listen(EquipmentManager::Instance().OnNotifyEquipInfoEvent, &PanelBattle::OnNotifyEquipInfo);
    Listen(Account().OnTrophiesChanged, &PanelBattle::RefreshArena);
    Listen(Texts::OnLanguageChanged, &PanelBattle::OnLocalize);
}

void PanelBattle::OnDisable() {
    // The last battle's rewards count as shown: the top bar includes them from now on.
    if (auto& result = Account().PlayerResultInfo; result && (result->RewardGold > 0 || result->RewardTrophy > 0)) {
        // Cleared before the event goes out, so its listeners read the zeros. ShowTrophies also
        // stops subtracting the won trophies from then on.
        result->RewardGold = result->RewardTrophy = 0;
        Account().OnNotifyMoneyInfoEvent();
    }
}

// Redraws without SetArena, so the selection and the arrows stay untouched and OnChanged isn't
// called. An ID without a row draws nothing.
void PanelBattle::RefreshArena() { SetUI(DataManager::GetRefArena(Account().SelectedArenaID)); }

void PanelBattle::OnLocalize() {
    RefreshArena();
    ActiveQuest();
    SetThrowingCount();
}

// -- opening and closing

void PanelBattle::OnIn(bool isFirstCall) {
    // Has to run before anything is queued below, or it would drop the steps of this visit as
    // well.
    ResetGreetings(isFirstCall);
    m_isWinChestEffect = m_isFreeChestBoxReq = false;
    // Must precede Init and SetArena: Pick chooses between the two sets of widgets by this value.
    m_config_mode_value = DataManager::GetRefCommonconfigValueToInt("BaseMode");
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::PanelBattle);

    if (isFirstCall) {
        // Runs on the first call only, because it appends to m_listArenaStage: a second run would
        // turn 6 pages into 12.
        Init();
        QueueFirstGreetings();
    } else {
        SetArena(Account().SelectArenaIndex);
        PlayIntro();
    }
    SetChangeRank();
    SetPrevRankPopup();
    if (isFirstCall) SetRatePopup();
    // Starts the queue after the calls above have added their steps. From here each step has to
    // start the next one itself.
    PlayPopup(AT_ONCE);

    SetRoulette();
    ShowOffers();
    if (!TutorialArenaClick::IsCompleteTutorial()) {
        // Looks for an existing hint first, so that reopening the screen doesn't add a second one.
        Ref<TutorialArenaClick> hint = Host()->Get<TutorialArenaClick>();
        if (!hint) hint = Host()->Add<TutorialArenaClick>();
        hint->SetInfo(this, BtnStart);
    }
    ActiveQuest(isFirstCall);
    Show(Pick(objAssetBundleDownload, objAssetBundleDownloadSelect), false);
    // Resumes only if a check was started earlier and its list of bundles isn't empty.
    if (CoInGameAssetBundleCheck && !m_listRemnantBundle.empty()) StartBundleCheck();
    SetThrowing();
}

// Selects the highest unlocked arena whose fee the player can pay, unless one was selected before.
void PanelBattle::Init() {
    // Read before the loop, which writes SelectedArenaID itself. Tested inside the loop, it would
    // turn true at the first playable arena and stop the search for a higher one.
    const bool hasChosenArena = Account().SelectedArenaID != 0;
    int32_t highestArenaID = 0;
    int index = 0;
    for (const CRefArena& arena : DataManager::DicRefArena()) {
        // With 500 gold, arenas 1 to 3 unlocked and fees of 100, 400 and 1000, arenas 1 and 2
        // qualify and 2 is selected. If none qualifies, the stored index stays and decides below.
        const bool isPlayable = arena.ArenaID <= Account().MaxUnlockArenaID && arena.EntryFee <= Account().Gold();
        if (!hasChosenArena && isPlayable && arena.ArenaID > highestArenaID) {
            highestArenaID = Account().SelectedArenaID = arena.ArenaID;
            Account().SelectArenaIndex = index;
        }
        // Index equals the position in the list, which SetArena relies on when it looks up a page.
        m_listArenaStage.push_back({index++, arena.ArenaID});
    }
    m_ArenaCount = index;
    uiFreeReward.SetActive(false, 0);
    for (const auto& particles : {parGold, parCash, parTrophy, parKill}) Show(particles, false);
    // SetArena takes the ID from the page at this index, so the index prevails if the stored ID
    // doesn't match it.
    SetArena(Account().SelectArenaIndex);
}

void PanelBattle::OnOut() { ResetTrophyInfo(); }

void PanelBattle::OnBackButton() { UIPopupPanelManager::Instance().AskToQuit(); }

// -- thrown weapon

void PanelBattle::OnNotifyEquipInfo(CommonDefine::eNotifyEquipInfoType changeKind) {
    // SetThrowingCount alone wouldn't do: after a purchase the picture may have to replace the
    // empty marker.
    if (changeKind == CommonDefine::eNotifyEquipInfoType::CONSUMABLE_BUY) SetThrowing();  // may have been used up
}

void PanelBattle::SetThrowingCount() {
    const auto item = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::ThrowWeapon);
    if (item && labelThrowingBadge) labelThrowingBadge->SetText(Format("{0:n0}", item->Count));
}

void PanelBattle::SetThrowing() {
    const auto item = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::ThrowWeapon);
    if (!item || !textureThrowing || !labelThrowingBadge) return;
    // Comes before the lookup of the weapon, so the count is updated even if the weapon has no
    // row.
    SetThrowingCount();
    const CRefWeapon* weapon = DataManager::GetRefWeapon(item->ID);
    if (!weapon) return;
    // Both conditions are needed: a flagged weapon with a count of 0 shows the empty marker, while
    // an unflagged one keeps its picture at 0.
    const bool isEmpty = ItemLook::Of(item->ID).isHiddenIfUnowned && item->Count == 0;
    Show(textureThrowing, !isEmpty);
    Show(objThrowingEmpty, isEmpty);
    // The picture is requested only when it is visible. An asset ID of 12 gives the name
    // IconWeapon^12.
    if (!isEmpty)
        ShowImage(textureThrowing, Format("IconWeapon^{0}", weapon->WeaponAssetID), QueltoAssetEnum::IconWeapon);
}
