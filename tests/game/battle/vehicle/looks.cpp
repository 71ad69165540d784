// The appearance of the vehicles in their arenas: fire, dirt, damage and transparency.
#include "race_world.h"
#include "render/effects.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "world/clip.h"

using CommonDefine::Team;

TEST(Looks, EveryArenaHasGroundAndScenery) {
    int count = 0;
    for (const auto& [ground, arena] :
         {std::pair("desert_sand", 101), std::pair("desert_asphalt", 101), std::pair("winter_snow", 102),
          std::pair("winter_asphalt", 102), std::pair("jungle_grass", 103), std::pair("jungle_water", 103),
          std::pair("", 101)}) {
        RaceWorld race(ground, arena);
        const Ref<CircleBackground> scenery = race.world->Find<CircleBackground>();
        ASSERT_TRUE(scenery) << ground;
        float x = -75;
        for (int i = 0; i < 3; ++i, x += 75) {
            VehicleObject& vehicle = race.Add(Team::ENEMY, BUGGY + count++ % 7);
            vehicle.PlayFixed();
            vehicle.SetPos({x, 0, 150});
        }
        race.Run(1);
        Look(*race.world, std::string("arena_") + (ground[0] ? ground : "none"));
    }
}

// From left to right: on fire with a flying hood, oiled, glowing, dirty, without a tyre. Then all are wrecks.
TEST(Looks, VehiclesShowFireDirtAndDamage) {
    RaceWorld race("desert_sand");
    Render::Attach(*race.world);
    race.camera->SetPosition({0, 24, -110});
    std::vector<VehicleObject*> vehicles;
    for (const int32_t vehicle : {BUGGY, PICKUP, LIMOUSINE, REX_VEHICLE, CHOPPER}) {
        vehicles.push_back(&race.Add(Team::ENEMY, vehicle));
        vehicles.back()->PlayFixed();
        vehicles.back()->SetPos({float(vehicles.size()) * 58 - 174, 0, 120});
    }
    race.Run(0.5f);
    vehicles[0]->ActiveEffectBurning(true);
    vehicles[1]->HitOilEffect();
    vehicles[2]->PlaySuperPower();
    vehicles[3]->HitTomatoEffect();
    vehicles[4]->BreakParts(CommonDefine::eDamageParts::CAR_TIRE_BACK);
    race.Run(0.6f);
    const Ref<Object> fire = vehicles[0]->Host()->Find("Effect_Burning");
    EXPECT_TRUE(fire && fire->IsActive() && fire->Below<ParticleSystem>()->IsPlaying());
    for (size_t i = 0; i < vehicles.size(); ++i) {
        const ShaderValues& paint = vehicles[i]->m_vehicleParts.Body.Mesh->materials[0]->values;
        const bool hasOverlay = paint.GetTexture("_SubTex") && paint.GetFloat("_Cutoff") < 0.5f;
        EXPECT_EQ(hasOverlay, i >= 1 && i <= 3) << i << ": oil, glow or dirt";
    }
    EXPECT_FALSE(vehicles[4]->m_vehicleParts.TireBack.Mesh->Host()->IsActive());
    vehicles[0]->BreakParts(CommonDefine::eDamageParts::CAR_HOOD);
    race.Run(0.25f);
    Look(*race.world, "marks");
    for (VehicleObject* vehicle : vehicles) vehicle->PlayDeathVehicle();
    const Ref<Object> blast = FindTemplate("Prefab/EffectExplosionCar")->Copy({-116, 0, 120}, {1, 0, 0, 0});
    FindTemplate("Prefab/EffectExplosionCarParticle")->Copy({-116, 0, 120}, {1, 0, 0, 0});
    blast->Send("EnableCoin", true);
    race.Run(0.25f);
    Look(*race.world, "blast");
    EXPECT_TRUE(blast->Find("coin")->IsActive());
    race.Run(0.2f);
    Look(*race.world, "coins");
    race.Run(0.55f);
    Look(*race.world, "wrecks");
    EXPECT_FALSE(vehicles[0]->CallDeathGround());
}

TEST(Looks, EachCauseOfDustHasItsOwnEffect) {
    RaceWorld race;
    using CommonDefine::eLandDustType;
    for (const auto& [type, name] :
         {std::pair(eLandDustType::None, "Dust_"), {eLandDustType::Hit, "Hit_BG_"}, {eLandDustType::Dodge, "Dodge_"}})
        for (int i = 0; i < 9; ++i) {
            const Ref<Object> dust =
                race.land->GetDustEffect(CommonDefine::eMapMaterialDustEffect::SAND, {}, race.land->Host(), type);
            ASSERT_TRUE(dust) << name << i;
            EXPECT_TRUE(dust->name.starts_with(name)) << dust->name << " " << i;
        }
}

TEST(Looks, DirtDisappearsAfterAWhile) {
    RaceWorld race;
    VehicleObject& vehicle = race.Add(Team::ENEMY);
    vehicle.PlayFixed();
    const auto cutoff = [&] { return vehicle.m_vehicleParts.Body.Mesh->materials[0]->values.GetFloat("_Cutoff"); };
    for (const auto applyDirt : {&VehicleObject::HitOilEffect, &VehicleObject::HitTomatoEffect}) {
        (vehicle.*applyDirt)();
        race.Run(3);
        (vehicle.*applyDirt)();  // restarts the time until the dirt disappears
        race.Run(3);
        EXPECT_LT(cutoff(), 0.9f);
        race.Run(3);
        EXPECT_EQ(cutoff(), 1);
        (vehicle.*applyDirt)();
        race.Run(1);
        vehicle.StopShaderControl();  // washes the dirt off
        EXPECT_EQ(cutoff(), 1);
    }
}

TEST(Looks, AllPartsOfATeammatesVehicleFade) {
    RaceWorld race;
    for (const CRefVehicle& row : DataManager::DicRefVehicle()) {
        SCOPED_TRACE(row.VehicleAssetID);
        VehicleObject& mate = race.Add(Team::TEAM, row.ID);
        mate.PlayFixed();
        race.Run(0.1f);
        mate.SetAlpha(0.2f);
        for (const Ref<MeshRenderer>& renderer : mate.Host()->AllBelow<MeshRenderer>())
            EXPECT_TRUE(renderer->Overrides().Find("_Alpha")) << renderer->Host()->name;
    }
}
