// One answer that a screen waits for. Whoever asks last is told, and only while it is shown: a question that was
// refused, or whose screen has gone, takes nobody else's answer.
#pragma once
#include <map>

#include "core/event.h"
#include "world/object.h"

template <class... Args>
Callback<Args...>& LastAsker(const Event<Args...>& answers) {
    static std::map<const AnyEvent*, Callback<Args...>> s_all;
    return s_all[&answers];
}
template <class... Args>
void AwaitAnswer(Event<Args...>& answers, Component* asker, std::type_identity_t<std::function<void(Args...)>> call) {
    Callback<Args...>& last = LastAsker(answers);
    answers.Remove(last);
    last = {asker, [&answers, asker, call = std::move(call)](Args... args) {
                answers.Remove(std::exchange(LastAsker(answers), {}));
                if (asker->Host()->IsActive()) call(args...);
            }};
    answers.Add(last);
}
