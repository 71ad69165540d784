// What a frame costs beside the plain loop that does the same, and what a routine allocates.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <new>

#include "world/world.h"

static long s_allocations = 0;
void* operator new(size_t size) {
    ++s_allocations;
    return std::malloc(size);
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

struct Plain {  // as large as a component
    virtual ~Plain() = default;
    virtual void OnFrame();
    long fields[14];
};
struct Other : Plain {  // with one class alone the compiler would guess the call
    void OnFrame() override;
};
[[gnu::noipa]] void Plain::OnFrame() {}
[[gnu::noipa]] void Other::OnFrame() {}

class Busy : public Component {
    void OnFrame() override;
};
[[gnu::noipa]] void Busy::OnFrame() {}
COMPONENT(Busy, Component)
class Resting : public Component {
public:
    Routine OneFrame() { co_await NextFrame(); }
};
COMPONENT(Resting, Component)

template <class F>
static double Best(F&& run) {  // seconds
    using Time = std::chrono::steady_clock;
    double best = 1e9;
    for (int i = 0; i < 500; ++i) {
        auto start = Time::now();
        run();
        best = std::min(best, std::chrono::duration<double>(Time::now() - start).count());
    }
    return best;
}
static void Print(const char* name, double ratio, double bound) {
    std::printf("%s\t%.2f\t%.2f\t%s\n", name, ratio, bound, ratio <= bound ? "ok" : "over");
}
[[gnu::noipa]] static void Loop(const std::vector<Plain*>& all) {
    for (Plain* one : all) one->OnFrame();
}

static double FrameWithResting(int count) {
    World world;
    for (int i = 0; i < count; ++i) Object::Create("one")->Add<Resting>();
    world.Step(0.001f);
    return Best([&] {
        for (int i = 0; i < 100; ++i) world.Step(0.001f);
    });
}

int main() {
    {
        World world;
        std::vector<Plain*> plain;
        for (int i = 0; i < 10000; ++i) {
            plain.push_back(i % 100 ? new Plain : new Other);
            Object::Create("one")->Add<Busy>();
        }
        world.Step(0.001f);
        double loop = Best([&] { Loop(plain); }), frame = Best([&] { world.Step(0.001f); });
        Print("10,000 empty frame calls beside virtual calls", frame / loop, 2);
    }
    Print("a frame with 10,000 resting objects beside one with ten", FrameWithResting(10000) / FrameWithResting(10), 2);
    {
        World world;
        auto one = Object::Create("one")->Add<Resting>();
        auto run = [&] {
            one->Start(one->OneFrame());
            for (int i = 0; i < 2; ++i) world.Step(0.001f);
        };
        for (int i = 0; i < 10; ++i) run();
        long before = s_allocations;
        for (int i = 0; i < 100; ++i) run();
        Print("allocations of a one-frame routine", double(s_allocations - before) / 100, 1);
    }
}
