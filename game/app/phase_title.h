// Starts the game in twelve states: resources, update, social network, login, consents, first data.
//
// It runs from the beginning at each start and after each log-out. A state ends with NextState. If a server fails, a
// notice lets the player try again. If the social network fails, the game continues without it.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "game/connection/result_resource_server.h"
#include "game/content/version_manager.h"
#include "game/foundation/mono_behaviour_object.h"

class PanelTitle;
namespace Quelto::Protocol {
struct CPData_SearchInterlockedFacebookPlayerAck;
}

class PhaseTitle : public MonoBehaviourObject {
public:
    enum class State {
        NONE = -1,
        TITLE_INTRO,
        SERVER_FORCE_SELECT,
        RESOURCE_SERVER_CHECK,
        COMPULSION_UPDATE_APP,
        FACEBOOK_INIT,
        LOBBY_SERVER_CONNECT,
        PRIVACY_POLICY,
        FACEBOOK_LOGIN,
        FACEBOOK_TOKEN_EXPIRE,
        FACEBOOK_FRIEND,
        SETTING_DATA,
        CONNECTED,
        MAX
    };
    using VoidDelegate = void (PhaseTitle::*)();
    struct StateData {
        State state = State::NONE;
        VoidDelegate inDelegate = nullptr, updateDelegate = nullptr, outDelegate = nullptr;
    };

    Ref<PanelTitle> panelTitle;
    FIELDS(panelTitle)

    void PlayTitle();
    void ChangeState(State state);
    void NextState();
    void UpdateNextState();
    const StateData* CurrentStateData() const;  // null before the start

protected:
    void OnWake() override { Init(); }
    void OnStart() override { PlayTitle(); }
    void OnFrame() override;

private:
    void Init();
    void CheckServerTimeout();
    void CheckSocialNetworkTimeout();
    void OfferRetry();
    void EndState(State state);  // ignored if this state has already ended: services may answer late or twice

    void TitleIntro();
    void TitleIntroUpdate() { NextState(); }
    void ServerForceSelect() { NextState(); }
    void ResourceServerCheck();
    void ResourceServerCheckUpdate();
    void OnCheckResourceServer(const CResultResourceServer& result);
    void LoadingResouceFiles();
    void OnDownload(VersionManager::VersionType type, float progress);
    void OnCallbackLocalFileLoad();
    void OnTables(const Bytes& package) { m_tables = package; }
    void OnCallbackResouceLoad(bool isSuccess);
    void CompulsionUpdateApp();
    void CompulsionUpdateAppUpdate();
    void OkClickUpdateApp();
    void LobbyServerConnect();
    void LobbyServerConnectUpdate();
    void ReportFullDisk();
    void CheckPrivacyPolicy() {}
    void CheckPrivacyPolicyUpdate();
    void SettingData();
    void SettingDataUpdate();
    void Connected() {}

    void FacebookInit();
    void FacebookInitComplete() { EndState(State::FACEBOOK_INIT); }
    void FacebookLogin();
    void FacebookLoginUpdate();
    void FacebookLoginCallback(bool) {}
    void OnSearchInterlockedFacebookPlayerAck(const Quelto::Protocol::CPData_SearchInterlockedFacebookPlayerAck& ack);
    void FacebookCheckLogin();
    void FacebookCheckLogOut();
    void FacebookTokenExpire();
    void OnReloginFBComplete(bool) { EndState(State::FACEBOOK_TOKEN_EXPIRE); }
    void FacebookFriend();
    void OnFriendList(bool isSuccess);

    std::vector<StateData> m_stateData;
    int32_t m_currentStataData = int32_t(State::NONE);
    bool m_bNextState = false;
    std::optional<CResultResourceServer> m_resultResourceServer;
    bool m_isLocalFileLoadComplete = false, m_isResouceLoadComplete = false;
    bool m_isResouceLoading = false;  // the resource server has answered; the next frame handles the answer
    float m_downloadProgress = 0;     // 0 to 1
    Bytes m_tables;                   // the downloaded tables, in case the disk is too full to save them
    bool m_isForceUpdateApp = false;
    std::string m_isForceUpdateUrl;
    bool m_facebookLoginCheck = false;
    double m_stateStartTime = 0;  // start of the state, in seconds since the device started
    double m_waitingSince = 0;    // when the server or the social network last answered, in game time
    bool m_isFullDiskReported = false;
};
NAMES(PhaseTitle::State, NONE, TITLE_INTRO, SERVER_FORCE_SELECT, RESOURCE_SERVER_CHECK, COMPULSION_UPDATE_APP,
      FACEBOOK_INIT, LOBBY_SERVER_CONNECT, PRIVACY_POLICY, FACEBOOK_LOGIN, FACEBOOK_TOKEN_EXPIRE, FACEBOOK_FRIEND,
      SETTING_DATA, CONNECTED)
