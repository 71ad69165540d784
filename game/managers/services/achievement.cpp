/*
 * Sends the player's trophies and kills to the game services as progress in per cent. A successful
 * sign-in runs LoggedIn, which requests the known progress and reports the account's current
 * figures. The arena, trophy and kill checks end in ReportAchievement, which needs the names
 * loaded by OnAwake and skips achievements in m_completedAchievements. Answers from the services
 * arrive through callbacks and update the stored progress.
 */
#include "game/managers/services/achievement.h"

#include <algorithm>

#include "game/managers/services/service_settings.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/preferences.h"
#include "services/services.h"
#include "ui/texts.h"

COMPONENT(Achievement, Component)

static constexpr const char* Logged = "gamecenterlogin";
static constexpr double NEARLY_COMPLETE = 99.9;  // per cent

static GameServices& GameService() { return *Services::Get().gameServices; }

void Achievement::OnAwake() {
    Host()->SurviveSceneChange();
    for (const AchievementName& achievement : ServiceSettings::Get().achievements)
        m_dicAchievementAOS[achievement.name] = achievement.id;
}

bool Achievement::IsLoggedIn() const { return Preferences::GetInt(Logged) == 1; }

void Achievement::Login() {
    if (IsLoggedIn()) SignIn([] {});
}

// After a failed sign-in nothing changes here: the saved flag keeps its value and the continuation
// is dropped.
void Achievement::SignIn(std::function<void()> then) {
    GameService().SignIn().Finished().Add(this, [this, then = std::move(then)](const bool& isSuccess) {
        if (!isSuccess) return;
        LoggedIn();
        then();
    });
}

void Achievement::LoggedIn() {
    LoadAchievements();
    // Saved before the event is raised, so listeners of actionLogin already get true from
    // IsLoggedIn.
    Preferences::Set(Logged, 1);
    actionLogin();
}

void Achievement::ShowAchievement() {
    if (!GameService().IsSignedIn()) return SignIn([] { GameService().ShowAchievements(); });
    LoadAchievements();
    GameService().ShowAchievements();
}

void Achievement::ShowCompletedCount(const std::vector<AchievementState>& achievements) {
    const auto count = std::ranges::count(achievements, true, &AchievementState::completed);
    UIPopupPanelManager::Instance().SetNoticePopup(Texts::Translate("ProfileAwardsWon", count),
                                                   Texts::Translate("ProfileAwards"), NoticeType::None,
                                                   NoticeButtonType::Ok);
}

void Achievement::LoadAchievements() {
    GameService().Achievements().Finished().Add(this, [this](const std::vector<AchievementState>& achievements) {
        for (const AchievementState& achievement : achievements) {
            m_dicAchievement[achievement.id] = achievement.percent;
            if (achievement.completed &&
                std::ranges::find(m_completedAchievements, achievement.id) == m_completedAchievements.end())
                m_completedAchievements.push_back(achievement.id);
        }
    });
    LoginCheckAchievement();
}

void Achievement::LoginCheckAchievement() {
    for (const CArenaRecordInfo& record : AccountManager::Instance().ArenaRecordInfos)
        ArenaMaster(record.ArenaID, record.Trophy);
    CheckAchievement();
}

void Achievement::CheckAchievement() {
    TrophyMaster();
    TheHunter();
}

bool Achievement::ReportAchievement(const std::string& name, double percent) {
    if (!GameService().IsSignedIn()) return false;
    const auto found = m_dicAchievementAOS.find(name);
    if (found == m_dicAchievementAOS.end()) return false;
    const std::string id = found->second;
    if (std::ranges::find(m_completedAchievements, id) != m_completedAchievements.end()) return false;
    // Also caps progress above the goal: 120 trophies for a goal of 50 give 240, sent as 100.
    if (percent > NEARLY_COMPLETE) percent = 100;
    // Progress is stored after the services confirm it. The lambda copies id and percent because
    // the answer can arrive after this method has returned.
    GameService().Report(id, percent).Finished().Add(this, [this, id, percent](const bool& isSuccess) {
        if (isSuccess) m_dicAchievement[id] = percent;
    });
    return true;
}

void Achievement::ArenaMaster(int arenaID, int trophies) {
    // Arena 103 gives number 3 and a goal of 150 trophies, so 75 trophies report 50 per cent.
    // Arena 106 gives 6 and reports nothing.
    const int number = arenaID % 100;  // the first arena is 101
    if (number >= 1 && number <= 5)
        ReportAchievement("Arena_Master_" + std::to_string(number), GetPercent(trophies, 50 * number));
}

// Reports progress for the first achievement of the chain that is not marked as completed yet.
void Achievement::ReportNextLevel(const std::string& namePrefix, int64_t score, int scorePerLevel, int levelCount) {
    // With 120 kills and steps of 50, the first goals are 50, 100 and 150. If two are marked as
    // completed, ReportAchievement refuses them and the third is sent at 80 per cent. While signed
    // out, it refuses every level and the loop sends nothing.
    for (int n = 1; n <= levelCount; ++n)
        if (ReportAchievement(namePrefix + std::to_string(n), GetPercent(score, scorePerLevel * n))) return;
}

void Achievement::TrophyMaster() { ReportNextLevel("My_Precious_", AccountManager::Instance().TotalTrophy, 30, 10); }
void Achievement::TheHunter() { ReportNextLevel("The_Hunter_", AccountManager::Instance().TotalKillCount, 50, 5); }
