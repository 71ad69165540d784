/*
 * Keeps one list of waits for all askers. Begin adds a wait, and End removes it silently once the
 * answer is there or the asker gives up. ForgetAll and ForgetOverdue remove waits through
 * ForgetWaits, which reports to onNoAnswer. IsOverdue measures time from the wait's start or the
 * end of the last outage, whichever is later.
 */
#include "game/screens/answers.h"

#include <limits>
#include <vector>

#include "world/world.h"

namespace {
struct PendingWait {
    int number = 0;
    Ref<Tracked> asker;
    const void* key = nullptr;
    double startTime = 0;
    std::function<void()> onNoAnswer;
    Waiting::Options options;
    bool hasScreen = false;  // the wait ends when its screen closes
    // hasScreen is stored separately because the reference to a destroyed screen is null, just
    // like that of a wait without a screen.
    bool IsScreenShown() const { return !hasScreen || (options.screen && options.screen->Host()->IsActive()); }
};
std::vector<PendingWait> s_waits;  // the oldest first
int s_lastWaitNumber = 0;
double s_outageEnd = 0;  // infinity during an outage

// First removes all ended waits, then calls their `onNoAnswer` functions, because these may begin new waits.
void ForgetWaits(const std::function<bool(const PendingWait&)>& isOver) {
    std::vector<PendingWait> endedWaits;
    std::erase_if(s_waits, [&](PendingWait& wait) {
        if (wait.asker && !isOver(wait)) return false;
        endedWaits.push_back(std::move(wait));
        return true;
    });
    // Checks the asker again, because an earlier callback may have destroyed it.
    for (const PendingWait& wait : endedWaits)
        if (wait.asker && wait.onNoAnswer) wait.onNoAnswer();
}
}  // namespace

bool Waiting::IsOverdue(double startTime, float seconds) {
    // During an outage the difference is minus infinity. If a wait began at 10 and the outage
    // ended at 50, a limit of 30 seconds passes at 80.
    return WorldClock().now - std::max(startTime, s_outageEnd) > seconds;
}
void Waiting::SetOutage(bool isOutage) {
    s_outageEnd = isOutage ? std::numeric_limits<double>::infinity() : WorldClock().now;
}

int Waiting::Begin(Tracked& asker, const void* key, std::function<void()> onNoAnswer, const Options& options) {
    // Replaces an earlier wait with the same asker and key without calling its onNoAnswer, so each
    // pair has one wait at most.
    End(asker, key);
    s_waits.push_back(
        {++s_lastWaitNumber, &asker, key, WorldClock().now, std::move(onNoAnswer), options, bool(options.screen)});
    return s_lastWaitNumber;
}

void Waiting::End(const Tracked& asker, const void* key) {
    std::erase_if(s_waits, [&](const PendingWait& wait) { return wait.asker.Target() == &asker && wait.key == key; });
}

bool Waiting::HasWait(const Tracked& asker) {
    return std::ranges::any_of(
        s_waits, [&](const PendingWait& wait) { return wait.asker.Target() == &asker && wait.IsScreenShown(); });
}

int Waiting::OldestWaitNumber(const void* key) {
    // Begin appends, so the first match is the oldest. Numbers start at 1, which leaves 0 for no
    // wait.
    const auto found = std::ranges::find(s_waits, key, &PendingWait::key);
    return found == s_waits.end() ? 0 : found->number;
}
void Waiting::End(int number) {
    std::erase_if(s_waits, [=](const PendingWait& wait) { return wait.number == number; });
}
bool Waiting::HasWait(int waitNumber) {
    return std::ranges::find(s_waits, waitNumber, &PendingWait::number) != s_waits.end();
}

void Waiting::ForgetAll() {
    ForgetWaits([](const PendingWait&) { return true; });
}

bool Waiting::ForgetOverdue() {
    bool isConnectionLost = false;
    ForgetWaits([&](const PendingWait& wait) {
        const bool isOverdue = IsOverdue(wait.startTime);
        // Waits whose answer isn't certain, such as those of AwaitAnswer, end without counting as
        // a lost connection.
        isConnectionLost |= isOverdue && wait.IsScreenShown() && wait.options.isAnswerCertain;
        const bool isOfOtherWorld = wait.startTime > WorldClock().now;  // a new world's clock starts at 0 again
        return isOverdue || isOfOtherWorld || !wait.IsScreenShown();
    });
    return isConnectionLost;
}
