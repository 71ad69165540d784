/*
 * Decides when a waiting coroutine may go on, and resumes it. A wait notes its start in Begin and
 * is then asked by IsOver. Routine::Step resumes a coroutine once its wait or inner routine has
 * ended; RoutineHandle::Step does this for routines with a record, logs their exceptions and frees
 * them at the end. s_runningRoutine is the record being stepped, which is how IsStopping knows
 * whom to ask about.
 */
#include "world/routine.h"

#include "core/log.h"
#include "world/inner.h"

// Waits end this many seconds early, because the sum of many frames can be slightly less than a round number.
static constexpr double TIME_TOLERANCE = 1e-5;

void Wait::Begin() {
    const Clock& clock = WorldClock();
    frame = clock.frame;
    // With the clock at 5 s, Seconds(1) ends at 5.99999, so frames that add up to 5.999999 are
    // enough.
    endTime = (kind == RealTime ? clock.realNow : clock.now) + seconds - TIME_TOLERANCE;
    if (kind == FrameEnd)
        if (auto* world = WorldInner::Get()) world->hasFrameEndWaits = true;
}

bool Wait::IsOver(ByHand byHand) const {
    const Clock& clock = WorldClock();
    if (kind == FrameEnd) return IsFrameEnding() || (byHand && clock.frame > frame);
    if (IsFrameEnding() && !byHand) return false;
    switch (kind) {
        case GameTime: return clock.frame > frame && clock.now >= endTime;
        case RealTime: return clock.frame > frame && clock.realNow >= endTime;
        case Test: return test();
        default: return clock.frame > frame;
    }
}

static Wait MakeWait(Wait::Kind kind, float seconds = 0) {
    Wait wait;
    wait.kind = kind;
    wait.seconds = seconds;
    return wait;
}
Wait NextFrame() { return {}; }
Wait EndOfFrame() { return MakeWait(Wait::FrameEnd); }
Wait Seconds(float seconds) { return MakeWait(Wait::GameTime, seconds); }
Wait RealSeconds(float seconds) { return MakeWait(Wait::RealTime, seconds); }
Wait Until(const std::function<bool()>& test) {
    Wait wait = MakeWait(Wait::Test);
    wait.test = test;
    return wait;
}
Routine After(float seconds, std::function<void()> call) {
    co_await Seconds(seconds);
    call();
}

static RoutineRecord* s_runningRoutine = nullptr;
bool Routine::IsStopping() { return s_runningRoutine && s_runningRoutine->isStopped; }

bool Routine::Step(Handle handle, ByHand byHand) {
    if (handle.done()) return false;
    promise_type& promise = handle.promise();
    if (promise.innerAwaiter) {
        try {
            if (Step(promise.innerAwaiter->routine.m_handle, byHand)) return true;
        } catch (...) {
            // Kept for await_resume, which throws it inside the outer coroutine, where a try block
            // can catch it.
            promise.innerAwaiter->error = std::current_exception();
        }
        // A stopped routine is not resumed: true goes up to RoutineHandle::Step, which sees
        // isStopped and frees it.
        if (IsStopping() && !promise.innerAwaiter->error) return true;
        promise.innerAwaiter = nullptr;
    } else if (promise.hasBegun && !promise.wait.IsOver(byHand)) {
        return true;
    }
    promise.hasBegun = true;
    handle.resume();
    if (!handle.done()) return true;
    if (promise.error) std::rethrow_exception(std::exchange(promise.error, nullptr));
    return false;
}

void RoutineHandle::Free(RoutineRecord* record) {
    record->isRunning = false;
    record->owner->Unlink(record);
    // Destroying the frame gives up its reference to the record, whose memory stays while handles
    // still count on it.
    Routine::Handle::from_address(record + 1).destroy();
}

void RoutineHandle::Stop() const {
    if (!IsRunning()) return;
    m_record->isStopped = true;
    // During a step the coroutine's frame is in use, so Step frees it afterwards.
    if (!m_record->isStepping) Free(m_record);
}

void RoutineHandle::Step() const {
    // This copy keeps the record alive if the step destroys the handle it was called on.
    RoutineHandle self = *this;
    RoutineRecord* record = self.m_record;
    if (!self.IsRunning() || record->isStepping) return;
    bool isUnfinished = false;
    record->isStepping = true;
    RoutineRecord* outerRoutine = std::exchange(s_runningRoutine, record);
    LogExceptions([&] { isUnfinished = Routine::Step(Routine::Handle::from_address(record + 1), BY_WORLD); });
    s_runningRoutine = outerRoutine;
    record->isStepping = false;
    if (!isUnfinished || record->isStopped) Free(record);
}
