// Touches and keys keep their state for a whole frame, even if they change several times between two frames.
#include "device/input.h"

#include <gtest/gtest.h>

#include "world/screen.h"
#include "world/world.h"

// Feeds events to Input without a window and advances the world by hand. Feed only queues an
// event; Step lets one frame take what it can and describes the resulting touches in the order of
// the list.
class InputEvents : public testing::Test {
protected:
    using Kind = InputEvent::Kind;
    InputEvents() { Input::Attach(world); }
    void Feed(Kind kind, int64_t finger, Vector2 place = {}) { Input::Feed({kind, finger, place, {}, {}}); }
    void Feed(Kind kind, Key key) { Input::Feed({kind, -1, {}, key, {}}); }
    std::string Step() {  // returns each touch with its phase, such as "0began"
        world.Step(0.02f);
        std::string out;
        for (const Touch& touch : Input::Touches()) {
            // Must have the order of the enum behind Touch::State, whose value is the index.
            const char* phases[] = {"began", "moved", "held", "ended", "cancelled"};
            out += (out.empty() ? "" : " ") + std::to_string(touch.ID) + phases[int(touch.State)];
        }
        return out;
    }
    World world;
};

TEST_F(InputEvents, SpreadATapWithinOneFrameOverTwoFrames) {
    Feed(Kind::Down, -1, {10, 10});
    Feed(Kind::Move, -1, {12, 10});
    // A touch that begins and ends in the same frame would be missed by a game that looks once per
    // frame, so the release waits for the next one.
    Feed(Kind::Up, -1, {15, 10});
    EXPECT_EQ(Input::Touches().size(), 0u);  // events only take effect in the next step
    EXPECT_EQ(Step(), "0began");
    EXPECT_TRUE(Input::PointerDown());
    EXPECT_EQ(Step(), "0ended");
    // Measured from the first position: 15 - 10 = 5. The move to 12 was not applied in the first
    // frame.
    EXPECT_EQ(Input::Touches()[0].Delta, Vector2(5, 0));
    EXPECT_TRUE(Input::PointerUp());
    EXPECT_EQ(Step(), "");
    EXPECT_EQ(Input::PointerPosition(), Vector2(15, 10));
}

TEST_F(InputEvents, GiveNewTouchesTheLowestFreeID) {
    Feed(Kind::Down, 5);
    Feed(Kind::Down, 6);
    EXPECT_EQ(Step(), "0began 1began");
    Feed(Kind::Up, 5);
    EXPECT_EQ(Step(), "0ended 1held");
    // The ended touch gave back ID 0 after its last frame, so finger 7 gets it. It is listed
    // behind touch 1 because it came later.
    Feed(Kind::Down, 7);
    EXPECT_EQ(Step(), "1held 0began");
    EXPECT_TRUE(Input::PointerDown());
}

TEST_F(InputEvents, SpreadTwoTapsWithinOneFrameOverFourFrames) {
    // Queues down, up, down, up. Each change takes a frame of its own, also between the end of one
    // tap and the start of the next.
    for (int i = 0; i < 2; ++i) Feed(Kind::Down, -1), Feed(Kind::Up, -1);
    EXPECT_EQ(Step(), "0began");
    EXPECT_EQ(Step(), "0ended");
    EXPECT_EQ(Step(), "0began");
    EXPECT_EQ(Step(), "0ended");
    EXPECT_EQ(Step(), "");
}

TEST_F(InputEvents, ReleaseKeysAndCancelTouchesWhenTheFocusIsLost) {
    Feed(Kind::Down, 1);
    Feed(Kind::KeyDown, Key::W);
    Step();
    Input::Feed({Kind::FocusLost, -1, {}, {}, {}});
    EXPECT_EQ(Step(), "0cancelled");
    EXPECT_TRUE(Input::KeyUp(Key::W));
    EXPECT_FALSE(Input::KeyHeld(Key::W));
    Feed(Kind::Up, 1);  // the touch was already cancelled
    EXPECT_EQ(Step(), "");
}

TEST_F(InputEvents, ReleaseAKeyPressedAgainJustBeforeTheFocusIsLost) {
    Feed(Kind::KeyDown, Key::W);
    Step();
    Feed(Kind::KeyUp, Key::W);
    Feed(Kind::KeyDown, Key::W);
    Input::Feed({Kind::FocusLost, -1, {}, {}, {}});
    // The held key has to go up, down and up again. At one change per frame this takes three
    // steps, so after four the queue is surely empty.
    for (int i = 0; i < 4; ++i) Step();
    EXPECT_FALSE(Input::KeyHeld(Key::W));
}

TEST_F(InputEvents, ReportAHeldKeyAsDownOnce) {
    int keyDownCount = 0;
    for (int i = 0; i < 10; ++i) {
        Feed(Kind::KeyDown, Key::Escape);  // the device repeats the key
        Step();
        keyDownCount += Input::KeyDown(Key::Escape);
        EXPECT_TRUE(Input::KeyHeld(Key::Escape));
    }
    EXPECT_EQ(keyDownCount, 1);
}

TEST_F(InputEvents, HideKeysFromTheGameWhileTyping) {
    Input::SetTyping(true);
    Feed(Kind::KeyDown, Key::Escape);
    Step();
    EXPECT_FALSE(Input::KeyDown(Key::Escape));
    // The event itself stays visible, so that a text input can read it.
    EXPECT_EQ(Input::Events().size(), 1u);
    Input::SetTyping(false);  // as the text input does on Escape
    // The press is still part of this frame, but it belongs to the text input and must not reach
    // the game afterwards. Its release is hidden below for the same reason.
    EXPECT_FALSE(Input::KeyDown(Key::Escape));
    Feed(Kind::KeyUp, Key::Escape);
    Step();
    EXPECT_FALSE(Input::KeyUp(Key::Escape));
}

TEST_F(InputEvents, UpdateTheScreenSizeWhenTheWindowIsResized) {
    // A resize event carries the new width and height in the place of a position.
    Feed(Kind::Resize, -1, {800, 600});
    Step();
    EXPECT_EQ(Screen::Width(), 800);
    EXPECT_EQ(Screen::Orientation(), DeviceOrientation::LandscapeLeft);
    Feed(Kind::Resize, -1, {600, 800});
    Step();
    EXPECT_EQ(Screen::Orientation(), DeviceOrientation::Portrait);
    // The screen size is static and outlives this test, so it is set to a fixed value for the
    // tests that follow.
    Screen::Set(1136, 640);
}
