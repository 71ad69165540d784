// What the stand-ins share: the record, what outlives the program, and answers that come later. Inside this folder
// only.
#pragma once
#include <chrono>
#include <functional>

#include "services/local.h"
#include "services/services.h"

struct PlannedNotification {
    int id = 0;
    std::string title, text;
    DateTime dueUtc;
    FIELDS(id, title, text, dueUtc)
};
struct ServicesMemory {  // saved/services.json
    std::vector<Purchase> purchases;
    std::optional<SocialToken> login;
    std::vector<AchievementState> achievements;
    std::vector<PlannedNotification> notifications;
    FIELDS(purchases, login, achievements, notifications)
};

class ServiceState {
public:
    ServiceState();
    LocalServices record;
    ServicesMemory memory;
    bool Save();  // false: what the services keep ends with the program

    template <class... Words>
    void Note(std::string call, const Words&... words) {
        ((call.append(" ").append(words)), ...);
        record.calls.push_back(std::move(call));
    }
    // How the next call of an operation that answers at once ends.
    Outcome Decide(std::string_view operation);
    // The script decides now, in the order of the calls; the answer comes after its delay.
    void Answer(std::string_view operation, std::function<void(Outcome)> answer);
    template <class T>
    Pending<T> Ask(std::string_view operation, std::function<T(Outcome)> answer) {
        Promise<T> promise;
        Answer(operation, [promise, answer](Outcome outcome) mutable { promise.Finish(answer(outcome)); });
        return promise.Get();
    }
    Script* Find(std::string_view operation);  // null: none

    // A program of the desktop, on its own. Words are passed as they are, never through a shell. False: there is none.
    static bool RunApart(std::vector<std::string> words);

    void Run();                      // in each MainThreadQueue::Run
    std::function<void()> everyRun;  // of the notifications

private:
    using Clock = std::chrono::steady_clock;
    struct Due {
        Clock::time_point time;
        std::function<void()> answer;
    };
    std::vector<Due> m_due;
};

std::unique_ptr<Store> MakeLocalStore(ServiceState& desk);
std::unique_ptr<SocialNetwork> MakeLocalSocialNetwork(ServiceState& desk);
std::unique_ptr<Adverts> MakeLocalAdverts(ServiceState& desk);
std::unique_ptr<Attribution> MakeLocalAttribution(ServiceState& desk);
std::unique_ptr<GameServices> MakeLocalGameServices(ServiceState& desk);
std::unique_ptr<Notifications> MakeLocalNotifications(ServiceState& desk, const bool& hasDesktop);
std::unique_ptr<Handset> MakeLocalHandset(ServiceState& desk, const Services::DatePicker& picker,
                                          const bool& hasDesktop);
