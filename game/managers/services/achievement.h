// Reports what the player has reached to the store's game services.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/event.h"
#include "game/foundation/mono_singleton.h"

class Achievement : public MonoSingleton<Achievement> {
public:
    Event<> actionLogin;  // after each successful sign-in

    void Login();             // silently, once the player has signed in on this installation
    bool IsLoggedIn() const;  // has signed in on this installation
    void ShowAchievement();   // the services' own screen, after signing in where needed
    void LoadAchievements();
    void LoginCheckAchievement();                                     // reports all that the account's records show
    bool ReportAchievement(const std::string& name, double percent);  // true: a report was sent
    void ArenaMaster(int arenaID, int trophies);
    void TrophyMaster();  // of the account's totals, as the next one
    void TheHunter();
    void CheckAchievement();
    static double GetPercent(int64_t count, int64_t max) { return double(count) / double(max) * 100; }

protected:
    void OnAwake() override;

private:
    void SignIn(std::function<void()> then);
    void LoggedIn();
    void ReportNext(const std::string& chain, int64_t total, int step, int count);

    std::map<std::string, double> m_dicAchievement;  // per cent by id
    std::vector<std::string> m_completedAchievements;
    std::map<std::string, std::string> m_dicAchievementAOS;  // id by name
};
