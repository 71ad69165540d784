// Coroutines that wait for frames, time or each other. A component starts them (Component::Start), and they end with a
// return, by Stop, when the object is hidden, or with the component.
//
//     Routine Horn::CountUp(int from, int to) {
//         for (int i = from; i <= to; ++i) {
//             labelCount->SetTerm("HornCount", i);
//             co_await Seconds(0.05f);
//         }
//     }
//
// - Parameters are values, never references or views: these dangle after the first wait, since the caller has returned.
// - Keep a Ref to what the routine uses, and test it after each wait: it may have been destroyed.
// - Create no temporaries that own memory in an awaited expression (a record in braces, a lambda with captures): GCC 12
//   destroys some of them twice. Use a variable in the line before. tools/lint/routines finds them.
// - co_await returns no value: make it a statement of its own.
#pragma once
#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <limits>
#include <optional>
#include <utility>

#include "core/flag.h"

struct Clock {
    double now = 0, realNow = 0;     // game time and real time of all frames so far, in seconds
    float delta = 0, realDelta = 0;  // duration of this frame in game time and real time
    float scale = 1;                 // speed of game time; 0 pauses physics, clips, particles and Seconds()
    float step = 0.02f;              // duration of a physics step, seconds
    float maxDelta = std::numeric_limits<float>::infinity();  // game time counts longer frames as this many seconds
    int64_t frame = 0;
};
const Clock& WorldClock();
bool IsFrameEnding();

using ByHand = Flag<struct ByHandTag>;
inline constexpr ByHand BY_HAND = true, BY_WORLD = false;  // BY_HAND: code other than World::Step steps the routine

class Wait {
public:
    enum Kind : uint8_t { Frame, FrameEnd, GameTime, RealTime, Test };
    Kind kind = Frame;
    float seconds = 0;
    std::function<bool()> test;
    int64_t frame = 0;
    double endTime = 0;
    void Begin();
    bool IsOver(ByHand byHand = BY_WORLD) const;
};
Wait NextFrame();
Wait EndOfFrame();  // continues when a frame ends, after drawing
Wait Seconds(float seconds);
Wait RealSeconds(float seconds);
Wait Until(const std::function<bool()>& test);  // tests at once, unless a frame is ending, and then once per frame
template <class F>
requires(std::is_invocable_r_v<bool, F&> && !std::is_same_v<F, std::function<bool()>>) Wait Until(F test) {
    static_assert(std::is_trivially_destructible_v<F>,
                  "store this function in a variable first: GCC 12 destroys its captures twice inside co_await");
    return Until(std::function<bool()>(test));
}

class Component;
// Lives until the coroutine and all its handles are gone. Stored in front of the coroutine's frame, in one allocation.
struct alignas(16) RoutineRecord {
    uint32_t referenceCount = 1;
    bool isRunning = false, isStopped = false, isStepping = false;
    uint64_t name = 0;
    Component* owner = nullptr;
    RoutineRecord* next = nullptr;  // next routine of the same owner
};

class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(RoutineRecord* r) : m_record(r) {
        if (r) ++r->referenceCount;
    }
    RoutineHandle(const RoutineHandle& o) : RoutineHandle(o.m_record) {}
    RoutineHandle(RoutineHandle&& o) noexcept : m_record(std::exchange(o.m_record, nullptr)) {}
    RoutineHandle& operator=(RoutineHandle o) noexcept {
        std::swap(m_record, o.m_record);
        return *this;
    }
    ~RoutineHandle() { Release(m_record); }
    explicit operator bool() const { return m_record; }
    bool IsRunning() const { return m_record && m_record->isRunning && !m_record->isStopped; }
    void Stop() const;
    void Step() const;  // called by World::Step and Component::Start
    static void Free(RoutineRecord* record);
    static void Release(RoutineRecord* r) {
        if (r && --r->referenceCount == 0) ::operator delete(r);
    }
    RoutineRecord* m_record = nullptr;
};

template <class T>
concept HasIsOver = requires(T& t) {
    { t.IsOver() } -> std::convertible_to<bool>;
};

class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;
    Routine() = default;
    explicit Routine(Handle h) : m_handle(h) {}
    Routine(Routine&& o) noexcept : m_handle(std::exchange(o.m_handle, {})) {}
    Routine& operator=(Routine&& o) noexcept {
        std::swap(m_handle, o.m_handle);
        return *this;
    }
    ~Routine() {
        if (m_handle) m_handle.destroy();
    }
    // Returns false once it has ended. Rethrows the coroutine's exceptions.
    bool Step() { return m_handle && Step(m_handle, BY_HAND); }
    static bool Step(Handle handle, ByHand byHand);
    static bool IsStopping();  // the running routine was stopped, and ends at its next wait
    RoutineRecord* Release() { return reinterpret_cast<RoutineRecord*>(std::exchange(m_handle, {}).address()) - 1; }
    Handle m_handle;
};

struct Routine::promise_type {
    struct RoutineAwaiter;
    Wait wait;
    RoutineAwaiter* innerAwaiter = nullptr;
    std::exception_ptr error;
    bool hasBegun = false;

    static void* operator new(size_t size) {
        auto* r = static_cast<RoutineRecord*>(::operator new(size + sizeof(RoutineRecord)));
        new (r) RoutineRecord;
        return r + 1;
    }
    static void operator delete(void* frame) { RoutineHandle::Release(static_cast<RoutineRecord*>(frame) - 1); }

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    struct WaitAwaiter {
        Wait wait;
        bool await_ready() {
            wait.Begin();
            return !IsStopping() && wait.kind == Wait::Test && wait.IsOver();
        }
        void await_suspend(Handle h) { h.promise().wait = std::move(wait); }
        void await_resume() {}
    };
    struct RoutineAwaiter {
        Routine routine;
        std::exception_ptr error{};
        bool await_ready() { return !IsStopping() && !Routine::Step(routine.m_handle, BY_WORLD) && !IsStopping(); }
        void await_suspend(Handle h) { h.promise().innerAwaiter = this; }
        void await_resume() {
            if (error) std::rethrow_exception(error);
        }
    };
    WaitAwaiter await_transform(Wait w) { return {std::move(w)}; }
    RoutineAwaiter await_transform(Routine r) { return {std::move(r)}; }
    WaitAwaiter await_transform(RoutineHandle h) {
        return {Until(std::function<bool()>([h] { return !h.IsRunning(); }))};
    }
    template <HasIsOver T>
    WaitAwaiter await_transform(T& answer) {  // the answer must stay alive: use a local variable
        return {Until([&answer] { return answer.IsOver(); })};
    }
};
Routine After(float seconds, std::function<void()> call);
