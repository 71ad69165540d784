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

    const Ref<Object> first = effects->Get("BG_Sand"), second = effects->Get("no ground");
    EXPECT_FALSE(first == second);
    EXPECT_EQ(effects->Get(Ground::SAND), first);
    EXPECT_FALSE(effects->Get(Ground::SNOW));
    EXPECT_FALSE(effects->Get(Ground::WATER));
    EXPECT_EQ(effects->Play({}, host, Ground::WATER), 0);

    const Ref<Object> car = Object::Create("car");
    car->SetPosition({5, 0, 0});
    effects->PlayAndHide({7, 0, 0}, car, Ground::SAND);  // uses the second effect
    EXPECT_EQ(second->Position(), Vector3(7, 0, 0));
    EXPECT_EQ(second->Parent(), car);
    world.Run(Seconds(1));
    effects->PlayAndHide(second, {7, 0, 0}, car);  // reused before its end, which restarts the time
    world.Run(Seconds(1));
    EXPECT_TRUE(second->IsActive());
    world.Run(Seconds(0.6f));
    EXPECT_FALSE(second->IsActive());
    EXPECT_EQ(second->Parent(), host);

    car->Destroy();
    effects->PlayAndHide({}, Object::Create("wreck"), Ground::SAND);
    first->Parent()->Destroy();  // destroys the effect as well
    world.Run(Seconds(2));
    EXPECT_EQ(effects->Get(Ground::SAND), second);
}
