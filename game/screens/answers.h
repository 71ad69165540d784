// Who waits for the servers. No screen remembers that it does: it asks here, and is free again by itself once the
// answer has come, the server has forgotten the session, or it has stayed silent for too long.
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
    Ref<Component> screen;  // the wait ends with it; none: it outlasts whatever the player sees
    bool isCertain = true;  // a server that owes the answer for too long counts as lost
};

// For answers that come in another way, or carry an id to be compared. `what` tells several of one asker apart;
// `forget` runs when nothing will come any more.
void Begin(Tracked& asker, const void* what, std::function<void()> forget = {}, const Terms& terms = {});
void End(const Tracked& asker, const void* what);
bool IsOn(const Tracked& asker);

void ForgetAll();
bool ForgetLate();  // each frame. True: one of them was certain
}  // namespace Waiting

// Questions of one kind, in the order in which they were asked: so they are answered.
template <class... Args>
class Questions {
public:
    using Call = std::function<void(Args...)>;
    static Questions& Of(Event<Args...>& answers) {
        static std::map<const AnyEvent*, Questions> s_all;
        return s_all[&answers];
    }
    void Add(Event<Args...>& answers, Component* asker, Call call) {
        std::erase_if(m_open, [=](const Question& one) { return one.asker.Target() == asker || !IsShown(one.asker); });
        m_open.push_back({asker, std::move(call)});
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
        Call call;
    };
    static bool IsShown(const Ref<Component>& asker) { return asker && asker->Host()->IsActive(); }
    void Answer(Event<Args...>& answers, Args... args) {
        if (m_open.empty()) return;
        const Question one = std::move(m_open.front());
        m_open.pop_front();
        if (m_open.empty()) answers.Remove(m_listener);
        if (one.asker) Waiting::End(*one.asker, this);
        if (IsShown(one.asker)) one.call(args...);
    }
    std::deque<Question> m_open;
    Callback<Args...> m_listener;
};

// Whoever has gone meanwhile is told nothing, and takes nobody else's answer.
template <class... Args>
void AwaitAnswer(Event<Args...>& answers, Component* asker, std::type_identity_t<std::function<void(Args...)>> call,
                 std::function<void()> forget = {}) {
    Questions<Args...>& all = Questions<Args...>::Of(answers);
    all.Add(answers, asker, std::move(call));
    const auto end = [&all, &answers, asker, forget = std::move(forget)] {
        all.Drop(answers, asker);
        if (forget) forget();
    };
    Waiting::Begin(*asker, &all, end, {.screen = asker, .isCertain = false});
}
template <class... Args>
void DropAnswer(Event<Args...>& answers, const Component* asker) {  // it asked, and nothing will come or is wanted
    Questions<Args...>& all = Questions<Args...>::Of(answers);
    all.Drop(answers, asker);
    Waiting::End(*asker, &all);
}
