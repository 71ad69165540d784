#include "game/screens/answers.h"

#include <vector>

#include "world/world.h"

namespace {
struct PendingAnswer {
    int number = 0;
    Ref<Tracked> asker;
    const void* key = nullptr;
    double startTime = 0;
    std::function<void()> forget;
    Waiting::Options options;
    bool hasScreen = false;  // the wait ends when its screen closes
    bool IsScreenShown() const { return !hasScreen || (options.screen && options.screen->Host()->IsActive()); }
};
std::vector<PendingAnswer> s_waits;  // the oldest first
int s_lastWait = 0;                  // number of the last wait

// First removes all ended waits, then calls their `forget` functions, because these may begin new waits.
void ForgetWaits(const std::function<bool(const PendingAnswer&)>& isOver) {
    std::vector<PendingAnswer> endedWaits;
    std::erase_if(s_waits, [&](PendingAnswer& wait) {
        if (wait.asker && !isOver(wait)) return false;
        endedWaits.push_back(std::move(wait));
        return true;
    });
    for (const PendingAnswer& wait : endedWaits)
        if (wait.asker && wait.forget) wait.forget();
}
}  // namespace

int Waiting::Begin(Tracked& asker, const void* key, std::function<void()> forget, const Options& options) {
    End(asker, key);
    s_waits.push_back({++s_lastWait, &asker, key, WorldClock().now, std::move(forget), options, bool(options.screen)});
    return s_lastWait;
}

void Waiting::End(const Tracked& asker, const void* key) {
    std::erase_if(s_waits, [&](const PendingAnswer& wait) { return wait.asker.Target() == &asker && wait.key == key; });
}

bool Waiting::HasWait(const Tracked& asker) {
    return std::ranges::any_of(
        s_waits, [&](const PendingAnswer& wait) { return wait.asker.Target() == &asker && wait.IsScreenShown(); });
}

int Waiting::OldestWaitNumber(const void* key) {
    const auto found = std::ranges::find(s_waits, key, &PendingAnswer::key);
    return found == s_waits.end() ? 0 : found->number;
}
void Waiting::End(int number) {
    std::erase_if(s_waits, [=](const PendingAnswer& wait) { return wait.number == number; });
}
bool Waiting::HasWait(int wait) { return std::ranges::find(s_waits, wait, &PendingAnswer::number) != s_waits.end(); }

void Waiting::ForgetAll() {
    ForgetWaits([](const PendingAnswer&) { return true; });
}

bool Waiting::ForgetOverdue() {
    bool isConnectionLost = false;
    ForgetWaits([&, now = WorldClock().now](const PendingAnswer& wait) {
        const bool isOverdue = now - wait.startTime > SERVER_TIMEOUT;
        isConnectionLost |= isOverdue && wait.IsScreenShown() && wait.options.isAnswerCertain;
        const bool isOfOtherWorld = wait.startTime > now;  // a new world's clock starts at 0 again
        return isOverdue || isOfOtherWorld || !wait.IsScreenShown();
    });
    return isConnectionLost;
}
