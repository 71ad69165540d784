#include "game/screens/answers.h"

#include <vector>

#include "world/world.h"

namespace {
struct Waiter {
    Ref<Tracked> asker;
    const void* what = nullptr;
    double since = 0;
    std::function<void()> forget;
    Waiting::Terms terms;
    bool isBound = false;  // to a screen
    bool IsShown() const { return !isBound || (terms.screen && terms.screen->Host()->IsActive()); }
};
std::vector<Waiter> s_waits;

// Whoever is freed may ask for something else at once.
void Forget(const std::function<bool(const Waiter&)>& isOver) {
    std::vector<Waiter> over;
    std::erase_if(s_waits, [&](Waiter& one) {
        if (one.asker && !isOver(one)) return false;
        over.push_back(std::move(one));
        return true;
    });
    for (const Waiter& one : over)
        if (one.asker && one.forget) one.forget();
}
}  // namespace

void Waiting::Begin(Tracked& asker, const void* what, std::function<void()> forget, const Terms& terms) {
    End(asker, what);
    s_waits.push_back({&asker, what, GameTime().now, std::move(forget), terms, bool(terms.screen)});
}

void Waiting::End(const Tracked& asker, const void* what) {
    std::erase_if(s_waits, [&](const Waiter& one) { return one.asker.Target() == &asker && one.what == what; });
}

bool Waiting::IsOn(const Tracked& asker) {
    return std::ranges::any_of(s_waits,
                               [&](const Waiter& one) { return one.asker.Target() == &asker && one.IsShown(); });
}

void Waiting::ForgetAll() {
    Forget([](const Waiter&) { return true; });
}

// Another world's clock may have begun anew.
bool Waiting::ForgetLate() {
    bool isLost = false;
    Forget([&, now = GameTime().now](const Waiter& waiter) {
        const bool isLate = now - waiter.since > LONGEST_SILENCE;
        isLost |= isLate && waiter.IsShown() && waiter.terms.isCertain;
        return isLate || waiter.since > now || !waiter.IsShown();
    });
    return isLost;
}
