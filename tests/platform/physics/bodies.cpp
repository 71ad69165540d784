/*
 * Checks how bodies move, turn, land and report contacts, by setting up a few objects, running a
 * fixed number of steps and comparing the result with values worked out by hand. Free bodies are
 * mostly put on the Effect layer, where nothing touches them, and bodies that should collide on
 * the Projectile layer. Events are read from an EventRecorder on the same object, and taking them
 * empties the list. Expected numbers follow from steps of 0.02 seconds, so another step length
 * would change many of them.
 */
#include <memory>

#include "stage.h"

COMPONENT(EventRecorder, Component)

class Bodies : public PhysicsTest {};

TEST_F(Bodies, ApplyForcesDuringTheNextStepOnly) {
    for (const float frameSeconds : {0.06f, 0.02f, 0.005f}) {  // physics steps: 3 per frame, 1 per frame, 1 in 4 frames
        Ref<Body> body = AddObject("thrown", "Effect")->Add<Body>();
        body->mass = 50;
        body->useGravity = false;
        body->AddForce({0, 0, 50000});
        body->AddForce({0, 0, 5000});
        // Twelve of the shortest frames last 0.06 seconds, which is still three physics steps. A
        // force that was lost in a frame without a step, or applied in more than one step, would
        // show in the speed.
        for (int i = 0; i < 12; ++i) world.Step(frameSeconds);
        // Both forces add up: 55000 / 50 * 0.02 = 22.
        ExpectNear(body->velocity, {0, 0, 22});
    }
}

TEST_F(Bodies, FlyAlongTheCalculatedTrajectory) {
    const Vector3 startPosition{1, 2, 3}, velocity{3, 8, 20};
    Ref<Body> freeBody = AddObject("light", "Effect", startPosition)->Add<Body>();
    Ref<Body> solidBody = AddObject("solid", "Projectile", startPosition)->Add<Body>();  // moved by the Bullet library
    solidBody->Host()->Add<SphereCollider>();
    for (const Ref<Body>& body : {freeBody, solidBody}) body->velocity = velocity;
    RunSteps(10);
    const float h = STEP_SECONDS, n = 10;
    // Each step changes the velocity first and then moves by the new velocity, so gravity counts 1
    // + 2 + ... + n times. For n = 10 that is 55 * h * h, not the 50 * h * h of the continuous
    // formula.
    const Vector3 point = startPosition + n * h * velocity + 0.5f * (n * n + n) * h * h * Physics::gravity;
    for (const Ref<Body>& body : {freeBody, solidBody}) ExpectNear(body->Host()->Position(), point, 2e-3f);
}

TEST_F(Bodies, SlowDownByTheirDragPerSecond) {
    Ref<Body> body = AddObject("feather", "Effect")->Add<Body>();
    body->useGravity = false;
    body->velocity = {10, 0, 0};
    body->drag = 0.75f;
    RunSteps(50);
    // After 50 steps, which are one second, a quarter of the speed is left: 10 * (1 - 0.75).
    // Multiplying by 1 - 0.75 * 0.02 in each step would leave about 4.7 instead.
    ExpectNear(body->velocity, {2.5f, 0, 0}, 0.01f);
}

TEST_F(Bodies, HaveTheInertiaOfTheBoxAroundTheirColliders) {
    Ref<Body> bareBody = AddObject("bare", "Effect")->Add<Body>(), plank = AddObject("plank", "Effect")->Add<Body>();
    Ref<BoxCollider> box = plank->Host()->Add<BoxCollider>();
    box->size = {4, 1, 1};
    // A trigger counts towards the inertia like a solid collider.
    box->isTrigger = true;
    for (const Ref<Body>& body : {bareBody, plank}) {
        body->angularDrag = 0;
        body->AddTorque({0, 10, 0});
    }
    RunSteps(1);
    ExpectNear(bareBody->angularVelocity, {0, 10 * STEP_SECONDS * 6, 0});     // a unit cube's moment of inertia is 1/6
    // For mass 1 and sides 4 and 1 across the axis, the moment is (4 * 4 + 1 * 1) / 12.
    ExpectNear(plank->angularVelocity, {0, 10 * STEP_SECONDS * 12 / 17, 0});  // the plank's moment of inertia is 17/12
    RunSteps(9);
    // The torque acts in the first step only. The body then keeps turning at 1.2 radians per
    // second, which makes 0.24 radians, or about 13.75 degrees, in 10 steps.
    EXPECT_NEAR(bareBody->Host()->Angles().y, glm::degrees(10 * STEP_SECONDS * 6 * 10 * STEP_SECONDS), 0.01f);
}

TEST_F(Bodies, StopAndFollowTheirParentWhenFrozen) {
    Ref<Object> car = AddObject("car", "Enemies");
    Ref<Body> arrow = AddArrow({0, 5, 0}, {0, 0, 10});
    RunSteps(1);
    arrow->Freeze();
    // Added after freezing, so that the end of the test can tell whether a frozen body stores
    // forces for later.
    arrow->AddForce({0, 0, 1000});
    const Vector3 position = arrow->Host()->Position();
    // Attaching keeps the world position, so the arrow moves by exactly the 7 units that the car
    // moves afterwards.
    arrow->Host()->SetParent(car);
    car->SetPosition({7, 0, 0});
    RunSteps(2);
    ExpectNear(arrow->Host()->Position(), position + Vector3(7, 0, 0));
    arrow->isKinematic = false;
    RunSteps(1);
    ExpectNear(arrow->velocity, {});  // the force was dropped
}

TEST_F(Bodies, KeepTheirSpeedWhenTheirPositionIsSet) {
    Ref<Body> body = AddObject("ball", "Effect")->Add<Body>();
    body->useGravity = false;
    body->velocity = {0, 0, 5};
    RunSteps(1);
    body->Host()->SetPosition({100, 0, 0});
    RunSteps(1);
    // The second step adds 0.1 to the new position. The jump of 100 units must not be taken for
    // movement, which would change the velocity.
    ExpectNear(body->Host()->Position(), {100, 0, 0.1f});
}

TEST_F(Bodies, IgnoreNumbersThatAreNotFinite) {
    int reportCount = 0;
    // The handler refers to a local counter, so it has to be removed before the test returns.
    OnLog.Set(nullptr, [&](const LogEntry&) { ++reportCount; });
    Ref<Body> body = AddObject("ball", "Effect")->Add<Body>();
    body->useGravity = false;
    body->velocity = {0, 0, 5};
    Ref<SphereCollider> ball = body->Host()->Add<SphereCollider>();
    // One step with valid numbers gives both components values to fall back on.
    RunSteps(1);
    for (int i = 0; i < 3; ++i) {
        // The values are spoilt again before each step, since the components may have replaced
        // them with valid ones.
        body->velocity.x = body->mass = NAN;
        ball->radius = INFINITY;
        body->AddForce(Vector3(NAN));
        RunSteps(1);
    }
    EXPECT_EQ(reportCount, 2);  // one report per component
    // Four steps of 0.1 each: the bad numbers neither stop the body nor change its speed along z.
    ExpectNear(body->Host()->Position(), {0, 0, 0.4f});
    ExpectNear(ball->WorldBounds().size, {1, 1, 1});
    body->mass = 1e-6f;
    // 1e38 / 1e-6 * 0.02 is 2e42, far above the largest float of about 3.4e38.
    body->AddForce({1e38f, 0, 0});  // finite, but the resulting speed isn't
    RunSteps(1);
    ExpectNear(body->Host()->Position(), {0, 0, 0.5f});
    OnLog.Clear();
}

TEST_F(Bodies, ReportOneContactWhenTheyLand) {
    // The top of the ground is at y = 0, so a crate with side 1 rests with its center at 0.5.
    AddCollider("ground", "Background", {0, -1, 0}, {50, 2, 50});
    Ref<Body> crate = AddObject("crate", "Projectile", {0, 2, 0})->Add<Body>();
    crate->Host()->Add<BoxCollider>();
    EventRecorder& recorder = *crate->Host()->Add<EventRecorder>();
    // Four seconds leave time to land and then lie still, where a contact reported in each step
    // would show up as extra events.
    RunSteps(200);
    EXPECT_NEAR(crate->Host()->Position().y, 0.5f, 0.05f);
    EXPECT_EQ(recorder.TakeEvents(), Words{"contact ground"});

    Ref<Body> ghost = AddObject("ghost", "Effect", {3, 2, 0})->Add<Body>();  // objects on this layer touch nothing
    ghost->Host()->Add<BoxCollider>();
    RunSteps(100);
    // The ground ends at y = -2, so the ghost has fallen through it.
    EXPECT_LT(ghost->Host()->Position().y, -10);
}

TEST_F(Bodies, KeepTheirAngularVelocity) {
    Ref<Body> crate = AddObject("crate", "Projectile")->Add<Body>();
    crate->Host()->Add<BoxCollider>();
    crate->useGravity = false;
    crate->angularDrag = 0;
    crate->angularVelocity = {0, 1, 0};
    RunSteps(25);
    // One radian per second for half a second is about 28.6 degrees.
    EXPECT_NEAR(crate->Host()->Angles().y, glm::degrees(25 * STEP_SECONDS), 0.5f);
}

TEST_F(Bodies, ReportOneContactWhileTheyRoll) {
    Mesh plane;
    plane.vertices = {{-50, 0, -50}, {50, 0, -50}, {50, 0, 50}, {-50, 0, 50}};
    // The triangles share the diagonal through the origin, right below the ball. Touching both of
    // them, or moving from one to the other, must still count as one contact.
    plane.triangles = {0, 2, 1, 0, 3, 2};
    Ref<MeshCollider> ground = AddCollider<MeshCollider>("ground", "Background");
    ground->mesh = &plane;
    ground->isConvex = false;
    Ref<Body> ball = AddObject("ball", "Projectile", {0, 0.6f, 0})->Add<Body>();
    ball->Host()->Add<SphereCollider>();
    ball->velocity = {3, 0, 0};
    EventRecorder& recorder = *ball->Host()->Add<EventRecorder>();
    RunSteps(200);
    // At a steady 3 units per second the ball would get to 12, so this leaves room for what
    // landing and friction take away.
    EXPECT_GT(ball->Host()->Position().x, 5);
    EXPECT_EQ(recorder.TakeEvents(), Words{"contact ground"});
}

TEST_F(Bodies, HaveCollidersThatGiveBoundsAndClosestPoints) {
    Ref<Object> car = AddObject("car", "Enemies", {10, 0, 0});
    Ref<Object> door = Object::Create("door", car);
    Ref<BoxCollider> box = door->Add<BoxCollider>();
    // The box belongs to the nearest body on its own object or above it, and the car has none yet.
    EXPECT_FALSE(box->AttachedBody());
    Ref<Body> body = car->Add<Body>();
    EXPECT_TRUE(box->AttachedBody() == body);

    box->size = {1, 1, 2};
    // Bounds and closest points must also be right for a collider that is switched off.
    car->SetActive(false);
    ExpectNear(box->WorldBounds().center, {10, 0, 0});
    ExpectNear(box->WorldBounds().size, {1, 1, 2});
    door->SetAngles({0, 90, 0});
    door->SetLocalScale({1, 3, 1});
    // Scaling gives {1, 3, 2}, and the quarter turn around y then swaps x and z.
    ExpectNear(box->WorldBounds().size, {2, 3, 1});
    ExpectNear(box->ClosestPoint({20, 0, 0}), {11, 0, 0});
    // A point inside the collider is its own closest point.
    ExpectNear(box->ClosestPoint({10.5f, 1, 0}), {10.5f, 1, 0});

    Ref<SphereCollider> ball = AddCollider<SphereCollider>("ball", "Effect");
    ball->Host()->SetLocalScale({1, 4, 2});
    // A sphere can't be stretched, so the largest of the three scales applies to its whole
    // diameter.
    ExpectNear(ball->WorldBounds().size, {4, 4, 4});
    ExpectNear(ball->ClosestPoint({0, 0, 9}), {0, 0, 2});
}

TEST_F(Bodies, CollideWithTheHullOrTheSurfaceOfMeshes) {
    Mesh pyramid;  // without a base, over the square from -1 to 1
    pyramid.vertices = {{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {0, 2, 0}};
    pyramid.triangles = {0, 4, 1, 1, 4, 2, 2, 4, 3, 3, 4, 0};
    for (const bool isConvex : {true, false}) {
        Ref<MeshCollider> tent = AddCollider<MeshCollider>("tent", "Background", {5, 0, 0});
        tent->mesh = &pyramid;
        tent->isConvex = isConvex;
        tent->Host()->SetLocalScale({2, 1, 1});
        // Only x is scaled, so the base of 2 by 2 becomes 4 by 2 while the height stays 2.
        ExpectNear(tent->WorldBounds().size, {4, 2, 2});
        ExpectNear(tent->WorldBounds().center, {5, 1, 0});
        ExpectNear(tent->ClosestPoint({5, 3, 0}), {5, 2, 0}, 0.01f);
        const auto hit = Physics::CastFirst(Probe::Point({5, 9, 0}), {0, -1, 0}, 20);
        ASSERT_TRUE(hit);
        ExpectNear(hit->point, {5, 2, 0}, 0.01f);
        // This small sphere lies well inside the tent and is farther from each face than its
        // radius.
        const auto hits = Physics::Overlaps(Probe::Sphere({5, 0.5f, 0}, 0.1f));
        EXPECT_EQ(hits.size(), isConvex ? 1u : 0u);  // a convex hull is solid, but a surface is hollow
        EXPECT_EQ(Physics::Overlaps(Probe::Sphere({5, 2, 0}, 0.3f)).size(), 1u);

        // The arrow covers 1000 units in one step, from z = -500 to 500, so it neither starts nor
        // ends near the tent. Only a check along its path can find it.
        Ref<Body> arrow = AddArrow({5, 1, -500}, {0, 0, 1000 / STEP_SECONDS});
        RunSteps(1);
        EXPECT_EQ(RecorderOf(arrow).TakeEvents(), Words{"enter tent"});
        // Both objects have to go, or the next round would find two tents in the same place.
        arrow->Host()->Destroy();
        tent->Host()->Destroy();
    }
}

TEST_F(Bodies, KeepMovingWhenAnotherWorldIsDestroyed) {
    auto olderWorld = std::make_unique<World>();
    Physics::Attach(*olderWorld);
    AddArrow({}, {});
    AddCollider("old", "Enemies", {0, 0, 5});
    olderWorld->Step(STEP_SECONDS);
    World newerWorld;
    // Physics now serves two worlds. Destroying the older one must not take away what the newer
    // one uses.
    Physics::Attach(newerWorld);
    Ref<Body> arrow = AddArrow({}, {0, 0, 10}, "new arrow");
    AddCollider("new", "Enemies", {0, 0, 5});
    newerWorld.Step(STEP_SECONDS);
    olderWorld.reset();
    // With the step above, the arrow moves 31 * 0.2 = 6.2 units. It is 0.5 long and the collider
    // reaches from 4.5 to 5.5, so it enters in step 22 at z = 4.4 and leaves in step 29 at z =
    // 5.8.
    for (int i = 0; i < 30; ++i) newerWorld.Step(STEP_SECONDS);
    EXPECT_EQ(RecorderOf(arrow).TakeEvents(), (Words{"enter new", "exit new"}));
}
