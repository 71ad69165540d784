/*
 * Drives the real main loop through SDL and checks the order of pause and quit calls, the frame
 * clock, the window and the input. Each test hands a lambda to Program::Run, which puts it into a
 * FrameCaller, so the loop itself calls it in each frame. The lambda counts frames and has to end
 * the loop through Application::Quit or an SDL_QUIT event, or Run would not return. Callbacks of
 * the world and the StartLogger append words to one shared list, so a single comparison checks
 * their order.
 */
#include "device/application.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "core/log.h"
#include "device/device_facts.h"
#include "device/input.h"
#include "tests/platform/scratch.h"
#include "world/screen.h"
#include "world/template.h"
#include "world/world.h"

class FrameCaller : public Component {
public:
    // Must be set before the first frame, because calling an empty std::function throws. Run sets
    // it before it starts the loop.
    std::function<void()> onEachFrame;

protected:
    void OnFrame() override { onEachFrame(); }
};
COMPONENT(FrameCaller, Component)

class StartLogger : public Component {
public:
    // Static because the component is created from the text of a scene, so a test has no instance
    // to give the list to. It must be set before such a scene starts.
    static inline std::vector<std::string>* calls = nullptr;

protected:
    void OnStart() override { calls->push_back("start"); }
};
COMPONENT(StartLogger, Component)

class Program : public testing::Test {
protected:
    Program() {
        Application::SetFrameRate(500);
        Input::Attach(world);
        world.OnPause.Add(nullptr, [this](bool isPaused) { calls.push_back(isPaused ? "pause" : "go on"); });
        world.OnQuit.Add(nullptr, [this] { calls.push_back("quit"); });
    }
    // Also runs after a failed ASSERT has left a test early, so no window stays open for the next
    // test.
    ~Program() override { Application::CloseWindow(); }
    void Run(std::function<void()> onEachFrame) {
        Ref<Object> caller = Object::Create("caller");
        // Loading a scene would otherwise remove the caller, and nothing would count frames and
        // quit any more.
        caller->SurviveSceneChange();
        caller->Add<FrameCaller>()->onEachFrame = std::move(onEachFrame);
        Application::Run(world);
    }
    // SDL copies the event into its queue, so a local variable is enough. SDL_PushEvent may be
    // called from other threads, which the test of the minimised window relies on.
    static void Send(Uint32 type, Uint8 windowEvent) {
        SDL_Event event{};
        event.type = type;
        event.window.event = windowEvent;
        SDL_PushEvent(&event);
    }
    World world;
    std::vector<std::string> calls;
};

TEST_F(Program, FinishesTheFrameWhenQuitting) {
    int frames = 0;
    bool wasLastFrameDrawn = false;
    // The draw of frame 3 comes after the lambda has asked to quit. If the loop stopped at once,
    // the last draw would have seen frames == 2 and the flag would stay false.
    world.OnDraw.Add(nullptr, [&](float) { wasLastFrameDrawn = frames == 3; });
    Run([&] {
        if (++frames == 3) Application::Quit();
    });
    EXPECT_EQ(frames, 3);
    EXPECT_TRUE(wasLastFrameDrawn);
    EXPECT_EQ(calls, std::vector<std::string>{"quit"});
}

TEST_F(Program, CanQuitBeforeItRuns) {
    // The request is remembered until Run starts, which then runs no frame but still reports the
    // quit.
    Application::Quit();
    int frames = 0;
    Run([&] {
        if (++frames == 3) Application::Quit();
    });
    EXPECT_EQ(frames, 0);
    EXPECT_EQ(calls, std::vector<std::string>{"quit"});
}

TEST_F(Program, CallsOnPauseAfterTheFirstSceneHasStarted) {
    SetAssetSource([](const Type& type, std::string_view) -> Ref<Asset> {
        // The source returns a plain pointer, so the scene has to outlive the call. Being static,
        // it is read once, at the first request.
        static std::unique_ptr<Scene> s_scene = ReadScene("first", "- first\n  StartLogger");
        return &type == &TypeOf<Scene>() ? s_scene.get() : nullptr;
    });
    StartLogger::calls = &calls;
    world.LoadScene("first");
    int frames = 0;
    Run([&] {
        if (++frames == 5) Application::Quit();
    });
    SetAssetSource({});
    EXPECT_EQ(calls, (std::vector<std::string>{"start", "go on", "quit"}));
}

TEST_F(Program, LimitsGameTimeButNotRealTimeOfALongFrame) {
    int frames = 0;
    Run([&] {
        // The sleep in frame 1 shows up in the clock of frame 2: realDelta is at least 0.4 s,
        // while delta stops at 0.25 s.
        if (++frames == 1) std::this_thread::sleep_for(std::chrono::milliseconds(400));
        if (frames < 2) return;
        EXPECT_FLOAT_EQ(world.clock.delta, 0.25f);
        EXPECT_GE(world.clock.realDelta, 0.4f);
        Application::Quit();
    });
}

TEST_F(Program, ReportsAnErrorIfTheDisplayCannotBeOpened) {
    const char* oldDisplay = std::getenv("DISPLAY");
    // Copied because setenv may invalidate the pointer that getenv returned.
    const std::string savedDisplay = oldDisplay ? oldDisplay : "";
    setenv("DISPLAY", ":7654", true);
    std::string loggedText;
    OnLog.Set(nullptr, [&](const LogEntry& entry) { loggedText = entry.text; });
    // EXPECT rather than ASSERT, so that the lines below still restore the variable and remove the
    // log handler, which refers to a local text.
    EXPECT_FALSE(Application::OpenWindow("test", 320, 200));
    OnLog.Clear();
    if (oldDisplay)
        setenv("DISPLAY", savedDisplay.c_str(), true);
    else
        unsetenv("DISPLAY");
    // Longer than the prefix alone, so a reason must follow it.
    EXPECT_GT(loggedText.size(), std::string("No window can be opened: ").size());
    EXPECT_TRUE(loggedText.starts_with("No window can be opened: ")) << loggedText;
}

TEST_F(Program, PausesWhileItsWindowIsMinimised) {
    ASSERT_TRUE(Application::OpenWindow("test", 320, 200));
    EXPECT_EQ(Screen::Width(), 320);
    EXPECT_EQ(Screen::Height(), 200);
    int frames = 0;
    double minimizeTime = 0;
    std::thread restoringThread;
    Run([&] {
        if (++frames == 3) {
            Send(SDL_WINDOWEVENT, SDL_WINDOWEVENT_MINIMIZED);
            minimizeTime = Application::SecondsSinceBoot();
            // Another thread has to send this event, because no frame runs while the window is
            // minimised.
            restoringThread = std::thread([] {
                std::this_thread::sleep_for(std::chrono::milliseconds(300));
                Send(SDL_WINDOWEVENT, SDL_WINDOWEVENT_RESTORED);
            });
        }
        if (frames != 4) return;
        // Frame 4 is the first after the pause. The limit is 20 ms below the 300 ms of sleep, to
        // tolerate inexact timing.
        EXPECT_GT(Application::SecondsSinceBoot() - minimizeTime, 0.28);
        // The pause does not count as a long frame: the clock shows 1/60 s instead of about 0.3 s.
        EXPECT_FLOAT_EQ(world.clock.realDelta, 1 / 60.f);
        Send(SDL_QUIT, 0);
    });
    restoringThread.join();
    EXPECT_EQ(calls, (std::vector<std::string>{"pause", "go on", "quit"}));
}

TEST_F(Program, RenewsALostGraphicsContext) {
    ASSERT_TRUE(Application::OpenWindow("test", 320, 200));
    int renewalCount = 0, frames = 0;
    // Adds 1 only if a context is current during the call, so a call made too early would not
    // count.
    Application::OnNewContext([&] { renewalCount += SDL_GL_GetCurrentContext() != nullptr; });
    OnLog.Set(nullptr, [](const LogEntry&) {});
    Run([&] {
        if (++frames == 2) Send(SDL_RENDER_DEVICE_RESET, 0);
        if (frames == 4) Application::Quit();
    });
    OnLog.Clear();
    // The callback refers to local variables and must not outlive them.
    Application::OnNewContext({});
    EXPECT_EQ(renewalCount, 1);
}

TEST_F(Program, PassesWindowEventsToInput) {
    ASSERT_TRUE(Application::OpenWindow("test", 320, 200));
    int frames = 0;
    Run([&] {
        if (++frames == 1) {
            SDL_Event pressEvent{};
            pressEvent.type = SDL_MOUSEBUTTONDOWN;
            pressEvent.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 10, .y = 20};
            SDL_PushEvent(&pressEvent);
            SDL_Event key{};
            key.type = SDL_KEYDOWN;
            key.key.keysym.scancode = SDL_SCANCODE_AC_BACK;
            SDL_PushEvent(&key);
            return;
        }
        ASSERT_EQ(Input::Touches().size(), 1u);
        // SDL counts y from the top and Input from the bottom: 200 - 20 = 180.
        EXPECT_EQ(Input::Touches()[0].Position, Vector2(10, 180));
        EXPECT_TRUE(Input::KeyDown(Key::Escape));
        Application::Quit();
    });
}

// The ID stays the same within one data folder, but a new folder gets a new one, so it may not be
// kept in memory when the folder changes.
TEST(DeviceFacts, SaveTheDeviceIDInTheDataFolder) {
    std::string firstID;
    {
        TemporaryDataFolder scratch;
        firstID = DeviceFacts::Get().id;
        EXPECT_EQ(firstID.size(), 16u);
        EXPECT_EQ(DeviceFacts::Get().id, firstID);
    }
    TemporaryDataFolder otherFolder;
    EXPECT_NE(DeviceFacts::Get().id, firstID);
}
