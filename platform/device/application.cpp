#include "device/application.h"

#include <csignal>
#include <ctime>
#include <thread>

#include "core/log.h"
#include "core/pending.h"
#include "device/pace.h"
#include "device/window.h"
#include "world/world.h"

static constexpr float DEFAULT_FRAME_SECONDS = 1 / 60.f;
static constexpr float MAX_FRAME_SECONDS = 0.25f;  // longer frames count as this much game time; sounds keep real time
static std::atomic<bool> s_mustEnd = false;        // signals set it, too
static FramePace s_framePace;
static int s_frameRate = 60;
static bool s_drawsAtEveryRefresh = false;
static std::function<void()> s_stepWhileHidden;

void Application::Quit() { s_mustEnd = true; }
void Application::SetStepWhileHidden(std::function<void()> step) { s_stepWhileHidden = std::move(step); }

void Window::UpdateFramePace() {
    const double refreshRate = RefreshRate();
    const int refreshesPerFrame = s_drawsAtEveryRefresh ? 1 : FramePace::RefreshesPerFrame(refreshRate, s_frameRate);
    const bool isSynchronised = refreshRate > 0 && (SetSwapInterval(refreshesPerFrame) || SetSwapInterval(1));
    if (!isSynchronised) SetSwapInterval(0);  // the program sleeps between frames instead
    s_framePace.SetRate(isSynchronised ? refreshRate : 0, s_frameRate);
}
void Application::SetFrameRate(int perSecond) {
    s_frameRate = std::clamp(perSecond, 1, 1000);
    Window::UpdateFramePace();
}
void Application::SetVerticalSync(bool on) {
    s_drawsAtEveryRefresh = on;
    Window::UpdateFramePace();
}

double Application::SecondsSinceBoot() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

namespace {
class SignalHandler {  // SIGINT, SIGTERM and SIGHUP call Quit; a second signal of the same kind kills the program
public:
    SignalHandler() {
        for (int i = 0; i < 3; ++i)
            m_oldHandlers[i] = std::signal(QUIT_SIGNALS[i], [](int number) {
                s_mustEnd = true;
                std::signal(number, SIG_DFL);
            });
    }
    ~SignalHandler() {
        for (int i = 0; i < 3; ++i) std::signal(QUIT_SIGNALS[i], m_oldHandlers[i]);
    }

private:
    static constexpr int QUIT_SIGNALS[] = {SIGINT, SIGTERM, SIGHUP};
    void (*m_oldHandlers[3])(int);
};

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
}  // namespace

int Application::Run(World& world) {
    SignalHandler signalHandler;
    world.clock.maxDelta = MAX_FRAME_SECONDS;
    double lastFrameTime = Now();
    float frameSeconds = DEFAULT_FRAME_SECONDS;  // duration that the next frame simulates; 0 for the measured time
    bool isPaused = false, isBeforeFirstScene = true;
    while (!s_mustEnd) {
        Window::HandleEvents(world);
        if (Window::IsHidden() != isPaused) {
            isPaused = !isPaused;
            LogExceptions([&] { world.OnPause(isPaused); });
            frameSeconds = DEFAULT_FRAME_SECONDS;
        }
        if (isPaused) {
            Window::Wait(0.1);
            if (s_stepWhileHidden) LogExceptions(s_stepWhileHidden);
            continue;
        }
        MainThreadQueue::Run();
        double now = Now();
        bool hadScene = !world.SceneName().empty();
        world.Step(frameSeconds > 0 ? frameSeconds : float(now - lastFrameTime));
        lastFrameTime = now;
        frameSeconds = 0;
        Window::Show();
        if (isBeforeFirstScene && hadScene) {  // as on phones, OnPause(false) follows the first scene's start
            isBeforeFirstScene = false;
            LogExceptions([&] { world.OnPause(false); });
        }
        if (double sleepSeconds = s_framePace.TimeToSleep(Now()); sleepSeconds > 0)
            std::this_thread::sleep_for(std::chrono::duration<double>(sleepSeconds));
    }
    s_mustEnd = false;  // not reset at the start, because Quit may have been called before Run
    LogExceptions([&] { world.OnQuit(); });
    return 0;
}
