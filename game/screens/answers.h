// Components that wait for a server. No screen remembers that it waits: it asks here. A wait ends when the answer has
// come, when the server has forgotten the session, and when the server has been silent for too long.
//
//     AwaitAnswer(network.OnUnlockWinChestAck, this, [this](EErrorCode code) { ... });
//     network.UnlockWinChestReq(slot);
//     ...
//     if (Waiting::IsOn(*this)) return;  // a second tap
#pragma once
#include <algorithm>
#include <deque>
#include <map>

#include "core/event.h"
#include "world/object.h"

namespace Waiting {
inline constexpr float LONGEST_SILENCE = 30;  // seconds

struct Terms {
    Ref<Component> screen;  // the wait ends when it closes; null: it outlasts all screens
    bool isCertain = true;  // the connection counts as lost when the answer is overdue
};

// For answers that AwaitAnswer can't handle, because they carry an id to compare, for instance. `answer` is the address
// of the answer's event, or anything else that tells several waits of one asker apart. `forget` runs when no answer
// will come any more. Returns the wait's number.
int Begin(Tracked& asker, const void* answer, std::function<void()> forget = {}, const Terms& terms = {});
void End(const Tracked& asker, const void* answer);
bool IsOn(const Tracked& asker);

// Each answer ends the oldest wait for it, also a refusal that is only shown to the player and never raises its event.
int Oldest(const void* answer);  // the wait's number, 0 if nothing waits
void End(int number);
bool IsOn(int number);

void ForgetAll();
bool ForgetLate();  // call it each frame. True if an answer that was certain is overdue
}  // namespace Waiting

// Questions of one kind. A server answers them in the order in which they were asked.
template <class... Args>
class Questions {
public:
    using Call = std::function<void(Args...)>;
    static Questions& Of(Event<Args...>& answers) {
        static std::map<const AnyEvent*, Questions> s_all;
        return s_all[&answers];
    }
    void Add(Event<Args...>& answers, Component* asker, int wait, Call call) {
        std::erase_if(m_open, [](const Question& one) { return !Waiting::IsOn(one.wait) || !IsShown(one.asker); });
        m_open.push_back({asker, wait, std::move(call)});
        answers.Remove(m_listener);  // at log-out events lose their subscribers
        m_listener = {nullptr, [this, &answers](Args... args) { Answer(answers, args...); }};
        answers.Add(m_listener);
    }
    void Drop(Event<Args...>& answers, const Component* asker) {
        std::erase_if(m_open, [=](const Question& one) { return one.asker.Target() == asker; });
        if (m_open.empty()) answers.Remove(m_listener);
    }

private:
    struct Question {
        Ref<Component> asker;
        int wait = 0;  // its number; it ends before the event if the server refused
        Call call;
    };
    static bool IsShown(const Ref<Component>& asker) { return asker && asker->Host()->IsActive(); }
    void Answer(Event<Args...>& answers, Args... args) {
        while (!m_open.empty() && !Waiting::IsOn(m_open.front().wait)) m_open.pop_front();
        if (m_open.empty()) return answers.Remove(m_listener);
        const Question one = std::move(m_open.front());
        m_open.pop_front();
        if (m_open.empty()) answers.Remove(m_listener);
        Waiting::End(one.wait);
        if (IsShown(one.asker)) one.call(args...);
    }
    std::deque<Question> m_open;
    Callback<Args...> m_listener;
};

// Calls `call` with the answer, unless the asker has closed meanwhile; then the answer goes to no other asker.
template <class... Args>
void AwaitAnswer(Event<Args...>& answers, Component* asker, std::type_identity_t<std::function<void(Args...)>> call,
                 std::function<void()> forget = {}) {
    Questions<Args...>& all = Questions<Args...>::Of(answers);
    const auto end = [&all, &answers, asker, forget = std::move(forget)] {
        all.Drop(answers, asker);
        if (forget) forget();
    };
    const int wait = Waiting::Begin(*asker, &answers, end, {.screen = asker, .isCertain = false});
    all.Add(answers, asker, wait, std::move(call));
}
template <class... Args>
void DropAnswer(Event<Args...>& answers, const Component* asker) {  // no answer will come, or none is needed
    Questions<Args...>::Of(answers).Drop(answers, asker);
    Waiting::End(*asker, &answers);
}
