// Asynchronous results, and the queue through which other threads pass work to the main thread.
#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <optional>

#include "core/event.h"

bool IsMainThread();

class MainThreadQueue {
public:
    static void Post(std::function<void()> work);  // any thread
    static bool Run();  // call it each frame, before World::Step. False if no work was posted
    static bool RunUntil(const std::function<bool()>& isDone, float seconds);  // for tests and programs without frames
    static void Close();                                                       // at the end of main
    static void OnRun(std::function<void()> step);                             // called in each Run, before posted work
    // Close calls these in the order added, to stop timers and threads that wait for the network.
    static void OnClose(std::function<void()> stop);
};

// The part of a result that does not depend on its type.
class PendingState {
public:
    virtual ~PendingState() = default;
    virtual bool HasSubscriber() const = 0;  // main thread only
    std::atomic<float> progress{0};
    std::atomic<bool> isForgotten{false};  // cancelled, or nothing can receive the result any more
    std::atomic<int> holderCount{0};       // number of Pending objects
    bool isDone = false;                   // set only inside MainThreadQueue::Run
};
void RemoveHolder(const std::shared_ptr<PendingState>& state);  // forgets the result once nothing can receive it
void ReleaseOnMainThread(std::shared_ptr<PendingState> state);  // the result may hold a Ref, which isn't thread-safe

template <class T>
struct PendingResult : PendingState {
    std::optional<T> result;
    Event<const T&> finished;
    bool HasSubscriber() const override { return bool(finished); }
};

template <class T>
class Pending {  // a result that arrives later; copies share it
public:
    Pending() = default;
    explicit Pending(std::shared_ptr<PendingResult<T>> state) : m_state(std::move(state)) { AddHolder(); }
    Pending(const Pending& other) : m_state(other.m_state) { AddHolder(); }
    Pending(Pending&& other) noexcept : m_state(std::move(other.m_state)) { other.m_state = nullptr; }
    Pending& operator=(Pending other) noexcept {
        m_state.swap(other.m_state);
        return *this;
    }
    ~Pending() {
        if (m_state) RemoveHolder(m_state);
    }

    explicit operator bool() const { return bool(m_state); }
    bool Done() const { return m_state && m_state->isDone; }
    // Done, cancelled or empty. Routines that wait for it resume in each case: if it can be cancelled, check Done().
    bool IsOver() const { return !m_state || m_state->isDone || m_state->isForgotten; }
    float Progress() const { return m_state ? m_state->progress.load() : 0; }  // 0 to 1
    const T& Result() const { return m_state->result.value(); }                // only valid when Done()
    Event<const T&>& Finished() { return m_state->finished; }
    void Cancel() {
        if (m_state && !m_state->isDone) m_state->isForgotten = true;
    }

private:
    void AddHolder() {
        if (m_state) ++m_state->holderCount;
    }
    std::shared_ptr<PendingResult<T>> m_state;
};

template <class T>
class Promise {  // the producer's side, usable on any thread
public:
    Promise() : m_state(std::make_shared<PendingResult<T>>()) {}
    Promise(const Promise&) = default;
    Promise(Promise&&) noexcept = default;
    Promise& operator=(Promise other) noexcept {
        m_state.swap(other.m_state);
        return *this;
    }
    ~Promise() {
        if (m_state) ReleaseOnMainThread(std::move(m_state));
    }

    Pending<T> Get() const { return Pending<T>(m_state); }
    bool IsWanted() const { return !m_state->isForgotten; }  // false once cancelled or forgotten
    void SetProgress(float progress) { m_state->progress = progress; }
    void Finish(T result) {  // only the first call counts
        auto state = m_state;
        MainThreadQueue::Post([state, value = std::make_shared<T>(std::move(result))] {
            if (state->isForgotten || state->isDone) return;
            state->result = std::move(*value);
            state->progress = 1;
            state->isDone = true;
            state->finished(*state->result);
        });
    }

private:
    std::shared_ptr<PendingResult<T>> m_state;
};
