// The session: login to the social network, and linking its user to a game account.
#include "game/managers/services/facebook_manager.h"

#include "core/asset.h"
#include "game/foundation/time_helper.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/service_settings.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/http.h"
#include "io/preferences.h"
#include "render/render.h"
#include "ui/texts.h"
#include "world/object.h"
#include "world/world.h"

COMPONENT(FacebookManager, Component)

static constexpr const char* REFUSAL_TIME_KEY = "playerpref_IsReLoginTimeFB";  // last refusal to log in again
static constexpr double SECONDS_PER_DAY = 86400;
static constexpr float LONGEST_WAIT = 15, DARKEN_DELAY = 1;  // seconds until a waiting screen ends; until it darkens

static SocialNetwork& Network() { return *Services::Get().social; }
static UIPopupPanelManager& Screens() { return UIPopupPanelManager::Instance(); }

FacebookManager& FacebookManager::Instance() {
    static Ref<FacebookManager> instance;
    // An existing manager is looked up before a new one is created, so one already in the scene is
    // used. The static reference saves this search in later calls.
    if (!instance) instance = World::Current().Find<FacebookManager>();
    if (!instance) {
        Ref<Object> object = Object::Create("_FacebookManager");
        object->SurviveSceneChange();
        instance = object->Add<FacebookManager>();
    }
    return *instance;
}

// The :: selects the global template, because the class has a Load method of its own that would
// hide it here.
void FacebookManager::OnWake() { m_DefaultTexture = ::Load<Texture>("Texture/Profile/DefaultProfile"); }

bool FacebookManager::IsInitialized() const { return Network().IsInitialised(); }
bool FacebookManager::IsLoggedIn() const { return Network().Token().has_value(); }

std::string FacebookManager::FacebookID() const {
    const std::optional<SocialToken> token = Network().Token();
    return token ? token->userId : "";
}

// -- initialization

bool FacebookManager::Init(InitCompleteDelegate completion) {
    // Where Init returns false, the completion is neither stored nor called, so the caller must go
    // on by itself.
    if (ServiceSettings::Get().socialAppId.empty()) return false;  // this build has no social network
    if (IsInitialized() && !IsLoggedIn()) return false;
    m_initCompleteDelegate = std::move(completion);
    m_onGameHidden.Listen(Network().GameCovered, this, &FacebookManager::OnHideGame);
    // An existing session is loaded at once; otherwise OnInitComplete decides after the
    // initialisation. With a login the completion runs after the name and friend requests, without
    // one right after the initialisation.
    if (IsInitialized())
        LoadSession({this, &FacebookManager::OnInitAndGetNameCallback});
    else
        Network().Initialise(ServiceSettings::Get().socialAppId).Finished().Add(this, &FacebookManager::OnInitComplete);
    return true;
}

void FacebookManager::OnInitComplete(const bool&) {
    Network().ActivateApp();
    if (IsLoggedIn())
        LoadSession({this, &FacebookManager::OnInitAndGetNameCallback});
    else
        std::exchange(m_initCompleteDelegate, {})();
}

void FacebookManager::LoadSession(GetUserNameCompleteDelegate onLoaded) {
    Load();
    GetUserName(FacebookID(), std::move(onLoaded));
}

// This callback and the next ignore their results, so a failed name or friend request doesn't
// break the chain that ends in the completion.
void FacebookManager::OnInitAndGetNameCallback(bool, std::string) {
    GetFriendList({this, &FacebookManager::OnInitAndGetFriendListCallback});
}
// The delegate is emptied before the call, so it runs once and a new one set during the call is
// kept.
void FacebookManager::OnInitAndGetFriendListCallback(bool) { std::exchange(m_initCompleteDelegate, {})(); }

void FacebookManager::OnHideGame(bool isHidden) {
    if (isHidden)
        TimeHelper::Pause();
    else
        TimeHelper::Resume();
}

// -- logging in

void FacebookManager::Login(LoginCompleteDelegate completion, bool needsCheck) {
    m_loginCompleteDelegate = std::move(completion);
    // An empty completion selects the interactive login, which goes on to link the accounts; the
    // friends of an earlier session are cleared first. With a completion, the caller just gets the
    // result and no account is linked.
    if (m_loginCompleteDelegate == LoginCompleteDelegate()) {
        m_isFacebookCheck = needsCheck;
        m_isFriendListLoaded = false;
        m_appFriend.clear();
        m_invitableFriend.clear();
        return AskToLogin(&FacebookManager::OnLoginCallback);
    }
    const std::optional<SocialToken> token = Network().Token();
    if (!token || token->userId.empty())
        Network()
            .Login({"public_profile", "email", "user_friends"})
            .Finished()
            .Add(this, &FacebookManager::OnAuthCallback);
    else if (token->expiresUtc > DateTime::UtcNow() + TimeSpan::OfSeconds(10 * SECONDS_PER_DAY))
        Network().RefreshToken().Finished().Add(this, &FacebookManager::OnAuthCallback);
    else
        m_loginCompleteDelegate(true);
}

void FacebookManager::AskToLogin(void (FacebookManager::*onAnswer)(const SocialAnswer&)) {
    m_loginAnswer.Cancel();  // after a second tap, the account must not be linked twice
    m_loginAnswer = Network().Login({"email", "user_friends", "public_profile"});
    m_loginAnswer.Finished().Add(this, onAnswer);
}

void FacebookManager::OnAuthCallback(const SocialAnswer&) { m_loginCompleteDelegate(IsLoggedIn()); }

void FacebookManager::OnLoginCallback(const SocialAnswer&) {
    // Comes before the early return, so that a cancelled login doesn't leave the screen blocked.
    Screens().CloseTouchDefence();
    if (!IsLoggedIn()) return CancelLogin();
    Preferences::Set(REFUSAL_TIME_KEY, "");
    Screens().SetInputDefenceBlackBack(true, LONGEST_WAIT, DARKEN_DELAY);
    LoadSession({this, &FacebookManager::OnLoginAndGetNameCallback});
}

void FacebookManager::OnLoginAndGetNameCallback(bool, std::string) {
    GetFriendList({this, &FacebookManager::OnLoginAndGetFriendListCallback});
}

void FacebookManager::OnLoginAndGetFriendListCallback(bool) {
    // Both logins are checked here, since either can have ended while the name and the friends
    // were loading.
    if (!AccountManager::Instance().IsLoggedIn() || !IsLoggedIn()) return;
    QueltoNetwork& network = QueltoNetwork::Instance();
    // The handler is set before the request below, so that the answer finds it.
    network.OnSearchInterlockedFacebookPlayerAck.Set(this, &FacebookManager::OnSearchInterlockedFacebookPlayerAck);
    m_onSessionLost.Listen(network.OnSessionLost, this, &FacebookManager::OnSessionLost);
    network.SearchInterlockedFacebookPlayerReq();
}

// The link or the list of friends may have been lost with the session, although the lobby shows the account as linked.
void FacebookManager::OnSessionLost() {
    if (AccountManager::Instance().IsFacebookLogin())
        AccountManager::Instance().GetFacebookFriendList();
    else
        OnLoginAndGetFriendListCallback(true);
}

void FacebookManager::OnSearchInterlockedFacebookPlayerAck(const CPData_SearchInterlockedFacebookPlayerAck& ack) {
    // The actions look up the manager when they run and hold no pointer to it, as the player may
    // answer the notice much later. Refusing and an error both log out of the network.
    AskToLink(
        ack, [] { Instance().SwitchAccount(); }, [] { Instance().LogOut(); }, [] { Instance().LogOut(); });
}

void FacebookManager::AskToLink(const CPData_SearchInterlockedFacebookPlayerAck& ack, const Call& onLink,
                                const Call& onRefuse, const Call& onError) {
    // After a log-out, the linked account can be the player's own one.
    const bool isOwnAccount = ack.ErrorCode == EErrorCode::SUCCESS && ack.PlayerPID == AccountManager::Instance().PID();
    // Must precede the error check, because a missing linked player arrives as an error code
    // although linking can go ahead. In both cases the player isn't asked.
    if (isOwnAccount || ack.ErrorCode == EErrorCode::SOCIAL_NOT_EXIST_INTERLOCKED_FACEBOOK_PLAYER) return onLink();
    if (ack.ErrorCode != EErrorCode::SUCCESS)
        return Screens().SetNoticeError(int(ack.ErrorCode), NoticeButtonType::Ok, onError);
    const std::string title = Texts::Translate("CommonTitleNotice");
    // The notice for a banned account gets an empty link action, so the player can't switch to
    // that account.
    if (ack.BanReason != EBanReason::None)
        return Screens().SetNoticePopup(Texts::Translate("CommonMsgFacebookLoginCheckBan", NameOf(ack.BanReason)),
                                        title, NoticeType::FacebookLoginCheck, NoticeButtonType::CenterCancel, {},
                                        onRefuse);
    const auto formatNumber = [](int64_t value) { return Format("{0:n0}", value); };
    Screens().SetNoticePopup(Texts::Translate("CommonMsgFacebookLoginCheck", formatNumber(ack.TotalTrophy),
                                              formatNumber(ack.Gold), formatNumber(ack.Cash)),
                             title, NoticeType::FacebookLoginCheck, NoticeButtonType::CancelOk, onLink, onRefuse);
}

// -- logging in again, after the login has expired

bool FacebookManager::OnReloginFB(LoginCompleteDelegate completion) {
    // False means that no login is asked for and the completion isn't called. This applies to
    // accounts that aren't linked, to a login that still holds and to a recent refusal.
    if (!AccountManager::Instance().IsFacebookLogin() || IsLoggedIn()) return false;
    // A saved time that can't be read is ignored: the player is then asked earlier than necessary.
    if (const std::optional<DateTime> refusalTime = Preferences::GetPastTime(REFUSAL_TIME_KEY)) {
        // Fractions of a day count: with a configured value of 7, a refusal 6.5 days ago still
        // blocks the question and one 7 days ago doesn't. Both times are local, as
        // OnReloginFBComplete saves local time.
        const double daysSinceRefusal = (DateTime::LocalNow() - *refusalTime).TotalSeconds() / SECONDS_PER_DAY;
        if (daysSinceRefusal < DataManager::GetRefCommonconfigValueToInt("FB_CheckLoginTime")) return false;
    }
    m_ReloginFBDelegate = std::move(completion);
    Screens().OpenTouchDefence(LONGEST_WAIT);
    AskToLogin(&FacebookManager::OnReloginFBComplete);
    return true;
}

void FacebookManager::OnReloginFBComplete(const SocialAnswer& answer) {
    Screens().CloseTouchDefence();
    // An error leaves the saved time as it was, a cancelled login saves the current time, and a
    // success clears it and reloads the session.
    if (answer.error.empty()) {
        Preferences::Set(REFUSAL_TIME_KEY, answer.cancelled ? DateTime::LocalNow().ToText() : "");
        if (!answer.cancelled) LoadSession({});
    }
    // Passes true after each of these outcomes and doesn't wait for the session to load. Ask
    // IsLoggedIn for the result.
    std::exchange(m_ReloginFBDelegate, {})(true);
}

// -- logging out

void FacebookManager::LogOut() { Network().Logout(); }

void FacebookManager::CancelLogin() {
    Initialize();
    Network().Logout();
}

void FacebookManager::Initialize() {
    m_facebookEmail.clear();
    m_facebookName.clear();
    m_facebookLastName.clear();
    m_isFacebookCheck = m_isFriendListLoaded = false;
    m_appFriend.clear();
    m_invitableFriend.clear();
    m_dictFeedDayToFriend.clear();
    // Called after the fields above are cleared, so the completion finds no names or friends of
    // the old user in them. DeleteUserID runs after it.
    std::exchange(m_loginCompleteDelegate, {})(false);
    DeleteUserID();
}

// Keeps the loaded names and friends, unlike CancelLogin, and reports success to the waiting
// completion once.
void FacebookManager::OkLogin() {
    m_isFacebookCheck = false;
    std::exchange(m_loginCompleteDelegate, {})(true);
}

void FacebookManager::WebLogin(const std::string&) {
    Screens().SetInputDefenceBlackBack(true, 0, DARKEN_DELAY);
    m_isFriendListLoaded = false;
    m_appFriend.clear();
    m_invitableFriend.clear();
}

void FacebookManager::SwitchAccount() {
    // Limited to LONGEST_WAIT, so a missing answer can't block the screen for good.
    Screens().SetInputDefenceBlackBack(true, LONGEST_WAIT, DARKEN_DELAY);
    AccountManager::Instance().SwitchAccount();
}

void FacebookManager::SwitchAccountCallback(bool, int, const std::string&) { Screens().CloseTouchDefence(); }

void FacebookManager::FacebookDataRefresh() {
    // Requests the names first: the player may have changed them since the game started.
    GetUserName(FacebookID(), {this, [this](bool, std::string) {
                                   // The lambda captures this, so the names are read when the
                                   // answer is there, not when the request is made. Its first
                                   // argument is ignored.
                                   Load_UserId();
                                   QueltoNetwork::Instance().UpdatePrivacyInfoReq(m_facebookName, m_facebookLastName);
                               }});
}
