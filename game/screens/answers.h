// One answer that a screen or manager waits for. Whoever asks last is told, and only while it is shown: a question that
// was refused, or whose screen has gone, takes nobody else's answer.
#pragma once
#include <map>

#include "core/event.h"
#include "world/object.h"

template <class... Args>
struct AwaitedAnswer {
    Ref<Component> asker;
    Callback<Args...> call;
    static AwaitedAnswer& Of(const Event<Args...>& answers) {
        static std::map<const AnyEvent*, AwaitedAnswer> s_all;
        return s_all[&answers];
    }
};
template <class... Args>
void AwaitAnswer(Event<Args...>& answers, Component* asker, std::type_identity_t<std::function<void(Args...)>> call) {
    AwaitedAnswer<Args...>& last = AwaitedAnswer<Args...>::Of(answers);
    answers.Remove(last.call);
    last = {asker, {asker, [&answers, asker, call = std::move(call)](Args... args) {
                        answers.Remove(std::exchange(AwaitedAnswer<Args...>::Of(answers), {}).call);
                        if (asker->Host()->IsActive()) call(args...);
                    }}};
    answers.Add(last.call);
}
template <class... Args>
void DropAnswer(Event<Args...>& answers, const Component* asker) {  // it asked, and nothing will come or is wanted
    AwaitedAnswer<Args...>& last = AwaitedAnswer<Args...>::Of(answers);
    if (last.asker.Target() == asker) answers.Remove(std::exchange(last, {}).call);
}
