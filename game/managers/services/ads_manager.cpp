#include "game/managers/services/ads_manager.h"

#include "game/managers/services/service_settings.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "services/services.h"
#include "ui/texts.h"
#include "world/object.h"
#include "world/world.h"

COMPONENT(AdsManager, Component)

static constexpr const char *TARGETED_VIDEO = "TargetedAd", *ORDINARY_VIDEO = "DefaultRewardedVideo";
static constexpr float LATE_REWARD_SECONDS = 1;      // a reward may be reported this long after the video was closed
static constexpr float LONGEST_VIDEO_SECONDS = 120;  // longer videos count as failed
static constexpr float REWARD_ANSWER_SECONDS = 20;   // longest wait for the server's answer to a reward

static Ref<AdsManager> s_instance;
static Adverts& AdNetwork() { return *Services::Get().adverts; }

Ref<AdsManager> AdsManager::Instance_noneCreate() {
    if (!s_instance) s_instance = World::Current().Find<AdsManager>();
    return s_instance;
}

AdsManager& AdsManager::Instance() {
    if (!Instance_noneCreate()) s_instance = Object::Create("_AdsManager")->Add<AdsManager>();
    return *s_instance;
}

// Subscribes before OnStart, since the caller that creates this manager may show the first video at once.
void AdsManager::OnWake() {
    AdNetwork().CheckIntegration();
    AdNetwork().Initialise(ServiceSettings::Get().advertKey);
    AdNetwork().TrackNetworkState(true);
    World::Current().OnPause.Add(this, [](bool isPaused) { AdNetwork().OnPause(isPaused); });
    AdNetwork().Rewarded.Add(this, &AdsManager::RewardedVideoAdRewardedEvent);
    AdNetwork().Closed.Add(this, &AdsManager::RewardedVideoAdClosedEvent);
    AdNetwork().ShowFailed.Add(this, &AdsManager::RewardedVideoAdShowFailedEvent);
}

void AdsManager::OnDestroy() {
    if (Ref<AudioManager> audio = World::Current().Find<AudioManager>(); audio && m_bClose) audio->BGMOnOff(m_hadMusic);
}

void AdsManager::SetGDPR(bool isEnabled) { AdNetwork().SetConsent(isEnabled); }

void AdsManager::Show(Callback<> rewardAction) {
    if (AskForConsent(rewardAction)) return;
    if (m_bClose) return;  // must come first: while a video is shown, the network may have no other one
    if (!AdNetwork().IsAvailable()) {
        m_isShowingVideo = false;
        return ShowFailure("CommonMsgNoAD");
    }
    UIPopupPanelManager::Instance().OpenTouchDefence(LONGEST_VIDEO_SECONDS + 1);
    m_action = std::move(rewardAction);
    m_bClose = m_isShowingVideo = true;
    Stop("Settle");
    m_hadMusic = AudioManager::Instance().IsOnAudioType(AudioType::BGM);
    AudioManager::Instance().BGMOnOff(false);
    const bool isTargeted = AccountManager::Instance().IsAllowTargetedAd();
    if (isTargeted) AdNetwork().SetSegment(TARGETED_VIDEO);
    Restart("RewardVideoClose", After(LONGEST_VIDEO_SECONDS, [this] { RewardedVideoAdShowFailedEvent(); }));
    AdNetwork().Show(isTargeted ? TARGETED_VIDEO : ORDINARY_VIDEO);
}

// Returns true if the player is asked first. The popup then calls Show again.
bool AdsManager::AskForConsent(const Callback<>& rewardAction) {
    const AccountManager& account = AccountManager::Instance();
    if (!account.IsEnablePrivacyPolicy() || !account.IsCheckPrivacyPolicy() || account.IsUnder16() ||
        account.IsEnterTargetedAdEntryPoint())
        return false;
    return LobbyScreens::Get().AskToAllowTargetedAds(rewardAction);
}

void AdsManager::EndVideo() {
    m_bClose = false;
    Stop("RewardVideoClose");
    UIPopupPanelManager::Instance().CloseTouchDefence();
    AudioManager::Instance().BGMOnOff(m_hadMusic);
}

void AdsManager::ShowFailure(const char* term) {
    UIPopupPanelManager& screens = UIPopupPanelManager::Instance();
    screens.CloseTouchDefence();
    screens.SetNoticePopup(Texts::Translate(term), NoticeType::None, NoticeButtonType::Ok);
}

// IsShowing stays true until a RewardAdAck or RewardVideoAdsAck arrives, at most REWARD_ANSWER_SECONDS.
void AdsManager::RewardedVideoAdRewardedEvent() {
    if (!m_bClose) return;
    EndVideo();
    Restart("Settle", After(REWARD_ANSWER_SECONDS, [this] { m_isShowingVideo = false; }));
    std::exchange(m_action, {})();
}

void AdsManager::RewardedVideoAdClosedEvent() {
    Stop("RewardVideoClose");
    if (!m_bClose) return;  // the video has already earned its reward or failed
    Restart("RewardVideoClose", After(LATE_REWARD_SECONDS, [this] { RewardedVideoAdShowFailedEvent(); }));
}

void AdsManager::RewardedVideoAdShowFailedEvent() {
    m_action = {};
    m_isShowingVideo = false;
    EndVideo();
    ShowFailure("ErrorAdViewText_Desc");
}
