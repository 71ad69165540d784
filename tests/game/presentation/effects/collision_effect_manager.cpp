/*
 * Checks a pool that holds a fixed number of copies of an effect for each ground and hands them
 * out in turn. Playing an effect moves it to another parent, and hiding it brings it back to the
 * pool's host.
 */
#include "game/presentation/effects/collision_effect_manager.h"

#include <gtest/gtest.h>

#include "render/effects.h"

TEST(CollisionEffects, AreReusedInTurnAndHiddenAtTheirEnd) {
    World world;
    Render::Attach(world);
    const Ref<Object> dust = Object::CreateTemplate("dust"), host = Object::Create("effects");
    const Ref<ParticleSystem> particles = dust->Add<ParticleSystem>();
    particles->duration = 0.5f;
    host->SetActive(false);
    const Ref<CollisionEffectManager> effects = host->Add<CollisionEffectManager>();
    using Ground = CollisionEffectManager::Ground;
    effects->m_collEffects = {{Ground::SAND, dust, 2, {}}, {Ground::SNOW, nullptr, 2, {}}};
    host->SetActive(true);

    // An unknown name falls back to sand, so these two calls take both sand copies and the third
    // call returns to the first.
    const Ref<Object> firstEffect = effects->Get("BG_Sand"), secondEffect = effects->Get("no ground");
    EXPECT_FALSE(firstEffect == secondEffect);
    EXPECT_EQ(effects->Get(Ground::SAND), firstEffect);
    EXPECT_FALSE(effects->Get(Ground::SNOW));
    EXPECT_FALSE(effects->Get(Ground::WATER));
    EXPECT_EQ(effects->Play({}, host, Ground::WATER), 0);

    const Ref<Object> car = Object::Create("car");
    car->SetPosition({5, 0, 0});
    effects->PlayAndHide({7, 0, 0}, car, Ground::SAND);  // uses the second effect
    EXPECT_EQ(secondEffect->Position(), Vector3(7, 0, 0));
    EXPECT_EQ(secondEffect->Parent(), car);
    world.Run(Seconds(1));
    effects->PlayAndHide(secondEffect, {7, 0, 0}, car);  // reused before its end, which restarts the time
    // This is 2 s after the first start, when the old timer would already have hidden the effect.
    world.Run(Seconds(1));
    EXPECT_TRUE(secondEffect->IsActive());
    world.Run(Seconds(0.6f));
    EXPECT_FALSE(secondEffect->IsActive());
    // Back under the host, the effect survives the destruction of the car.
    EXPECT_EQ(secondEffect->Parent(), host);

    car->Destroy();
    effects->PlayAndHide({}, Object::Create("wreck"), Ground::SAND);
    firstEffect->Parent()->Destroy();  // destroys the effect as well
    // Runs past the hiding time of the destroyed effect, which the pool must then leave out.
    world.Run(Seconds(2));
    EXPECT_EQ(effects->Get(Ground::SAND), secondEffect);
}
