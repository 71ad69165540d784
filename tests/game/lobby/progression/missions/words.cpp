// Tests that long German words and numbers in the millions fit into the layouts.
#include "core/flag.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/lobby/progression/missions/panel_mission_trophy_popup.h"
#include "game/lobby/progression/missions/panel_mission_trophy_reward_popup.h"
#include "game/lobby/progression/missions/panel_video_ad_popup.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/open_popup.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

// Opens popups in German with large numbers and checks that no text has to shrink too far. The
// fixture sets the language, opens the home screen and delivers the money, trophies, missions,
// chests and equipment that the popups show. Each test opens one popup and hands it to
// ExpectTextsFit, which measures the shown labels and takes a picture. State that no message
// brings is set by the test before it opens the popup.
struct LongWords : testing::Test {
    HomeWorld home;

    LongWords() {
        home.AddInstalledBundles();
        EXPECT_TRUE(Texts::SetLanguage("German"));
        home.Open();
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1234567, .Cash = 123456});
        home.Deliver(CPData_NotifyTrophyCollectInfo{.TrohpyCollectCount = 1234567});
        // `requiredItemID` goes into RandomID, the item a mission asks for. It is 0 for the helmet
        // mission, which names no item.
        const auto mission = [](int64_t id, EMissionType type, int32_t requiredItemID, EMissionState state) {
            return CMissionInfo{.ID = id, .Type = type, .State = state, .RandomID = requiredItemID};
        };
        home.Deliver(CPData_NotifyDailyMissionInfo{
            .DailyMission = CDailyMissionInfo{
                .NextRefreshTime = home.now + TimeSpan::OfSeconds(86000),
                .Missions = {mission(112, EMissionType::UseWeapon, CROSSBOW, EMissionState::Progress),
                             mission(82, EMissionType::UseHelmetGrade, 0, EMissionState::Progress)}}});
        home.Deliver(CPData_NotifyFreeChestInfo{.ChanceCnt = 2});
        home.Deliver(CPData_NotifyKillChestInfo{.DailyChanceCnt = 1, .KillCnt = 9, .ChestID = 4});
        home.Deliver(CPData_NotifyEquipInfo{
            .Equips = {{.ID = BUGGY, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle}}});
    }
    // The language outlives the fixture, so tests that run later would otherwise find German
    // texts.
    ~LongWords() override { EXPECT_TRUE(Texts::SetLanguage("English")); }

    template <class Panel>
    void ExpectTextsFit(const std::string& pictureName) {
        home.Run(2);
        const Ref<Panel> popup = PrefabManager::Shown<Panel>();
        ASSERT_TRUE(popup);
        // A label shrinks its font when the text is too long. It may go down to 60% of its set
        // size, so a label of size 40 must still show at least 24. Hidden labels don't count.
        for (const Ref<Label>& label : popup->Host()->template AllBelow<Label>(ONLY_SHOWN))
            EXPECT_GE(label->ShownFontSize(), label->size * 0.6f) << label->text;
        // The models have to be there before the picture is taken, or it would show gaps in their
        // place.
        WaitForModels(*home.world);
        Look(*home.world, pictureName);
    }
};

TEST_F(LongWords, FitInTheMissionPopup) {
    OpenPopupSilently<PanelMissionPopup>();
    ExpectTextsFit<PanelMissionPopup>("german-missions");
}
TEST_F(LongWords, FitOnTheTrophyRoad) {
    OpenPopupSilently<PanelMissionTrophyPopup>();
    ExpectTextsFit<PanelMissionTrophyPopup>("german-road");
}
TEST_F(LongWords, FitInTheTrophyRewardPopup) {
    // This popup gets its item and its number through Init, not from the messages that the fixture
    // delivered.
    OpenPopupSilently<PanelMissionTrophyRewardPopup>(
        [](PanelMissionTrophyRewardPopup& popup) { popup.Init(CROSSBOW, 1234567, {}); });
    ExpectTextsFit<PanelMissionTrophyRewardPopup>("german-reward");
}
TEST_F(LongWords, FitInTheVideoRewardPopup) {
    // Arena 103 selects the third layout. The popup reads these values from the account, so they
    // must be set before it opens.
    AccountManager::Instance().VideoRewardArenaID = 103;
    AccountManager::Instance().VideoRewardCount = 8;
    AccountManager::Instance().VideoRewardResetTime = home.now + TimeSpan::OfSeconds(86000);
    OpenPopupSilently<PanelVideoAdPopup>();
    ExpectTextsFit<PanelVideoAdPopup>("german-ladder");
}
