// State that the stand-ins share: their settings, saved data and pending answers. Only this folder includes it.
#pragma once
#include <chrono>
#include <functional>

#include "services/local.h"
#include "services/services.h"

struct ScheduledNotification {
    int id = 0;
    std::string title, text;
    DateTime dueUtc;
    FIELDS(id, title, text, dueUtc)
};
struct SavedServices {  // contents of saved/services.json
    std::vector<Purchase> purchases;
    std::optional<SocialToken> login;
    std::vector<AchievementState> achievements;
    std::vector<ScheduledNotification> notifications;
    FIELDS(purchases, login, achievements, notifications)
};

class ServiceState {
public:
    ServiceState();
    LocalServices localServices;  // controls the answers, and has the log of calls
    SavedServices savedData;
    bool Save();  // returns false on failure

    template <class... Arguments>
    void LogCall(std::string call, const Arguments&... arguments) {
        ((call.append(" ").append(arguments)), ...);
        localServices.calls.push_back(std::move(call));
    }
    // Returns the outcome of a call that answers at once.
    Outcome NextOutcome(std::string_view operation);
    // Calls `answer` after the delay in the operation's script. The outcome is chosen now, in the order of the calls.
    void AnswerLater(std::string_view operation, std::function<void(Outcome)> answer);
    template <class T>
    Pending<T> PendingAnswer(std::string_view operation, std::function<T(Outcome)> answer) {
        Promise<T> promise;
        AnswerLater(operation, [promise, answer](Outcome outcome) mutable { promise.Finish(answer(outcome)); });
        return promise.Get();
    }
    OutcomeScript* FindScript(std::string_view operation);  // null if the operation has no script

    // Starts a desktop program, without a shell, and doesn't wait for it. Returns false if the program is missing.
    static bool StartProgram(std::vector<std::string> command);

    void Run();                                 // called by each MainThreadQueue::Run
    std::function<void()> updateNotifications;  // sends the push token and shows due notifications

private:
    using Clock = std::chrono::steady_clock;
    struct DelayedAnswer {
        Clock::time_point time;
        std::function<void()> answer;
    };
    std::vector<DelayedAnswer> m_delayedAnswers;  // sorted by time
};

std::unique_ptr<Store> MakeLocalStore(ServiceState& state, const Services::PriceList& prices);
std::unique_ptr<SocialNetwork> MakeLocalSocialNetwork(ServiceState& state);
std::unique_ptr<Adverts> MakeLocalAdverts(ServiceState& state);
std::unique_ptr<Attribution> MakeLocalAttribution(ServiceState& state);
std::unique_ptr<GameServices> MakeLocalGameServices(ServiceState& state, const Services::AchievementScreen& screen);
std::unique_ptr<Notifications> MakeLocalNotifications(ServiceState& state, const bool& mayUseDesktop);
std::unique_ptr<Handset> MakeLocalHandset(ServiceState& state, const Services::DatePicker& picker,
                                          const bool& mayUseDesktop);
