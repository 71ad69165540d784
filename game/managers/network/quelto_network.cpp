#include "game/managers/network/quelto_network.h"

#include <algorithm>
#include <array>

#include "core/flag.h"
#include "core/log.h"
#include "device/application.h"
#include "game/connection/network_manager.h"
#include "game/content/client_version.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/services/gcm_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/engine/net_settings.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"
#include "game/screens/panel_un_happy_network.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/settings.h"
#include "world/world.h"

COMPONENT(QueltoNetwork, Component)

static constexpr int FRAMES_PER_SECOND = 60;
static constexpr float NOTICE_DELAY_SECONDS = 3;  // shorter interruptions are not shown
static constexpr int DEFAULT_TIMEOUT_SECONDS = 300;

static Ref<QueltoNetwork> s_instance;
static CNetworkManager& NetworkManager() { return CNetworkManager::Instance(); }

QueltoNetwork& QueltoNetwork::Instance() {
    if (!s_instance) s_instance = World::Current().Find<QueltoNetwork>();
    if (!s_instance) s_instance = Utility::EditmodeCreateGameObject<QueltoNetwork>("QueltoNetwork");
    return *s_instance;
}

void QueltoNetwork::OnWake() {
    World::Current().OnPause.Add(this, &QueltoNetwork::OnPause);
    m_OnApplication = Application::SecondsSinceBoot();
    AccountManager::Instance().Subscribe(*this);
}

static void HandleServerTimeout() {
    QueltoNetwork& network = QueltoNetwork::Instance();
    // A server that can't answer the request for a video's reward mustn't get it again at each login, because each time
    // the player would have to return to the title.
    if (network.IsOnline()) AccountManager::ForgetDueVideoReward();
    network.ShowServerLostNotice();
}

void QueltoNetwork::Init() {
    s_instance = this;
    Host()->SurviveSceneChange();
    Application::SetVerticalSync(false);
    Application::SetFrameRate(FRAMES_PER_SECOND);
    Application::KeepScreenOn(true);

    OnOnline();  // in case the last connection was lost

    UIPopupPanelManager::OnServerTimeout = {this, HandleServerTimeout};
    CNetworkManager& manager = NetworkManager();
    manager.Close(AT_ONCE);  // after a log-out, the old connection is still open
    manager.ExceptionHandler = [](const std::exception& failure) { Log(ELog::Warning, failure.what()); };
    manager.InformationHandler = manager.DebugHandler = {};
    m_isOnline = m_isInit = manager.Initialize(Settings::Get<NetSettings>("net").checkAddress, EStoreType::AOS);
    manager.JoinServerHandler = {this, &QueltoNetwork::OnJoinServer};
    manager.LeaveServerHandler = {this, &QueltoNetwork::OnLeaveServer};
    manager.OfflineServerHandler = {this, &QueltoNetwork::OnOffline};
    manager.OnlineServerHandler = {this, &QueltoNetwork::OnOnline};
    manager.RejectServerHandler = {this, &QueltoNetwork::OnRejectedByServer};
    SubscribeAccountAnswers();
    SubscribeEquipmentAnswers();
    SubscribeChestAnswers();
    SubscribeShopAnswers();
    SubscribeSocialAnswers();
    SubscribeGiftAnswers();
    SubscribeMissionAnswers();
    SubscribeRankingAnswers();
    SubscribeSettingAnswers();
    SubscribeAdvertAnswers();
    SubscribeBattleNotices();
}

void QueltoNetwork::OnFrame() { NetworkManager().Update(); }
void QueltoNetwork::OnDisable() { Close(); }
void QueltoNetwork::Close() { NetworkManager().Dispose(); }

void QueltoNetwork::Login() {
    const AccountManager& account = AccountManager::Instance();
    NetworkManager().LoginServer(GCMManager::SaveRegisterId(), account.PID(), account.AccessKey(), "", "", "");
}

int QueltoNetwork::PING() const { return NetworkManager().LastLatencyMs(); }
DateTime QueltoNetwork::ServerTime() const { return NetworkManager().ServerTime(); }
EServerType QueltoNetwork::ServerType() const { return NetworkManager().ConnectedServerType(); }
TimeSpan QueltoNetwork::GetRemainTime(DateTime expiry) { return expiry - NetworkManager().ServerTime(); }

float QueltoNetwork::GetSeconds(DateTime time) {
    return float(time.UnixSeconds() - NetworkManager().ServerTime().UnixSeconds());
}

// -- connection state

// True if the player may have paid for something without having seen it yet.
static bool IsPurchaseUnanswered(const QueltoNetwork& network) {
    const std::array<const void*, 5> answers{&network.OnOpenChestAck, &network.OnLevelUpEquipAckEvent,
                                             &network.OnBuyWeaponAck, &network.OnBuyEquipAck,
                                             &network.OnPlayRouletteAck};
    return ShopManager::Instance().IsPayingInGame() ||
           std::ranges::any_of(answers, [](const void* answer) { return Waiting::OldestWaitNumber(answer) != 0; });
}

void QueltoNetwork::OnJoinServer() {
    // The home screen requests how many rewards the server has given, and then the missing one.
    const bool isVideoRewardDue = AccountManager::HasDueVideoReward();
    if (isVideoRewardDue) AccountManager::Instance().VideoRewardResetTime = {};
    Login();            // must come first, since subscribers of OnSessionLost may send requests
    if (m_isOffline) {  // the outage is over, but the server has forgotten the session and its requests
        // A video's reward isn't a purchase, even if it is a chest.
        const bool isPurchaseUnanswered = !isVideoRewardDue && IsPurchaseUnanswered(*this);
        OnOnline();
        ShopManager::Instance().LoadLobbyServer();
        // Some gifts may have been opened without an answer. The new login lists those that are left.
        GiftBoxManager::Instance().Clear();
        RankManager::Instance().RewardClear();
        UIPopupPanelManager::Instance().EndWaiting();
        ClientVersion::mayTablesBeOld = true;
        OnSessionLost();
        if (isPurchaseUnanswered) ShowServerLostNotice();
    }
}

void QueltoNetwork::OnPause(bool isPaused) {
    const double now = Application::SecondsSinceBoot();
    const Ref<ShopManager> shop = ShopManager::Instance_noneCreate();
    const Ref<AdsManager> ads = AdsManager::Instance_noneCreate();
    // During an advert or a purchase check, time in the background doesn't count towards the timeout.
    if (isPaused || (shop && shop->IsPurchaseProcessing()) || (ads && ads->IsShowing())) {
        m_OnApplication = now;
        return;
    }
    const int timeoutSetting = DataManager::GetRefCommonconfigValueToInt("ClientNetTimeout");
    if (now - m_OnApplication < (timeoutSetting ? timeoutSetting : DEFAULT_TIMEOUT_SECONDS)) return;
    m_isClientNetworkTimeOut = true;
    NetworkManager().Close(AT_ONCE);
    ShowServerLostNotice();
}

void QueltoNetwork::OnOffline() {
    if (m_isClientNetworkTimeOut) return;
    m_isOnline = false;
    m_isOffline = true;
    Waiting::SetOutage(true);
    m_CoOffLineMode.Stop();
    m_CoOffLineMode = Start(ShowBadNetworkLater());
}

Routine QueltoNetwork::ShowBadNetworkLater() {
    co_await Seconds(NOTICE_DELAY_SECONDS);
    if (!m_isOffline || m_isLeaverPopUp || m_isClientNetworkTimeOut) co_return;
    Ref<PanelUnHappyNetwork> popup = PrefabManager::Get<PanelUnHappyNetwork>();
    if (popup && !popup->IsActive()) UIPopupPanelManager::PlayPopup(popup, WITH_SOUND);
}

void QueltoNetwork::OnOnline() {
    m_isOnline = true;
    m_isOffline = m_isLeaverPopUp = m_isClientNetworkTimeOut = false;
    Waiting::SetOutage(false);
    CancelBadNetworkPopup();
}

// A close while online is intended, for example when changing between the lobby and a battle.
void QueltoNetwork::OnLeaveServer() {
    if (m_isOffline && !m_isClientNetworkTimeOut) UIPopupPanelManager::Instance().HandleServerTimeout();
}

void QueltoNetwork::OnRejectedByServer() {
    if (!m_isOffline && !m_isLeaverPopUp && !m_isClientNetworkTimeOut) ShowServerLostNotice();
}

void QueltoNetwork::CancelBadNetworkPopup() {
    m_CoOffLineMode.Stop();
    if (Ref<PanelUnHappyNetwork> popup = PrefabManager::Shown<PanelUnHappyNetwork>()) popup->Out();
}

void QueltoNetwork::ShowServerLostNotice() {
    CancelBadNetworkPopup();
    m_isLeaverPopUp = true;
    UIPopupPanelManager& screens = UIPopupPanelManager::Instance();
    screens.CloseTouchDefence();
    screens.WithdrawQuestion(m_serverLostNoticeNumber);
    m_serverLostNoticeNumber =
        screens.Ask({.type = NoticeType::OnLeaverServer, .okCallback = [] { AccountManager::Instance().LogOut(); }});
}

void QueltoNetwork::WithdrawServerLostNotice() {
    m_isLeaverPopUp = false;
    UIPopupPanelManager::Instance().WithdrawQuestion(std::exchange(m_serverLostNoticeNumber, 0));
}
