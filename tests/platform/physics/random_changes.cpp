// Bodies and colliders that change all the time, also from inside the handlers that hear of them.
#include <stdexcept>

#include "core/random.h"
#include "stage.h"

class RandomChanges : public PhysicsTest {
protected:
    Vector3 Place() { return Vector3(random.Below(10), random.Below(10), random.Below(10)) - 5.f; }
    static void Join(Object& one, const Ref<Object>& parent) {
        try {
            one.SetParent(parent);
        } catch (const std::logic_error&) {  // an object cannot stand below itself
        }
    }

    Ref<Object> Add() {
        const char* kinds[] = {"Projectile", "Enemies", "Background", "Player", "ProjectileEnemy", "Effect"};
        Ref<Object> one = Make("one", kinds[random.Below(6)], Place());
        if (random.Below(2)) {
            Ref<Body> body = one->Add<Body>();
            body->isKinematic = random.Below(2);
            body->velocity = Place() * 20.f;
        }
        if (random.Below(3)) one->Add<BoxCollider>()->isTrigger = random.Below(2);
        if (!random.Below(3)) one->Add<SphereCollider>()->isTrigger = random.Below(2);
        one->Add<TriggerEar>()->onEnter = [this, one](Collider& other) { Hear(*one, other); };
        return one;
    }
    void Hear(Object& own, Collider& other) {
        switch (random.Below(8)) {
            case 0: return other.Host()->Destroy();
            case 1: return own.Destroy();
            case 2: return other.Host()->SetActive(false);
            case 3: return Join(own, other.Host());
            case 4: return other.Destroy();
            case 5: return void(Physics::CastAll(Probe::Sphere(Place(), 2), {0, 0, 1}, 10));
            case 6:
                if (Ref<Body> body = own.Get<Body>()) body->Freeze();
                return;
            default: return;
        }
    }
    void Change(Object& one) {
        const Ref<Body> body = one.Get<Body>();
        const Ref<BoxCollider> box = one.Get<BoxCollider>();
        switch (random.Below(9)) {
            case 0: return one.SetPosition(Place());
            case 1: return one.SetActive(!one.IsActiveSelf());
            case 2: return one.SetLayer(random.Below(13));
            case 3: return one.SetLocalScale(Vector3(random.Below(3)));
            case 4: return Join(one, all[size_t(random.Below(int(all.size())))]);
            case 5: return box ? void(box->isTrigger = !box->isTrigger) : void();
            case 6: return body ? void(body->isKinematic = !body->isKinematic) : void();
            case 7: return body ? body->SetEnabled(!body->IsEnabled()) : void();
            default: return body ? body->Destroy() : void();
        }
    }

    SeededRandom random{0};
    std::vector<Ref<Object>> all;
};

TEST_F(RandomChanges, NoneHarmsTheSimulation) {
    for (int seed = 0; seed < 30; ++seed) {
        SCOPED_TRACE(seed);
        random = SeededRandom(seed);
        for (int i = 0; i < 1500; ++i) {
            std::erase_if(all, [](const Ref<Object>& one) { return !one; });
            if (all.size() < 40) all.push_back(Add());
            Change(*all[size_t(random.Below(int(all.size())))]);
            if (i % 3 == 0) world.Step(STEP);
        }
        for (const Ref<Object>& one : std::exchange(all, {})) {
            if (!one) continue;
            EXPECT_TRUE(std::isfinite(length(one->Position())));
            one->Destroy();
        }
        EXPECT_TRUE(Physics::Overlaps(Probe::Sphere({}, 1e6f), ~0u).empty());
    }
}
