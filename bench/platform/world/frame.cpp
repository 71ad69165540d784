// What a frame costs beside the plain loop that does the same, and what a routine allocates.

#include "bench/allocations.h"
#include "bench/figure.h"
#include "world/world.h"

using Bench::Best, Bench::Tell;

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

[[gnu::noipa]] static void Loop(const std::vector<Plain*>& all) {
    for (Plain* one : all) one->OnFrame();
}

static double FrameWithResting(int count) {
    World world;
    for (int i = 0; i < count; ++i) Object::Create("one")->Add<Resting>();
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
            Object::Create("one")->Add<Busy>();
        }
        world.Step(0.001f);
        double loop = Best(500, [&] { Loop(plain); }), frame = Best(500, [&] { world.Step(0.001f); });
        Deliver("10,000 empty frame calls beside virtual calls", frame / loop, 2);
    }
    Deliver("a frame with 10,000 resting objects beside one with ten", FrameWithResting(10000) / FrameWithResting(10),
            2);
    {
        World world;
        auto one = Object::Create("one")->Add<Resting>();
        auto run = [&] {
            one->Start(one->OneFrame());
            for (int i = 0; i < 2; ++i) world.Step(0.001f);
        };
        for (int i = 0; i < 10; ++i) run();
        long before = Bench::s_allocations;
        for (int i = 0; i < 100; ++i) run();
        Deliver("allocations of a one-frame routine", double(Bench::s_allocations - before) / 100, 1);
    }
    return Bench::s_status;
}
