// Records which components wait for a server's answer, so that screens don't need flags of their own. A wait ends with
// the answer, when its screen closes, when the session is lost, or when the server doesn't answer in time.
//
//     AwaitAnswer(network.OnUnlockWinChestAck, this, [this](EErrorCode code) { ... });
//     network.UnlockWinChestReq(slot);
//     ...
//     if (Waiting::HasWait(*this)) return;  // a second tap
#pragma once
#include <algorithm>
#include <deque>
#include <map>

#include "core/event.h"
#include "world/object.h"

namespace Waiting {
inline constexpr float SERVER_TIMEOUT = 30;  // seconds

// Decides for all waits when the game gives up: true if a server has been silent for `seconds` since `startTime`, a
// time of WorldClock().now. Nothing is overdue during an outage, because the connection has a time limit of its own.
// Afterwards, all waits begin again.
bool IsOverdue(double startTime, float seconds = SERVER_TIMEOUT);
void SetOutage(bool isOutage);

struct Options {
    Ref<Component> screen;        // the wait ends when this closes; null for a wait that doesn't depend on a screen
    bool isAnswerCertain = true;  // if the answer is overdue, the connection counts as lost
};

// Begins a wait that AwaitAnswer can't handle, for example because the answer's id must be checked. `key` is an
// address that tells the asker's waits apart, such as that of the answer's event. `onNoAnswer` runs if ForgetAll or
// ForgetOverdue ends the wait and the asker still exists. Returns the wait's number.
int Begin(Tracked& asker, const void* key, std::function<void()> onNoAnswer = {}, const Options& options = {});
void End(const Tracked& asker, const void* key);
bool HasWait(const Tracked& asker);

// QueltoNetwork::OnAnswer looks up the oldest wait and ends it, because some refusals don't raise the answer's event.
int OldestWaitNumber(const void* key);  // the wait's number, 0 if nothing waits
void End(int number);
bool HasWait(int waitNumber);

void ForgetAll();
bool ForgetOverdue();  // call it each frame; true if the connection counts as lost
}  // namespace Waiting

// Unanswered requests of one kind. The server answers them in order.
template <class... Args>
class PendingRequests {
public:
    using Call = std::function<void(Args...)>;
    static PendingRequests& Of(Event<Args...>& answers) {
        static std::map<const AnyEvent*, PendingRequests> s_requestsByEvent;
        return s_requestsByEvent[&answers];
    }
    void Add(Event<Args...>& answers, Component* asker, int waitNumber, Call call) {
        std::erase_if(m_requests,
                      [](const Request& r) { return !Waiting::HasWait(r.waitNumber) || !IsShown(r.asker); });
        m_requests.push_back({asker, waitNumber, std::move(call)});
        answers.Remove(m_listener);  // subscribes again, since logging out clears the event
        m_listener = {nullptr, [this, &answers](Args... args) { AnswerOldest(answers, args...); }};
        answers.Add(m_listener);
    }
    void DropRequests(Event<Args...>& answers, const Component* asker) {
        std::erase_if(m_requests, [=](const Request& r) { return r.asker.Target() == asker; });
        if (m_requests.empty()) answers.Remove(m_listener);
    }

private:
    struct Request {
        Ref<Component> asker;
        int waitNumber = 0;  // a refusal may end this wait without raising the event
        Call call;
    };
    static bool IsShown(const Ref<Component>& asker) { return asker && asker->Host()->IsActive(); }
    void AnswerOldest(Event<Args...>& answers, Args... args) {
        while (!m_requests.empty() && !Waiting::HasWait(m_requests.front().waitNumber)) m_requests.pop_front();
        if (m_requests.empty()) return answers.Remove(m_listener);
        const Request request = std::move(m_requests.front());
        m_requests.pop_front();
        if (m_requests.empty()) answers.Remove(m_listener);
        Waiting::End(request.waitNumber);
        if (IsShown(request.asker)) request.call(args...);
    }
    std::deque<Request> m_requests;
    Callback<Args...> m_listener;
};

// Calls `call` when `answers` is raised, if the asker still waits. Each answer reaches one asker at most.
template <class... Args>
void AwaitAnswer(Event<Args...>& answers, Component* asker, std::type_identity_t<std::function<void(Args...)>> call,
                 std::function<void()> onNoAnswer = {}) {
    PendingRequests<Args...>& requests = PendingRequests<Args...>::Of(answers);
    const auto stopWaiting = [&requests, &answers, asker, onNoAnswer = std::move(onNoAnswer)] {
        requests.DropRequests(answers, asker);
        if (onNoAnswer) onNoAnswer();
    };
    const int waitNumber = Waiting::Begin(*asker, &answers, stopWaiting, {.screen = asker, .isAnswerCertain = false});
    requests.Add(answers, asker, waitNumber, std::move(call));
}
template <class... Args>
void StopAwaitingAnswer(Event<Args...>& answers, const Component* asker) {
    PendingRequests<Args...>::Of(answers).DropRequests(answers, asker);
    Waiting::End(*asker, &answers);
}
