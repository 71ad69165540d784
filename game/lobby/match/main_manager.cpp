#include "game/lobby/match/main_manager.h"

#include <algorithm>
#include <utility>

#include "core/flag.h"
#include "core/text.h"
#include "game/connection/network_manager.h"
#include "game/content/asset_loading.h"
#include "game/content/asset_manager.h"
#include "game/content/client_version.h"
#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/lobby/home/panel_battle.h"
#include "game/lobby/match/panel_match_finder.h"
#include "game/lobby/match/panel_matching.h"
#include "game/lobby/progression/rankings/panel_rank.h"
#include "game/lobby/progression/social/panel_giftbox.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/uv_animation.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/open_popup.h"
#include "platform/assets/bundle.h"
#include "ui/texts.h"
#include "world/template.h"
#include "world/world.h"

COMPONENT(MainManager, Component)

static constexpr float TAB_CAMERA_OFFSET = 71, HIDDEN_HEIGHT = -1000, FADE_SECONDS = 0.12f;

static UIPopupPanelManager& Popups() { return UIPopupPanelManager::Instance(); }
static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }
static Ref<PanelBattle> Home() { return PrefabManager::Get<PanelBattle>(); }
static Ref<PanelMatchFinder> Finder() { return PrefabManager::Get<PanelMatchFinder>(); }
static bool HasBattleScene() { return bool(FindAsset(TypeOf<Scene>(), "game")); }

template <class T>
static Ref<UIPopupPanel> TabOf() {
    return PrefabManager::Get<T>();
}

static Ref<PanelOutgameTop> Top() { return PrefabManager::Get<PanelOutgameTop>(); }
static Ref<PanelOutgameBottom> Bottom() { return PrefabManager::Get<PanelOutgameBottom>(); }

static void ShowBars() {
    if (Top()) Top()->PlayIntro();
    if (Bottom()) Bottom()->PlayIntro();
}
static void HideBars() {
    if (Top()) Top()->PlayOutro();
    if (Bottom()) Bottom()->PlayOutro();
}

// -- opening the lobby

void MainManager::OnAwake() {
    AudioManager::Instance().PlayBGMClip(audioBGM);
    Popups().Init();
    for (const Ref<Renderer>& ground : {ArenaLandBottom, ArenaLandTop})
        if (Ref<UVAnimation> uvAnimation = ground ? ground->Host()->Get<UVAnimation>() : Ref<UVAnimation>())
            uvAnimation->m_mtl = ground->OwnMaterial();
    OpenHome();
    SubscribeToNetwork();
}

void MainManager::OpenHome() {
    Ref<PanelBattle> home = Home();
    if (!home) return;
    home->OnChanged = {this, &MainManager::OnChangeArena};
    home->OnGameStarted = {this, [this] {
                               if (!m_isJoinRoom) PlayMatchFinder();
                           }};
    const Ref<PanelOutgameBottom> menuBar = Bottom();
    using Menu = CommonDefine::eOutgameMenu;
    if (menuBar)
        menuBar->screens = {{Menu::Shop, TabOf<PanelShop>},
                            {Menu::Equip, TabOf<PanelEquip>},
                            {Menu::Battle, TabOf<PanelBattle>},
                            {Menu::Rank, TabOf<PanelRank>},
                            {Menu::Gift, TabOf<PanelGiftbox>}};
    UIPopupPanelManager::Play(home, {Top(), menuBar});
    if (!menuBar) return;
    if (Ref<PanelGiftbox> gifts = PrefabManager::Get<PanelGiftbox>())
        gifts->RefreshSendRequestBadge = {&*menuBar, &PanelOutgameBottom::SetSocialBadge};
    if (camera) m_homeCameraPosition = camera->LocalPosition();
    menuBar->OnSelected = {this, &MainManager::PlaceScenery};
    menuBar->InitButton(int(CommonDefine::eOutgameMenu::Battle), PanelOutgameBottom::STAYS_CLOSED);
}

// Shows the player's figure on the home tab, and only the landscape on the other tabs. The figure is moved out of view
// instead of being hidden, because it must keep updating when equipment changes.
void MainManager::PlaceScenery(int tab) {
    const bool isHome = tab == int(CommonDefine::eOutgameMenu::Battle);
    if (scenery) scenery->SetPosition({0, isHome ? 0.f : HIDDEN_HEIGHT, 0});
    if (camera) camera->SetLocalPosition(m_homeCameraPosition + Vector3(0, 0, isHome ? 0.f : TAB_CAMERA_OFFSET));
}

void MainManager::SubscribeToNetwork() {
    Network().OnSessionLost.Set(this, &MainManager::OnSessionLost);
    Network().OnMatchAck.Set(this, &MainManager::OnMatchAck);
    Network().OnLoginAck4BS.Set(this, &MainManager::OnLoginAck4BS);
    Network().OnNotifyMatchInfo.Set(this, &MainManager::OnNotifyMatchInfo);
    Network().OnNotifyJoinedBattlePlayerInfo.Set(this, &MainManager::OnNotifyJoinedBattlePlayerInfo);
    Network().OnNotifyReadyToStartBattleField.Set(this, &MainManager::OnNotifyReadyToStartBattleField);
}

void MainManager::OnStart() {
    World::Current().clock.scale = 1;
    AssetManager::Instance().ClearIngameAssets();
    if (viewer) viewer->Initialize();
    if (Network().IsInit()) Network().PlayerList.clear();
    if (Network().IsLeaverPopUp()) Network().ShowServerLostNotice();  // the notice of the last scene is gone
    CheckForNewTables();
    // A player's first battle starts automatically.
    if (AccountManager::Instance().TotalPlayCount == 0 && HasBattleScene()) PlayMatchFinder();
    // Screens with large pictures, and the battle. PlayMatchFinder loads those that only a match shows.
    LoadAhead({"UI/PanelMissionTrophyPopup", "UI/PanelOpenChest", "UI/PanelRoulette", "UI/PanelMatchFinder", "game"});
}

// Shows a restored purchase as soon as no popup is open, together with all other waiting gifts. Without such a
// purchase, most gifts wait for the next visit to the lobby.
void MainManager::OnFrame() {
    const GiftManager& gifts = GiftManager::Instance();
    const bool isIdle = !UIPopupPanelManager::CurrentMainPopupPanel() && !Popups().IsTouchDefence() && !m_isJoinRoom;
    if (!isIdle || gifts.IsPanelBattleRecvGiftProcessing || !gifts.GetGiftInfo(EGiftType::RestorePurchase)) return;
    if (!AccountManager::Instance().IsLoggedIn() || AccountManager::Instance().TotalPlayCount == 0) return;
    if (const Ref<PanelBattle> home = PrefabManager::Shown<PanelBattle>())
        home->ShowNewGifts();
    else
        GiftManager::Instance().PlayGiftPopUp();
}

void MainManager::OnDisable() {
    Network().OnSessionLost.Clear();
    Network().OnMatchAck.Clear();
    Network().OnNotifyMatchInfo.Clear();
    Network().OnNotifyJoinedBattlePlayerInfo.Clear();
    Network().OnNotifyReadyToStartBattleField.Clear();
    // The server may refuse the player while the battle loads. Without the player's record, it leads back to the lobby.
    Network().OnLoginAck4BS.Set({nullptr, [](const CPData_LoginAck4BS& data) {
                                     if (data.ErrorCode != EErrorCode::SUCCESS) Network().PlayerList.clear();
                                 }});
    Utility::CancelReserveGlobal();
    Utility::CancelReserveIngame();
}

// -- the arena's ground

void MainManager::OnChangeArena() {
    const CRefArena* arena = DataManager::GetRefArena(AccountManager::Instance().SelectedArenaID);
    const delegateImageLoading onLoaded(this, &MainManager::ShowGround);
    // Cancels a pending request, which would otherwise replace the new picture when it completes.
    AssetManager::Instance().CancelReserve(m_groundName, onLoaded);
    m_groundName = Format("IconArena^{0}", arena ? arena->MainAssetID : "");
    AssetManager::Instance().GetImage(m_groundName, onLoaded, SaveFlag::Global, QueltoAssetEnum::IconArena,
                                      AssetManager::FIRST);
}

void MainManager::ShowGround(bool, const std::string&, Ref<Texture> picture) {
    if (!picture) return;
    for (const Ref<Renderer>& layer : {ArenaLandBottom, ArenaLandTop})
        if (layer) layer->OwnMaterial()->values.Set("_MainTex", picture);
    if (!arenas) return;
    for (Object* arena : arenas->Children()) arena->SetActive(Format("IconArena^{0}", arena->name) == m_groundName);
}

Ref<Texture> MainManager::GetMatchTexture(int64_t playerPID) const {
    const auto found = m_dicMatchingTexture.find(playerPID);
    return found == m_dicMatchingTexture.end() ? Ref<Texture>() : found->second;
}

// -- the search for opponents

void MainManager::PlayMatchFinder() {
    LoadAhead({"UI/PanelMatching", "UI/PanelIngame", "UI/PanelIngameIntro", "UI/PanelDeath", "UI/PanelIngameResult"});
    m_isJoinRoom = true;
    Popups().OpenTouchDefence();
    const float seconds = Home() ? Home()->PlayOutro() : 0;
    Restart("BeginSearch", After(seconds, [this] { BeginSearch(); }));
}

// Stops rendering the lobby once the screen that covers it has faded in.
void MainManager::HideLobby() {
    Restart("hide", After(FADE_SECONDS, [this] {
                if (camera) camera->SetActive(false);
                if (Ref<PanelMatchFinder> finder = Finder(); finder && PrefabManager::Shown<PanelMatching>())
                    finder->OutNow();
            }));
}

void MainManager::BeginSearch() {
    Popups().CloseTouchDefence();
    // The connection has been lost since the tap. The search screen would cover the notice and wait for ever.
    if (Network().IsLeaverPopUp()) return LeaveMatchFinder();
    const AccountManager& account = AccountManager::Instance();
    if (Ref<PanelMatchFinder> finder = Finder()) {
        UIPopupPanelManager::PlayPopup(finder, SILENTLY);
        finder->onLeave = [this](PanelMatchFinder&) {
            Network().MatchCancel();
            StartMatchTimeout();
        };
        finder->SetPlayer(
            {.PID = account.PID(), .CountryCode = account.CountryCode(), .FacebookID = account.FacebookID},
            FacebookManager::Instance().FacebookName());
        HideLobby();
    }
    HideBars();
    if (account.TotalPlayCount == 0) StartMatchTimeout();  // the first search can't be cancelled
    Network().MatchReq(account.SelectedArenaID);
}

void MainManager::OnMatchAck(const CPData_MatchAck& data) {
    const bool wasSearching = std::exchange(m_isJoinRoom, QueltoNetwork::IsSucceeded(data.Result));
    const Ref<PanelMatchFinder> finder = Finder();
    if (m_isJoinRoom) {  // from here on the match can't be left
        StartMatchTimeout();
        if (finder) finder->ShowBtnLeave(false);
        if (!HasBattleScene()) OnNotifyReadyToStartBattleField();  // without a battle scene, opens the title screen
        return;
    }
    if (!wasSearching) return;  // another answer to a player who has tapped "Leave" twice
    if (data.Result == EErrorCode::NOT_ENOUGH_GOLD) LobbyScreens::Get().OfferGold();
    LeaveMatchFinder();
}

// The player can only wait now, so a timeout ends the wait if the server stops responding.
void MainManager::StartMatchTimeout() {
    Network().WithdrawServerLostNotice();  // in case it is still open
    const int seconds = DataManager::GetRefCommonconfigValueToInt("WaitingAssignTeamSec");
    Restart("Silence", UIPopupPanelManager::LimitSilence(Waiting::SERVER_TIMEOUT + float(seconds)));
}

void MainManager::OnSessionLost() {
    CheckForNewTables();
    // The battle server keeps the player in the match after a new login, and sends the player list again.
    if (!m_isJoinRoom || Network().ServerType() == EServerType::Battle) return;
    Stop("BeginSearch");
    LeaveMatchFinder();
}

// After the server has lost the session, checks for new tables: with the old ones, the shop would show wrong prices.
void MainManager::CheckForNewTables() {
    if (Network().ServerType() != EServerType::Lobby || !ClientVersion::mayTablesBeOld) return;
    const auto onAnswer = [](const CResultResourceServer& answer) {
        if (answer.ErrorCode != EResourceErrorCode::SUCCESS) return;  // the next visit to the lobby asks again
        ClientVersion::mayTablesBeOld = false;
        if (answer.ResourceVersion == ClientVersion::ResVersion()) return;
        Popups().Ask({.msg = Texts::Translate("CommonMsgNewContent"),
                      .title = Texts::Translate("CommonTitleNotice"),
                      .okCallback = [] { AccountManager::Instance().LogOut(); }});  // the title screen loads the tables
    };
    CNetworkManager::Instance().CheckResourceServerAsync(ClientVersion::ResVersion(), {this, onAnswer});
}

void MainManager::OnLoginAck4BS(const CPData_LoginAck4BS& data) {
    m_isJoinRoom = QueltoNetwork::IsSucceeded(data.ErrorCode);
    if (!m_isJoinRoom) return OnEntryRejected();
    StartMatchTimeout();
}

// Returns to the lobby server, because the battle server has rejected the player.
void MainManager::OnEntryRejected() {
    if (PrefabManager::Shown<PanelMatching>()) {  // the versus screen was shown, so the home screen is closed
        Stop("EnterGame");
        const auto reopen = [self = Ref<MainManager>(this)] {
            if (self) self->Start("Reopen", self->ReopenLobby());
        };
        return void(Popups().Ask(
            {.msg = Texts::Translate("CommonMsgBattleOver"), .type = NoticeType::ErrorCode, .okCallback = reopen}));
    }
    LeaveMatchFinder();
    CNetworkManager::Instance().Connect(EServerType::Lobby, AccountManager::Instance().ResourceServerURI);
}

Routine MainManager::ReopenLobby() {
    StartMatchTimeout();
    AccountManager& account = AccountManager::Instance();
    account.PlayerResultInfo.reset();  // the last battle's rewards were already shown
    MissionManager::Instance().Clear();
    CNetworkManager::Instance().Connect(EServerType::Lobby, account.ResourceServerURI);
    account.LoadLobbyServer();
    co_await Until([] { return AccountManager::Instance().IsLoggedIn() && MissionManager::Instance().IsAllLoad(); });
    Network().WithdrawServerLostNotice();  // the answer may have come late
    AudioManager::Instance().StopBGM();    // the new lobby starts its music again
    account.SetNextScene("main");
    World::Current().LoadScene("loading");
}

void MainManager::OnNotifyMatchInfo(const CPData_NotifyMatchInfo& data) {
    if (Ref<PanelMatchFinder> finder = Finder()) finder->SetPlayerCount(data.PlayerCount);
    if (AccountManager::Instance().TotalPlayCount == 0) StartMatchTimeout();  // restarts the timeout
}

void MainManager::LeaveMatchFinder() {
    for (const char* routineName : {"EnterGame", "hide", "Silence"}) Stop(routineName);
    if (camera) camera->SetActive(true);
    m_isJoinRoom = false;
    Network().PlayerList.clear();
    const Ref<PanelMatchFinder> finder = PrefabManager::Shown<PanelMatchFinder>();
    if (!finder) return ReturnHome();  // the search screen hasn't opened yet
    finder->ShowBtnLeave(false);
    finder->Outro([self = Ref<MainManager>(this)] {
        if (self) self->ReturnHome();
    });
}

void MainManager::ReturnHome() {
    Popups().OpenTouchDefence();
    const float seconds = Home() ? Home()->PlayReturn() : 0;
    ShowBars();
    Start(After(seconds, [] { Popups().CloseTouchDefence(); }));
}

// -- match found

void MainManager::PlayMatching(int32_t waitSeconds) {
    OpenPopupSilently<PanelMatching>([=](PanelMatching& screen) {
        screen.Play(ETeam::A);
        screen.PlayWaitTime(waitSeconds);
        screen.SetActiveButtons(true);
    });
}

void MainManager::OnNotifyJoinedBattlePlayerInfo(const CPData_NotifyJoinedBattlePlayerInfo& data) {
    const std::vector<CJoinedBattlePlayerInfo>& infos = data.JoinedBattlePlayerInfos;
    const auto myInfo = std::ranges::find(infos, AccountManager::Instance().PID(), &CJoinedBattlePlayerInfo::PlayerPID);
    if (myInfo == infos.end() && !infos.empty()) return OnEntryRejected();
    StartMatchTimeout();
    FacebookManager::Instance().ClearUserProfileTextureDelegate();
    PlayMatching(DataManager::GetRefCommonconfigValueToInt("WaitingAssignTeamSec"));
    if (Ref<PanelMatchFinder> finder = Finder()) {
        finder->RemoveAll();
        finder->PlayNetworkAudio(false);
    }
    HideLobby();
    for (const Ref<UIPopupPanel>& panel : Panels{Home(), Top(), Bottom()})
        if (panel) panel->Out();

    if (infos.empty()) return;  // keeps the list that came before
    std::vector<CJoinedBattlePlayerInfo>& players = Network().PlayerList;
    players.clear();
    Ref<PanelMatching> screen = PrefabManager::Get<PanelMatching>();
    const auto addToScreen = [&](const CJoinedBattlePlayerInfo& player) {
        if (screen && !screen->IsIn(player)) screen->AddPlayer(player);
    };
    if (!(screen && screen->IsIn(*myInfo))) {
        if (screen) screen->SetTeam(myInfo->Team);
        Network().TEAM = myInfo->Team;
        Network().ENEMY_TEAM = myInfo->Team == ETeam::A ? ETeam::B : ETeam::A;
        addToScreen(*myInfo);
    }
    for (const CJoinedBattlePlayerInfo& player : infos) {
        players.push_back(player);
        addToScreen(player);
    }
}

void MainManager::OnNotifyReadyToStartBattleField() {
    Stop("Silence");
    Restart("EnterGame", EnterGame());
}

Routine MainManager::EnterGame() {
    co_await Seconds(1);
    Ref<PanelMatching> screen = PrefabManager::Get<PanelMatching>();
    const float outroSeconds = screen ? screen->PlayOutro() : 0;
    co_await Seconds(outroSeconds);
    FacebookManager::Instance().ClearUserProfileTextureDelegate();
    Utility::CancelReserveGlobal();
    Utility::CancelReserveIngame();
    AudioManager::Instance().StopBGM();
    co_await EndOfFrame();  // the lobby must not be drawn again without its textures
    AssetManager::Instance().ClearGlobalAssets();
    AccountManager::Instance().SetNextScene(HasBattleScene() ? "game" : "title");
    World::Current().LoadScene("loading");
}
