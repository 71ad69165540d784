#include <functional>

#include "stage.h"

class Triggers : public PhysicsTest {
protected:
    Ref<BoxCollider> Trigger(const char* name, const char* layer, Vector3 at, Vector3 size = {1, 1, 1}) {
        Ref<BoxCollider> one = Wall(name, layer, at, size);
        one->isTrigger = true;
        one->Host()->Add<TriggerEar>();
        return one;
    }
};

TEST_F(Triggers, BothSidesHearWhateverMovesThem) {
    Ref<Body> car = Make("car", "Enemies")->Add<Body>();
    car->isKinematic = true;
    car->Host()->Add<TriggerEar>();
    Ref<Object> door = Object::Create("door", car->Host());
    door->Add<BoxCollider>();
    door->Add<TriggerEar>();
    Ref<BoxCollider> flame = Trigger("flame", "Projectile", {5, 0, 0});
    Steps(1);
    flame->Host()->SetPosition({0.5f, 0, 0});
    Steps(3);
    EXPECT_EQ(EarOf(flame).Take(), Words{"enter door"});
    EXPECT_EQ(EarOf(flame).stays, 2);
    EXPECT_EQ(EarOf(car).Take(), Words{"enter flame"});
    EXPECT_EQ(door->Get<TriggerEar>()->Take(), Words{"enter flame"});
    car->Host()->SetPosition({-5, 0, 0});
    Steps(1);
    EXPECT_EQ(EarOf(flame).Take(), Words{"exit door"});
    EXPECT_EQ(EarOf(car).Take(), Words{"exit flame"});
}

TEST_F(Triggers, OnlyPairsThatMayTouch) {
    Ref<BoxCollider> flame = Trigger("flame", "Projectile", {});
    Wall("own", "Player");
    Wall("enemy", "Enemies");
    Trigger("sensor", "SupplyBox", {});
    Steps(1);
    EXPECT_EQ(EarOf(flame).Take(), (Words{"enter enemy", "enter sensor"}));

    flame->Host()->SetLayer(Layers::Find("ProjectileEnemy"));
    Steps(1);
    EXPECT_EQ(EarOf(flame).Take(), Words{"enter own"});  // no exit from what it cannot touch
}

TEST_F(Triggers, NotWithinOneObjectOrBody) {
    Ref<BoxCollider> trigger = Trigger("car", "Default", {});
    trigger->Host()->Add<BoxCollider>();
    Ref<Object> door = Object::Create("door", trigger->Host());
    door->Add<SphereCollider>();
    Steps(1);
    EXPECT_EQ(EarOf(trigger).Take(), Words{"enter door"});
    trigger->Host()->Add<Body>()->isKinematic = true;
    Steps(1);
    EXPECT_EQ(EarOf(trigger).Take(), Words{});
}

TEST_F(Triggers, FastOnesAreSweptAlongTheirWay) {
    Wall("near", "Enemies", {0, 0, 10}, {2, 2, 2});
    Wall("far", "Enemies", {0, 0, 20}, {2, 2, 2});
    Wall("beside", "Enemies", {3, 0, 15}, {2, 2, 2});
    Ref<Body> arrow = Arrow({}, {0, 0, 40 / STEP});
    Steps(1);
    EXPECT_EQ(EarOf(arrow).Take(), (Words{"enter near", "enter far"}));
    ExpectNear(arrow->Host()->Position(), {0, 0, 40});
    Steps(1);
    EXPECT_EQ(EarOf(arrow).Take(), (Words{"exit near", "exit far"}));

    Ref<Body> other = Arrow({}, {0, 0, 40 / STEP}, "other");
    EarOf(other).onEnter = [&](Collider&) { other->Freeze(); };
    Steps(2);
    EXPECT_EQ(EarOf(other).Take(), Words{"enter near"});
    ExpectNear(other->Host()->Position(), {0, 0, 8.75f}, 0.02f);  // where its tip touched
}

TEST_F(Triggers, JumpsAreNotSwept) {
    Wall("wall", "Enemies", {0, 0, 10}, {2, 2, 2});
    Ref<Body> arrow = Arrow({}, {0, 0, 1});
    Steps(1);
    arrow->Host()->SetPosition({0, 0, 50});
    Steps(1);
    EXPECT_TRUE(EarOf(arrow).Take().empty());
}

TEST_F(Triggers, TwoFastOnesMeetHalfway) {
    Ref<Body> arrow = Arrow({}, {0, 0, 1000});
    Ref<BoxCollider> rocket = Trigger("rocket", "SupplyBox", {0, 0, 20});
    Ref<Body> body = rocket->Host()->Add<Body>();
    body->useGravity = false;
    body->velocity = {0, 0, -1000};
    Steps(1);
    EXPECT_EQ(EarOf(arrow).Take(), Words{"enter rocket"});
    EXPECT_EQ(EarOf(rocket).Take(), Words{"enter arrow"});
}

// What happens to a supply box that stands in a flame: hidden ones leave without a word and enter again.
TEST_F(Triggers, LeavingWithoutAWord) {
    Ref<BoxCollider> flame = Trigger("flame", "Projectile", {});
    const struct {
        const char* what;
        std::function<void(Collider&)> leave, back;
    } cases[] = {
        {"hidden", [](Collider& one) { one.Host()->SetActive(false); },
         [](Collider& one) { one.Host()->SetActive(true); }},
        {"disabled", [](Collider& one) { one.SetEnabled(false); }, [](Collider& one) { one.SetEnabled(true); }},
        {"without collisions", [](Collider& one) { one.AttachedBody()->detectCollisions = false; },
         [](Collider& one) { one.AttachedBody()->detectCollisions = true; }},
        {"shrunken", [](Collider& one) { one.Host()->SetLocalScale(Vector3(0)); },
         [](Collider& one) { one.Host()->SetLocalScale(Vector3(1)); }},
    };
    for (const auto& one : cases) {
        Ref<BoxCollider> box = Wall("box", "SupplyBox");
        box->Host()->Add<Body>()->isKinematic = true;
        Steps(2);
        EXPECT_EQ(EarOf(flame).Take(), Words{"enter box"}) << one.what;
        one.leave(*box);
        Steps(2);
        EXPECT_EQ(EarOf(flame).Take(), Words{}) << one.what;
        one.back(*box);
        Steps(2);
        EXPECT_EQ(EarOf(flame).Take(), Words{"enter box"}) << one.what;
        box->Host()->Destroy();
        Steps(1);
        EXPECT_EQ(EarOf(flame).Take(), Words{}) << one.what;
    }
}

TEST_F(Triggers, OnlyEnabledListenersHear) {
    const Ref<BoxCollider> flame = Trigger("flame", "Projectile", {});
    EarOf(flame).SetEnabled(false);
    const Ref<BoxCollider> box = Wall("box", "SupplyBox");
    const Ref<TriggerEar> ear = box->Host()->Add<TriggerEar>();
    Steps(1);
    EXPECT_EQ(EarOf(flame).Take(), Words{});
    EXPECT_EQ(ear->Take(), Words{"enter flame"});
}

TEST_F(Triggers, HandlersMayDestroyWhatLaterEventsAreAbout) {
    Ref<BoxCollider> flame = Trigger("flame", "Projectile", {});
    Ref<BoxCollider> first = Wall("first", "Enemies"), second = Wall("second", "Enemies");
    second->Host()->Add<TriggerEar>();
    EarOf(flame).onEnter = [&](Collider&) {
        first->Host()->Destroy();
        second->Host()->Destroy();
        flame->Host()->Destroy();
    };
    const Ref<TriggerEar> ear = flame->Host()->Get<TriggerEar>();
    TriggerEar& kept = *ear;  // its memory stays until the frame ends
    Words heard;
    kept.onEnter = [&, act = kept.onEnter](Collider& other) {
        heard.push_back(other.Host()->name);
        act(other);
    };
    Steps(2);
    EXPECT_EQ(heard, Words{"first"});
    EXPECT_FALSE(ear);
}

TEST_F(Triggers, RestingPairsGoOn) {
    Ref<BoxCollider> flame = Trigger("flame", "Projectile", {});
    Wall("wall", "Background");
    Steps(5);
    EXPECT_EQ(EarOf(flame).Take(), Words{"enter wall"});
    EXPECT_EQ(EarOf(flame).stays, 4);
}

TEST_F(Triggers, WhatGrowsOrIsMovedToAnotherBodyGoesOn) {
    Ref<BoxCollider> flame = Trigger("flame", "Projectile", {});
    Wall("wall", "Background");
    Ref<Object> hand = Make("hand", "Projectile");
    hand->Add<Body>()->isKinematic = true;
    const std::function<void()> changes[] = {
        [&] { flame->Host()->SetLocalScale(Vector3(2)); },
        [&] {
            flame->size = {3, 3, 3};
        },
        [&] { flame->Host()->SetParent(hand); },
    };
    Steps(1);
    EXPECT_EQ(EarOf(flame).Take(), Words{"enter wall"});
    for (const auto& change : changes) {
        EarOf(flame).stays = 0;
        change();
        Steps(1);
        EXPECT_EQ(EarOf(flame).Take(), Words{});
        EXPECT_EQ(EarOf(flame).stays, 1);
    }
}
