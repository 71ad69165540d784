// The appearance of the vehicles in their arenas: fire, dirt, damage and transparency.
#include "game/foundation/utility_objects.h"
#include "race_world.h"
#include "render/effects.h"
#include "render/picture_file.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "tests/platform/render/small_screen.h"
#include "world/clip.h"

using CommonDefine::Team;

TEST(Looks, EveryArenaHasGroundAndScenery) {
    struct Ground {
        const char* name;
        int arena;
        const char* tagInOwnLane;  // decides about dust and sounds
    };
    int count = 0;
    for (const auto& [ground, arena, tag] : {Ground{"desert_sand", 101, "BG_Sand"},
                                             {"desert_asphalt", 101, "BG_Asphalt"},
                                             {"desert_salt", 101, "BG_Arctic"},
                                             {"winter_snow", 102, "BG_Arctic"},
                                             {"winter_asphalt", 102, "BG_Asphalt"},
                                             {"winter_ice", 102, "BG_Arctic"},
                                             {"jungle_grass", 103, "BG_Grass"},
                                             {"jungle_water", 103, "BG_Water"},
                                             {"jungle_sand", 103, "BG_Sand"},
                                             {"harbour_asphalt", 104, "BG_Asphalt"},
                                             {"harbour_water", 104, "BG_Water"},
                                             {"harbour_sand", 104, "BG_Sand"},
                                             {"fair_grass", 105, "BG_Grass"},
                                             {"fair_asphalt", 105, "BG_Asphalt"},
                                             {"fair_snow", 105, "BG_Arctic"},
                                             {"", 101, "BG_Sand"}}) {
        // A new world for each ground keeps vehicles and scenery of the previous one out of the
        // check.
        RaceWorld race(ground, arena);
        const Ref<CircleBackground> scenery = race.world->Find<CircleBackground>();
        ASSERT_TRUE(scenery) << ground;
        // The three depths run from the far edge of the own lane at the start to its near edge at
        // the end, so the ground must have the same tag along the whole way.
        for (const float z : {-200.f, -130.f, -60.f})  // the teams come closer during a match
            EXPECT_EQ(race.land->RayHitObject({150, 100, z})->tag, tag) << ground << ", z " << z;
        float x = -75;
        for (int i = 0; i < 3; ++i, x += 75) {
            // The counter runs on across the grounds, three vehicles each, so the pictures show
            // seven consecutive IDs in turn. The second ground begins with BUGGY + 3.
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
        // The vehicle is already in the list, so its size counts from 1: the first stands at 58 -
        // 174 = -116 and the fifth at 116, with 58 units between neighbours.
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
        // A texture alone is not enough, since the cutoff decides how much of it is visible. At 1
        // the overlay has disappeared, so a value below 0.5 counts as covered.
        const bool hasOverlay = paint.GetTexture("_SubTex") && paint.GetFloat("_Cutoff") < 0.5f;
        // Burning and a missing tyre, the first and the last vehicle, must leave the paint as it
        // is.
        EXPECT_EQ(hasOverlay, i >= 1 && i <= 3) << i << ": only oil, glow and dirt must cover the vehicle";
    }
    EXPECT_FALSE(vehicles[4]->m_vehicleParts.TireBack.Mesh->Host()->IsActive());
    // The hood breaks off this late so that it is still in the air when the picture is taken a
    // quarter of a second later.
    vehicles[0]->BreakParts(CommonDefine::eDamageParts::CAR_HOOD);
    race.Run(0.25f);
    Look(*race.world, "marks");
    for (VehicleObject* vehicle : vehicles) vehicle->PlayDeathVehicle();
    // The explosion is placed at x = -116, exactly where the first vehicle stands.
    const Ref<Object> blast = FindTemplate("Prefab/EffectExplosionCar")->Copy({-116, 0, 120}, {1, 0, 0, 0});
    FindTemplate("Prefab/EffectExplosionCarParticle")->Copy({-116, 0, 120}, {1, 0, 0, 0});
    // The coins belong to the explosion's object but appear on request, so the message has to come
    // before the check below.
    blast->Send("EnableCoin", true);
    // The three pictures follow 0.25 s, 0.45 s and 1 s after the explosion.
    race.Run(0.25f);
    Look(*race.world, "blast");
    EXPECT_TRUE(blast->Find("coin")->IsActive());
    race.Run(0.2f);
    Look(*race.world, "coins");
    race.Run(0.55f);
    Look(*race.world, "wrecks");
    // The vehicle is already a wreck, so it must refuse to be wrecked again.
    EXPECT_FALSE(vehicles[0]->CallDeathGround());
}

// Returns the average colours of the left and the right half of the world's picture.
static std::array<Vector3, 2> DrawHalves(RaceWorld& race) {
    // Drawing is switched on for a single frame, so the long runs between two measurements do not
    // draw anything.
    Render::isDrawingOff = false;
    race.Step();
    Render::isDrawingOff = true;
    const Pixels picture = ReadPicture(Render::TakePicture());
    const int pixelCount = picture.width * picture.height;
    std::array<Vector3, 2> sums{};
    for (int i = 0; i < pixelCount; ++i) {
        // Each pixel takes four bytes, and the fourth, its alpha, is left out of the average.
        const std::uint8_t* color = &picture.rgba[size_t(i) * 4];
        // The remainder is the pixel's column, and doubling it before the division gives 0 or 1.
        // With a width of 96, column 47 gives 94 / 96 = 0 and column 48 gives 96 / 96 = 1.
        sums[size_t(i % picture.width * 2 / picture.width)] += Vector3(color[0], color[1], color[2]);
    }
    // Each half holds half of the pixels, which is exact for an even width: 96 x 54 gives 2592 per
    // half.
    for (Vector3& sum : sums) sum /= float(pixelCount) / 2;
    return sums;
}

TEST(Looks, EachStateChangesOnlyItsVehicleUntilItEnds) {
    // The screen is declared before the world, so it is destroyed after it and exists as long as
    // the world may draw.
    SmallScreen screen(96, 54);
    RaceWorld race;
    Render::Attach(*race.world);
    race.world->Find<CircleBackground>()->Host()->SetActive(false);  // the scenery moves
    VehicleObject &vehicle = race.Add(Team::ENEMY), &other = race.Add(Team::ENEMY);
    for (VehicleObject* eachVehicle : {&vehicle, &other}) {
        eachVehicle->PlayFixed();
        // The tested vehicle stands in the left half and the other in the right one, so the two
        // averages tell them apart.
        eachVehicle->SetPos({eachVehicle == &vehicle ? -32 : 32, 0, 0});
    }
    const struct {
        const char* name;
        Vector3 colorChange;  // its direction in red, green and blue
        std::function<void()> begin, end;
    } states[] = {
        {"hit", {1, 1, 1}, [&] { vehicle.SetDamageRenders(1); }, [&] { vehicle.StopDamageRender(); }},
        {"oil", {-1, -1, -1}, [&] { vehicle.HitOilEffect(); }, [&] { vehicle.StopShaderControl(); }},
        {"tomato", {3, 1, -1}, [&] { vehicle.HitTomatoEffect(); }, [&] { vehicle.StopShaderControl(); }},
        {"super power", {3, 3, 1}, [&] { vehicle.PlaySuperPower(); }, [&] { vehicle.StopSuperPower(); }},
        {"transparency", {0, 1, 1}, [&] { vehicle.SetAlpha(0.5f); }, [&] { vehicle.SetAlpha(1); }},
        {"fire", {2, -1, -3}, [&] { vehicle.ActiveEffectBurning(true); }, [&] { vehicle.ActiveEffectBurning(false); }},
    };
    // Both vehicles need time to settle, because the picture taken next is the reference for all
    // the states.
    race.Run(3);
    const auto normalColors = DrawHalves(race);
    for (const auto& state : states) {
        SCOPED_TRACE(state.name);
        state.begin();
        race.Run(0.4f);
        const auto colors = DrawHalves(race);
        const Vector3 change = colors[0] - normalColors[0];
        // The direction of a tiny change would be mere noise, so the change must have a minimum
        // size as well.
        EXPECT_GT(length(change), 2);
        // Both vectors are normalized, so the table gives proportions of the colours, not amounts.
        // A product above 0.9 allows an angle of about 25 degrees.
        EXPECT_GT(dot(normalize(change), normalize(state.colorChange)), 0.9f) << testing::PrintToString(change);
        EXPECT_LT(distance(colors[1], normalColors[1]), 1) << "the other vehicle must keep its colour";
        state.end();
        // Some states fade instead of ending at once, so the comparison with the old colour waits.
        // Each state must end completely, since the next one uses the same reference.
        race.Run(1.4f);
        EXPECT_LT(distance(DrawHalves(race)[0], normalColors[0]), 1)
            << "the vehicle must have its old colour afterwards";
    }
}

// Several vehicles use the effect one after the other.
TEST(Looks, LoweredShieldDoesNotKeepItsSparks) {
    RaceWorld race;
    VehicleObject& vehicle = race.Add(Team::ENEMY);
    vehicle.ActiveShieldEffect(true);
    // The sparks are looked up while the shield is raised, and the reference is kept so that they
    // can still be checked after it is lowered.
    const Ref<Object> sparks = Utility::FindChildByName(vehicle.Host(), "Hit_once");
    ASSERT_TRUE(sparks);
    vehicle.PlayHitShieldEffect();
    // The time is short, so the sparks are still visible when the shield goes down.
    race.Run(0.05f);
    EXPECT_TRUE(sparks->IsActiveSelf());
    vehicle.ActiveShieldEffect(false);
    // The sparks' own flag must be off. If just a parent were switched off, they would show up
    // again with the next shield.
    EXPECT_FALSE(sparks->IsActiveSelf());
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
    // The value is read anew at each call, because the dirt changes it over time.
    const auto cutoff = [&] { return vehicle.m_vehicleParts.Body.Mesh->materials[0]->values.GetFloat("_Cutoff"); };
    for (const auto applyDirt : {&VehicleObject::HitOilEffect, &VehicleObject::HitTomatoEffect}) {
        (vehicle.*applyDirt)();
        race.Run(3);
        (vehicle.*applyDirt)();  // restarts the time until the dirt disappears
        race.Run(3);
        // This is 6 s after the first application but 3 s after the second. Without the restart
        // the dirt would be gone by now, as it is 6 s after the second one.
        EXPECT_LT(cutoff(), 0.9f);
        race.Run(3);
        EXPECT_EQ(cutoff(), 1);
        (vehicle.*applyDirt)();
        // After 1 s the dirt would still be there by itself, so a cutoff of 1 can come only from
        // StopShaderControl.
        race.Run(1);
        vehicle.StopShaderControl();  // washes the dirt off
        EXPECT_EQ(cutoff(), 1);
    }
}

TEST(Looks, AllPartsOfATeammatesVehicleFade) {
    RaceWorld race;
    // Going through the whole vehicle table makes a newly added vehicle part of this test.
    for (const CRefVehicle& row : DataManager::DicRefVehicle()) {
        SCOPED_TRACE(row.VehicleAssetID);
        VehicleObject& mate = race.Add(Team::TEAM, row.ID);
        mate.PlayFixed();
        race.Run(0.1f);
        mate.SetAlpha(0.2f);
        // Each mesh has to receive its own override. A part without one would stay opaque while
        // the rest of the vehicle fades.
        for (const Ref<MeshRenderer>& renderer : mate.Host()->AllBelow<MeshRenderer>())
            EXPECT_TRUE(renderer->Overrides().Find("_Alpha")) << renderer->Host()->name;
    }
}
