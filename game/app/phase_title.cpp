/*
 * Runs the title as a row of numbered states, from the resource check through the login to the
 * point where the next scene can open. NextState leaves one state and enters the following one,
 * and OnFrame calls the update method of the current state. Callbacks from downloads leave flags
 * and data in members, which the update methods check on later frames. Waiting is measured from
 * m_waitingSince: a server that takes too long leads to a notice and a log-out, while the social
 * network is skipped.
 */
#include "game/app/phase_title.h"

#include "core/log.h"
#include "core/text.h"
#include "device/application.h"
#include "game/app/panel_title.h"
#include "game/connection/network_manager.h"
#include "game/content/asset_manager.h"
#include "game/content/client_version.h"
#include "game/content/local_version_checker.h"
#include "game/content/resource_manager.h"
#include "game/foundation/common_texts.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/achievement.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"
#include "game/rules/utility.h"
#include "game/screens/answers.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/http.h"
#include "io/preferences.h"
#include "services/services.h"
#include "ui/texts.h"
#include "world/world.h"

COMPONENT(PhaseTitle, MonoBehaviourObject)

static UIPopupPanelManager& Screens() { return UIPopupPanelManager::Instance(); }
static bool IsNoticeOpen() { return bool(PrefabManager::Shown<PanelCommonPopup>()); }

// -- state machine

void PhaseTitle::Init() {
    using enum State;
    using Self = PhaseTitle;
    // CurrentStateData uses the state's number as an index into this table, so the rows must stand
    // in the order of the enum, without gaps. A row without an update method does nothing in
    // OnFrame, so the state ends only when other code calls NextState, EndState or
    // UpdateNextState.
    m_stateData = {
        {TITLE_INTRO, &Self::TitleIntro, &Self::TitleIntroUpdate},
        {SERVER_FORCE_SELECT, &Self::ServerForceSelect},
        {RESOURCE_SERVER_CHECK, &Self::ResourceServerCheck, &Self::ResourceServerCheckUpdate},
        {COMPULSION_UPDATE_APP, &Self::CompulsionUpdateApp, &Self::CompulsionUpdateAppUpdate},
        {FACEBOOK_INIT, &Self::FacebookInit, &Self::CheckSocialNetworkTimeout},
        {LOBBY_SERVER_CONNECT, &Self::LobbyServerConnect, &Self::LobbyServerConnectUpdate},
        {PRIVACY_POLICY, &Self::CheckPrivacyPolicy, &Self::CheckPrivacyPolicyUpdate},
        {FACEBOOK_LOGIN, &Self::FacebookLogin, &Self::FacebookLoginUpdate},
        {FACEBOOK_TOKEN_EXPIRE, &Self::FacebookTokenExpire, &Self::CheckSocialNetworkTimeout},
        {FACEBOOK_FRIEND, &Self::FacebookFriend, &Self::CheckSocialNetworkTimeout},
        {SETTING_DATA, &Self::SettingData, &Self::SettingDataUpdate},
        {CONNECTED, &Self::Connected},
    };
    ClientVersion::Initialize();
    Screens().Init();
    AdsManager::Instance().Init();
}

// Starts the sequence again from the beginning, also after the notice about an update. ChangeState
// runs no entry method, so TitleIntro is called directly. The out method of the state being left
// isn't run.
void PhaseTitle::PlayTitle() {
    m_bNextState = false;
    ChangeState(State::TITLE_INTRO);
    TitleIntro();
}

const PhaseTitle::StateData* PhaseTitle::CurrentStateData() const {
    // The number may lie outside the table, for example after NextState in the last row. Callers
    // take null as "nothing to run".
    return Utility::IsOutOfRange(m_stateData, m_currentStataData) ? nullptr : &m_stateData[size_t(m_currentStataData)];
}

void PhaseTitle::ChangeState(State state) {
    const double now = Application::SecondsSinceBoot();
    // Only steps forward are logged. A return to TITLE_INTRO by PlayTitle isn't.
    if (CurrentStateData() && m_currentStataData < int32_t(state))
        Log(ELog::Debug, Format("{0} took {1:0.000} s", NameOf(State(m_currentStataData)), now - m_stateStartTime));
    m_stateStartTime = now;
    m_currentStataData = int32_t(state);
    // Each state gets the full waiting time, however long the one before it took.
    m_waitingSince = WorldClock().now;
    if (panelTitle) panelTitle->PlayState(state);
}

// The out method still sees the old state number, and the entry method already sees the new one.
// The row has to be looked up again in between, because ChangeState moves the index.
void PhaseTitle::NextState() {
    const StateData* state = CurrentStateData();
    if (state && state->outDelegate) (this->*state->outDelegate)();
    ChangeState(State(m_currentStataData + 1));
    state = CurrentStateData();
    if (state && state->inDelegate) (this->*state->inDelegate)();
}

// Does nothing if the title has already moved on, so a late answer for an earlier state can't skip
// the current one.
void PhaseTitle::EndState(State state) {
    if (m_currentStataData == int32_t(state)) NextState();
}

void PhaseTitle::UpdateNextState() {
    // The flag is cleared before the call, so one request advances by one state.
    if (std::exchange(m_bNextState, false)) NextState();
}

void PhaseTitle::OnFrame() {
    const StateData* state = CurrentStateData();
    if (state && state->updateDelegate) (this->*state->updateDelegate)();
}

// Called each frame by states that wait for a server. The waiting time starts again after a notice.
void PhaseTitle::CheckServerTimeout() {
    if (IsNoticeOpen()) m_waitingSince = WorldClock().now;
    if (Waiting::IsOverdue(m_waitingSince)) OfferRetry();
}

// Called by states that wait for the social network. After a while the game continues without it. Game time stops while
// one of the network's dialogs covers the game.
void PhaseTitle::CheckSocialNetworkTimeout() {
    if (Waiting::IsOverdue(m_waitingSince)) NextState();
}

void PhaseTitle::OfferRetry() {
    // Callbacks and a delayed routine also come here, possibly while a notice is open. A second
    // one isn't put on top.
    if (IsNoticeOpen()) return;
    // Logging out leads back to the title, where the sequence runs from its start.
    Screens().SetNoticePopup(NoticeType::OnLeaverServer, NoticeButtonType::Ok,
                             [] { AccountManager::Instance().LogOut(); });
}

// -- downloading tables and bundles

void PhaseTitle::TitleIntro() {
    // PlayTitle can bring the game here more than once, so these Init calls must bear repetition.
    QueltoNetwork::Instance().Init();
    AudioManager::Instance().Init();
    AudioMixerManager::Instance().Init();
}

// Clears what an earlier pass left behind, since PlayTitle can lead here again. This must happen
// before the request is sent: its answer sets m_isResouceLoading, and a reset afterwards would
// lose it.
void PhaseTitle::ResourceServerCheck() {
    m_resultResourceServer.reset();
    m_isResouceLoadComplete = m_isResouceLoading = m_isLocalFileLoadComplete = m_isForceUpdateApp = false;
    m_isForceUpdateUrl.clear();
    m_tables.clear();
    m_downloadProgress = 0;
    AssetManager::Instance().OnListOutdated.Clear();  // the list is about to be replaced
    VersionManager::CheckDownLoadVersion();
    CNetworkManager::Instance().CheckResourceServerAsync(ClientVersion::ResVersion(),
                                                         {this, &PhaseTitle::OnCheckResourceServer});
}

// Only stores the answer. ResourceServerCheckUpdate starts the downloads on a later frame.
void PhaseTitle::OnCheckResourceServer(const CResultResourceServer& result) {
    m_resultResourceServer = result;
    m_isResouceLoading = true;
}

// Tables and localized texts load independently, and the state ends when both are there, in
// whichever order they finish. Resetting m_isResouceLoading makes LoadingResouceFiles run once for
// each answer.
void PhaseTitle::ResourceServerCheckUpdate() {
    if (m_isResouceLoadComplete && m_isLocalFileLoadComplete)
        NextState();
    else if (std::exchange(m_isResouceLoading, false))
        LoadingResouceFiles();
    else
        CheckServerTimeout();
}

void PhaseTitle::LoadingResouceFiles() {
    const CResultResourceServer& answer = *m_resultResourceServer;
    // MAINTENANCE_TIME passes this check, because the notice about it needs the localized texts
    // requested below.
    if (answer.ErrorCode != EResourceErrorCode::SUCCESS && answer.ErrorCode != EResourceErrorCode::MAINTENANCE_TIME)
        return void(Start(After(1, [this] { OfferRetry(); })));
    // If the app itself must be updated, nothing is downloaded. Both loads count as complete, and
    // the next state, COMPULSION_UPDATE_APP, shows the notice.
    if (!answer.MarketURL.empty()) {
        m_isLocalFileLoadComplete = m_isResouceLoadComplete = m_isForceUpdateApp = true;
        m_isForceUpdateUrl = answer.MarketURL;
        return NextState();
    }
    LocalVersionChecker::Instance().CheckLocalizationVersion(answer.LocalFileName,
                                                             {this, &PhaseTitle::OnCallbackLocalFileLoad});
    // During maintenance the tables aren't requested. m_isResouceLoadComplete stays false, which
    // keeps the title in this state.
    if (answer.RemainMaintenanceSec > 0) return;
    AssetManager& assets = AssetManager::Instance();
    assets.SetBaseUrl(answer.BaseAssetURL);
    VersionManager& versions = VersionManager::Instance();
    versions.SetCallback({this, &PhaseTitle::OnDownload});
    versions.LoadResourceData(answer.ResourceVersion, answer.RefsFileName, answer.AvFileName,
                              {this, &PhaseTitle::OnTables}, {&assets, &AssetManager::LoadAssetList},
                              {this, &PhaseTitle::OnCallbackResouceLoad});
}

void PhaseTitle::OnDownload(VersionManager::VersionType type, float progress) {
    if (type == VersionManager::VersionType::None) return;
    // Only a changed value restarts the waiting time. A download that creeps from 0.40 to 0.41 may
    // go on, but one that stands still at 0.40 becomes overdue.
    if (std::exchange(m_downloadProgress, progress) != progress) m_waitingSince = WorldClock().now;
}

void PhaseTitle::OnCallbackLocalFileLoad() {
    // With maintenance time left, the texts are used for the notice and the flag stays false, so
    // the title can't continue. Ok then opens the scene "quit".
    const int seconds = m_resultResourceServer ? m_resultResourceServer->RemainMaintenanceSec : 0;
    if (seconds <= 0) return void(m_isLocalFileLoadComplete = true);
    const std::string timeText = CommonDefine::GetSimpleTimeText(TimeSpan::OfSeconds(seconds));
    Screens().Ask({.msg = Texts::Translate("CommonServerMaintenance", timeText),
                   .title = Texts::Translate("CommonTitleNotice"),
                   .type = NoticeType::ServerInspection,
                   .okCallback = [] { World::Current().LoadScene("quit"); }});
}

// Asks the resource server for the address of the current list of bundles, and loads it. The server can change its
// bundles while the game runs.
static void RenewAssetList() {
    const auto loadAssetList = [](const CResultResourceServer& answer) {
        // After a failed answer, or one that names no list, the present list stays in use.
        if (answer.ErrorCode != EResourceErrorCode::SUCCESS || answer.AvFileName.empty()) return;
        AssetManager& assets = AssetManager::Instance();
        assets.SetBaseUrl(answer.BaseAssetURL);
        VersionManager::Instance().LoadResourceData(0, "", answer.AvFileName, {},
                                                    {&assets, &AssetManager::LoadAssetList}, {});
    };
    // Bound to AssetManager and not to the title, which may be gone by the time the answer
    // arrives.
    CNetworkManager::Instance().CheckResourceServerAsync(ClientVersion::ResVersion(),
                                                         {&AssetManager::Instance(), loadAssetList});
}

void PhaseTitle::OnCallbackResouceLoad(bool isSuccess) {
    // Prefers the tables just downloaded and falls back to the cached ones if none came. The
    // exchange empties m_tables, so a second call would read the cache.
    const auto readTables = [this] {
        return m_tables.empty() ? ResourceManager::GetCacheData() : std::exchange(m_tables, {});
    };
    // A failed download and unusable tables end alike: the flag stays false and the player is
    // offered a retry.
    if (!isSuccess || !DataManager::Instance().Load(readTables)) return OfferRetry();
    m_isResouceLoadComplete = true;
    // Set once the first list has been handled. ResourceServerCheck removes it again before a new
    // pass.
    AssetManager::Instance().OnListOutdated.Set({nullptr, &RenewAssetList});
    std::vector<std::string> arenaBundles;  // those of a new player's first arenas
    // ArenaAssetID can name several bundles: "A1,B2" adds "a1" and "b2". An arena that isn't in
    // the tables is skipped.
    for (const int32_t id : {101, 102, 103})
        if (const CRefArena* arena = DataManager::GetRefArena(id))
            for (const std::string& bundle : Split(Lower(arena->ArenaAssetID), ",")) arenaBundles.push_back(bundle);
    AssetManager::Instance().DownLoadBackgroundAssetData(arenaBundles);
    AssetManager::Instance().PreloadAssetData();
}

// -- an update of the game itself

void PhaseTitle::CompulsionUpdateApp() {
    // Without a compulsory update nothing is shown, and the update method moves on at the next
    // frame. Otherwise the state lasts until a button of the notice is used.
    if (!m_isForceUpdateApp) return;
    Screens().Ask({.type = NoticeType::ForceUpdateApp,
                   .btnType = NoticeButtonType::OkClose,
                   .okCallback = [this] { OkClickUpdateApp(); },
                   .cancelCallback = [this] { PlayTitle(); }});
}

void PhaseTitle::CompulsionUpdateAppUpdate() {
    if (!m_isForceUpdateApp) NextState();
}

// Every way out of here with an address leads to PlayTitle, directly or through the second notice.
// The resource server is then asked again, so a game that wasn't updated can't get past this state
// while the server still demands it.
void PhaseTitle::OkClickUpdateApp() {
    if (m_isForceUpdateUrl.empty()) return;
    // The address comes from the server, so only web and store pages may be opened.
    const auto startsWith = [url = Lower(m_isForceUpdateUrl)](const char* scheme) { return url.starts_with(scheme); };
    if ((startsWith("https://") || startsWith("market://") || startsWith("itms-apps://")) &&
        Services::Get().handset->OpenAddress(m_isForceUpdateUrl))
        return PlayTitle();
    Screens().Ask({.msg = Texts::Translate("CommonMsgNoUpdatePage"), .okCallback = [this] { PlayTitle(); }});
}

// -- the lobby server

void PhaseTitle::LobbyServerConnect() {
    // Reset for each connection, so a new login can report the problem again.
    m_isFullDiskReported = false;
    if (!m_resultResourceServer) return;
    AccountManager& account = AccountManager::Instance();
    account.ResourceServerURI = m_resultResourceServer->ServerURI;
    account.ServerGroupType = m_resultResourceServer->ServerGroupType;
    account.AVversion(m_resultResourceServer->AvFileName);
    ShopManager::Instance().ClearUnlockOffer();
    CNetworkManager::Instance().Connect(EServerType::Lobby, m_resultResourceServer->ServerURI);
}

// Passes three gates in order: the login, the saved identity and the closing of the warning. The
// warning appears once per connection. After it is closed the game continues, even if saving
// failed again.
void PhaseTitle::LobbyServerConnectUpdate() {
    if (!AccountManager::Instance().IsLoggedIn()) return CheckServerTimeout();
    if (!AccountManager::Instance().IsIdentitySaved() && !m_isFullDiskReported) return ReportFullDisk();
    if (m_isFullDiskReported && IsNoticeOpen()) return;
    ShopManager::Instance().InAppInit();
    Achievement::Instance().Login();
    NextState();
}

// Warns that the account can't be saved, so that the next start wouldn't find it. Ok tries to save it again.
void PhaseTitle::ReportFullDisk() {
    m_isFullDiskReported = true;
    Screens().SetNoticePopup(Texts::Translate("CommonMsgAccountNotKept"), Texts::Translate("CommonTitleNotice"),
                             NoticeType::None, NoticeButtonType::Ok, [] { AccountManager::Instance().SaveIdentity(); });
}

// Waits for the player's consent. Other code opens the popups that ask for it.
void PhaseTitle::CheckPrivacyPolicyUpdate() {
    const AccountManager& account = AccountManager::Instance();
    // For the country code "KR", in upper or lower case, consent is the preference "Terms" with
    // the value 1. Elsewhere the account's own flag decides.
    const bool isConsentGiven =
        Upper(account.CountryCode()) == "KR" ? Preferences::GetInt("Terms") == 1 : account.IsCheckPrivacyPolicy();
    if (isConsentGiven) return NextState();
    // The player may read an open popup for as long as they like without running into the timeout.
    if (UIPopupPanelManager::CurrentMainPopupPanel())
        m_waitingSince = WorldClock().now;
    else
        CheckServerTimeout();  // waits for the server's notification, which opens the popup
}

// Sends requests whose answers SettingDataUpdate waits for.
void PhaseTitle::SettingData() {
    QueltoNetwork& network = QueltoNetwork::Instance();
    network.SearchRankingRecord(ERankingType::GoldRush);
    const int32_t highestArena = AccountManager::Instance().MaxUnlockArenaID;
    // Fills in a missing value and keeps an existing one. With 0 stored and 102 as the highest
    // arena it becomes 102, while a stored 101 stays. If no arena is unlocked, it goes back to 0.
    if (ShopManager::PrevArenaID() == 0 || highestArena == 0) ShopManager::PrevArenaID(highestArena);
    network.NonPurchase();
}

void PhaseTitle::SettingDataUpdate() {
    MissionManager& missions = MissionManager::Instance();
    RankManager& ranks = RankManager::Instance();
    // All three answers must be in. Until then the server timeout applies to them together,
    // counted from the start of this state.
    if (!missions.IsAllLoad() || !ranks.IsOnNotifyLeague() || !ShopManager::Instance().IsOnNonPurchase())
        return CheckServerTimeout();
    ranks.LeagueLoadClear();
    missions.Clear();
    // Comes after the check above, so the answer to NonPurchase has already arrived.
    ShopManager::Instance().RefreshUnlockOffer();
    NextState();
}
