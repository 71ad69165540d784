/*
 * Checks which enter, stay and exit events triggers send, to whom and in what order. A test places
 * a trigger over or in the way of other colliders, runs steps and takes the events from the
 * recorders on both sides. The first step in which two colliders touch gives an enter event, and
 * later ones give stays. An exit follows when they move apart, but not when a collider is switched
 * off, destroyed or moved to a layer that the other can't touch. Fast bodies are checked along
 * their whole path, and handlers may change the world while events are being sent.
 */
#include <functional>

#include "stage.h"

class Triggers : public PhysicsTest {
protected:
    Ref<BoxCollider> AddTrigger(const char* name, const char* layer, Vector3 at, Vector3 size = {1, 1, 1}) {
        Ref<BoxCollider> trigger = AddCollider(name, layer, at, size);
        trigger->isTrigger = true;
        trigger->Host()->Add<EventRecorder>();
        return trigger;
    }
};

TEST_F(Triggers, NotifyTheListenersOfBothObjects) {
    Ref<Body> car = AddObject("car", "Enemies")->Add<Body>();
    car->isKinematic = true;
    car->Host()->Add<EventRecorder>();
    // The collider is on the door and the body on the car above it. Both get the events, while the
    // flame hears only the name of the door, which has the collider.
    Ref<Object> door = Object::Create("door", car->Host());
    door->Add<BoxCollider>();
    door->Add<EventRecorder>();
    Ref<BoxCollider> flame = AddTrigger("flame", "Projectile", {5, 0, 0});
    RunSteps(1);
    flame->Host()->SetPosition({0.5f, 0, 0});
    RunSteps(3);
    EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{"enter door"});
    // Of the three steps, the first gives the enter event and the other two the stays.
    EXPECT_EQ(RecorderOf(flame).stayCount, 2);
    EXPECT_EQ(RecorderOf(car).TakeEvents(), Words{"enter flame"});
    EXPECT_EQ(door->Get<EventRecorder>()->TakeEvents(), Words{"enter flame"});
    // Moving the car takes the door along, away from the flame.
    car->Host()->SetPosition({-5, 0, 0});
    RunSteps(1);
    EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{"exit door"});
    EXPECT_EQ(RecorderOf(car).TakeEvents(), Words{"exit flame"});
}

TEST_F(Triggers, NotifyOnlyObjectsOnCollidingLayers) {
    Ref<BoxCollider> flame = AddTrigger("flame", "Projectile", {});
    AddCollider("own", "Player");
    AddCollider("enemy", "Enemies");
    // Two triggers notify each other too, as long as their layers collide.
    AddTrigger("sensor", "SupplyBox", {});
    RunSteps(1);
    EXPECT_EQ(RecorderOf(flame).TakeEvents(), (Words{"enter enemy", "enter sensor"}));

    // On this layer the flame touches the player but no longer the enemy or the sensor.
    flame->Host()->SetLayer(Layers::Find("ProjectileEnemy"));
    RunSteps(1);
    EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{"enter own"});  // no exit from objects that it can no longer touch
}

TEST_F(Triggers, IgnoreCollidersOfTheSameObjectOrBody) {
    Ref<BoxCollider> trigger = AddTrigger("car", "Default", {});
    // This box fills the same space as the trigger but belongs to the same object, so it gives no
    // event.
    trigger->Host()->Add<BoxCollider>();
    Ref<Object> door = Object::Create("door", trigger->Host());
    door->Add<SphereCollider>();
    RunSteps(1);
    // Without a body, a child object counts as a separate one.
    EXPECT_EQ(RecorderOf(trigger).TakeEvents(), Words{"enter door"});
    // The new body includes the colliders of both objects, so the door now belongs to the
    // trigger's own body. That ends the contact without an exit event.
    trigger->Host()->Add<Body>()->isKinematic = true;
    RunSteps(1);
    EXPECT_EQ(RecorderOf(trigger).TakeEvents(), Words{});
}

TEST_F(Triggers, HitEverythingInTheirPathAtHighSpeed) {
    AddCollider("near", "Enemies", {0, 0, 10}, {2, 2, 2});
    AddCollider("far", "Enemies", {0, 0, 20}, {2, 2, 2});
    AddCollider("beside", "Enemies", {3, 0, 15}, {2, 2, 2});
    // The speed is 2000 units per second, so a single step takes the arrow through both boxes and
    // out again.
    Ref<Body> arrow = AddArrow({}, {0, 0, 40 / STEP_SECONDS});
    RunSteps(1);
    // Events come in the order of the path. The third box starts at x = 2 and isn't touched.
    EXPECT_EQ(RecorderOf(arrow).TakeEvents(), (Words{"enter near", "enter far"}));
    ExpectNear(arrow->Host()->Position(), {0, 0, 40});
    // The arrow already left both boxes in the step before, but the exits are sent one step after
    // the enter events.
    RunSteps(1);
    EXPECT_EQ(RecorderOf(arrow).TakeEvents(), (Words{"exit near", "exit far"}));

    Ref<Body> otherArrow = AddArrow({}, {0, 0, 40 / STEP_SECONDS}, "other");
    // Freezing in the handler ends the movement at the first contact, so the rest of the path,
    // with the far box on it, is dropped.
    RecorderOf(otherArrow).onEnter = [&](Collider&) { otherArrow->Freeze(); };
    RunSteps(2);
    EXPECT_EQ(RecorderOf(otherArrow).TakeEvents(), Words{"enter near"});
    // The box begins at z = 9 and the tip is 0.25 ahead of the center: 9 - 0.25 = 8.75.
    ExpectNear(otherArrow->Host()->Position(), {0, 0, 8.75f}, 0.02f);  // stops where its tip touched
}

TEST_F(Triggers, HitNothingInBetweenWhenTheirPositionIsSet) {
    AddCollider("wall", "Enemies", {0, 0, 10}, {2, 2, 2});
    Ref<Body> arrow = AddArrow({}, {0, 0, 1});
    RunSteps(1);
    // The wall lies between the old and the new position. A set position is a jump, so nothing on
    // the line between them is hit.
    arrow->Host()->SetPosition({0, 0, 50});
    RunSteps(1);
    EXPECT_TRUE(RecorderOf(arrow).TakeEvents().empty());
}

TEST_F(Triggers, HitEachOtherAtHighSpeed) {
    Ref<Body> arrow = AddArrow({}, {0, 0, 1000});
    Ref<BoxCollider> rocket = AddTrigger("rocket", "SupplyBox", {0, 0, 20});
    Ref<Body> body = rocket->Host()->Add<Body>();
    body->useGravity = false;
    body->velocity = {0, 0, -1000};
    // Each moves 20 units in this step, so they swap places. They overlap neither before nor after
    // it and meet only halfway, near z = 10, which shows when both movements are compared.
    RunSteps(1);
    EXPECT_EQ(RecorderOf(arrow).TakeEvents(), Words{"enter rocket"});
    EXPECT_EQ(RecorderOf(rocket).TakeEvents(), Words{"enter arrow"});
}

// A supply box in a flame: switching the box off sends no exit event, switching it on sends an enter event.
TEST_F(Triggers, SendNoExitWhenAColliderIsSwitchedOff) {
    Ref<BoxCollider> flame = AddTrigger("flame", "Projectile", {});
    // Each case is a different way to take a collider out of the physics, together with the way to
    // bring it back.
    const struct {
        const char* name;
        std::function<void(Collider&)> switchOff, switchOn;
    } cases[] = {
        {"hidden", [](Collider& box) { box.Host()->SetActive(false); },
         [](Collider& box) { box.Host()->SetActive(true); }},
        {"disabled", [](Collider& box) { box.SetEnabled(false); }, [](Collider& box) { box.SetEnabled(true); }},
        {"without collisions", [](Collider& box) { box.AttachedBody()->detectCollisions = false; },
         [](Collider& box) { box.AttachedBody()->detectCollisions = true; }},
        {"shrunken", [](Collider& box) { box.Host()->SetLocalScale(Vector3(0)); },
         [](Collider& box) { box.Host()->SetLocalScale(Vector3(1)); }},
    };
    for (const auto& test : cases) {
        Ref<BoxCollider> box = AddCollider("box", "SupplyBox");
        // The body is needed for the case that switches off its collision detection. Being
        // kinematic, it stays in the flame without falling.
        box->Host()->Add<Body>()->isKinematic = true;
        RunSteps(2);
        EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{"enter box"}) << test.name;
        test.switchOff(*box);
        // The second step would reveal an exit that is sent late.
        RunSteps(2);
        EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{}) << test.name;
        test.switchOn(*box);
        RunSteps(2);
        // The new enter event shows that the contact was forgotten while the box was off.
        // Otherwise only stays would follow.
        EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{"enter box"}) << test.name;
        box->Host()->Destroy();
        RunSteps(1);
        // Destroying the box sends no exit either, and the flame is free for the next case.
        EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{}) << test.name;
    }
}

TEST_F(Triggers, NotifyEnabledListenersOnly) {
    const Ref<BoxCollider> flame = AddTrigger("flame", "Projectile", {});
    RecorderOf(flame).SetEnabled(false);
    const Ref<BoxCollider> box = AddCollider("box", "SupplyBox");
    const Ref<EventRecorder> recorder = box->Host()->Add<EventRecorder>();
    RunSteps(1);
    EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{});
    // Whether a listener is enabled counts for itself only: the box is still told about the flame.
    EXPECT_EQ(recorder->TakeEvents(), Words{"enter flame"});
}

TEST_F(Triggers, SkipCollidersThatAnEarlierHandlerDestroyed) {
    Ref<BoxCollider> flame = AddTrigger("flame", "Projectile", {});
    Ref<BoxCollider> first = AddCollider("first", "Enemies"), second = AddCollider("second", "Enemies");
    second->Host()->Add<EventRecorder>();
    // Destroys all three objects during the first event, while the one for the second box is still
    // to come.
    RecorderOf(flame).onEnter = [&](Collider&) {
        first->Host()->Destroy();
        second->Host()->Destroy();
        flame->Host()->Destroy();
    };
    const Ref<EventRecorder> recorder = flame->Host()->Get<EventRecorder>();
    // The reference stays usable for the calls below, while the Ref turns false once the component
    // is destroyed.
    EventRecorder& destroyedRecorder = *recorder;  // a destroyed component stays in memory until the frame ends
    Words enteredNames;
    // Wraps the handler to note names outside the recorder, which is gone by the time of the
    // check. The old handler is copied into the new one before it is replaced.
    destroyedRecorder.onEnter = [&, oldHandler = destroyedRecorder.onEnter](Collider& other) {
        enteredNames.push_back(other.Host()->name);
        oldHandler(other);
    };
    RunSteps(2);
    // The second box was also in the flame, but it and the flame were already destroyed when its
    // turn came.
    EXPECT_EQ(enteredNames, Words{"first"});
    EXPECT_FALSE(recorder);
}

TEST_F(Triggers, NotifyInEachStepWhileTouching) {
    Ref<BoxCollider> flame = AddTrigger("flame", "Projectile", {});
    AddCollider("wall", "Background");
    RunSteps(5);
    EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{"enter wall"});
    // Five steps give one enter event and then four stays.
    EXPECT_EQ(RecorderOf(flame).stayCount, 4);
}

TEST_F(Triggers, KeepTouchingWhenShapeOrBodyChanges) {
    Ref<BoxCollider> flame = AddTrigger("flame", "Projectile", {});
    AddCollider("wall", "Background");
    Ref<Object> hand = AddObject("hand", "Projectile");
    hand->Add<Body>()->isKinematic = true;
    // Each change affects the shape or the body that physics keeps for the flame. They add up: the
    // size of 3 is doubled by the scale from the first change.
    const std::function<void()> changes[] = {
        [&] { flame->Host()->SetLocalScale(Vector3(2)); },
        [&] {
            flame->size = {3, 3, 3};
        },
        [&] { flame->Host()->SetParent(hand); },
    };
    RunSteps(1);
    EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{"enter wall"});
    for (const auto& change : changes) {
        // Taking the events doesn't reset this count.
        RecorderOf(flame).stayCount = 0;
        change();
        RunSteps(1);
        EXPECT_EQ(RecorderOf(flame).TakeEvents(), Words{});
        // One stay and no enter or exit: the contact has to carry over to the changed shape or the
        // new body.
        EXPECT_EQ(RecorderOf(flame).stayCount, 1);
    }
}
