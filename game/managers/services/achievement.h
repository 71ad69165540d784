// Reports achievements to the store's game services.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/event.h"
#include "game/foundation/mono_singleton.h"

struct AchievementState;

class Achievement : public MonoSingleton<Achievement> {
public:
    Event<> actionLogin;  // raised after each successful sign-in

    void Login();             // signs in again, if the player has signed in before
    bool IsLoggedIn() const;  // the player has signed in on this installation before
    void ShowAchievement();   // opens the services' own screen, after signing in if needed
    // Shows a notice, for game services without a screen of their own.
    static void ShowCompletedCount(const std::vector<AchievementState>& achievements);
    void LoadAchievements();
    void LoginCheckAchievement();                                     // reports trophies and kills of the account
    bool ReportAchievement(const std::string& name, double percent);  // true if a report was sent
    void ArenaMaster(int arenaID, int trophies);
    void TrophyMaster();  // reports the account's number of trophies
    void TheHunter();     // reports the account's number of kills
    void CheckAchievement();
    static double GetPercent(int64_t count, int64_t max) { return double(count) / double(max) * 100; }

protected:
    void OnAwake() override;

private:
    void SignIn(std::function<void()> then);
    void LoggedIn();
    void ReportNextLevel(const std::string& namePrefix, int64_t score, int scorePerLevel, int levelCount);

    std::map<std::string, double> m_dicAchievement;  // progress in per cent by id
    std::vector<std::string> m_completedAchievements;
    std::map<std::string, std::string> m_dicAchievementAOS;  // id by name
};
