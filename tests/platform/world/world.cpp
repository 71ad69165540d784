// Tests the order of calls in a frame, scene changes, and changes that hooks make.
#include "world/world.h"

#include <gtest/gtest.h>

#include "core/flag.h"
#include "files.h"
#include "world/camera.h"
#include "world/clip.h"
#include "world/mesh.h"
#include "world/screen.h"
#include "world/template.h"

// Steps a World frame by frame and checks which hooks run, in which order, and what is left of its
// objects. Logger components append their hooks to one shared string, which TakeLog returns and
// empties, so a test calls it before a step to drop earlier entries and again afterwards to
// compare. The fixture supplies two scenes and a clip as text in memory. Scene requests wait for
// the next step, so a step must come before their results are checked. Further tests cover camera
// and mesh geometry.
static std::string s_log;
static std::string TakeLog() { return std::exchange(s_log, {}); }

class Logger : public Component {
public:
    std::string word;
    Ref<Object> friendly;
    std::function<void(std::string)> afterSay;
    void Say(std::string what) {
        s_log += what + word + " ";
        if (afterSay) afterSay(what);
    }
    FIELDS(word, friendly)
    OPERATIONS(Say)

protected:
    void OnWake() override { Say("wake"); }
    void OnStart() override { Say("start"); }
    void OnPhysics() override { Say("physics"); }
    void OnFrame() override { Say("frame"); }
    void OnLateFrame() override { Say("late"); }
    void OnDestroy() override { Say("end"); }
};
COMPONENT(Logger, Component)

struct Worlds : testing::Test {
    // Being declared before `world`, the assets exist for the world's whole life, including its
    // destruction.
    TestAssets assets;
    World world;
    void SetUp() override {
        TakeLog();
        // Logger A refers to an object that the text defines only later, so the path can be
        // resolved only once that part of the scene exists.
        assets.texts = {{"one.scene", "- a\n  Logger word=A friendly=/b/inner\n- b\n  Logger word=B\n  - inner\n"},
                        {"two.scene", "- c\n  Logger word=C\n"},
                        {"Now.clip", "length=1 events=[{time=0, call=Say, argument=clip}]"}};
    }
};

TEST_F(Worlds, RunTheStepsOfAFrameInAFixedOrder) {
    auto logger = Object::Create("o")->Add<Logger>();
    Event<float>* events[] = {&world.OnInput, &world.OnPhysics, &world.OnEffects, &world.OnLayout, &world.OnDraw};
    const char* names[] = {"input ", "bodies ", "effects ", "layout ", "draw "};
    for (int i = 0; i < 5; ++i) events[i]->Add(nullptr, [i, &names](float) { s_log += names[i]; });
    logger->Start([&]() -> Routine {
        co_await NextFrame();
        s_log += "routine ";
        co_await EndOfFrame();
        s_log += "end ";
    });
    logger->Host()->DestroyAfter(0);
    TakeLog();
    world.Step(0.05f);
    // 0.05 s hold two physics steps of 0.02 s, with 0.01 s left over. One "end " comes from the
    // routine, the other from OnDestroy, as the logger's word is empty.
    EXPECT_EQ(TakeLog(), "input start physics bodies physics bodies frame routine late effects layout draw end end ");
    EXPECT_FALSE(logger);
    int physicsSteps = 0;
    world.OnPhysics.Set(nullptr, [&](float seconds) { physicsSteps += seconds == 0.02f; });
    world.Step(0.01f);  // completes a physics step with the 0.01 s left over from the last frame
    EXPECT_EQ(physicsSteps, 1);
    // Scale 0 stops game time but not real time: `now` stays at 0.05 + 0.01 = 0.06, while
    // `realNow` gains the full second and reaches 1.06.
    world.clock.scale = 0;
    world.Step(1);
    EXPECT_EQ(physicsSteps, 1);
    EXPECT_NEAR(world.clock.now, 0.06, 1e-6);
    EXPECT_NEAR(world.clock.realNow, 1.06, 1e-6);
}

TEST_F(Worlds, DestroyObjectsAfterADelayInGameTime) {
    auto object = Object::Create("o");
    object->DestroyAfter(0.05f);
    // The countdown goes on while the object is inactive. Four steps of 0.01 s are not enough, the
    // fifth reaches 0.05 s.
    object->SetActive(false);
    world.Run(Seconds(0.04f), 0.01f);
    EXPECT_TRUE(object);
    world.Step(0.01f);
    EXPECT_FALSE(object);
}

TEST_F(Worlds, ChangeScenesAfterTheFrame) {
    auto survivor = Object::Create("s")->Add<Logger>();
    survivor->word = "S";
    // The parent belongs to the old scene and is destroyed with it, but must not take the survivor
    // along. At the end of the test the survivor counts as a root.
    survivor->Host()->SetParent(Object::Create("old"));
    survivor->Host()->SurviveSceneChange();
    survivor->Start([]() -> Routine {
        for (;;) co_await NextFrame();
    });
    RoutineHandle runningRoutine = survivor->Start([]() -> Routine {
        for (;;) co_await NextFrame();
    });
    world.LoadScene("two");
    // Replaces the request for "two", which has not been carried out yet, so C does not wake in
    // the next step.
    world.LoadScene("one");
    EXPECT_EQ(world.SceneName(), "");
    TakeLog();
    world.Step(0.001f);
    // The survivor gets its complete frame before the change. A and B wake in the same step but do
    // not start in it, and 0.001 s is too short for a physics step.
    EXPECT_EQ(TakeLog(), "startS frameS lateS wakeA wakeB ");
    EXPECT_EQ(world.SceneName(), "one");
    EXPECT_FALSE(world.Find("old"));
    EXPECT_TRUE(runningRoutine.IsRunning());
    EXPECT_EQ(world.Find("a")->Get<Logger>()->friendly, world.Find("inner"));

    world.AddScene("two");
    EXPECT_FALSE(world.HasScene("two"));
    world.Step(0.001f);
    EXPECT_TRUE(world.HasScene("two") && world.HasScene("one"));
    EXPECT_EQ(world.SceneName(), "one");
    EXPECT_EQ(world.All<Logger>().size(), 4u);

    world.LoadScene("nowhere");
    world.Step(0.001f);
    EXPECT_EQ(world.SceneName(), "one");
    EXPECT_FALSE(assets.reports.empty());

    TakeLog();
    world.Find("a")->Get<Logger>()->afterSay = [&](std::string what) {
        if (what == "end") Object::Create("late")->Add<Logger>();  // is destroyed with the old scene before it wakes
    };
    world.LoadScene("two");
    world.Step(0.001f);
    std::string log = TakeLog();
    // The old C, from the added scene, ends before the new C wakes. If the logger made during
    // "endA" woke at once, its "wake " would stand between these words and break the match.
    EXPECT_NE(log.find("lateC endA endB endC wakeC "), std::string::npos) << log;
    EXPECT_FALSE(world.Find("late"));
    EXPECT_EQ(world.All<Logger>().size(), 2u);
    EXPECT_EQ(world.Roots().size(), 2u);
}

TEST_F(Worlds, CallOnDestroyOfTheirComponentsWhenDestroyed) {
    {
        // A new world becomes the current one, so the objects below go into it. Its destructor
        // ends them without another step and makes `world` current again.
        World innerWorld;
        innerWorld.LoadScene("one");
        innerWorld.Step(0.001f);
        Object::Create("s")->SurviveSceneChange();
        TakeLog();
    }
    EXPECT_EQ(TakeLog(), "endA endB ");
    EXPECT_EQ(&World::Current(), &world);
}

// Makes each change in `changes` at each moment in `hooks`, which also lists routines, clips and events.
TEST_F(Worlds, CanBeChangedFromEveryHook) {
    struct Change {
        const char* name;
        std::function<void(Object& self, Object& next)> make;
    } changes[] = {
        {"hide", [](Object& self, Object&) { self.SetActive(false); }},
        {"hide the next", [](Object&, Object& next) { next.SetActive(false); }},
        {"destroy", [](Object& self, Object&) { self.Destroy(); }},
        {"destroy the next", [](Object&, Object& next) { next.Destroy(); }},
        {"destroy above", [](Object& self, Object&) { self.Parent()->Destroy(); }},
        {"re-parent", [](Object& self, Object& next) { self.SetParent(&next); }},
        {"re-parent to a template", [](Object& self, Object&) { self.SetParent(FindTemplate("Empty")); }},
        {"disable and remove", [](Object& self, Object&) { self.Get<Logger>()->Destroy(); }},
        {"fill",
         [](Object& self, Object& next) {
             // Adds 100 objects during the hook, so lists that the world is going through may
             // grow. Clearing `afterSay` keeps the copies from calling back into the test.
             for (int i = 0; i < 100; ++i) self.Copy(&next)->Get<Logger>()->afterSay = {};
         }},
        {"change the scene", [](Object&, Object&) { World::Current().LoadScene("two"); }},
        {"throw", [](Object&, Object&) { throw std::runtime_error("thrown"); }},
    };
    assets.texts["Empty.template"] = "- Empty\n";
    const char* hooks[] = {"start", "physics", "frame", "late", "event", "routine", "clip", "end of frame"};
    for (const Change& change : changes)
        for (std::string hook : hooks) {
            SCOPED_TRACE(std::string(change.name) + " from " + hook);
            auto parent = Object::Create("above");
            auto ownLogger = Object::Create("own", parent)->Add<Logger>(),
                 nextLogger = Object::Create("next")->Add<Logger>();
            Object* host = ownLogger->Host();
            bool isChangeMade = false;
            // The 50 characters are too long for the usual in-place storage of std::string, so
            // they lie on the heap and are freed with the closure.
            ownLogger->afterSay = [&, host, captured = std::string(50, 'k')](std::string what) {
                // The flag is set before the change is made, so hooks that the change itself
                // triggers cannot make it a second time.
                if (what != hook || std::exchange(isChangeMade, true)) return;
                if (nextLogger) change.make(*host, *nextLogger->Host());
                EXPECT_EQ(captured, std::string(50, 'k'));  // still in memory, even if the object is destroyed
                EXPECT_EQ(host->name, "own");
            };
            if (hook == "event") world.OnInput.Add(&*ownLogger, [&](float) { ownLogger->Say("event"); });
            if (hook == "routine" || hook == "end of frame")
                ownLogger->Start([&, hook]() -> Routine {
                    if (hook == "routine")
                        co_await NextFrame();
                    else
                        co_await EndOfFrame();
                    ownLogger->Say(hook);
                });
            if (hook == "clip") {
                auto player = ownLogger->Host()->Add<ClipPlayer>();
                player->clips = {Load<Clip>("Now")};
                player->Play("Now");
            }
            for (int i = 0; i < 3; ++i) world.Step(0.02f);
            EXPECT_TRUE(isChangeMade);
            world.LoadScene("one");
            world.Step(0.02f);
            // Only A and B may be left. A logger moved under a template can still exist at this
            // point, but is not counted.
            EXPECT_EQ(world.All<Logger>(HIDDEN_TOO).size(), 2u);
            if (ownLogger) ownLogger->afterSay = {};  // `ownLogger` may outlive the variables that `afterSay` refers to
        }
}

TEST_F(Worlds, HaveCamerasThatConvertWorldAndScreenPositions) {
    Screen::Set(1136, 640);
    auto camera = Object::Create("camera")->Add<Camera>();
    camera->Host()->SetPosition({0, 0, -10});
    camera->fieldOfView = 90;
    // At 90 degrees the view reaches as far up as the point is away: 10 at distance 10, and 10 *
    // 1136 / 640 = 17.75 to the side. These offsets therefore give viewport coordinate 1. The
    // third expected coordinate is the distance along the view, negative behind the camera.
    struct Case {
        Vector3 point, expectedPoint;
        bool isOrthographic;
    } cases[] = {
        {{0, 0, 0}, {0.5f, 0.5f, 10}, false},   {{0, 10, 0}, {0.5f, 1, 10}, false},
        {{17.75f, 0, 0}, {1, 0.5f, 10}, false}, {{1, 1, -20}, {0.5f + 0.05f / 1.775f, 0.55f, -10}, false},
        {{0, 1, 90}, {0.5f, 1, 100}, true},
    };
    for (const Case& test : cases) {
        camera->isOrthographic = test.isOrthographic;
        Vector3 viewportPoint = camera->WorldToViewport(test.point);
        EXPECT_LT(length(viewportPoint - test.expectedPoint), 1e-4f)
            << test.point.x << ": " << testing::PrintToString(viewportPoint);
        // Behind the camera `clip.w` is negative and the division below would mirror x, whereas
        // WorldToViewport does not mirror it.
        if (test.expectedPoint.z <= 0) continue;
        EXPECT_LT(length(camera->ViewportToWorld(viewportPoint) - test.point), 1e-3f);
        // OpenGL must draw the point in the same place
        Vector4 clip = camera->Projection(1.775f) * camera->View() * Vector4(test.point, 1);
        EXPECT_NEAR(clip.x / clip.w / 2 + 0.5f, viewportPoint.x, 1e-4f);
    }
    camera->isOrthographic = false;
    camera->Host()->SetAngles({0, 90, 0});
    EXPECT_TRUE(camera->Sees({{20, 0, -10}, {1, 1, 1}}));
    EXPECT_FALSE(camera->Sees({{-20, 0, -10}, {1, 1, 1}}));
    EXPECT_TRUE(camera->Sees({{-20, 0, -10}, {50, 1, 1}}));
    // At distance 20 the view extends 20 * 1.775 = 35.5 to each side, so a box 50 to the side is
    // outside, however high it is.
    EXPECT_FALSE(camera->Sees({{20, 0, -60}, {1, 50, 1}}));

    int reportCount = 0;
    OnLog.Set(nullptr, [&](const LogEntry&) { ++reportCount; });
    camera->fieldOfView = NAN;  // the last finite value is used
    // The second pass must not report again. With 90 degrees still in effect, a point 10 ahead and
    // 10 up lies on the upper edge.
    for (int i = 0; i < 2; ++i) EXPECT_NEAR(camera->WorldToViewport({10, 10, -10}).y, 1, 1e-4f);
    EXPECT_EQ(reportCount, 1);
    OnLog.Clear();
    camera->fieldOfView = 90;

    auto lowerCamera = Object::Create("below")->Add<Camera>();
    lowerCamera->depth = -1;
    EXPECT_EQ(Camera::Main(), lowerCamera);
    lowerCamera->SetEnabled(false);
    EXPECT_EQ(Camera::Main(), camera);
}

TEST(Meshes, HaveNormalsAndBoundsAndRejectDamagedFiles) {
    Mesh mesh;
    mesh.vertices = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    mesh.triangles = {0, 1, 2, 0, 1, 1000000};
    mesh.RecalculateNormals();  // ignores the second triangle, since one of its vertices does not exist
    mesh.triangles.resize(3);
    EXPECT_EQ(mesh.normals[1], Vector3(0, 0, -1));  // points to the side from which the vertices run clockwise
    EXPECT_EQ(mesh.Box().center, Vector3(0.5f, 0.5f, 0));
    mesh.vertices[2].x = 3;
    mesh.Changed();
    EXPECT_EQ(mesh.Box().size, Vector3(3, 1, 0));

    Bytes bytes = mesh.Write();
    auto copy = Mesh::Read(bytes);
    EXPECT_EQ(copy->vertices, mesh.vertices);
    EXPECT_EQ(copy->triangles, mesh.triangles);
    for (size_t length = 0; length < bytes.size(); ++length)
        EXPECT_THROW(Mesh::Read(ByteView(bytes).first(length)), DataError) << length;
    mesh.triangles[0] = 3;
    EXPECT_THROW(Mesh::Read(mesh.Write()), DataError);
    mesh.triangles[0] = 0;
    mesh.vertices[0].x = NAN;
    EXPECT_THROW(Mesh::Read(mesh.Write()), DataError);
    // The box skips the NaN: the other two vertices still give x from 0 to 3.
    mesh.Changed();
    EXPECT_EQ(mesh.Box().size, Vector3(3, 1, 0));
}

TEST_F(Worlds, CanExistSideBySide) {
    auto outerLogger = Object::Create("outer")->Add<Logger>();
    auto otherWorld = std::make_unique<World>(), lastWorld = std::make_unique<World>();
    auto innerLogger = Object::Create("inner")->Add<Logger>();
    outerLogger->SetEnabled(false);
    // An object with a parent joins the parent's world, even if another world is current.
    Object::Create("new", outerLogger->Host())->Add<Logger>()->Host()->SetPosition({1, 0, 0});
    EXPECT_EQ(lastWorld->All<Logger>().size(), 1u);
    EXPECT_EQ(world.All<Logger>().size(), 2u);
    outerLogger->afterSay = [&](std::string what) { EXPECT_TRUE(what != "late" || &World::Current() == &world); };
    outerLogger->SetEnabled(true);
    world.Run(Seconds(0.1f), 0.01f);
    EXPECT_EQ(lastWorld->clock.now, 0);
    // Worlds need not be destroyed in reverse order of creation. After `lastWorld` goes too, the
    // current world must be `world`, not the one destroyed here.
    otherWorld.reset();
    outerLogger->Host()->Destroy();
    lastWorld->Step(0.01f);
    EXPECT_TRUE(innerLogger);
    lastWorld.reset();
    EXPECT_FALSE(innerLogger);
    EXPECT_EQ(&World::Current(), &world);
}
