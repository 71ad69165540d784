// Beginners with different devices and habits can finish the first lesson.
#include "device/input.h"
#include "game/battle/input_controller.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/weapon.h"
#include "tests/game/battle/tutorial/lesson_world.h"

namespace {

// Plays the first lesson frame by frame with a simulated newcomer, whose habits get in the way of
// what the lesson asks for. In each frame the test steps the world, then SimulateHabit adds
// touches, calls or waits, and the newcomer acts unless told to skip the frame. The fixture
// remembers the last request, the drawn weapon and the frame count between these calls. The lesson
// is finished when the scene "main" is reached within 150 simulated seconds.
enum class Habit {
    None,
    ReleasesAtOnce,   // first ends a touch at once, then does what the lesson asks for
    AddsSecondTouch,  // from time to time
    GetsPhoneCalls,   // gets a phone call every other time the weapon is drawn
    TapsEverywhere,   // whenever the aim pad isn't pressed
    IsSlow            // waits 8 seconds at each new request
};
struct Beginner {
    const char* name;
    float frameSeconds;
    Habit habit;
};

class FirstLesson : public testing::TestWithParam<Beginner> {
protected:
    // Simulates the habit's additional touches, calls or waits. Returns true if the newcomer must skip this frame.
    bool SimulateHabit(Habit habit) {
        // A request is new only in its first frame. The old value is replaced before the switch,
        // because the cases return early.
        const bool isTouchWanted = lesson.AsksForTouch(), isNewRequest = isTouchWanted && !m_wasTouchWanted;
        m_wasTouchWanted = isTouchWanted;
        ++m_frames;
        switch (habit) {
            case Habit::None: return false;
            case Habit::ReleasesAtOnce:
                if (!isNewRequest) return false;
                // Lets go after 0.1 seconds and pauses. Returning false then lets the newcomer do
                // it properly in the same frame.
                secondTouch.Touch(PixelAt(0.5f, 0.4f));
                lesson.Run(0.1f);
                secondTouch.Release();
                lesson.Run(0.5f);
                return false;
            case Habit::AddsSecondTouch:
                // Holds the second finger down for 50 of every 100 frames: about 0.8 seconds on
                // the fast device, 2.5 on the slow one.
                if (m_frames % 100 == 20) secondTouch.Touch(PixelAt(0.4f, 0.5f));
                if (m_frames % 100 == 70) secondTouch.Release();
                return false;
            case Habit::GetsPhoneCalls: {
                const bool isWeaponDrawn = GameManager::Instance().m_weapon &&
                                           GameManager::Instance().m_weapon->state() == Weapon::State::SHOOTWAIT;
                // The exchange runs only while the weapon is drawn, so the next line is needed to
                // clear the flag once it is put down.
                const bool isNewlyAiming = isWeaponDrawn && !std::exchange(m_wasWeaponDrawn, isWeaponDrawn);
                m_wasWeaponDrawn = isWeaponDrawn;
                // The aim is counted only if it is new. The 1st, 3rd and 5th are interrupted, the
                // 2nd and 4th can be completed.
                if (!isNewlyAiming || ++m_aimCount % 2 == 0) return false;
                Input::Feed({.What = InputEvent::Kind::FocusLost});
                lesson.world->OnFocus(false);
                lesson.Run(1);
                lesson.world->OnFocus(true);
                // The call has ended the touch, so the newcomer has to start a new one instead of
                // moving the old.
                newcomer.LoseTouch();
                return false;
            }
            case Habit::TapsEverywhere:
                // Keeps away while the newcomer aims, but a tap of its own that has begun must
                // still be released.
                if (InputController::Instance().IsPressed() && !m_isTapping) return false;
                m_isTapping = m_frames % 40 < 3;
                // Taps wander across the screen: frame 80 gives 0.2 + 0.1 * 2, so 0.4 of the
                // width. After seven taps they start again at 0.2.
                if (m_frames % 40 == 0) secondTouch.Touch(PixelAt(0.2f + 0.1f * float(m_frames / 40 % 7), 0.3f));
                if (!m_isTapping) secondTouch.Release();
                return m_isTapping;
            case Habit::IsSlow:
                // Turns seconds into frames: 8 / (1 / 60) is 480 frames in which the newcomer does
                // nothing.
                if (isNewRequest) m_waitFrames = 8 / GetParam().frameSeconds;
                return m_waitFrames-- > 0;
        }
        return false;
    }
    static Vector2 PixelAt(float x, float y) { return {float(Screen::Width()) * x, float(Screen::Height()) * y}; }

    LessonWorld lesson;
    Newcomer newcomer{lesson};
    TouchSimulator secondTouch;

private:
    bool m_wasTouchWanted = false, m_wasWeaponDrawn = false, m_isTapping = false;
    int m_frames = 0, m_aimCount = 0;
    float m_waitFrames = 0;
};

TEST_P(FirstLesson, CanBeFinishedDespiteWrongTouchesCallsAndPauses) {
    const auto isHome = [&] { return lesson.world->SceneName() == "main"; };
    // Adds up only the frames of this loop. Time that a habit spends in lesson.Run doesn't count
    // towards the limit.
    for (float elapsed = 0; elapsed < 150 && !isHome(); elapsed += GetParam().frameSeconds) {
        WaitForModels(*lesson.world);
        lesson.world->Step(GetParam().frameSeconds);
        // Asks again, because the step may just have left the lesson.
        if (!isHome() && !SimulateHabit(GetParam().habit)) newcomer.Step();
    }
    EXPECT_TRUE(isHome()) << lesson.Message();
}

constexpr float FAST_FRAME = 1 / 60.0f, SLOW_FRAME = 1 / 20.0f;
// The last argument names each test after its beginner, so the names must be unique and contain no
// spaces.
INSTANTIATE_TEST_SUITE_P(Of, FirstLesson,
                         testing::Values(Beginner{"FastDevice", FAST_FRAME, Habit::None},
                                         Beginner{"SlowDevice", SLOW_FRAME, Habit::None},
                                         Beginner{"HastyPlayer", FAST_FRAME, Habit::ReleasesAtOnce},
                                         Beginner{"HastyPlayerOnSlowDevice", SLOW_FRAME, Habit::ReleasesAtOnce},
                                         Beginner{"SecondTouch", FAST_FRAME, Habit::AddsSecondTouch},
                                         Beginner{"SecondTouchOnSlowDevice", SLOW_FRAME, Habit::AddsSecondTouch},
                                         Beginner{"Calls", FAST_FRAME, Habit::GetsPhoneCalls},
                                         Beginner{"CallsOnSlowDevice", SLOW_FRAME, Habit::GetsPhoneCalls},
                                         Beginner{"TapsEverywhere", FAST_FRAME, Habit::TapsEverywhere},
                                         Beginner{"TapsEverywhereOnSlowDevice", SLOW_FRAME, Habit::TapsEverywhere},
                                         Beginner{"SlowReader", FAST_FRAME, Habit::IsSlow}),
                         [](const auto& beginner) { return std::string(beginner.param.name); });

}  // namespace
