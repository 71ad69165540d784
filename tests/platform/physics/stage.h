// A small world with physics and the game's layers, stepped by hand.
#pragma once
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "core/asset.h"
#include "core/log.h"
#include "physics/physics.h"
#include "world/mesh.h"
#include "world/world.h"

// Events are kept as text in the order in which they arrive, so a test can compare order and
// number at once. Each one names the object of the other collider.
class EventRecorder : public Component, public CollisionListener {  // records trigger and contact events
public:
    std::vector<std::string> events;
    std::function<void(Collider&)> onEnter;
    void OnTriggerEnter(Collider& other) override {
        events.push_back("enter " + other.Host()->name);
        // The handler runs after the event was stored, so the event is kept even if the handler
        // destroys one of the objects.
        if (onEnter) onEnter(other);
    }
    void OnTriggerExit(Collider& other) override { events.push_back("exit " + other.Host()->name); }
    // Stays come in each step and are only counted, which keeps the event list short.
    void OnTriggerStay(Collider&) override { ++stayCount; }
    void OnContact(Collider& other) override { events.push_back("contact " + other.Host()->name); }
    int stayCount = 0;
    // Leaves the list empty, so the next check sees only newer events. The stay count isn't reset.
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }
};

class PhysicsTest : public testing::Test {
protected:
    using Words = std::vector<std::string>;
    static constexpr float STEP_SECONDS = 0.02f;

    // The layer text and the asset source are set before physics is attached, since attaching uses
    // the layers. The path is relative, so the tests must run in the folder that contains assets.
    PhysicsTest() {
        std::ifstream file("assets/builtin/layers.txt");
        std::stringstream text;
        text << file.rdbuf();
        layersFile.text = text.str();
        SetAssetSource([this](const Type& type, std::string_view name) -> Ref<Asset> {
            return &type == &TypeOf<TextAsset>() && name == "layers" ? &layersFile : nullptr;
        });
        Physics::Attach(world);
    }
    // The source refers to this fixture and is removed before the members are destroyed.
    ~PhysicsTest() override { SetAssetSource({}); }

    Ref<Object> AddObject(const char* name, const char* layer, Vector3 at = {}) {
        Ref<Object> object = Object::Create(name);
        object->SetLayer(Layers::Find(layer));
        object->SetPosition(at);
        return object;
    }
    template <class T = BoxCollider>
    Ref<T> AddCollider(const char* name, const char* layer, Vector3 at = {}, Vector3 size = {1, 1, 1}) {
        Ref<T> collider = AddObject(name, layer, at)->template Add<T>();
        // Other collider types ignore the size argument and keep their own default shape.
        if constexpr (std::is_same_v<T, BoxCollider>) collider->size = size;
        return collider;
    }
    // A projectile: a body with a box trigger and an event recorder.
    Ref<Body> AddArrow(Vector3 at, Vector3 velocity, const char* name = "arrow") {
        // The arrow is 0.5 long, so its tip is 0.25 ahead of its position.
        Ref<BoxCollider> trigger = AddCollider(name, "Projectile", at, {0.2f, 0.2f, 0.5f});
        trigger->isTrigger = true;
        trigger->Host()->Add<EventRecorder>();
        Ref<Body> body = trigger->Host()->Add<Body>();
        body->useGravity = false;
        body->velocity = velocity;
        return body;
    }
    void RunSteps(int count) {
        for (int i = 0; i < count; ++i) world.Step(STEP_SECONDS);
    }
    // The object must have a recorder, as the result is dereferenced unchecked.
    static EventRecorder& RecorderOf(const Ref<Component>& component) {
        return *component->Host()->Get<EventRecorder>();
    }
    static Words Names(const std::vector<Hit>& hits) {
        Words names;
        for (const Hit& hit : hits) names.push_back(hit.collider->Host()->name);
        return names;
    }

    // Declared before the world and therefore destroyed after it.
    TextAsset layersFile;
    World world;
};

inline void ExpectNear(Vector3 a, Vector3 b, float tolerance = 1e-3f) {
    // Compares the distance between the points, not each axis. A NaN in either vector fails the
    // check, because no comparison with NaN is true.
    EXPECT_LT(length(a - b), tolerance) << testing::PrintToString(a) << " must be near " << testing::PrintToString(b);
}
