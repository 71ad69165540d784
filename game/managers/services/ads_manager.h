// Videos that are watched for a reward.
#pragma once
#include "core/event.h"
#include "world/component.h"

class AdsManager : public Component {
public:
    static AdsManager& Instance();  // one a scene
    static Ref<AdsManager> Instance_noneCreate();
    void Init() {}  // the caller's Instance() has made it
    void Initialize() {}

    // Asks for a consent where it is due, plays a video, and runs the action when the video has earned its reward. What
    // else can happen is told to the player, and the action is dropped.
    void Show(Callback<> rewardAction);
    void SetGDPR(bool isEnabled);
    bool IsShowing() const { return m_isShowing; }  // a video runs, or the server has not yet settled its reward
    void IsShowing(bool value) { m_isShowing = value; }

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    bool AskForConsent(const Callback<>& rewardAction);
    void EndVideo();
    void Refuse(const char* term);
    void RewardedVideoAdRewardedEvent();
    void RewardedVideoAdClosedEvent();
    void RewardedVideoAdShowFailedEvent();

    bool m_bClose = false;  // a video has been started and has not yet earned its reward
    bool m_isShowing = false, m_hadMusic = true;
    Callback<> m_action;
};
