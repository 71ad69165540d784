// Compares a frame of a World with a plain loop of virtual calls, and counts the allocations of a routine.

#include "bench/allocations.h"
#include "bench/figure.h"
#include "world/world.h"

using Bench::BestSeconds, Bench::Report;

struct BaselineObject {  // as large as a component with some fields
    virtual ~BaselineObject() = default;
    virtual void OnFrame();
    long fields[14];
};
struct OtherObject : BaselineObject {  // a second class, so that the compiler can't make the virtual calls direct
    void OnFrame() override;
};
// noipa keeps the compiler from inlining the empty bodies or drawing conclusions from them, so the
// timed loops still make real calls.
[[gnu::noipa]] void BaselineObject::OnFrame() {}
[[gnu::noipa]] void OtherObject::OnFrame() {}

class BusyComponent : public Component {
    void OnFrame() override;
};
[[gnu::noipa]] void BusyComponent::OnFrame() {}
COMPONENT(BusyComponent, Component)
class IdleComponent : public Component {
public:
    Routine WaitOneFrame() { co_await NextFrame(); }
};
COMPONENT(IdleComponent, Component)

[[gnu::noipa]] static void CallAll(const std::vector<BaselineObject*>& objects) {
    for (BaselineObject* object : objects) object->OnFrame();
}

// Returns the time of 100 frames, not of one. That does no harm to the ratio in main, because both
// of its sides come from here.
static double SecondsOf100Frames(int count) {
    World world;
    for (int i = 0; i < count; ++i) Object::Create("object")->Add<IdleComponent>();
    // One step runs before the clock starts, so that what a world does once for new objects isn't
    // counted as part of a resting frame.
    world.Step(0.001f);
    return BestSeconds(500, [&] {
        for (int i = 0; i < 100; ++i) world.Step(0.001f);
    });
}

int main() {
    {
        World world;
        std::vector<BaselineObject*> objects;
        for (int i = 0; i < 10000; ++i) {
            // Indices 0, 100, 200 and so on give an OtherObject, which makes 100 of the 10,000
            // objects.
            objects.push_back(i % 100 ? new BaselineObject : new OtherObject);
            Object::Create("object")->Add<BusyComponent>();
        }
        world.Step(0.001f);
        double loopSeconds = BestSeconds(500, [&] { CallAll(objects); }),
               frameSeconds = BestSeconds(500, [&] { world.Step(0.001f); });
        Report("10,000 empty frame calls / virtual calls", frameSeconds / loopSeconds, 2);
    }
    Report("a frame with 10,000 resting objects / with ten", SecondsOf100Frames(10000) / SecondsOf100Frames(10), 2);
    {
        World world;
        auto component = Object::Create("object")->Add<IdleComponent>();
        // The two steps after each start give the routine the frames it needs to pass NextFrame
        // and end before the next one starts.
        auto startRoutines = [&] {
            component->Start(component->WaitOneFrame());
            for (int i = 0; i < 2; ++i) world.Step(0.001f);
        };
        // Ten rounds go first, so that memory which is only allocated at the beginning doesn't
        // enter the average below.
        for (int i = 0; i < 10; ++i) startRoutines();
        long oldAllocations = Bench::s_allocations;
        for (int i = 0; i < 100; ++i) startRoutines();
        Report("allocations of a one-frame routine", double(Bench::s_allocations - oldAllocations) / 100, 1);
    }
    return Bench::s_exitCode;
}
