/*
 * Checks what the battle shows around vehicles and the camera: teammates who fade when they block
 * the view, hit effects attached to the camera, and a shadow that grows to a vehicle's size. Some
 * tests build a bare world with just the components they need, others a whole battle. Either way
 * the world is made before the objects, and the fading and the shadow's growth show after it has
 * stepped or run.
 */
#include <gtest/gtest.h>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/effects/fade_between_anb.h"
#include "game/battle/effects/update_boundbox.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "render/render.h"
#include "tests/game/battle/battle_world.h"
#include "world/world.h"

TEST(FadeBetweenAnB, FadesTeammatesInTheLineOfSight) {
    World world;
    const Ref<Object> camera = Object::Create("camera"), mate = Object::Create("mate");
    const Ref<NetworkPlayer> player = mate->Add<NetworkPlayer>();
    const Ref<FadeBetweenAnB> fade = mate->Add<FadeBetweenAnB>();
    fade->target = camera;
    const auto alphaAt = [&](Vector3 at) {
        mate->SetPosition(at);
        world.Step(0.02f);
        return player->Alpha;
    };
    EXPECT_EQ(alphaAt({25, 0, 60}), 1);
    EXPECT_EQ(alphaAt({15, 40, 60}), 0.2f);  // height does not count
    player->Alpha = 0.5f;                    // a value set by other code stays
    // At x = 14 the player is still in the way but isn't faded anew, so the fade must act on a
    // change and not in each frame.
    EXPECT_EQ(alphaAt({14, 0, 60}), 0.5f);
    player->IsDeath = true;
    EXPECT_EQ(alphaAt({14, 0, 60}), 1);
}

// A dodge can take the camera into a teammate's vehicle within one frame. If it were opaque, it would fill the picture.
TEST(FadeBetweenAnB, FadesTeammateAsSoonAsTheCameraEntersIt) {
    BattleWorld battle(101, {{}, {}}, {{}});
    const NetworkPlayer& mate = *battle.Battle().TeamList[1];
    battle.me->Vehicle->PlayFixed();
    battle.me->Vehicle->SetPos(mate._position() + Vector3(100, 0, 0));
    battle.Step();
    // The teammate must be opaque from 100 away, or the fade after the next single step would
    // prove nothing.
    ASSERT_EQ(mate.ShownAlpha(), 1);
    battle.me->Vehicle->SetPos(mate._position());
    battle.Step();
    EXPECT_EQ(mate.ShownAlpha(), 0.2f);
}

TEST(HitEffects, AreInFrontOfTheLocalPlayersCamera) {
    BattleWorld battle;
    battle.Battle().EffectHitCarMe();
    battle.Battle().EffectHItMePunch();
    for (int i = 0; i < 4; ++i) battle.Battle().EffectWeaponPrivate(i);
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    for (const char* name : {"EffectHitCarMe", "EffectPuchVehicleMe", "EffectWeaponPrivate0", "EffectWeaponPrivate1",
                             "EffectWeaponPrivate2", "EffectWeaponPrivate3"}) {
        const Ref<Object> effect = camera->Find(name);
        ASSERT_TRUE(effect) << name;
        // In the camera's own space z is the distance ahead of it, so the particles must lie
        // beyond 10.
        for (const Ref<ParticleSystem>& particles : effect->AllBelow<ParticleSystem>())
            EXPECT_GT(camera->ToLocal(particles->Host()->Position()).z, 10) << name;
    }
}

TEST(UpdateBoundbox, ShadowGrowsGraduallyToTheVehiclesSize) {
    World world;
    const Ref<Object> root = Object::Create("root"), shadow = Object::Create("shadow");
    const Ref<UpdateBoundbox> box = shadow->Add<UpdateBoundbox>();
    box->root = root;
    // Without a vehicle below its root the shadow keeps its size; the car joins later and must
    // still be found.
    world.Run(Seconds(1));
    EXPECT_EQ(shadow->LocalScale(), Vector3(1, 1, 1));
    const Ref<Object> car = Object::Create("car", root);
    const Ref<VehicleObject> vehicle = car->Add<VehicleObject>();
    const Ref<MeshRenderer> body = car->Add<MeshRenderer>();
    auto mesh = std::make_unique<Mesh>();
    // From -4 to 4 the mesh is 8 long in z, which the shadow must reach. It is 10 wide in x, yet
    // the scale in x stays 1.
    mesh->vertices = {{-5, 0, -4}, {5, 0, 4}};
    mesh->Changed();
    body->mesh = Own(std::move(mesh));
    vehicle->DamageRenderer = {body};
    world.Run(Seconds(20));
    EXPECT_NEAR(shadow->LocalScale().z, 8, 0.1f);
    EXPECT_EQ(shadow->LocalScale().x, 1);
}
