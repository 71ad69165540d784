// Tests components of presentation/effects on single objects.
#include <gtest/gtest.h>

#include "game/presentation/effects/line_behaviours.h"
#include "game/presentation/effects/material_behaviours.h"
#include "game/presentation/effects/mesh_behaviours.h"
#include "game/presentation/effects/particle_behaviours.h"
#include "game/presentation/effects/physics_behaviours.h"
#include "game/presentation/effects/place_behaviours.h"
#include "game/presentation/effects/sight_behaviours.h"
#include "world/clip.h"
#include "world/screen.h"
#include "world/world.h"

namespace {
// Gives each test an empty world with rendering and physics attached, in which single components
// run frame by frame.
class EffectComponents : public testing::Test {
protected:
    EffectComponents() {
        Render::Attach(world);
        Physics::Attach(world);
    }
    // The object is inactive while the component is added and its fields are set, so code that
    // runs on waking already sees the final values. GravityChangeObject depends on this: its
    // gravity is checked right after Make, before any frame. Components added to the returned
    // object later arrive after the waking.
    template <class T>
    Ref<T> Make(const std::function<void(T&)>& setFields = {}, Ref<Object> parent = {}) {  // sets fields, then wakes it
        const Ref<Object> object = Object::Create("behaviour", parent);
        object->SetActive(false);
        const Ref<T> component = object->Add<T>();
        if (setFields) setFields(*component);
        object->SetActive(true);
        return component;
    }
    // A frame lasts 0.02 s, so 10 frames are 0.2 s. The tests choose their frame counts by this.
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) world.Step(0.02f);
    }
    // Compares by distance, because rotated directions carry rounding errors that an exact
    // comparison would reject.
    static void ExpectNear(Vector3 a, Vector3 b) {
        EXPECT_LT(length(a - b), 0.01f) << testing::PrintToString(a) << " must be near " << testing::PrintToString(b);
    }
    World world;
};

TEST_F(EffectComponents, TurnBillboardsAroundTheirAxes) {
    const Ref<Object> camera = Object::Create("camera");
    camera->Add<Camera>();
    const Ref<BillboardCamera> billboard = Make<BillboardCamera>([](BillboardCamera& it) { it.X = it.Y = true; });
    const Ref<BillboardCamera> uprightBoard = Make<BillboardCamera>([](BillboardCamera& it) { it.Y = true; });
    camera->SetPosition({-10, 0, 10});
    RunFrames(1);
    // The board stands at the origin, so its forward direction is the camera's position scaled to
    // length 1.
    ExpectNear(billboard->Host()->Forward(), Normalized(Vector3(-1, 0, 1)));
    camera->SetPosition({0, 10, 10});
    RunFrames(1);
    ExpectNear(billboard->Host()->Forward(), Normalized(Vector3(0, 1, 1)));
    // With Y alone the board turns about the vertical axis and doesn't tilt: the camera's height
    // of 10 has no effect, and only its direction along z counts.
    ExpectNear(uprightBoard->Host()->Forward(), {0, 0, 1});
}

TEST_F(EffectComponents, KeepFixedRotationsWhenTheParentTurns) {
    const Ref<Object> parent = Object::Create("parent");
    const Ref<FixedWorldRotation> worldRotation1 = Make<FixedWorldRotation>({}, parent);
    const Ref<FixedWorldRotation2> worldRotation2 = Make<FixedWorldRotation2>({}, parent);
    const Ref<FixedLocalRotation> localRotation = Make<FixedLocalRotation>({}, parent);
    // Turning the parent by 90 degrees about y takes the forward direction from (0, 0, 1) to (1,
    // 0, 0). The two world rotations must cancel this turn, while the local one must follow it.
    parent->SetAngles({0, 90, 0});
    localRotation->Host()->SetAngles({0, 0, 0});
    RunFrames(1);
    ExpectNear(worldRotation1->Host()->Forward(), {0, 0, 1});
    ExpectNear(worldRotation2->Host()->Forward(), {0, 0, 1});
    ExpectNear(localRotation->Host()->Forward(), {1, 0, 0});
}

TEST_F(EffectComponents, ShrinkListRowsAwayFromTheCenter) {
    const Ref<Object> list = Object::Create("list");
    const Ref<ScaleObjectFromDistance> scaler = Make<ScaleObjectFromDistance>(
        [&](ScaleObjectFromDistance& it) {
            it.targetTransform = list;
            it.isParentTarget = true;
            it.farScale = 0.5f;
        },
        list);
    scaler->Host()->SetLocalPosition({50, 0, 0});
    RunFrames(1);
    // 0.75 is halfway between 1 in the centre and farScale 0.5. Depth isn't scaled, so z stays 1.
    ExpectNear(scaler->Host()->LocalScale(), {0.75f, 0.75f, 1});
    // The list's -50 and the row's local 50 add up to 0, so the distance must include the list's
    // own position and not just the row's place in the list.
    list->SetLocalPosition({-50, 0, 0});  // scrolled: the row is in the middle
    RunFrames(1);
    ExpectNear(scaler->Host()->LocalScale(), {1, 1, 1});
}

TEST_F(EffectComponents, ShowObjectsWhenTheirTargetComesNear) {
    const Ref<Object> target = Object::Create("target"), shownObject = Object::Create("shown");
    const Ref<ActiveObjectFromDistance> hider = Make<ActiveObjectFromDistance>([&](ActiveObjectFromDistance& it) {
        it.targetTransform = target;
        // The null entry checks that empty places in the list are skipped.
        it.m_ActiveObj = {shownObject, nullptr};
    });
    shownObject->SetActive(false);
    RunFrames(1);
    EXPECT_FALSE(shownObject->IsActiveSelf());  // unchanged, because the target was near from the start
    // Takes the target out of range first, because objects are switched only when the target
    // crosses the limit. Without this frame its return would change nothing.
    target->SetPosition({9, 0, 5});
    RunFrames(1);
    target->SetPosition({9, 0, 0.5f});  // x is ignored
    RunFrames(1);
    EXPECT_TRUE(shownObject->IsActiveSelf());
}

TEST_F(EffectComponents, OverrideOneMaterialSlotWhileActive) {
    const Ref<Object> parent = Object::Create("parent");
    const Ref<MeshRenderer> renderer = parent->Add<MeshRenderer>();
    const auto sharedMaterial = Own(std::make_unique<Material>());
    // Both slots use the same material, so a change to the material itself would show in slot 0
    // too.
    renderer->materials = {sharedMaterial, sharedMaterial};
    const Ref<OffsetControl> offsetControl = Make<OffsetControl>([](OffsetControl& it) { it.index = 1; }, parent);
    offsetControl->color = {1, 0, 0, 1};
    offsetControl->offset = {0.25f, 0};
    RunFrames(1);
    EXPECT_EQ(renderer->Overrides(1).GetVector("_Color"), Vector4(1, 0, 0, 1));
    // The first two numbers are the texture's scale, which stays 1, and the last two are its
    // offset.
    EXPECT_EQ(renderer->Overrides(1).GetVector("_SubTex"), Vector4(1, 1, 0.25f, 0));
    EXPECT_FALSE(renderer->FindOverrides(0));
    // No frame runs before the next check: hiding the object must remove the override at once.
    offsetControl->Host()->SetActive(false);
    EXPECT_FALSE(renderer->FindOverrides(1));
    EXPECT_TRUE(sharedMaterial->values.entries.empty());

    Make<OffsetControl>([](OffsetControl& it) { it.index = 7; }, parent);  // a missing slot or renderer is ignored
    Make<OffsetControl>();
    RunFrames(1);
}

TEST_F(EffectComponents, AddABackSideToACopyOfTheMesh) {
    const Ref<Object> object = Object::Create("plate");
    const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    auto plateMesh = std::make_unique<Mesh>();
    plateMesh->vertices = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}};
    plateMesh->triangles = {0, 2, 1, 0, 3, 2};
    plateMesh->RecalculateNormals();
    const Ref<Mesh> sharedMesh = Own(std::move(plateMesh));
    renderer->mesh = sharedMesh;
    object->Add<DoubleSideMesh>();
    RunFrames(1);
    // Read after the frame, because the component gives the renderer a new mesh in place of the
    // shared one.
    const Mesh& combinedMesh = *renderer->mesh;
    EXPECT_EQ(sharedMesh->vertices.size(), 4u);
    ASSERT_EQ(combinedMesh.vertices.size(), 8u);
    // The back vertices follow the four front ones, so vertex 5 is the copy of vertex 1 with its
    // normal turned round.
    EXPECT_EQ(combinedMesh.normals[5], -combinedMesh.normals[1]);
    // Back triangles use the indices of the front ones plus 4, with the last two swapped to
    // reverse the winding: {0, 2, 1} becomes {4, 5, 6}, and {0, 3, 2} becomes {4, 6, 7}.
    EXPECT_EQ(std::vector(combinedMesh.triangles.begin() + 6, combinedMesh.triangles.end()),
              (std::vector<uint32_t>{4, 5, 6, 4, 6, 7}));
}

TEST_F(EffectComponents, ColourADiskWithoutChangingSharedMaterials) {
    const auto sharedMaterial = Own(std::make_unique<Material>());
    sharedMaterial->shader = "Solid";
    sharedMaterial->values.Set("_Color", Color{0, 1, 0, 1});
    const Ref<Object> object = Object::Create("disk");
    object->SetActive(false);
    const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    renderer->materials = {sharedMaterial};
    // The colour is set while the object is inactive, so it is in place when the disk wakes and
    // gives the renderer a material of its own.
    object->Add<DiskObject>()->color = {1, 0, 0, 1};
    object->SetActive(true);
    EXPECT_EQ(renderer->materials[0]->values.GetVector("_Color"), Vector4(1, 0, 0, 1));
    EXPECT_EQ(sharedMaterial->values.GetVector("_Color"), Vector4(0, 1, 0, 1));
}

TEST_F(EffectComponents, AdaptParticlesToAGivenDuration) {
    const Ref<ParticleTimeControl> splash = Make<ParticleTimeControl>();
    const Ref<ParticleSystem> drops = splash->Host()->Add<ParticleSystem>();
    // The object is already active here, so the particles must not start by themselves before
    // Play(2).
    drops->playOnShow = false;
    drops->rate = 0;
    drops->duration = 0.1f;
    drops->bursts = {{}};
    splash->dataList = {{drops, 0.5f}};
    // The share of 0.5 in a duration of 2 s gives 1 s. The drops must therefore still play after
    // 45 frames (0.9 s) and be over after 55 (1.1 s), although their own duration is 0.1 s.
    splash->Play(2);
    RunFrames(45);
    EXPECT_TRUE(splash->IsPlaying());
    RunFrames(10);
    EXPECT_FALSE(splash->IsPlaying());
}

TEST_F(EffectComponents, CanMoveParticlesWhileTheGameIsPaused) {
    const Ref<UnscaledTimeParticle> unscaledEffect = Make<UnscaledTimeParticle>();
    const Ref<ParticleSystem> sparks = unscaledEffect->Host()->Add<ParticleSystem>();
    RunFrames(10);
    EXPECT_NEAR(sparks->Time(), 0.2f, 0.03f);  // normal speed while the game runs
    // Scale 0 stops the game's time but not the real time of the frames, so the next 10 frames
    // must add another 0.2 s.
    world.clock.scale = 0;
    RunFrames(10);
    EXPECT_NEAR(sparks->Time(), 0.4f, 0.03f);
}

TEST_F(EffectComponents, DrawALineBetweenTwoObjectsForAGivenTime) {
    const Ref<Object> from = Object::Create("from"), to = Object::Create("to");
    const Ref<DummyLine> line = Make<DummyLine>();
    // Set by hand, since the renderer is added only after the line has woken.
    line->m_line = line->Host()->Add<LineRenderer>();
    line->SetLink(from, to, 0.2f);
    // Moves the end after linking, to check that the line follows its objects. Point 0 lies at the
    // second object, not at the first.
    to->SetPosition({3, 0, 0});
    RunFrames(1);
    EXPECT_EQ(line->m_line->points.at(0), Vector3(3, 0, 0));
    // Together with the frame above this makes 13 frames or 0.26 s, more than the 0.2 s given to
    // SetLink. The line then destroys itself, which empties the reference.
    RunFrames(12);
    EXPECT_FALSE(line);
}

TEST_F(EffectComponents, ChangeGravityTemporarilyAndPushBodies) {
    // Gravity is shared by all bodies, so the component has to put back exactly this value when it
    // goes.
    const Vector3 usualGravity = Physics::gravity;
    const Ref<GravityChangeObject> gravityChange = Make<GravityChangeObject>([](GravityChangeObject& it) {
        it.changeGravity = {0, -98.1f, 0};
    });
    EXPECT_EQ(Physics::gravity.y, -98.1f);
    gravityChange->Host()->Destroy();
    RunFrames(1);
    EXPECT_EQ(Physics::gravity, usualGravity);

    const Ref<AddForceControl> pusher = Make<AddForceControl>([](AddForceControl& it) {
        it.angleY = 90;
        it.force = 50;
    });
    const Ref<Body> body = pusher->Host()->Add<Body>();
    // Gravity would add a downward speed of its own and spoil the comparison below.
    body->useGravity = false;
    EXPECT_TRUE(pusher->Host()->Send("OnPlay"));  // as a clip does
    RunFrames(1);
    // The angle of 90 degrees points the push along x, and a force of 50 during 0.02 s gives a
    // body of mass 1 a speed of 1.
    ExpectNear(body->velocity, {1, 0, 0});
}
}  // namespace
