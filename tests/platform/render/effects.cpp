// Particles, trails and lines in worlds without a window.
#include <gtest/gtest.h>

#include "core/log.h"
#include "core/random.h"
#include "render/effects.h"
#include "world/world.h"

// Steps a world with particle systems, trails and lines, and checks their clocks, bounds and log
// reports without reading a picture. The fixture attaches the renderer to its world, and
// `AddParticleSystem` gives an inactive system, so that a test can set its fields before
// `SetActive(true)` starts it. `FramesUntil` then steps the world until a condition holds. Where
// exact bounds are compared, widths and sizes are 0, so that the bounds show positions alone.
class Effects : public testing::Test {
protected:
    Effects() { Render::Attach(world); }
    Ref<ParticleSystem> AddParticleSystem(Ref<Object> parent = {}) {
        Ref<Object> object = Object::Create("effect", parent);
        object->SetActive(false);
        Ref<ParticleSystem> system = object->Add<ParticleSystem>();
        system->rate = 0;
        system->bursts = {{0, 5}};
        return system;
    }
    // Gives 1000 if the condition is never met, which is far outside what the callers expect.
    int FramesUntil(std::function<bool()> isDone) {
        int frames = 0;
        for (; frames < 1000 && !isDone(); ++frames) world.Step(1 / 60.f);
        return frames;
    }
    World world;
};

TEST_F(Effects, PlayUntilTheParticlesOfABurstEnd) {
    Render::Attach(world);  // a second call must not double the speed
    Ref<ParticleSystem> system = AddParticleSystem();
    system->lifetime = {2, 2};
    system->Host()->SetActive(true);
    EXPECT_TRUE(system->IsPlaying());
    // With a rate of 0 only the burst counts: particles that live 2 s take 120 frames of 1/60 s.
    EXPECT_EQ(FramesUntil([&] { return !system->IsPlaying(); }), 120);
    EXPECT_NEAR(system->Time(), 2, 0.01f);

    system->Host()->SetActive(false);  // hiding and showing it starts it again
    system->Host()->SetActive(true);
    EXPECT_EQ(FramesUntil([&] { return !system->IsPlaying(); }), 120);
}

TEST_F(Effects, LoopUntilTheyAreStopped) {
    Ref<ParticleSystem> system = AddParticleSystem();
    system->isLooping = true;
    system->rate = 10;
    system->Host()->SetActive(true);
    world.Run(Seconds(5));
    EXPECT_TRUE(system->IsPlaying());
    system->Play();  // does nothing while it emits
    // A restart by `Play` would have put the time back to 0.
    EXPECT_GT(system->Time(), 4);
    system->Stop();
    // `Stop` ends the emission only. The system counts as playing until its last particles have
    // expired.
    EXPECT_TRUE(system->IsPlaying());
    EXPECT_LE(FramesUntil([&] { return !system->IsPlaying(); }), 61);
    system->Play();
    EXPECT_EQ(system->Time(), 0);
    // Unlike `Stop`, hiding the object ends the effect at once.
    system->Host()->SetActive(false);
    EXPECT_FALSE(system->IsPlaying());
}

TEST_F(Effects, EmitSteadilyForTheirDuration) {
    Ref<ParticleSystem> system = AddParticleSystem();
    system->bursts.clear();
    system->rate = 20;
    system->duration = 1;
    system->lifetime = {0.5f, 0.5f};
    system->Host()->SetActive(true);
    // One second of emission and 0.5 s of life for the last particle make 1.5 s, or 90 frames.
    // Particles are emitted 3 frames apart, so the last one may come a little before the second is
    // over.
    EXPECT_NEAR(FramesUntil([&] { return !system->IsPlaying(); }), 90, 4);
}

TEST_F(Effects, PlayAndAdvanceWithTheirChildren) {
    Ref<ParticleSystem> system = AddParticleSystem();
    system->playOnShow = false;
    Ref<ParticleSystem> child = AddParticleSystem(system->Host());
    child->playOnShow = false;
    // The child becomes visible only with its parent in the next line. Neither starts then,
    // because `playOnShow` is off for both.
    child->Host()->SetActive(true);
    system->Host()->SetActive(true);
    EXPECT_FALSE(child->IsPlaying());
    system->Play();
    EXPECT_TRUE(child->IsPlaying());
    system->Advance(0.5f);
    EXPECT_FLOAT_EQ(child->Time(), 0.5f);
    // A single step far longer than the particles' life must end the child, too.
    system->Advance(5);
    EXPECT_FALSE(child->IsPlaying());
}

TEST_F(Effects, LimitTheNumberOfParticles) {
    Ref<ParticleSystem> system = AddParticleSystem();
    // With an interval of 0 all cycles are due at once, which asks for 4e18 particles in the first
    // step.
    system->bursts = {{.time = 0, .count = 2000000000, .cycles = 2000000000, .interval = 0}};
    system->Host()->SetActive(true);
    world.Step(0.1f);  // must not take forever
    EXPECT_TRUE(system->IsPlaying());
}

TEST_F(Effects, MoveParticlesBySpeedAndAcceleration) {
    Ref<ParticleSystem> system = AddParticleSystem();
    system->bursts = {{0, 1}};
    system->speed = {10, 10};
    system->size = {0, 0};
    system->lifetime = {9, 9};
    system->acceleration = {0, -2, 0};
    system->Host()->SetLocalScale(Vector3(3));
    system->Host()->SetAngles({0, 90, 0});  // forward is now +x
    system->Host()->SetActive(true);
    world.Run(Seconds(2));
    float time = system->Time();
    Vector3 center = system->WorldBounds().center;
    // The object's scale applies to the movement: speed 10 times 3 gives 30 units per second, and
    // half of -2 times 3 gives -3 for the square of the time. A single particle without size makes
    // the centre of the bounds its position.
    EXPECT_NEAR(center.x, 30 * time, 0.01f);
    EXPECT_NEAR(center.y, -3 * time * time, 0.01f);
    EXPECT_NEAR(center.z, 0, 0.01f);
}

TEST_F(Effects, DoNotAffectTheGamesRandomNumbers) {
    auto randomNumberAfterFrame = [&](bool withEffects) {
        Random::Seed(7);
        Ref<ParticleSystem> system = AddParticleSystem();
        system->Host()->SetActive(withEffects);
        world.Step(0.1f);
        return Random::Int(0, 1000000);
    };
    // Both runs start from the same seed, so a number drawn by the effects from the game's
    // generator would shift the next one.
    EXPECT_EQ(randomNumberAfterFrame(false), randomNumberAfterFrame(true));
}

TEST_F(Effects, IgnoreNumbersThatAreNotFinite) {
    std::vector<std::string> reports;
    OnLog.Add(nullptr, [&](const LogEntry& entry) { reports.push_back(entry.text); });
    Ref<ParticleSystem> system = AddParticleSystem();
    system->speed = {4, 4};
    system->Host()->SetActive(true);
    world.Step(0.1f);
    system->acceleration.y = NAN;
    world.Step(0.1f);
    world.Step(0.1f);
    // The listener refers to the local vector and must be gone before the test returns.
    OnLog.Clear();
    // The first step replaces the NAN with 0, so the second one finds nothing to report.
    EXPECT_EQ(reports.size(), 1u);
    EXPECT_EQ(system->acceleration.y, 0);
    EXPECT_TRUE(std::isfinite(system->WorldBounds().size.y));
}

TEST_F(Effects, BeginATrailWhereItsObjectReappears) {
    Ref<Object> arrow = Object::Create("arrow");
    Ref<TrailRenderer> trail = arrow->Add<TrailRenderer>();
    trail->startWidth = 0;
    auto fly = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            world.Step(0.1f);
            arrow->SetPosition(arrow->Position() + Vector3(1, 0, 0));
        }
        // Lets the trail see the last position, too.
        world.Step(0.1f);
    };
    fly(20);
    EXPECT_NEAR(trail->WorldBounds().size.x, 6, 1.1f);  // 5 units in the trail's 0.5 s, plus a segment that is expiring
    arrow->SetActive(false);
    arrow->SetPosition({500, 0, 0});
    arrow->SetActive(true);
    fly(2);
    // The arrow flew from 500 to 502. Had the trail kept its old points, it would be more than 480
    // units long.
    EXPECT_NEAR(trail->WorldBounds().size.x, 2, 0.01f);
    trail->Clear();
    world.Step(0.1f);
    EXPECT_EQ(trail->WorldBounds().size.x, 0);
}

TEST_F(Effects, SettingANonexistentPointOfALineDoesNothing) {
    Ref<LineRenderer> lineRenderer = Object::Create("line")->Add<LineRenderer>();
    lineRenderer->points = {{0, 0, 0}, {1, 0, 0}};
    lineRenderer->startWidth = lineRenderer->endWidth = 0;
    lineRenderer->SetPoint(1, {4, 0, 0});
    lineRenderer->SetPoint(2, {9, 0, 0});
    lineRenderer->Host()->SetPosition({1, 0, 0});
    // The points at 0 and 4 have their centre at 2, and the object's position adds 1. In world
    // space that position doesn't count.
    EXPECT_EQ(lineRenderer->WorldBounds().center.x, 3);
    lineRenderer->isWorldSpace = true;
    EXPECT_EQ(lineRenderer->WorldBounds().center.x, 2);
    lineRenderer->startWidth = NAN;  // ignored: the line keeps its last finite width
    EXPECT_EQ(lineRenderer->WorldBounds().size.y, 0);
}

TEST(ShaderValues, StoreTextureAndTilingSeparately) {
    ShaderValues values;
    values.SetTiling("_SubTex", {2, 3}, {0.1f, 0.2f});
    auto texture = Own(std::make_unique<Texture>(1, 1));
    values.Set("_SubTex", texture);
    EXPECT_EQ(values.GetVector("_SubTex"), Vector4(2, 3, 0.1f, 0.2f));
    // A vector under the texture's name replaces the tiling only.
    values.Set("_SubTex", Vector4(1, 1, 0, 0));
    EXPECT_TRUE(values.GetTexture("_SubTex") == texture);
}
