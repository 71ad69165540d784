/*
 * Checks how manager components are found, created and destroyed, and how a component reaches its
 * own object. Each test builds a World first, and the objects it creates live there. The two
 * singleton kinds differ: the plain one keeps its first instance and creates one on demand, while
 * the volatile one follows the newest instance and forgets it when an older one is destroyed.
 * Counters in the test classes record the wake and destruction callbacks.
 */
#include <gtest/gtest.h>

#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/mono_singleton.h"
#include "physics/physics.h"

class TestManager : public MonoSingleton<TestManager> {
public:
    int wakeCount = 0;

protected:
    void OnAwake() override { ++wakeCount; }
};
COMPONENT(TestManager, Component)

class TestVolatile : public VolatileMonoSingleton<TestVolatile> {
public:
    // Static, so it can still be read after the World and its components are gone. The test
    // therefore resets it first.
    inline static int destructionCount = 0;

protected:
    void OnDestroyed() override { ++destructionCount; }
};
COMPONENT(TestVolatile, Component)

TEST(MonoSingleton, IsFoundEvenIfHiddenAndCreatedIfMissing) {
    World world;
    EXPECT_FALSE(TestManager::Instance_noneCreate());
    const Ref<Object> hiddenObject = Object::Create("hidden");
    hiddenObject->SetActive(false);
    const Ref<TestManager> hiddenManager = hiddenObject->Add<TestManager>();
    // The search must also cover inactive objects; otherwise Instance would create a second
    // manager next to the hidden one.
    EXPECT_EQ(&TestManager::Instance(), &*hiddenManager);
    hiddenObject->Destroy();
    EXPECT_FALSE(TestManager::Instance_noneCreate());

    // Nothing is left to find, so this call creates an object named "_" plus the class name. It
    // wakes once, and the next call returns the same manager.
    TestManager& manager = TestManager::Instance();
    EXPECT_EQ(manager.Host()->name, "_TestManager");
    EXPECT_EQ(manager.wakeCount, 1);
    EXPECT_EQ(&TestManager::Instance(), &manager);
}

TEST(MonoSingleton, DestroysASecondInstance) {
    World world;
    const Ref<TestManager> firstManager = Object::Create("first")->Add<TestManager>();
    const Ref<Object> secondObject = Object::Create("second");
    secondObject->Add<TestManager>();
    // The whole object of the second manager is destroyed, not just the component, so this
    // reference turns empty. The first manager stays and is not woken again.
    EXPECT_FALSE(secondObject);
    EXPECT_EQ(&TestManager::Instance(), &*firstManager);
    EXPECT_EQ(firstManager->wakeCount, 1);
}

TEST(VolatileMonoSingleton, IsNullAfterAnyInstanceIsDestroyed) {
    TestVolatile::destructionCount = 0;
    {
        World world;
        EXPECT_FALSE(TestVolatile::Instance_noneCreate());
        const Ref<TestVolatile> oldInstance = Object::Create("first")->Add<TestVolatile>(),
                                newInstance = Object::Create("second")->Add<TestVolatile>();
        // Unlike MonoSingleton, a second instance takes over from the first and both stay alive.
        EXPECT_EQ(TestVolatile::Instance_noneCreate(), newInstance);
        oldInstance->Host()->Destroy();
        // newInstance still exists, but destroying the older one clears the shared reference.
        EXPECT_FALSE(TestVolatile::Instance_noneCreate());
        EXPECT_EQ(TestVolatile::destructionCount, 1);
        // After OnQuit the end of the World must not report newInstance as destroyed, so the count
        // below stays 1.
        world.OnQuit();
    }
    EXPECT_EQ(TestVolatile::destructionCount, 1);
}

TEST(MonoBehaviourObject, FindsComponentsOfItsObject) {
    World world;
    const Ref<Object> parent = Object::Create("parent"), object = Object::Create("object", parent);
    const Ref<MonoBehaviourObject> component = object->Add<MonoBehaviourObject>();
    EXPECT_FALSE(component->_rigidbody());
    const Ref<Body> body = object->Add<Body>();
    EXPECT_EQ(component->_rigidbody(), body);
    body->Destroy();
    EXPECT_FALSE(component->_rigidbody());
    parent->SetPosition({1, 0, 0});
    component->_position({3, 0, 0});
    // World x 3 under a parent at x 1 gives local x 2.
    EXPECT_EQ(component->_localPosition(), Vector3(2, 0, 0));
    parent->SetActive(false);
    // Hiding the parent leaves the object's own flag set and changes only its state in the
    // hierarchy.
    EXPECT_TRUE(component->_activeSelf());
    EXPECT_FALSE(component->_activeInHierarchy());
}
