// Hooks, routines and clip events change random objects. Every component must still get its hooks in order.
#include <gtest/gtest.h>

#include <algorithm>

#include "core/flag.h"
#include "core/random.h"
#include "files.h"
#include "world/clip.h"
#include "world/template.h"
#include "world/world.h"

// Stress-tests a world in which objects and components change while their own hooks run. Every
// hook of a Mutator goes through EnterStage, which compares the current stage with the allowed
// ones, stores the new one and calls Act. Act calls the shared onHook, which the test sets to a
// function that may pick a random object and apply a random Change, so hooks nest inside hooks.
// Routines and clip events reach Act too. After each frame the test compares stages with the real
// state, and at the end awakeCount must be back at zero.
class Mutator : public Component {
public:
    // Shown lasts from OnEnable to OnDisable. Ended is in no list of allowed stages, so a hook
    // that comes after OnDestroy fails.
    enum class Stage { Made, Woken, Shown, Hidden, Ended } stage = Stage::Made;
    bool isStarted = false;
    Ref<Object> partner;
    static inline std::function<void(Component&)> onHook;
    static inline int awakeCount = 0;
    void Act() {
        if (onHook) onHook(*this);
    }
    FIELDS(partner)
    OPERATIONS(Act)

protected:
    void EnterStage(Stage nextStage, std::initializer_list<Stage> allowedStages) {
        EXPECT_TRUE(std::ranges::count(allowedStages, stage)) << int(stage) << " to " << int(nextStage);
        // Stored before Act, because a change made there can call further hooks of this same
        // component, and these are checked against the new stage.
        stage = nextStage;
        Act();
    }
    Routine ActEachFrame() {
        for (;;) {
            Act();
            co_await NextFrame();
            co_await EndOfFrame();
        }
    }
    void OnWake() override {
        ++awakeCount;
        EnterStage(Stage::Woken, {Stage::Made});
    }
    void OnEnable() override {
        EnterStage(Stage::Shown, {Stage::Woken, Stage::Hidden});
        // The Act inside EnterStage may already have hidden this object, so Start must also cope
        // with a component that can no longer run routines.
        Start(ActEachFrame());
    }
    void OnStart() override {
        // The flag is not reset, so a component that is hidden and shown again must not get a
        // second OnStart.
        EXPECT_FALSE(std::exchange(isStarted, true));
        EnterStage(Stage::Shown, {Stage::Shown});
    }
    void OnPhysics() override { OnFrame(); }
    void OnFrame() override {
        EXPECT_TRUE(isStarted);
        EnterStage(Stage::Shown, {Stage::Shown});
    }
    void OnLateFrame() override { OnFrame(); }
    void OnDisable() override { EnterStage(Stage::Hidden, {Stage::Shown}); }
    void OnDestroy() override {
        --awakeCount;
        // Shown is missing here on purpose: a visible component needs OnDisable first. Woken is
        // allowed for one that woke but was not enabled.
        EnterStage(Stage::Ended, {Stage::Woken, Stage::Hidden});
    }
};
COMPONENT(Mutator, Component)

static Ref<Object> RandomObject(SeededRandom& random) {
    const auto roots = World::Current().Roots();
    // An empty world gets a new root. Below the chosen root, the walk goes one level deeper in two
    // of three cases while there are children.
    Ref<Object> object = roots.empty() ? Object::Create("root") : roots[size_t(random.NextBelow(int(roots.size())))];
    while (object && object->Count() && random.NextBelow(3)) object = object->Child(random.NextBelow(object->Count()));
    return object;
}

static void Change(SeededRandom& random, Component& component, Object& other) {
    World& world = World::Current();
    Object& object = *component.Host();
    // Only the two cases that copy whole trees look at this limit, since repeated copying would
    // multiply the components.
    const bool isWorldFull = world.All<Mutator>(HIDDEN_TOO).size() > 60;
    switch (random.NextBelow(19)) {
        case 0: return object.SetActive(!object.IsActiveSelf());
        case 1: return other.SetActive(!other.IsActiveSelf());
        case 2: return object.Destroy();
        case 3: return other.Destroy();
        case 4: return object.SetParent(&other);
        case 5: return other.SetParent(&object);
        case 6: return other.SetParent({}, Keep::Nothing);
        case 7: return object.SetParent(FindTemplate("Pair"));
        case 8: return component.Destroy();
        case 9: return component.SetEnabled(!component.IsEnabled());
        case 10: return isWorldFull ? void() : void(FindTemplate("Pair")->Copy(&other));
        case 11: return isWorldFull ? void() : void(other.Copy());
        case 12: return void(other.Add<Mutator>());
        case 13: return world.LoadScene("one");
        case 14: return world.AddScene("one");
        case 15: return other.SurviveSceneChange();
        case 16: return component.StopAll();
        case 17: return other.DestroyAfter(0);
        // Reached by 18 alone. Blink.clip calls Act at time 0 and switches a Mutator off from
        // 0.02, so changes also start while a clip plays.
        default: {
            auto player = other.Add<ClipPlayer>();
            player->clips = {Load<Clip>("Blink")};
            player->Play("Blink");
        }
    }
}

TEST(RandomChanges, NeverBreakTheOrderOfComponentHooks) {
    // Stops at the first seed that fails, and the trace names it, so the same run can be repeated.
    for (int seed = 0; seed < 2000 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        SeededRandom random(seed);
        int changesLeft = 0, depth = 0;  // changes that hooks may still make in this frame; changes in progress
        {
            TestAssets assets;
            assets.texts = {
                {"one.scene", "- a\n  Mutator\n  - b\n    Mutator\n    Mutator\n- c\n  Mutator\n"},
                {"Pair.template",
                 "- Pair\n  Mutator\n  - partner\n    Mutator\n  - hidden active=false\n    Mutator\n"},
                {"Blink.clip",
                 "length=0.03 isLooping=true events=[{time=0, call=Act}]\n"
                 "- .\n  Mutator enabled=step[0: true, 0.02: false]\n"},
            };
            // Declared after the assets and so destroyed before them. Its block ends before
            // awakeCount is checked, so the last OnDestroy hooks are counted.
            World world;
            Mutator::onHook = [&](Component& component) {
                if (depth > 3 || changesLeft <= 0 || random.NextBelow(3)) return;
                // Both counters change before the change itself, which can call this function
                // again. With depth 0 to 3 let through, at most four changes are nested.
                --changesLeft, ++depth;
                try {
                    if (Ref<Object> other = RandomObject(random)) Change(random, component, *other);
                } catch (const std::logic_error&) {  // an object cannot be moved below itself
                }
                --depth;
            };
            for (int frame = 0; frame < 100; ++frame) {
                if (world.Roots().empty()) world.LoadScene("one");
                changesLeft = 12;
                world.Step(0.02f);
                // A component is in stage Shown exactly when its object is active and it is
                // enabled itself, whatever happened within the frame.
                for (const Ref<Mutator>& mutator : world.All<Mutator>(HIDDEN_TOO))
                    EXPECT_EQ(mutator->stage == Mutator::Stage::Shown,
                              mutator->Host()->IsActive() && mutator->IsEnabled());
            }
            // Hooks still run while the world is destroyed, but with no changes left they only
            // check their stage.
            changesLeft = 0;
        }
        // The function refers to local variables of this pass, so it must be gone before they are.
        Mutator::onHook = {};
        EXPECT_EQ(std::exchange(Mutator::awakeCount, 0), 0);  // each component that woke got OnDestroy
    }
}
