/*
 * Checks a pool that creates copies of templates, lends them by name and takes them back. The
 * fixture makes two templates, and CreatePools wakes a manager with a list of them; it has to run
 * before a test uses the static functions. The tests follow objects through lending, recycling and
 * destruction, and compare the modes that decide when copies are created.
 */
#include "game/foundation/object_pool_manager.h"

#include <gtest/gtest.h>

#include "audio/audio.h"
#include "core/flag.h"
#include "io/preferences.h"
#include "render/effects.h"
#include "tests/platform/scratch.h"

namespace {
using Pools = ObjectPoolManager;
using Extensions = ObjectPoolExtensions;

class ObjectPool : public testing::Test {
protected:
    ObjectPool() : spark(Object::CreateTemplate("Spark")), sandEffect(Object::CreateTemplate("Hit_BG_Sand")) {
        spark->SetLocalPosition({1, 2, 3});
        // Only this template has a sound source, which the tests of components and muting rely on.
        sandEffect->Add<AudioSource>();
        Render::Attach(world);
    }
    Pools& CreatePools(Pools::PoolMode mode = Pools::PoolMode::Wake) {
        const Ref<Object> host = Object::Create("pools");
        host->SetActive(false);  // as in a scene, its fields are set before it wakes
        Pools& pools = *host->Add<Pools>();
        pools.poolMode = mode;
        // The second Spark entry and the one without an object add nothing, so there are 3 + 1 = 4
        // copies. Copies are requested by the template's name, not by the text given here.
        pools.editorPoolList = {{spark, "ignored", 3}, {sandEffect, "", 1}, {spark, "", 9}, {{}, "none", 2}};
        host->SetActive(true);
        return pools;
    }
    void Run(float seconds) { world.Run(Seconds(seconds)); }

    TemporaryDataFolder device;
    World world;
    const Ref<Object> spark, sandEffect, parent = Object::Create("user");
};

TEST_F(ObjectPool, GrowsWhenAllCopiesAreInUse) {
    CreatePools();
    EXPECT_EQ(Pools::CountPooled(spark), 3);
    EXPECT_EQ(Pools::CountAllPooled(), 4);
    std::vector<Ref<Object>> copies;
    // The pool holds three copies, so the fourth request has to create one.
    for (int i = 0; i < 4; ++i) copies.push_back(Pools::Get("Spark", parent, {0, float(i), 0}));
    EXPECT_EQ(Pools::CountGot(spark), 4);
    EXPECT_TRUE(copies[3]->IsActive());
    EXPECT_EQ(copies[3]->Parent(), parent);
    EXPECT_EQ(copies[3]->LocalPosition(), Vector3(0, 3, 0));
    Pools::Recycle(copies[1]);
    EXPECT_FALSE(copies[1]->IsActive());
    Pools::RecycleAll(spark);
    // The extra copy stays in the pool, which now holds 4 instead of 3.
    EXPECT_EQ(Pools::CountPooled(spark), 4);
    EXPECT_EQ(Pools::Get("Spark", parent, ObjectPoolManager::KEEP_PLACEMENT), copies[1]);  // was recycled first
    EXPECT_FALSE(Pools::Get("unknown", parent));
}

TEST_F(ObjectPool, KeepsThePrefabsPositionOnRequest) {
    CreatePools();
    EXPECT_EQ(Pools::Get("Spark", parent, ObjectPoolManager::KEEP_PLACEMENT)->LocalPosition(), Vector3(1, 2, 3));
    // Without KEEP_PLACEMENT the copy goes to the origin, not to the template's position.
    EXPECT_EQ(Pools::Get("Spark", {})->LocalPosition(), Vector3(0, 0, 0));
}

TEST_F(ObjectPool, FindsComponentsOfObjectsInUse) {
    CreatePools();
    const Ref<Object> sand = Pools::Get("Hit_BG_Sand", parent), usedSpark = Pools::Get("Spark", parent);
    EXPECT_EQ(Pools::ComponentsOf<AudioSource>(Pools::GetGot(sandEffect)), std::vector{sand->Get<AudioSource>()});
    // An object without the component gives an empty reference instead of being left out.
    EXPECT_EQ(Pools::ComponentsOf<AudioSource>(Pools::GetGot(spark)), std::vector{Ref<AudioSource>()});
}

TEST_F(ObjectPool, DestroysRecycledObjectsThatItDidNotLend) {
    CreatePools();
    Ref<Object> foreignObject = Object::Create("stranger"), pooledObject = Pools::Get("Spark", parent);
    Pools::Recycle(foreignObject);
    Pools::Recycle(pooledObject);
    // After the first call the object no longer counts as lent, so the second treats it like a
    // foreign one and destroys it.
    Pools::Recycle(pooledObject);
    world.Step(0.02f);
    EXPECT_FALSE(foreignObject);
    EXPECT_FALSE(pooledObject);
    // One of the three copies is gone, and the pool must still hand out three valid objects.
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Pools::Get("Spark", parent));
    Pools::DestroyAll(spark);
    EXPECT_EQ(Pools::CountPooled(spark), 0);
}

TEST_F(ObjectPool, StartModeCreatesCopiesInTheFirstFrame) {
    CreatePools(Pools::PoolMode::Start);
    EXPECT_EQ(Pools::CountPooled(spark), 0);
    world.Step(0.02f);
    EXPECT_EQ(Pools::CountPooled(spark), 3);
}

TEST_F(ObjectPool, HandsOutThePrefabBeforeCopiesExist) {
    // In this mode no copies are created by themselves, not even in the first frame.
    CreatePools(Pools::PoolMode::Manual);
    world.Step(0.02f);
    const Ref<Object> prefab = Pools::Get("Spark", parent);
    EXPECT_EQ(Pools::Get("Spark", parent), prefab);
    // The template is only hidden, not destroyed like other objects that the pool didn't lend.
    Pools::Recycle(prefab);
    EXPECT_FALSE(prefab->IsActive());
    Pools::LoadPrefabs(Pools::PoolMode::Wake, AT_ONCE);
    EXPECT_NE(Pools::Get("Spark", parent), prefab);
}

TEST_F(ObjectPool, MutesGroundEffectsWhenSoundIsOff) {
    CreatePools();
    // Set after the pool was created, so the preference has to be read when the object is handed
    // out.
    Preferences::Set("SOUND_EFFECT", 0);
    EXPECT_TRUE(Pools::Get("Hit_BG_Sand", parent)->Get<AudioSource>()->isMuted);
}

TEST_F(ObjectPool, RecyclesObjectsAfterTheirTimeOrParticlesEnd) {
    CreatePools();
    const Ref<Object> timedSpark = Pools::Get("Spark", parent);
    Extensions::Recycle_GameObject_Self(timedSpark, 1);
    // The object is still lent after 0.9 s, and back after 1.1 s, past its time of 1 s.
    Run(0.9f);
    EXPECT_TRUE(Pools::IsGot(timedSpark));
    Run(0.2f);
    EXPECT_FALSE(Pools::IsGot(timedSpark));

    const Ref<Object> particleObject = Pools::Get("Spark", parent);
    const Ref<ParticleSystem> particles = particleObject->Add<ParticleSystem>();
    particles->lifetime = {0.1f, 0.1f};
    std::string calls;
    // The callback first comes with false, once the given 0.5 s are over: not after 0.4 s, but by
    // 0.6 s. The object goes back to the pool within the second after that.
    Extensions::Recycle_Particle_Play(particles, 0.5f, [&](bool isEnd) { calls += isEnd ? "e" : "h"; });
    Run(0.4f);
    EXPECT_EQ(calls, "");
    Run(0.2f);
    EXPECT_EQ(calls, "h");
    Run(1);
    EXPECT_FALSE(Pools::IsGot(particleObject));
}
}  // namespace
