// Compares a frame with a plain loop that does the same, and counts the allocations of a routine.

#include "bench/allocations.h"
#include "bench/figure.h"
#include "world/world.h"

using Bench::Best, Bench::Report;

struct Plain {  // as large as a component with some fields
    virtual ~Plain() = default;
    virtual void OnFrame();
    long fields[14];
};
struct Other : Plain {  // a second class, so that the compiler can't predict the call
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

[[gnu::noipa]] static void Loop(const std::vector<Plain*>& all) {
    for (Plain* plain : all) plain->OnFrame();
}

static double FrameWithResting(int count) {
    World world;
    for (int i = 0; i < count; ++i) Object::Create("object")->Add<Resting>();
    world.Step(0.001f);
    return Best(500, [&] {
        for (int i = 0; i < 100; ++i) world.Step(0.001f);
    });
}

int main() {
    {
        World world;
        std::vector<Plain*> plain;
        for (int i = 0; i < 10000; ++i) {
            plain.push_back(i % 100 ? new Plain : new Other);
            Object::Create("object")->Add<Busy>();
        }
        world.Step(0.001f);
        double loop = Best(500, [&] { Loop(plain); }), frame = Best(500, [&] { world.Step(0.001f); });
        Report("10,000 empty frame calls / virtual calls", frame / loop, 2);
    }
    Report("a frame with 10,000 resting objects / with ten", FrameWithResting(10000) / FrameWithResting(10), 2);
    {
        World world;
        auto resting = Object::Create("object")->Add<Resting>();
        auto run = [&] {
            resting->Start(resting->OneFrame());
            for (int i = 0; i < 2; ++i) world.Step(0.001f);
        };
        for (int i = 0; i < 10; ++i) run();
        long before = Bench::s_allocations;
        for (int i = 0; i < 100; ++i) run();
        Report("allocations of a one-frame routine", double(Bench::s_allocations - before) / 100, 1);
    }
    return Bench::s_status;
}
