/*
 * Checks game speed, touch input and replaceable coroutines by stepping a World by hand. Time
 * moves only through Step, so a test sets a state or feeds an event, steps, and then reads the
 * helpers. The time scale is shared static state, which is why the first test ends at normal
 * speed.
 */
#include <gtest/gtest.h>

#include "device/input.h"
#include "game/foundation/custom_coroutine.h"
#include "game/foundation/input_helper.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/time_helper.h"
#include "world/object.h"
#include "world/screen.h"
#include "world/world.h"

TEST(TimeHelper, RestoresNormalSpeedOnlyFromSlightSlowMotion) {
    World world;
    constexpr bool isForced = false;
    TimeHelper::SlowTime(0.5f);
    TimeHelper::Resume();
    EXPECT_EQ(TimeHelper::timeScale(), 0.5f);
    TimeHelper::RestoreTimeScale(isForced);
    // A speed of 0.5 is deliberate slow motion: neither Resume nor an unforced restore may end it.
    // The 0.95 below is close enough to 1 to be restored.
    EXPECT_EQ(TimeHelper::timeScale(), 0.5f);
    TimeHelper::NormalTime();
    EXPECT_EQ(TimeHelper::timeScale(), 1);
    TimeHelper::SlowTime(0.95f);
    TimeHelper::RestoreTimeScale(isForced);
    EXPECT_EQ(TimeHelper::timeScale(), 1);

    TimeHelper::Pause();
    world.Step(0.25f);
    EXPECT_EQ(TimeHelper::updateDeltaTime(), 0);
    // During a pause the scaled time stands still, while this clock still reports the full 0.25 s
    // step.
    EXPECT_EQ(TimeHelper::CheckDeltaTime(), 0.25f);
    TimeHelper::RestoreTimeScale(isForced);
    // An unforced restore must not end a pause; Resume does that.
    EXPECT_EQ(TimeHelper::timeScale(), 0);
    TimeHelper::Resume();
    EXPECT_EQ(TimeHelper::timeScale(), 1);
    EXPECT_EQ(TimeHelper::ConvertDaysToSeconds(2), 172800);
}

TEST(InputHelper, ReportsTouchesAndTheBackButton) {
    World world;
    Input::Attach(world);
    using Kind = InputEvent::Kind;
    const auto feedTouch = [&](Kind kind, Vector2 position) {
        Input::Feed({.What = kind, .FingerID = 1, .Position = position});
        // The step lets the helpers see the event. It also ends the previous frame, so IsPressed
        // holds for the Down frame only, while IsPress lasts until Up.
        world.Step(0.02f);
    };
    world.Step(0.02f);
    EXPECT_EQ(InputHelper::TouchPos(), Vector3());
    feedTouch(Kind::Down, {10, 20});
    EXPECT_TRUE(InputHelper::IsPressed());
    EXPECT_EQ(InputHelper::TouchPos(), Vector3(10, 20, 0));
    // The position is divided by the screen size, here 20 / height.
    EXPECT_FLOAT_EQ(InputHelper::TouchPos01().y, 20.f / float(Screen::Height()));
    feedTouch(Kind::Move, {30, 20});
    EXPECT_FALSE(InputHelper::IsPressed());
    EXPECT_TRUE(InputHelper::IsPress());
    EXPECT_EQ(InputHelper::TouchPosArray(), std::vector<Vector3>{Vector3(30, 20, 0)});
    feedTouch(Kind::Up, {30, 20});
    EXPECT_FALSE(InputHelper::IsPress());
    EXPECT_TRUE(InputHelper::IsPressUp());
    world.Step(0.02f);
    EXPECT_FALSE(InputHelper::IsPressUp());
    Input::Feed({.What = Kind::KeyDown, .KeyCode = Key::Escape});
    world.Step(0.02f);
    EXPECT_TRUE(InputHelper::IsPressedBackButton());
}

// Counts the frames it lives through. It keeps a reference to steps, so that variable must outlive
// the routine, and a new routine goes on from the value it finds.
static Routine Count(int& steps, int limit) {
    for (; steps < limit; ++steps) co_await NextFrame();
}

TEST(CustomCoroutine, CanBePausedStoppedAndReplaced) {
    World world;
    const Ref<Component> target = Object::Create("target")->Add<MonoBehaviourObject>();
    const auto run = [&](int frames) {
        for (; frames > 0; --frames) world.Step(0.02f);
    };
    CustomCoroutine coroutine;
    int firstRoutineSteps = 0, secondRoutineSteps = 0;
    // An empty routine is refused.
    EXPECT_FALSE(coroutine.StartCoroutine(target, {}));
    coroutine.StartCoroutine(target, Count(firstRoutineSteps, 100));
    coroutine.IsPaused(true);
    run(5);
    EXPECT_EQ(firstRoutineSteps, 0);
    coroutine.IsPaused(false);
    run(5);
    // At least 3 of 5 frames leaves room for frames lost when starting and resuming.
    EXPECT_GE(firstRoutineSteps, 3);
    const int oldFirstRoutineSteps = firstRoutineSteps;
    // Starting another routine stops the first, whose count must not move again. Nine frames are
    // more than the 3 steps the new one needs, so it also ends by itself.
    coroutine.StartCoroutine(target, Count(secondRoutineSteps, 3));
    run(9);
    EXPECT_EQ(firstRoutineSteps, oldFirstRoutineSteps);
    EXPECT_EQ(secondRoutineSteps, 3);
    EXPECT_FALSE(coroutine.IsRunning());

    coroutine.StartCoroutine(target, Count(firstRoutineSteps, 100));
    coroutine.StartCoroutine(target, Count(secondRoutineSteps, 100), true);  // without stopping the previous one
    run(5);
    coroutine.StopCoroutine();
    const int oldSecondRoutineSteps = secondRoutineSteps;
    run(5);
    EXPECT_EQ(secondRoutineSteps, oldSecondRoutineSteps);
    // StopCoroutine ends only the routine started last. The first ran through both groups of 5
    // frames, so a gain above 5 shows that it went on after the stop.
    EXPECT_GT(firstRoutineSteps, oldFirstRoutineSteps + 5);
}
