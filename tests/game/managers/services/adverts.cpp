// Videos for a reward: screens, music and rewards, also if the advert network fails.
#include "game/managers/services/ads_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/panel_common_popup.h"
#include "services/services.h"
#include "tests/game/popup_world.h"
#include "ui/texts.h"

namespace {

// Follows a reward video from the request to its end, including cancelled, failed and unreported
// ones. WatchVideo asks the manager for a video whose callback counts the rewards, and the
// simulated advert service decides the outcome. Its result and the manager's time limits take
// effect while world.Run advances the time. While a video plays, input is blocked and the music is
// off, so the tests also check that both are restored.
struct Videos : testing::Test {
    Videos() {
        AudioManager::Instance().Init();
        world.services->On("adverts.Show").delaySeconds = 0;
    }
    void WatchVideo() {
        AdsManager::Instance().Show({nullptr, [this] { ++rewardCount; }});
    }
    std::string NoticeText() {
        const Ref<PanelCommonPopup> popup = UIPopupPanelManager::Instance().panelCommonPopup();
        return popup && popup->IsActive() ? popup->m_NoticeLabel->text : "";
    }
    bool IsMusicOn() { return AudioManager::Instance().IsOnAudioType(AudioType::BGM); }
    PopupWorld world;
    int rewardCount = 0;
};

TEST_F(Videos, EarnTheirRewardWhenWatched) {
    world.services->On("adverts.Show").next = {Outcome::Success};
    // The outcomes in next are used up first and otherwise applies afterwards, so a second video
    // would fail and show a notice.
    world.services->On("adverts.Show").otherwise = Outcome::Failed;  // no other video is available
    WatchVideo();
    WatchVideo();  // ignored: one video at a time
    EXPECT_TRUE(AdsManager::Instance().IsShowing());
    EXPECT_TRUE(UIPopupPanelManager::IsActiveInputDefence());
    EXPECT_FALSE(IsMusicOn());
    world.Run(0.1f);
    EXPECT_EQ(rewardCount, 1);
    EXPECT_TRUE(IsMusicOn());
    EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
    EXPECT_TRUE(AdsManager::Instance().IsShowing());  // until the server has answered the request for the reward
    world.Run(21);
    EXPECT_FALSE(AdsManager::Instance().IsShowing());  // the time for the answer has passed
    EXPECT_EQ(NoticeText(), "");
    // A single recorded call confirms that the second request never reached the advert service.
    EXPECT_EQ(std::ranges::count(world.services->calls, "adverts.Show DefaultRewardedVideo"), 1);
}

TEST_F(Videos, MayEarnTheirRewardShortlyAfterTheEnd) {
    // With an hour's delay the service does not report by itself, so the test controls the order
    // of closing and reward.
    world.services->On("adverts.Show").delaySeconds = 3600;
    WatchVideo();
    Services::Get().adverts->Closed();
    world.Run(0.5f);
    Services::Get().adverts->Rewarded("DefaultRewardedVideo");
    // Gives a notice about a missing reward enough time to appear, in case the late reward did not
    // prevent it.
    world.Run(2);
    EXPECT_EQ(rewardCount, 1);
    EXPECT_EQ(NoticeText(), "");
}

TEST_F(Videos, DoNotBlockTheNextIfTheirEndIsNotReported) {
    world.services->On("adverts.Show").delaySeconds = 3600;
    WatchVideo();
    // Two minutes and a second without a report are enough for the manager to give up and release
    // the input.
    world.Run(121);
    EXPECT_FALSE(AdsManager::Instance().IsShowing());
    EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
    world.services->On("adverts.Show").delaySeconds = 0;
    WatchVideo();
    world.Run(0.1f);
    EXPECT_EQ(rewardCount, 1);
}

TEST_F(Videos, EarnNothingIfClosedEarlyOrFailed) {
    for (const Outcome outcome : {Outcome::Cancelled, Outcome::Failed}) {
        world.services->On("adverts.Show").next = {outcome};
        WatchVideo();
        // The notice may come with a delay, because a reward can still arrive shortly after the
        // video has closed.
        world.Run(1.2f);
        EXPECT_EQ(rewardCount, 0);
        EXPECT_EQ(NoticeText(), Texts::Translate("ErrorAdViewText_Desc"));
        EXPECT_TRUE(IsMusicOn());
        EXPECT_FALSE(AdsManager::Instance().IsShowing());
        // Otherwise the next round could read this notice instead of its own.
        UIPopupPanelManager::Instance().ClosePopup();
        world.Run(0.1f);
    }
    world.services->On("adverts.Show").otherwise = Outcome::Failed;  // no video is available
    WatchVideo();
    // No time passes in between: a missing video must be reported immediately, and with another
    // text than a failed one.
    EXPECT_EQ(NoticeText(), Texts::Translate("CommonMsgNoAD"));
}

}  // namespace
