// Changes bodies and colliders at random, also inside their event handlers.
#include <stdexcept>

#include "core/random.h"
#include "stage.h"

// Creates objects with random components, then changes them between steps and from inside their
// own event handlers. All choices come from one seeded generator, so a seed gives the same run
// again. An object may lose its body or be destroyed at any moment, which is why the code looks up
// components anew and checks references.
class RandomChanges : public PhysicsTest {
protected:
    // Whole numbers from -5 to 4 on each axis keep the objects close together, so that many of
    // them touch.
    Vector3 RandomPosition() { return Vector3(random.NextBelow(10), random.NextBelow(10), random.NextBelow(10)) - 5.f; }
    static void TryToAttach(Object& child, const Ref<Object>& parent) {
        try {
            child.SetParent(parent);
        } catch (const std::logic_error&) {  // an object can't be below itself
        }
    }

    // About half of the objects get a body, two thirds a box and one third a sphere. Some
    // therefore have two colliders, and others none.
    Ref<Object> AddRandomObject() {
        const char* layerNames[] = {"Projectile", "Enemies", "Background", "Player", "ProjectileEnemy", "Effect"};
        Ref<Object> object = AddObject("one", layerNames[random.NextBelow(6)], RandomPosition());
        if (random.NextBelow(2)) {
            Ref<Body> body = object->Add<Body>();
            body->isKinematic = random.NextBelow(2);
            body->velocity = RandomPosition() * 20.f;
        }
        if (random.NextBelow(3)) object->Add<BoxCollider>()->isTrigger = random.NextBelow(2);
        if (!random.NextBelow(3)) object->Add<SphereCollider>()->isTrigger = random.NextBelow(2);
        object->Add<EventRecorder>()->onEnter = [this, object](Collider& other) { OnEnter(*object, other); };
        return object;
    }
    // Runs in the middle of a step, while physics is still delivering events. It may destroy, hide
    // or move either of the two objects, or start a query. Only the default case and a missing
    // body leave things as they are.
    void OnEnter(Object& object, Collider& other) {
        switch (random.NextBelow(8)) {
            case 0: return other.Host()->Destroy();
            case 1: return object.Destroy();
            case 2: return other.Host()->SetActive(false);
            case 3: return TryToAttach(object, other.Host());
            case 4: return other.Destroy();
            case 5: return void(Physics::CastAll(Probe::Sphere(RandomPosition(), 2), {0, 0, 1}, 10));
            case 6:
                if (Ref<Body> body = object.Get<Body>()) body->Freeze();
                return;
            default: return;
        }
    }
    // Makes one change from outside a step. Changes to a box or body do nothing if the object has
    // none.
    void Change(Object& object) {
        const Ref<Body> body = object.Get<Body>();
        const Ref<BoxCollider> box = object.Get<BoxCollider>();
        switch (random.NextBelow(9)) {
            case 0: return object.SetPosition(RandomPosition());
            case 1: return object.SetActive(!object.IsActiveSelf());
            // Numbers from 0 to 12 reach up to the Effect layer, beyond the six layers that new
            // objects start on.
            case 2: return object.SetLayer(random.NextBelow(13));
            // The scale is 0, 1 or 2, and 0 leaves the colliders without any volume.
            case 3: return object.SetLocalScale(Vector3(random.NextBelow(3)));
            // The chosen parent can be the object itself or one of its descendants, which
            // SetParent refuses with the exception that TryToAttach catches.
            case 4: return TryToAttach(object, objects[size_t(random.NextBelow(int(objects.size())))]);
            case 5: return box ? void(box->isTrigger = !box->isTrigger) : void();
            case 6: return body ? void(body->isKinematic = !body->isKinematic) : void();
            case 7: return body ? body->SetEnabled(!body->IsEnabled()) : void();
            default: return body ? body->Destroy() : void();
        }
    }

    SeededRandom random{0};
    std::vector<Ref<Object>> objects;
};

TEST_F(RandomChanges, LeaveNoInvalidPositionsOrColliders) {
    for (int seed = 0; seed < 30; ++seed) {
        SCOPED_TRACE(seed);
        // Starting again from the seed makes each round independent of the earlier ones, so a
        // failure can be repeated with the traced seed alone.
        random = SeededRandom(seed);
        for (int i = 0; i < 1500; ++i) {
            // Handlers may have destroyed listed objects, and Change needs a live one. Adding an
            // object when there are fewer than 40 also keeps the list from being empty, as
            // NextBelow needs at least one choice.
            std::erase_if(objects, [](const Ref<Object>& object) { return !object; });
            if (objects.size() < 40) objects.push_back(AddRandomObject());
            Change(*objects[size_t(random.NextBelow(int(objects.size())))]);
            // Stepping after every third change lets several changes to the same object pile up
            // first.
            if (i % 3 == 0) world.Step(STEP_SECONDS);
        }
        for (const Ref<Object>& object : std::exchange(objects, {})) {
            // Destroying one object can take others with it, such as its children.
            if (!object) continue;
            EXPECT_TRUE(std::isfinite(length(object->Position())));
            object->Destroy();
        }
        // The list is empty now, so whatever this huge sphere finds on any layer is a collider
        // that outlived its object.
        EXPECT_TRUE(Physics::Overlaps(Probe::Sphere({}, 1e6f), ~0u).empty());
    }
}
