// Achievements, attribution, push token, vibration, permissions.
#include "services/services.h"
#include "core/text.h"
#include "game/connection/network_manager.h"
#include "game/managers/services/achievement.h"
#include "game/managers/services/ad_just_manager.h"
#include "game/managers/services/app_utility.h"
#include "game/managers/services/gcm_manager.h"
#include "game/managers/services/permission_manager.h"
#include "game/managers/services/vibrator_manager.h"
#include "game/managers/state/account_manager.h"
#include "io/preferences.h"
#include "tests/game/lobby_world.h"

namespace {

// Tests the game's use of device and platform services, which are replaced by local ones that
// record each call as text. Most tests trigger a manager, let world.Run deliver pending answers
// and then compare the recorded arguments. Achievements use a separate recorder, because their
// reports depend on the states that the service returns. Several managers remember on the device
// what they have already done, so the order of the steps within a test matters.
struct ExternalServices : testing::Test {
    std::vector<std::string> TakeArguments(std::string_view beginning) {
        std::vector<std::string> arguments;
        // Empties the whole record, including calls that do not match. Two kinds of calls can
        // therefore not be taken one after the other from the same record.
        for (const std::string& call : std::exchange(world.services->calls, {}))
            if (call.starts_with(beginning)) arguments.push_back(call.substr(beginning.size()));
        return arguments;
    }
    LobbyWorld world;
};

// Game services that record the reported achievements.
class RecordingGameServices : public GameServices {
public:
    bool IsSignedIn() const override { return isSignedIn; }
    // The assignment is intended: it signs the player in and answers true in one step.
    Pending<bool> SignIn() override { return Answer(isSignedIn = true); }
    Pending<std::vector<AchievementState>> Achievements() override { return Answer(achievementStates); }
    Pending<bool> Report(const std::string& id, double percent) override {
        // Keeps one decimal at most and drops it if it is zero, so 75 is recorded as "75" and
        // 99.95 as "100".
        progressReports.push_back(id + Format(" {0:0.#}", percent));
        return Answer(true);
    }
    void ShowAchievements() override { ++showAchievementsCallCount; }
    template <class T>
    static Pending<T> Answer(T value) {
        Promise<T> promise;
        // The promise is finished before it is handed out, so callers receive an answer that is
        // already complete.
        promise.Finish(std::move(value));
        return promise.Get();
    }
    bool isSignedIn = false;
    int showAchievementsCallCount = 0;
    std::vector<AchievementState> achievementStates;
    std::vector<std::string> progressReports;
};

TEST_F(ExternalServices, AchievementChainsAreReportedStepByStep) {
    auto newServices = std::make_unique<RecordingGameServices>();
    // Taken before the move below, which hands ownership to Services. The reference stays valid
    // until gameServices is replaced.
    RecordingGameServices& recorder = *newServices;
    Services::Get().gameServices = std::move(newServices);
    Achievement& achievement = Achievement::Instance();
    AccountManager::Instance().TotalTrophy = 45;
    achievement.Login();  // does nothing before the first sign-in on this installation
    achievement.TrophyMaster();
    EXPECT_FALSE(recorder.isSignedIn);
    EXPECT_EQ(recorder.progressReports.size(), 0u);

    achievement.ShowAchievement();
    world.Run(0.1f);
    EXPECT_EQ(recorder.showAchievementsCallCount, 1);
    EXPECT_TRUE(achievement.IsLoggedIn());
    const std::string firstID = "Uf2V1KJzjC2HrRG2Ck", secondID = "l5DA6sUdc38sFvt0Bz";
    EXPECT_EQ(recorder.progressReports[0], firstID + " 100");

    // Marks the first step as completed. The same 45 trophies must then count for the second one,
    // which they fill to 75 percent.
    recorder.achievementStates = {{firstID, 100, true}};
    achievement.LoadAchievements();
    world.Run(0.1f);
    recorder.progressReports.clear();
    achievement.TrophyMaster();
    achievement.ArenaMaster(102, 50);
    // Only one of the two arena calls leads to a report, so these four calls produce three
    // entries.
    achievement.ArenaMaster(106, 50);
    achievement.ReportAchievement("The_Hunter_1", 99.95);
    EXPECT_EQ(recorder.progressReports,
              (std::vector<std::string>{secondID + " 75", "slhPwSONxSoA6gSfxk 50", "fKZAl7tPU0QOwR9fos 100"}));
}

TEST_F(ExternalServices, ReturningPlayersAreReportedOncePerInstallation) {
    EXPECT_FALSE(AdJustManager::Instance());
    Ref<AdJustManager> manager = Object::Create("attribution")->Add<AdJustManager>();
    ASSERT_EQ(AdJustManager::Instance(), manager);
    // Simulates a login with an account of the given age. Both checks run every time, as each has
    // to decide by itself whether its event is due.
    const auto eventsAtLogin = [&](double accountAgeHours) {
        const DateTime creationTime =
            CNetworkManager::Instance().ServerTime() - TimeSpan::OfSeconds(accountAgeHours * 3600);
        manager->AJDayOne(creationTime);
        manager->AJDaySeven(creationTime);
        return TakeArguments("attribution.Track ");
    };
    // An account without a creation time must not count as very old. An event sent here would turn
    // up in the next line, which expects none.
    manager->AJDayOne({});
    EXPECT_EQ(eventsAtLogin(23).size(), 0u);
    EXPECT_EQ(eventsAtLogin(24), std::vector<std::string>{"6g67f9"});
    // 200 hours are more than seven days (168 hours). The day-one event is also due by age but was
    // sent at 24 hours, so only the other one appears.
    EXPECT_EQ(eventsAtLogin(200), std::vector<std::string>{"ubjxuc"});
    EXPECT_EQ(eventsAtLogin(200).size(), 0u);

    manager->AJRevenue(4.99, "com.norqgames.quelto.cash_500");
    manager->AJRevenue(1, "cash_100");
    // Prices always have two decimals, and only the last part of a product name is reported. A
    // name without dots stays as it is.
    EXPECT_EQ(TakeArguments("attribution.Track "),
              (std::vector<std::string>{"17ijfv 4.99 cash_500", "17ijfv 1.00 cash_100"}));
}

TEST_F(ExternalServices, ThePushTokenIsSaved) {
    EXPECT_EQ(GCMManager::SaveRegisterId(), "");
    Object::Create("push")->Add<GCMManager>();
    world.services->On("notifications.Token");
    world.Run(0.1f);
    EXPECT_EQ(GCMManager::SaveRegisterId(), "practice");
    // A renewed token replaces the saved one at once, without any time passing.
    Services::Get().notifications->TokenReceived("renewed");
    EXPECT_EQ(GCMManager::SaveRegisterId(), "renewed");
}

TEST_F(ExternalServices, ThePlayerCanSwitchVibrationsOff) {
    VibratorManager::PlayImpactLight();
    VibratorManager::PlayNotificationSuccess();
    EXPECT_EQ(TakeArguments("handset.Vibrate "), (std::vector<std::string>{"0 300", "150 50 150 50"}));
    // The key has to match the one the manager reads letter for letter. With any other spelling,
    // vibration would stay on.
    Preferences::Set("VIBRATAION", 0);
    VibratorManager::PlaySelect();
    EXPECT_EQ(TakeArguments("handset.Vibrate ").size(), 0u);
}

TEST_F(ExternalServices, OnlyTheLatestPermissionRequestIsAnswered) {
    std::string answers;
    const auto answerRecorder = [&](const char* word) {
        // The word is copied because the outer lambda's parameter is gone when the callback runs,
        // whereas answers lives until the end of the test.
        return Callback<>(nullptr, [&answers, word] { answers += word; });
    };
    using enum PermissionManager::AndroidPermission;
    PermissionManager::RequestPremission(CAMERA, answerRecorder("first"), {});
    PermissionManager::ShowDialogPremission(READ_SMS, "Why", 500, answerRecorder("yes"), answerRecorder("no"));
    world.Run(0.1f);
    // The second request replaced the callbacks of the first before any answer came, so "first" is
    // never added, although both questions reached the device.
    EXPECT_EQ(answers, "yes");
    // The callbacks are used up by one answer, so another permission event must not repeat them.
    PermissionManager::OnPermit();
    EXPECT_EQ(answers, "yes");
    EXPECT_EQ(TakeArguments("handset.AskPermission "),
              (std::vector<std::string>{"android.permission.CAMERA", "android.permission.READ_SMS"}));
    world.services->On("handset.AskPermission").otherwise = Outcome::Failed;
    PermissionManager::RequestPremission(CAMERA, answerRecorder("yes"), {});
    world.Run(0.1f);
    // A refused permission must not run the success callback, and the empty callback for refusals
    // has to be tolerated.
    EXPECT_EQ(answers, "yes");
}

TEST_F(ExternalServices, TextsAreSharedOnlyWithInstalledApps) {
    EXPECT_FALSE(AppUtility::WhatsAppOpenURL("https://127.0.0.1"));
    // Opening the address fails without the app, but sharing text still works through the device's
    // own function, as the recorded call shows.
    EXPECT_TRUE(AppUtility::ShareWhatsappText("", "Subject", "Text"));
    EXPECT_EQ(TakeArguments("handset.ShareText").size(), 1u);
}

}  // namespace
