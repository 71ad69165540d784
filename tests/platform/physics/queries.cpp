/*
 * Checks what casts and overlap tests find, which needs no world steps: colliders are placed or
 * changed and then queried directly. CastAll lists hits by distance, CastFirst gives the nearest
 * hit or nothing, and Overlaps looks at a shape in one place. The tests cover masks, shapes that
 * start inside a collider, very large or distant boxes and invalid arguments. The last test
 * replaces the text of the layers file, which decides what a cast without a mask can hit.
 */
#include <vector>

#include "stage.h"

class Queries : public PhysicsTest {};

TEST_F(Queries, ReturnEachColliderOnceSortedByDistance) {
    AddCollider("c", "Enemies", {0, 0, 30});
    AddCollider("a", "Enemies", {0, 0, 10});
    AddCollider("b", "Background", {0, 0, 20});
    AddCollider("arrow", "Projectile", {0, 0, 15});  // hit only by casts whose mask names its layer
    AddCollider("beside", "Enemies", {9, 0, 10});
    for (const Probe& probe : {Probe::Point({}), Probe::Sphere({}, 0.3f), Probe::Box({}, {0.3f, 0.3f, 0.3f})}) {
        // The direction isn't a unit vector, but the distance still counts in world units. A range
        // of 25 ends before c, whose front is at 29.5, while 25 times the direction would reach
        // it.
        const std::vector<Hit> hits = Physics::CastAll(probe, {0, 0, 5}, 25);
        EXPECT_EQ(Names(hits), (Words{"a", "b"}));
        const auto first = Physics::CastFirst(probe, {0, 0, 5}, 100);
        ASSERT_TRUE(first);
        EXPECT_EQ(first->collider->Host()->name, "a");
        // The hit point lies on the front face, 10 - 0.5, whatever the size of the probe.
        EXPECT_NEAR(first->point.z, 9.5f, 0.01f);
        EXPECT_NEAR(first->distance, hits[0].distance, 0.001f);
        ExpectNear(first->normal, {0, 0, -1}, 0.01f);
        // The mask replaces the default one: it adds the arrow at 15 and leaves out a and c, which
        // are on the Enemies layer.
        EXPECT_EQ(Names(Physics::CastAll(probe, {0, 0, 1}, 100, Layers::Mask({"Background", "Projectile"}))),
                  (Words{"arrow", "b"}));
    }
}

TEST_F(Queries, CastFirstSkipsCollidersThatOverlapItsStart) {
    // This box reaches 2 units to each side of the origin, so the casts below start inside it.
    AddCollider("own", "Player", {}, {4, 4, 4})->isTrigger = true;
    AddCollider("target", "Enemies", {0, 0, 10});
    EXPECT_EQ(Physics::CastFirst(Probe::Sphere({}, 0.5f), {0, 0, 1}, 50)->collider->Host()->name, "target");
    EXPECT_EQ(Physics::CastFirst(Probe::Point({}), {0, 0, 1}, 50)->collider->Host()->name, "target");
    // A point gets no hit from the collider around it, unlike the sphere below.
    EXPECT_EQ(Names(Physics::CastAll(Probe::Point({}), {0, 0, 1}, 50)), Words{"target"});

    const std::vector<Hit> hits = Physics::CastAll(Probe::Sphere({0.5f, 0, 0}, 0.5f), {0, 0, 2}, 50);
    EXPECT_EQ(Names(hits), (Words{"own", "target"}));
    // For a collider that overlaps the start there is no surface point to report. The hit has
    // distance 0, the center of the probe as its point and the reversed unit direction as its
    // normal.
    EXPECT_EQ(hits[0].distance, 0);
    ExpectNear(hits[0].point, {0.5f, 0, 0});
    ExpectNear(hits[0].normal, {0, 0, -1});
    // With distance 0, CastAll still reports what overlaps the start, while CastFirst has nothing
    // left to find.
    EXPECT_EQ(Names(Physics::CastAll(Probe::Sphere({}, 0.5f), {0, 0, 1}, 0)), Words{"own"});
    EXPECT_FALSE(Physics::CastFirst(Probe::Sphere({}, 0.5f), {0, 0, 1}, 0));
}

TEST_F(Queries, HitVeryLargeBoxesExactly) {
    AddCollider("ground", "Background", {0, -1, 0}, {10400, 2, 10400});
    for (const float height : {5.f, 20.f, 60.f, 1000.f})
        for (const float slope : {0.3f, 1.f, 20.f})
            for (const float side : {-0.4f, 0.f, 0.7f}) {
                const Vector3 from(side * 100, height, -150), direction = Normalized(Vector3(side, -slope, 1));
                const auto hit = Physics::CastFirst(Probe::Point(from), direction, 30000);
                ASSERT_TRUE(hit) << height << " " << slope;
                // The ray meets y = 0 after height / -direction.y units. From height 5 with slope
                // 1 and side 0 that is about 7.07 units, which gives the point {0, 0, -145}.
                ExpectNear(hit->point, from + direction * (height / -direction.y), 0.01f);
                ExpectNear(hit->normal, {0, 1, 0}, 0.001f);
            }
}

TEST_F(Queries, FindNothingWithInvalidArguments) {
    AddCollider("wall", "Enemies", {0, 0, 5});
    // Each case has one invalid value, in order: no direction, an empty mask, NaN in the
    // direction, NaN in the start, NaN as distance, an infinite radius and a negative distance.
    // The wall lies in the way, so a hit would mean that the value was accepted.
    const struct {
        Probe probe;
        Vector3 direction;
        float distance;
        LayerMask mask;
    } cases[] = {
        {Probe::Point({}), {}, 50, ~0u},          {Probe::Point({}), {0, 0, 1}, 50, 0},
        {Probe::Point({}), {0, 0, NAN}, 50, ~0u}, {Probe::Point({NAN, 0, 0}), {0, 0, 1}, 50, ~0u},
        {Probe::Point({}), {0, 0, 1}, NAN, ~0u},  {Probe::Sphere({}, INFINITY), {0, 0, 1}, 50, ~0u},
        {Probe::Point({}), {0, 0, 1}, -5, ~0u},
    };
    for (const auto& cast : cases) {
        EXPECT_FALSE(Physics::CastFirst(cast.probe, cast.direction, cast.distance, cast.mask));
        EXPECT_TRUE(Physics::CastAll(cast.probe, cast.direction, cast.distance, cast.mask).empty());
    }
}

TEST_F(Queries, SeeChangedCollidersAtOnce) {
    Ref<BoxCollider> ground = AddCollider("ground", "Background", {0, -1, 0}, {50, 2, 50});
    // No step runs between the changes, so each query itself has to take them into account. A miss
    // gives -1000, which no ground here comes near.
    const auto groundHeight = [] {
        const auto hit = Physics::CastFirst(Probe::Point({0, 100, 0}), {0, -1, 0}, 1000);
        return hit ? hit->point.y : -1000;
    };
    EXPECT_NEAR(groundHeight(), 0, 1e-3);
    ground->Host()->SetPosition({0, 4, 0});
    // The top is the center plus half the height: 4 + 1. The next lines make it 4 + 2 and, with
    // the doubled scale, 4 + 4.
    EXPECT_NEAR(groundHeight(), 5, 1e-3);
    ground->size.y = 4;
    EXPECT_NEAR(groundHeight(), 6, 1e-3);
    ground->Host()->SetLocalScale({1, 2, 1});
    EXPECT_NEAR(groundHeight(), 8, 1e-3);
    ground->Host()->SetLayer(Layers::Find("Effect"));
    // A cast without a mask doesn't see the Effect layer.
    EXPECT_EQ(groundHeight(), -1000);
    // The copy takes over position, size and scale. The original stays on the Effect layer, so the
    // height below comes from the copy alone.
    Ref<Object> copy = ground->Host()->Copy();
    copy->SetLayer(Layers::Find("Background"));
    EXPECT_NEAR(groundHeight(), 8, 1e-3);
    copy->SetActive(false);
    EXPECT_EQ(groundHeight(), -1000);
}

TEST_F(Queries, AreExactOverLongDistances) {
    AddCollider("wall", "Enemies", {0, 0, 5000}, {2, 2, 2});
    const auto hit = Physics::CastFirst(Probe::Point({0.9f, 0.9f, 0}), {0, 0, 1}, 100000);
    ASSERT_TRUE(hit);
    // The wall reaches 1 unit around its center, so its front is at 4999. The starts at 0.9 and
    // 1.1 lie just inside and just outside its edge.
    EXPECT_NEAR(hit->distance, 4999, 0.05);
    EXPECT_FALSE(Physics::CastFirst(Probe::Point({1.1f, 0, 0}), {0, 0, 1}, 100000));
}

TEST_F(Queries, FindCollidersThatOverlapAShape) {
    AddCollider("a", "Enemies", {1, 0, 0});
    AddCollider("b", "Enemies", {3, 0, 0});
    // The colliders cover 0.5 to 1.5 and 2.5 to 3.5 along x, so a radius of 0.6 reaches the first,
    // 0.4 neither and 2.6 both.
    EXPECT_EQ(Physics::Overlaps(Probe::Sphere({}, 0.6f)).size(), 1u);
    EXPECT_EQ(Physics::Overlaps(Probe::Sphere({}, 0.4f)).size(), 0u);
    EXPECT_EQ(Physics::Overlaps(Probe::Sphere({}, 2.6f)).size(), 2u);
    EXPECT_EQ(Physics::Overlaps(Probe::Point({3.2f, 0, 0})).size(), 1u);
    // The box fits into the gap from 1.5 to 2.5. Turned by 45 degrees, its corners reach into both
    // neighbors.
    EXPECT_EQ(Physics::Overlaps(Probe::Box({2, 0, 0}, {0.45f, 1, 1})).size(), 0u);
    EXPECT_EQ(Physics::Overlaps(Probe::Box({2, 0, 0}, {0.45f, 1, 1}, FromAngles({0, 45, 0}))).size(), 2u);
}

TEST_F(Queries, LayersFileDefinesWhichLayersCollide) {
    EXPECT_EQ(Layers::Find("Effect"), 12);
    EXPECT_EQ(Layers::Find("effect"), -1);
    // 5 has bits 0 and 2 set, for the two known names. The unknown name adds nothing.
    EXPECT_EQ(Layers::Mask({"Default", "Player", "Nope"}), 5u);
    EXPECT_EQ(Layers::TouchedBy(Layers::Find("Shield")), Layers::Mask({"ProjectileEnemy"}));
    // These are layers 0 to 9, so Effect with number 12 isn't among them.
    EXPECT_EQ(Layers::Castable(), 0x3FFu);

    int reportCount = 0;
    OnLog.Set(nullptr, [&](const LogEntry&) { ++reportCount; });
    for (const char* text : {"0 A yes B\n1 B yes", "0 A yes C", "40 A yes", "0 A maybe"}) {
        // The text has to be in place before the new world is attached. A text with an error is
        // rejected as a whole, with one report, and leaves no castable layers.
        layersFile.text = text;
        World newWorld;
        Physics::Attach(newWorld);
        EXPECT_EQ(Layers::Castable(), 0u) << text;
    }
    EXPECT_EQ(reportCount, 4);
    OnLog.Clear();
}
