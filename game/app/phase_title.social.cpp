// The title's states for the social network: its start, the link with the game account, an expired login, friends.
#include "game/app/phase_title.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"

static FacebookManager& Facebook() { return FacebookManager::Instance(); }

// If Init returns false, the title moves on at once. Otherwise the state ends when
// FacebookInitComplete is called.
void PhaseTitle::FacebookInit() {
    if (!Facebook().Init({this, &PhaseTitle::FacebookInitComplete})) NextState();
}

void PhaseTitle::FacebookLogin() {
    m_facebookLoginCheck = false;
    if (Facebook().IsLoggedIn())
        Facebook().Login({this, &PhaseTitle::FacebookLoginCallback});
    else
        m_bNextState = true;
}

void PhaseTitle::FacebookLoginUpdate() {
    if (AccountManager::Instance().IsFacebookLogin()) return NextState();
    if (!Facebook().IsLoggedIn()) return UpdateNextState();
    // The exchange returns the old value: the first frame that gets here sends the request, and
    // later frames only check for a timeout. FacebookLogin clears the flag, so the request goes
    // out again when the state is entered again.
    if (std::exchange(m_facebookLoginCheck, true)) return CheckServerTimeout();
    QueltoNetwork& network = QueltoNetwork::Instance();
    // The handler is set before the request is sent, so that an answer finds it in place.
    network.OnSearchInterlockedFacebookPlayerAck.Set(this, &PhaseTitle::OnSearchInterlockedFacebookPlayerAck);
    network.SearchInterlockedFacebookPlayerReq();
}

void PhaseTitle::OnSearchInterlockedFacebookPlayerAck(const CPData_SearchInterlockedFacebookPlayerAck& ack) {
    FacebookManager::AskToLink(
        ack, [this] { FacebookCheckLogin(); }, [this] { FacebookCheckLogOut(); }, [this] { NextState(); });
}

void PhaseTitle::FacebookCheckLogin() {
    AccountManager::Instance().SwitchAccount();
    NextState();
}

void PhaseTitle::FacebookCheckLogOut() {
    Facebook().LogOut();
    NextState();
}

void PhaseTitle::FacebookTokenExpire() {
    m_bNextState = false;
    // Only the value 1 tries a new login; with another value OnReloginFB isn't called at all. If
    // it returns false, the title moves on here. Otherwise OnReloginFBComplete ends the state,
    // whether the login worked or not.
    if (DataManager::GetRefCommonconfigValueToInt("FB_Token_Expire_RetryLogin") != 1 ||
        !Facebook().OnReloginFB({this, &PhaseTitle::OnReloginFBComplete}))
        NextState();
}

void PhaseTitle::FacebookFriend() {
    if (Facebook().IsLoggedIn())
        Facebook().GetFriendList({this, &PhaseTitle::OnFriendList});
    else
        NextState();
}

// The result is ignored: after a failure the list is passed on as it stands, and the title still
// continues.
void PhaseTitle::OnFriendList(bool) {
    QueltoNetwork::Instance().NotifySocialFriendFacebookInfo(Facebook().AppFriendList());
    EndState(State::FACEBOOK_FRIEND);
}
