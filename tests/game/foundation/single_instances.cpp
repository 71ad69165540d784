#include <gtest/gtest.h>

#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/mono_singleton.h"
#include "physics/physics.h"

class TestKeeper : public MonoSingleton<TestKeeper> {
public:
    int wakes = 0;

protected:
    void OnAwake() override { ++wakes; }
};
COMPONENT(TestKeeper, Component)

class TestGuest : public VolatileMonoSingleton<TestGuest> {
public:
    inline static int ends = 0;

protected:
    void OnDestroyed() override { ++ends; }
};
COMPONENT(TestGuest, Component)

TEST(MonoSingleton, IsMadeOnceAndFoundEvenWhenHidden) {
    World world;
    EXPECT_FALSE(TestKeeper::Instance_noneCreate());
    const Ref<Object> hidden = Object::Create("hidden");
    hidden->SetActive(false);
    const Ref<TestKeeper> own = hidden->Add<TestKeeper>();
    EXPECT_EQ(&TestKeeper::Instance(), &*own);
    hidden->Destroy();
    EXPECT_FALSE(TestKeeper::Instance_noneCreate());

    TestKeeper& made = TestKeeper::Instance();
    EXPECT_EQ(made.Host()->name, "_TestKeeper");
    EXPECT_EQ(made.wakes, 1);
    EXPECT_EQ(&TestKeeper::Instance(), &made);
}

TEST(MonoSingleton, ASecondOneIsDestroyedBeforeItStarts) {
    World world;
    const Ref<TestKeeper> first = Object::Create("first")->Add<TestKeeper>();
    const Ref<Object> second = Object::Create("second");
    second->Add<TestKeeper>();
    EXPECT_FALSE(second);
    EXPECT_EQ(&TestKeeper::Instance(), &*first);
    EXPECT_EQ(first->wakes, 1);
}

TEST(VolatileMonoSingleton, IsThereWhileItsComponentLives) {
    TestGuest::ends = 0;
    {
        World world;
        EXPECT_FALSE(TestGuest::Instance_noneCreate());
        const Ref<TestGuest> one = Object::Create("one")->Add<TestGuest>(),
                             two = Object::Create("two")->Add<TestGuest>();
        EXPECT_EQ(TestGuest::Instance_noneCreate(), two);
        one->Host()->Destroy();
        EXPECT_FALSE(TestGuest::Instance_noneCreate());
        EXPECT_EQ(TestGuest::ends, 1);
        world.OnQuit();
    }
    EXPECT_EQ(TestGuest::ends, 1);
}

TEST(MonoBehaviourObject, FindsWhatSitsBesideIt) {
    World world;
    const Ref<Object> parent = Object::Create("parent"), object = Object::Create("object", parent);
    const Ref<MonoBehaviourObject> one = object->Add<MonoBehaviourObject>();
    EXPECT_FALSE(one->_rigidbody());
    const Ref<Body> body = object->Add<Body>();
    EXPECT_EQ(one->_rigidbody(), body);
    body->Destroy();
    EXPECT_FALSE(one->_rigidbody());
    parent->SetPosition({1, 0, 0});
    one->_position({3, 0, 0});
    EXPECT_EQ(one->_localPosition(), Vector3(2, 0, 0));
    parent->SetActive(false);
    EXPECT_TRUE(one->_activeSelf());
    EXPECT_FALSE(one->_activeInHierarchy());
}
