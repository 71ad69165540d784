// Routines: when they continue and end, and that everything they own is destroyed with them.
#include "world/routine.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/log.h"
#include "core/pending.h"
#include "world/world.h"

namespace {
// Keeps a list of its living instances, which shows if compiled code destroys an object twice or never.
struct Instance {
    // Holds the address of each constructed instance until its destructor runs, so an empty list
    // means that nothing was leaked.
    static inline std::vector<const Instance*> instances;
    int value = 0;
    std::string text = "a text that is too long for the small buffer";
    // Not explicit, so a plain number can be passed where an Instance is expected, as
    // DestroyItself does.
    Instance(int v = 0) : value(v) { instances.push_back(this); }
    // Declaring this copy constructor leaves the class without a move constructor, so moves also
    // end up here and every new object is listed.
    Instance(const Instance& other) : value(other.value), text(other.text) {
        EXPECT_TRUE(other.IsAlive());
        instances.push_back(this);
    }
    // Assignment creates no object, so the list stays as it is.
    Instance& operator=(const Instance&) = default;
    ~Instance() {
        EXPECT_TRUE(IsAlive());
        std::erase(instances, this);
    }
    bool IsAlive() const { return std::find(instances.begin(), instances.end(), this) != instances.end(); }
};
struct InstancePair {
    Instance a, b;
};
struct Download {  // like a web request: copies share the result
    struct State {
        bool isDone = false;
        Instance result{7};
    };
    // The copy that a routine holds and the one in s_downloads point to one State, so Step can
    // finish a download that a routine awaits.
    std::shared_ptr<State> state = std::make_shared<State>();
    bool IsOver() const { return state->isDone; }
    const Instance& Result() const { return state->result; }
};
// Keeps each State, and the Instance in it, alive. Tests must clear this list before they expect
// zero instances.
std::vector<Download> s_downloads;
Download Fetch(std::string, Instance) { return s_downloads.emplace_back(); }
std::string s_log;
std::string TakeLog() { return std::exchange(s_log, {}); }
}  // namespace

class Runner : public Component {
public:
    // Writes before it waits: the first word appears within Start, and after the last word the
    // routine runs for one more frame before it ends.
    Routine Count(std::string word, int times) {
        for (int i = 0; i < times; ++i) {
            s_log += word;
            co_await NextFrame();
        }
    }
    // The argument and its local copy both live across two waits, so stopping the routine at
    // either one must destroy both.
    Routine InnerRoutine(Instance argument) {
        Instance localInstance = argument;
        co_await NextFrame();
        s_log += "i";
        co_await NextFrame();
        s_log += "j";
    }
    Routine OuterRoutine() {
        Instance localInstance;
        co_await InnerRoutine(Instance(2));
        s_log += "o";
        co_await InnerRoutine(localInstance);
        s_log += "p";
    }
    // Builds depth + 1 nested routines, of which only the innermost waits for a frame. When it
    // continues, the whole chain ends in that same step.
    Routine DeepRoutine(int depth) {
        Instance localInstance(depth);
        if (depth)
            co_await DeepRoutine(depth - 1);
        else
            co_await NextFrame();
        s_log += ".";
    }
    Routine EndAtOnce() { co_return; }
    Routine AwaitManyRoutines() {  // must not grow the stack
        for (int i = 0; i < 100000; ++i) co_await EndAtOnce();
        s_log += "m";
    }
    Routine ThrowLater(Instance argument) {
        co_await NextFrame();
        throw std::runtime_error("later " + std::to_string(argument.value));
    }
    Routine ThrowNow(Instance) {
        throw std::runtime_error("now");
        // Is not reached, but makes this function a coroutine. Without it, the exception would
        // leave the plain call before any routine existed.
        co_return;
    }
    Routine CatchExceptions() {
        try {
            co_await ThrowLater(4);
        } catch (const std::exception& error) {
            s_log += error.what();
        }
        try {
            co_await ThrowNow(4);
        } catch (const std::exception& error) {
            s_log += error.what();
        }
        co_await NextFrame();
        s_log += "after";
    }
    Routine PassOnException() {
        // Must be destroyed when the exception from the awaited routine leaves this one.
        Instance localInstance;
        co_await ThrowLater(1);
    }
    Routine UseTemporaries(bool isFirstBranch) {  // variables of all kinds that may live during a wait
        int n = 0;
        Instance localInstance(9);
        // Capturing by reference works because localInstance stays in the routine's own frame
        // during the wait. The condition holds at its third check, when n is 3.
        co_await Until([&] { return localInstance.IsAlive() && ++n > 2; });
        // Carries its own copy of the instance and its own counter, so the function object itself
        // must survive the wait.
        std::function<bool()> isReady = [localInstance, m = 0]() mutable { return localInstance.IsAlive() && ++m > 2; };
        co_await Until(isReady);
        Download download = Fetch(std::string(40, 'x'), Instance(1));
        co_await download;
        EXPECT_EQ(download.Result().value, 7);
        if (isFirstBranch)
            co_await InnerRoutine(Instance(1));
        else
            co_await InnerRoutine(Instance(2));
        for (Instance instance(0); instance.value < 2; ++instance.value) co_await NextFrame();
        // The loop keeps the temporary vector alive until it ends, and the reference into it must
        // still be valid after each wait.
        for (const Instance& instance : std::vector<Instance>{Instance(1), Instance(2)}) {
            co_await NextFrame();
            EXPECT_TRUE(instance.IsAlive());
        }
        // The names x and y refer to a hidden InstancePair, which must survive the wait as well.
        // Its second part is a copy of the shared result with value 7.
        auto [x, y] = InstancePair{Instance(1), download.Result()};
        co_await NextFrame();
        EXPECT_TRUE(x.value == 1 && y.value == 7 && y.IsAlive());
        s_log += "done";
    }
    Routine WaitForFrameEnd() {
        co_await EndOfFrame();
        s_log += "e";
    }
    Routine WaitFor(Wait wait, std::string word) {
        co_await wait;
        s_log += word;
    }
    // Stopping does not interrupt the code that is running: it goes on to the next co_await and
    // ends there. So "2" is still written, but the routine awaited last does not begin.
    Routine StopItself() {
        Instance localInstance;
        s_log += "1";
        StopAll();
        s_log += "2";
        co_await Count("never", 1);
    }
    Routine HideItself() {
        Instance localInstance;
        co_await NextFrame();
        Host()->SetActive(false);
        s_log += "h";
        co_await Count("never", 1);
    }
    // When the awaited routine ends by hiding its object, this one must end too instead of
    // continuing after the wait.
    Routine WaitForHiding() {
        Instance localInstance;
        co_await HideItself();
        s_log += "never";
    }
    Routine DestroyItself() {
        Instance localInstance;
        co_await NextFrame();
        // The component may be gone after this, so the next line touches only a global variable.
        Host()->Destroy();
        s_log += "d";
        co_await InnerRoutine(1);
    }
    // Waits by handle for a routine that was started on its own, unlike co_await on a new Routine.
    Routine WaitForRoutine(RoutineHandle awaitedRoutine) {
        co_await awaitedRoutine;
        s_log += "w";
    }
    Routine RestartItself(int restartsLeft) {
        // Restart stops the routine named "x", which is the one running here. It goes on to its
        // next wait and no further, so of the calls with 2, 1 and 0 only the last one writes its
        // number.
        if (restartsLeft) Restart("x", RestartItself(restartsLeft - 1));
        co_await NextFrame();
        s_log += std::to_string(restartsLeft);
    }
};
COMPONENT(Runner, Component)

struct Routines : testing::Test {
    World world;
    // The order of these members matters: the host needs the world, and the runner needs the host.
    Ref<Object> host = Object::Create("host");
    Ref<Runner> runner = host->Add<Runner>();
    std::vector<std::string> loggedTexts;
    void SetUp() override {
        // The log is global, so text left over from an earlier test is dropped here.
        TakeLog();
        OnLog.Set(nullptr, [this](const LogEntry& entry) { loggedTexts.push_back(entry.text); });
    }
    void TearDown() override {
        // The log function refers to this fixture and must be removed before the fixture is
        // destroyed.
        OnLog.Clear();
        // Routines and downloads both own instances, so both are emptied before the count is
        // checked.
        runner->StopAll();
        s_downloads.clear();
        EXPECT_EQ(Instance::instances.size(), 0u);
    }
    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            // Marks the downloads as done before the world steps, so one requested during a step
            // is over in the next.
            for (Download& download : s_downloads) download.state->isDone = true;
            world.Step(0.01f);
        }
    }
};

TEST_F(Routines, RunToTheirFirstWaitAtOnce) {
    RoutineHandle handle = runner->Start(runner->Count("a", 3));
    EXPECT_EQ(TakeLog(), "a");
    Step();
    EXPECT_EQ(TakeLog(), "a");
    EXPECT_TRUE(handle && handle.IsRunning());
    // The third word comes in the first of these steps, the end in the second, and the last step
    // must change nothing.
    Step(3);
    EXPECT_EQ(TakeLog(), "a");
    // The handle itself stays valid after the end; only IsRunning changes.
    EXPECT_TRUE(handle && !handle.IsRunning());
    runner->Start(runner->AwaitManyRoutines());
    EXPECT_EQ(TakeLog(), "m");
}

TEST_F(Routines, WaitForOtherRoutines) {
    runner->Start(runner->OuterRoutine());
    Step();
    EXPECT_EQ(TakeLog(), "i");
    Step();
    // The outer routine continues in the same step in which the inner one ends, so "o" follows "j"
    // without a frame between them.
    EXPECT_EQ(TakeLog(), "jo");
    Step(4);
    EXPECT_EQ(TakeLog(), "ijp");
    runner->Start(runner->DeepRoutine(20));
    Step();
    EXPECT_EQ(TakeLog(), std::string(21, '.'));
    // The inner Start runs first and writes "a" at once, so the waiting routine gets the handle of
    // one that is already running.
    runner->Start(runner->WaitForRoutine(runner->Start(runner->Count("a", 2))));
    Step();
    EXPECT_EQ(TakeLog(), "aa");
    Step(2);
    EXPECT_EQ(TakeLog(), "w");
}

TEST_F(Routines, ContinueWhenTheResultTheyAwaitIsCancelled) {
    const Promise<int> promise;
    Pending<int> answer = promise.Get();
    runner->Start([answer]() -> Routine {
        // A local copy of the pending result, so that the routine awaits an object it owns.
        Pending<int> awaitedAnswer = answer;
        co_await awaitedAnswer;
        s_log += awaitedAnswer.Done() ? "done" : "cancelled";
    });
    Step();
    EXPECT_EQ(TakeLog(), "");
    // Cancelling must end the wait just as a result would. The routine then tells the two apart
    // with Done.
    answer.Cancel();
    Step();
    EXPECT_EQ(TakeLog(), "cancelled");
}

TEST_F(Routines, ContinueInTheFrameInWhichTheirWaitEnds) {
    struct Case {
        const char* name;
        Wait wait;
        int frames;  // expected duration, in frames of 10 ms
    } cases[] = {
        {"frame", NextFrame(), 1},
        {"end", EndOfFrame(), 1},
        {"no time", Seconds(0), 1},
        {"game time", Seconds(0.05f), 5},
        {"long", Seconds(1.5f), 150},
        {"real time", RealSeconds(0.05f), 5},
        {"true at once", Until([] { return true; }), 0},
        {"a frame's number", Until([] { return WorldClock().frame % 1000 == 3; }), 3},
    };
    for (const Case& test : cases) {
        // Moves the clock to the next multiple of 1000, for example from 2345 to 3000, so the last
        // case needs exactly three frames to reach a remainder of 3.
        world.clock.frame = world.clock.frame / 1000 * 1000 + 1000;
        runner->Start(runner->WaitFor(test.wait, "x"));
        // Stays 0 if the word was already written within Start, as for a condition that is true at
        // once. The loop gives up after 1000 frames.
        int frames = 0;
        while (s_log.empty() && frames < 1000) Step(), ++frames;
        EXPECT_EQ(frames, test.frames) << test.name;
        TakeLog();
    }
}

TEST_F(Routines, FollowTheSpeedOfGameTime) {
    // With game time standing still, a wait of zero seconds still ends, a longer one does not, and
    // real time goes on.
    world.clock.scale = 0;
    runner->Start(runner->WaitFor(Seconds(0), "game"));
    runner->Start(runner->WaitFor(Seconds(0.01f), "never"));
    runner->Start(runner->WaitFor(RealSeconds(0.05f), "real"));
    Step(10);
    EXPECT_EQ(TakeLog(), "gamereal");
    world.clock.scale = 2;
    // Removes the routine that still waits for 0.01 seconds, which would otherwise write "never"
    // once time moves again.
    runner->StopAll();
    runner->Start(runner->WaitFor(Seconds(0.05f), "fast"));
    // Each step of 0.01 now counts as 0.02 of game time, so 0.05 is passed in the third step, at
    // 0.06.
    Step(3);
    EXPECT_EQ(TakeLog(), "fast");
}

TEST_F(Routines, PassExceptionsToTheRoutineThatWaits) {
    runner->Start(runner->CatchExceptions());
    Step(3);
    EXPECT_EQ(TakeLog(), "later 4nowafter");
    // Exceptions that a waiting routine catches must not reach the log. Those that nobody catches
    // are logged below, also when they are thrown within Start.
    EXPECT_TRUE(loggedTexts.empty());
    runner->Start(runner->PassOnException());
    Step(3);
    runner->Start(runner->ThrowNow(1));
    EXPECT_EQ(loggedTexts, (std::vector<std::string>{"later 1", "now"}));
}

TEST_F(Routines, DestroyTheirVariablesWhenTheyEnd) {
    runner->Start(runner->UseTemporaries(true));
    Step(40);
    EXPECT_EQ(TakeLog(), "ijdone");
    // Stops the routine after 0 to 29 frames, so it is cut off at many different waits with
    // different variables alive. Odd numbers take the first branch.
    for (int frames = 0; frames < 30; ++frames) {
        runner->Start(runner->UseTemporaries(frames % 2));
        Step(frames);
        runner->StopAll();
        s_downloads.clear();
        ASSERT_EQ(Instance::instances.size(), 0u) << "stopped after " << frames;
    }
    { auto neverStarted = runner->InnerRoutine(Instance(1)); }
}

TEST_F(Routines, CanEndThemselves) {
    struct Case {
        const char* name;
        Routine (Runner::*routine)();
        const char* expectedLog;
    } cases[] = {{"stop", &Runner::StopItself, "12"},
                 {"hide", &Runner::HideItself, "h"},
                 {"hide below", &Runner::WaitForHiding, "h"},
                 {"destroy", &Runner::DestroyItself, "d"}};
    for (const Case& test : cases) {
        RoutineHandle handle = runner->Start(((*runner).*test.routine)());
        Step();
        EXPECT_EQ(TakeLog(), test.expectedLog) << test.name;
        EXPECT_TRUE(handle && !handle.IsRunning()) << test.name;
        EXPECT_EQ(Instance::instances.size(), 0u) << test.name;
        // Destroying the host leaves the runner reference empty, so the next case needs a new
        // pair.
        if (!runner) host = Object::Create("host"), runner = host->Add<Runner>();
        // Showing the object again must not revive a routine that ended when it was hidden.
        host->SetActive(true);
        Step(3);
        EXPECT_EQ(TakeLog(), "") << test.name;
    }
}

TEST_F(Routines, EndWhenHiddenButNotWhenDisabled) {
    auto parent = Object::Create("above");
    host->SetParent(parent);
    runner->Start(runner->Count("a", 9));
    runner->SetEnabled(false);
    Step();
    // One word from Start and one from the step: disabling the component does not stop its
    // routine.
    EXPECT_EQ(TakeLog(), "aa");
    parent->SetActive(false);
    // A parent that is hidden counts too: Start returns an empty handle, and the routine writes
    // nothing.
    EXPECT_FALSE(runner->Start(runner->Count("never", 1)));
    parent->SetActive(true);
    Step();
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Routines, AreReplacedByRestartWithTheSameName) {
    runner->Start("s", runner->WaitFor(Seconds(0.05f), "a"));
    runner->Start("s", runner->WaitFor(Seconds(0.05f), "b"));
    runner->Start("t", runner->WaitFor(Seconds(0.05f), "t"));
    // Start lets several routines share a name, so both "a" and "b" are running. Restart ends them
    // both before "c" begins.
    runner->Restart("s", runner->WaitFor(Seconds(0.05f), "c"));
    Step(10);
    EXPECT_EQ(TakeLog(), "tc");
    runner->Restart("x", runner->RestartItself(2));
    Step(3);
    EXPECT_EQ(TakeLog(), "0");
    runner->Restart("Close", After(0.05f, [] { s_log += "1"; }));
    // Replaces the first timer before it fires. The captured instance lets TearDown notice if the
    // function is not destroyed.
    runner->Restart("Close", After(0.05f, [held = Instance(1)] { s_log += "2"; }));
    Step(10);
    EXPECT_EQ(TakeLog(), "2");
}

TEST_F(Routines, KeepTheCapturesOfTheirLambda) {
    {
        Instance localInstance(6);
        // A coroutine lambda reads its captures from the lambda object, not from its own frame.
        // This object is a temporary, so Start must keep it for as long as the routine runs.
        runner->Start("n", [localInstance]() -> Routine {
            co_await NextFrame();
            s_log += std::to_string(localInstance.value);
            co_await NextFrame();
        });
    }
    Step();
    EXPECT_EQ(TakeLog(), "6");
    // The local variable is gone, so the one instance left is the capture that is kept with the
    // routine.
    EXPECT_EQ(Instance::instances.size(), 1u);
    runner->Stop("n");
    EXPECT_EQ(Instance::instances.size(), 0u);
}

// Drives the inner routine by hand: Step returns whether it has more to do, and is not called
// while paused. The flag is a reference, read again in each frame, so it must outlive the running
// of this routine.
static Routine RunUnlessPaused(Routine inner, const bool& isPaused) {
    co_await NextFrame();
    while (isPaused || inner.Step()) co_await NextFrame();
}
TEST_F(Routines, CanBeSteppedByAnotherRoutine) {
    bool isPaused = false;
    runner->Start(RunUnlessPaused(runner->Count("a", 4), isPaused));
    Step(2);
    EXPECT_EQ(TakeLog(), "aa");
    isPaused = true;
    Step(5);
    EXPECT_EQ(TakeLog(), "");
    isPaused = false;
    // The inner routine resumes where it was: the remaining two of its four words appear, and the
    // further steps add nothing.
    Step(5);
    EXPECT_EQ(TakeLog(), "aa");
    runner->Start(RunUnlessPaused(runner->WaitForFrameEnd(), isPaused));
    Step(2);
    EXPECT_EQ(TakeLog(), "e");
}
