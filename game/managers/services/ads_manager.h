// Plays videos that players watch for a reward.
#pragma once
#include "core/event.h"
#include "world/component.h"

class AdsManager : public Component {
public:
    static AdsManager& Instance();  // created once per scene
    static Ref<AdsManager> Instance_noneCreate();
    void Init() {}  // empty, since Instance() has already created the manager
    void Initialize() {}

    // Asks for consent if needed, plays a video, and runs the action when the video has earned its reward. If the video
    // fails, the player sees a notice and the action is dropped.
    void Show(Callback<> rewardAction);
    void SetGDPR(bool isEnabled);
    bool IsShowing() const { return m_isShowingVideo; }  // a video is playing, or its reward may still be pending
    void IsShowing(bool value) { m_isShowingVideo = value; }

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    bool AskForConsent(const Callback<>& rewardAction);
    void EndVideo();
    void ShowFailure(const char* term);
    void RewardedVideoAdRewardedEvent();
    void RewardedVideoAdClosedEvent();
    void RewardedVideoAdShowFailedEvent();

    bool m_bClose = false;  // a video was started, and has neither earned its reward nor failed
    bool m_isShowingVideo = false, m_hadMusic = true;
    Callback<> m_action;
};
