#include "device/application.h"

#include <csignal>
#include <ctime>
#include <thread>

#include "core/log.h"
#include "core/pending.h"
#include "device/window.h"
#include "world/world.h"

static constexpr float s_longest = 0.25f, s_usual = 1 / 60.f;  // seconds a frame
static std::atomic<bool> s_mustEnd = false;                    // signals set it, too
static double s_period = 1 / 60.;
static std::function<void()> s_whileHidden;

void Application::Quit() { s_mustEnd = true; }
void Application::WhileHidden(std::function<void()> step) { s_whileHidden = std::move(step); }
void Application::SetFrameRate(int perSecond) { s_period = 1. / std::clamp(perSecond, 1, 1000); }

double Application::SecondsSinceBoot() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

namespace {
class Signals {  // those that end a program let it finish its frame; a second one ends it at once
public:
    Signals() {
        for (int i = 0; i < 3; ++i)
            m_before[i] = std::signal(s_all[i], [](int number) {
                s_mustEnd = true;
                std::signal(number, SIG_DFL);
            });
    }
    ~Signals() {
        for (int i = 0; i < 3; ++i) std::signal(s_all[i], m_before[i]);
    }

private:
    static constexpr int s_all[] = {SIGINT, SIGTERM, SIGHUP};
    void (*m_before[3])(int);
};

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
}  // namespace

int Application::Run(World& world) {
    Signals signals;
    double last = Now(), due = last;
    float next = s_usual;  // what the frame gets in place of the measured time; 0: the measured time
    bool isPaused = false, isFresh = true;
    while (!s_mustEnd) {
        Window::Take(world);
        if (Window::IsHidden() != isPaused) {
            isPaused = !isPaused;
            Guard([&] { world.OnPause(isPaused); });
            next = s_usual;
        }
        if (isPaused) {
            Window::Wait(0.1);
            if (s_whileHidden) Guard(s_whileHidden);
            continue;
        }
        Intake::Run();
        double now = Now();
        bool hasScene = !world.SceneName().empty();
        world.Step(next > 0 ? next : std::min(float(now - last), s_longest));
        last = now;
        next = 0;
        Window::Show();
        if (isFresh && hasScene) {  // its objects have started; phones tell them so
            isFresh = false;
            Guard([&] { world.OnPause(false); });
        }
        due = std::max(due + s_period, Now() - s_period);  // a slow frame is not made up for
        if (double rest = due - Now(); rest > 0) std::this_thread::sleep_for(std::chrono::duration<double>(rest));
    }
    s_mustEnd = false;  // only now: the first scene, which starts before this call, may have asked for the end
    Guard([&] { world.OnQuit(); });
    return 0;
}
