#include "core/pending.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

#include "core/log.h"

namespace {
using Work = std::function<void()>;

class WorkQueue {
public:
    void Post(Work work) {
        std::lock_guard lock(m_mutex);
        m_work.push_back(std::move(work));
        m_workPosted.notify_one();
    }
    std::vector<Work> TakeAll() {
        std::lock_guard lock(m_mutex);
        return std::exchange(m_work, {});
    }
    void Wait(std::chrono::steady_clock::time_point until) {
        std::unique_lock lock(m_mutex);
        m_workPosted.wait_until(lock, until, [&] { return !m_work.empty(); });
    }

private:
    std::mutex m_mutex;
    std::condition_variable m_workPosted;
    std::vector<Work> m_work;
};
// Never destroyed: a thread that outlives main may still post.
WorkQueue& PostedWork() {
    static WorkQueue& queue = *new WorkQueue;
    return queue;
}

std::vector<Work>& AllCloseHandlers() {
    static std::vector<Work> handlers;
    return handlers;
}

std::deque<Work>& AllRunHandlers() {  // a deque, since a handler may add another one while it runs
    static std::deque<Work> handlers;
    return handlers;
}

// Unfinished results that no Pending refers to any more, but that may still have subscribers. Main thread only.
std::vector<std::weak_ptr<PendingState>>& SubscribedResults() {
    static std::vector<std::weak_ptr<PendingState>> results;
    return results;
}
void ForgetUnsubscribed() {
    std::erase_if(SubscribedResults(), [](const std::weak_ptr<PendingState>& result) {
        const auto state = result.lock();
        if (!state || state->isDone || state->holderCount) return true;
        if (!state->HasSubscriber()) state->isForgotten = true;
        return state->isForgotten.load();
    });
}
}  // namespace

bool IsMainThread() {
    static const std::thread::id mainThread = std::this_thread::get_id();
    return std::this_thread::get_id() == mainThread;
}
[[maybe_unused]] static const bool s_isMainThreadKnown = IsMainThread();  // the first call defines the main thread

void MainThreadQueue::Post(Work work) { PostedWork().Post(std::move(work)); }

void MainThreadQueue::OnRun(Work step) { AllRunHandlers().push_back(std::move(step)); }

bool MainThreadQueue::Run() {
    ForgetUnsubscribed();
    for (std::size_t i = 0; i < AllRunHandlers().size(); ++i) LogExceptions(AllRunHandlers()[i]);
    std::vector<Work> postedWork = PostedWork().TakeAll();
    for (Work& work : postedWork) {
        LogExceptions(work);
        work = nullptr;  // releases its captures before the next one runs
    }
    return !postedWork.empty();
}

bool MainThreadQueue::RunUntil(const std::function<bool()>& isDone, float seconds) {
    using namespace std::chrono;
    const auto begin = steady_clock::now();
    const auto end = begin + duration_cast<steady_clock::duration>(duration<double>(seconds));
    for (;;) {
        Run();
        if (isDone()) return true;
        const auto now = steady_clock::now();
        if (now >= end) return false;
        // Calls `isDone` regularly, since it may depend on something that posts no work, such as a file. After 20 s the
        // calls become less frequent, to save power on a server.
        const microseconds waitTime = now < begin + 20s ? 500us : 5ms;
        PostedWork().Wait(std::min(end, now + waitTime));
    }
}

void MainThreadQueue::OnClose(Work stop) { AllCloseHandlers().push_back(std::move(stop)); }

void MainThreadQueue::Close() {
    for (Work& stop : std::exchange(AllCloseHandlers(), {})) LogExceptions(stop);
    Run();  // runs the work that the stopped threads have posted
}

void RemoveHolder(const std::shared_ptr<PendingState>& state) {
    if (--state->holderCount > 0 || !IsMainThread() || state->isDone) return;
    if (state->HasSubscriber())
        SubscribedResults().push_back(state);
    else
        state->isForgotten = true;
}

void ReleaseOnMainThread(std::shared_ptr<PendingState> state) {
    if (!IsMainThread()) MainThreadQueue::Post([held = std::move(state)] {});
}
