// The effects of hits, fire and death on a vehicle, and how it is restored.
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/body_behaviours.h"
#include "game/battle/vehicle/effect_break_car_part.h"
#include "game/battle/vehicle/vehicle_shader_control.h"
#include "game/foundation/object_pool_manager.h"
#include "game/foundation/utility_objects.h"
#include "game/rules/geometry.h"
#include "race_world.h"
#include "render/effects.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "world/clip.h"

using CommonDefine::eDamageParts;
using CommonDefine::Team;

namespace {
// Checks damage and its effects on single vehicles in a RaceWorld, without a server. Tests call
// the vehicle's methods directly, run the world for a while and then look at clips, materials,
// colliders and active objects. Most effects take time to start or end, so the length of each run
// is part of what is tested. Many tests finish with Reset or a stop call, because a vehicle is
// reused and must keep no trace of earlier damage.
float MaterialValue(VehicleObject& vehicle, const char* name) {
    return vehicle.m_vehicleParts.Body.Mesh->materials[0]->values.GetFloat(name);
}
bool IsShown(const VehicleParts::PartsData& part) { return part.Mesh->Host()->IsActive(); }
}  // namespace

TEST(Damage, OnlyBikesAndHelicoptersLoseTyres) {
    // The idle clip depends on the damage: a chopper without its back tyre goes on with
    // "idle_front", while a buggy keeps its tyre and returns to "idle".
    struct Case {
        int32_t vehicle;
        eDamageParts part;
        bool isPartShown;
        const char *damageClip, *idleClip;
    };
    for (const Case& test : {Case{CHOPPER, eDamageParts::CAR_TIRE_BACK, false, "broken_back", "idle_front"},
                             Case{BUGGY, eDamageParts::CAR_TIRE_BACK, true, "rear tire", "idle"},
                             Case{BUGGY, eDamageParts::CAR_TIRE_FRONT, true, "front tire", "idle"},
                             Case{GYROCOPTER, eDamageParts::CAR_TIRE_FRONT, false, "broken_front", "idle 3"},
                             Case{REX_VEHICLE, eDamageParts::CAR_TIRE_FRONT, true, "front tire", "idle"}}) {
        // Each case gets a new world, so earlier vehicles and effects can't influence it.
        RaceWorld race;
        VehicleObject& vehicle = race.Add(Team::ENEMY, test.vehicle);
        vehicle.BreakParts(test.part);
        EXPECT_TRUE(vehicle.Motion->IsPlaying(test.damageClip)) << test.vehicle;
        EXPECT_EQ(vehicle.m_vehicleParts.GetParts(test.part)->Host()->IsActive(), test.isPartShown) << test.vehicle;
        // Three seconds are enough for the damage clip to end and the idle clip to take over.
        race.Run(3);
        EXPECT_TRUE(vehicle.Motion->IsPlaying(test.idleClip)) << test.vehicle;
        vehicle.Reset();
        EXPECT_EQ(vehicle.m_vehicleParts.State, VehicleParts::BreakState::None);
        EXPECT_TRUE(vehicle.m_vehicleParts.GetParts(test.part)->Host()->IsActive());
    }
}

TEST(Damage, BrokenPartFliesOff) {
    RaceWorld race;
    VehicleObject& vehicle = race.Add(Team::ENEMY);
    // Painted before the part breaks, because the flying copy must take over the enemy's colour,
    // which is checked below.
    Utility::PaintAsEnemy(vehicle.Host());
    const Ref<Object> hood = vehicle.m_vehicleParts.Hood.Mesh->Host();
    vehicle.BreakParts(eDamageParts::CAR_HOOD);
    EXPECT_FALSE(IsShown(vehicle.m_vehicleParts.Hood));
    EXPECT_TRUE(vehicle.MotionOrigin->IsPlaying("hit_car"));
    const Ref<EffectBreakCarPart> effect = race.world->Find<EffectBreakCarPart>();
    ASSERT_TRUE(effect);
    // This reference becomes empty when the object is destroyed. The last check uses that to see
    // that the effect has removed itself.
    const Ref<Object> flyingHood = effect->Host();
    race.Run(0.3f);
    ASSERT_EQ(flyingHood->Count(), 1);
    EXPECT_GT(flyingHood->Child(0)->Position().y, hood->Position().y + 5);
    // The flying part must not catch shots meant for the vehicles.
    EXPECT_FALSE(flyingHood->Child(0)->Get<Collider>()->IsEnabled());
    EXPECT_EQ(flyingHood->Child(0)->Get<MeshRenderer>()->materials[0]->values.GetFloat("_IsEnemy"), 1);
    race.Run(1.5f);
    EXPECT_FALSE(flyingHood);
}

TEST(Damage, EveryPartOfEveryVehicleFliesOff) {
    RaceWorld race;
    for (const CRefVehicle& row : DataManager::DicRefVehicle()) {
        VehicleObject& vehicle = race.Add(Team::ENEMY, row.ID);
        for (int part = int(eDamageParts::CAR_ENGINE); part <= int(eDamageParts::CAR_ROCKER); ++part) {
            const Ref<Renderer> mesh = vehicle.m_vehicleParts.GetParts(eDamageParts(part));
            // Not every vehicle has every part. A missing one gives an empty reference and is
            // skipped.
            if (!mesh) continue;
            vehicle.BreakParts(eDamageParts(part));
            const Ref<EffectBreakCarPart> effect = race.world->Find<EffectBreakCarPart>();
            EXPECT_TRUE(effect) << row.VehicleAssetID << ": " << mesh->Host()->name;
            // Removes the effect at once. Otherwise the next Find could return this one and hide
            // that the next part has made none.
            if (effect) effect->Host()->Destroy();
        }
    }
}

TEST(Damage, ShotAtAWheelHitsTheTyre) {
    RaceWorld race;
    for (const CRefVehicle& row : DataManager::DicRefVehicle()) {
        VehicleObject& vehicle = race.Add(Team::ENEMY, row.ID);
        VehicleParts& parts = vehicle.m_vehicleParts;
        race.Run(0.1f);
        for (const Ref<Renderer>& tyre : {parts.TireFront.Mesh, parts.TireBack.Mesh}) {
            const Bounds bounds = tyre->WorldBounds();
            // Aims at the side of the tyre that faces the camera, half the tyre's depth in front
            // of its centre. With a centre at z 170 and a depth of 10, that is z 165.
            const Vector3 eye = race.camera->Position(), nearWheel = bounds.center - Vector3(0, 0, bounds.size.z / 2);
            const auto hit = Physics::CastFirst(Probe::Point(eye), Normalized(nearWheel - eye), 1000);
            ASSERT_TRUE(hit) << row.VehicleAssetID;
            // A dinosaur's feet can cover each other.
            EXPECT_TRUE(hit->collider->Host()->name.starts_with("car tire")) << row.VehicleAssetID;
        }
        // Hides the tested vehicle, so that it can't stand in the way of the next one.
        vehicle.Player->SetActive(false);
    }
}

TEST(Damage, MakesOnlyTheHitVehicleFlash) {
    RaceWorld race;
    VehicleObject &vehicle = race.Add(Team::ENEMY), &other = race.Add(Team::ENEMY);
    vehicle.DmgEffectCount = 3;
    vehicle.PlayDamage();
    int flashes = 0;
    float oldValue = 0;
    for (int i = 0; i < 40; ++i) {
        const float newValue = MaterialValue(vehicle, "_Damage");
        // Counts the steps in which the value rises. Each flash must therefore reach its peak in a
        // single step, since a gradual rise would be counted several times.
        flashes += newValue > oldValue;
        oldValue = newValue;
        race.Step();
        EXPECT_EQ(MaterialValue(other, "_Damage"), 0);
    }
    EXPECT_EQ(flashes, 3);
    // Resetting in the middle of a flash must end it and leave no colour behind.
    vehicle.PlayDamage();
    vehicle.Reset();
    race.Run(0.1f);
    EXPECT_EQ(MaterialValue(vehicle, "_Damage"), 0);
}

TEST(Damage, DeadRidersStayWhereTheyFellAndFaceTheCamera) {
    RaceWorld race;
    const Ref<CharacterObject> rider = FindTemplate("Prefab/Character01")->Copy()->Get<CharacterObject>();
    rider->Init({});
    rider->_position({0, 0, 170});
    rider->PlayDeath();
    race.Run(1.4f);
    EXPECT_NEAR(rider->_position().x, 0, 0.1f);
    const Vector3 toCamera = Utility::Y(race.camera->Position() - rider->_position(), 0);
    // A product above 0.99 means that the rider is turned less than about 8 degrees away from the
    // camera. Height is ignored.
    EXPECT_GT(dot(rider->Host()->Forward(), Normalized(toCamera)), 0.99f);
}

TEST(Damage, WreckStaysBehindOnTheMovingGroundAndDisappears) {
    RaceWorld race;
    VehicleObject& vehicle = race.Add(Team::ENEMY);
    vehicle.IsSync = true;
    vehicle.ActiveEffectBurning(true);
    vehicle.PlayDeathVehicle();
    // The second call is deliberate: a repeated death must not disturb the one in progress.
    vehicle.PlayDeathVehicle();
    EXPECT_TRUE(vehicle.IsExplosion);
    race.Run(0.5f);
    EXPECT_TRUE(vehicle.CallDeathGround());
    race.Run(0.6f);
    EXPECT_FALSE(vehicle.CallDeathGround());
    const Ref<Object> wreck = vehicle.Player->Host();
    // By now, 1.1 s after the death, the wreck has been attached to a piece of the ground, which
    // carries it along.
    ASSERT_TRUE(wreck->Parent());
    EXPECT_EQ(wreck->Parent()->tag, "BG_Sand");
    const float x = wreck->Position().x;
    race.Run(0.5f);
    EXPECT_LT(wreck->Position().x, x - 20);  // moves back with the ground
    EXPECT_TRUE(wreck->IsActive());
    race.Run(0.6f);
    EXPECT_FALSE(wreck->IsActive());

    // Reuse starts with detaching the wreck, since it would otherwise keep moving with the ground,
    // and with activating it, since its disappearance has left it inactive.
    wreck->SetParent({});
    wreck->SetActive(true);
    vehicle.Reset();
    vehicle.Play({0, 0, 170});
    vehicle.PlayMove();
    EXPECT_EQ(vehicle.MoveLevel, VehicleObject::eLevel::Move);
    race.Run(0.2f);
    EXPECT_NEAR(wreck->Position().z, 170, 10);
    EXPECT_TRUE(vehicle.Motion->IsPlaying("idle"));
}

TEST(Damage, AbandonedVehicleDisappearsButNotItsDriver) {
    RaceWorld race;
    VehicleObject& abandonedVehicle = race.Add(Team::ENEMY);
    // With DRIVER_ESCAPED the body and colliders vanish, but the player's object must stay active
    // because the driver is still in the battle.
    abandonedVehicle.PlayDeathVehicle(VehicleObject::DRIVER_ESCAPED);
    race.Run(1.2f);
    EXPECT_FALSE(IsShown(abandonedVehicle.m_vehicleParts.Body));
    for (const Ref<Collider>& collider : abandonedVehicle.allColliderList) EXPECT_FALSE(collider->IsEnabled());
    race.Run(2);
    EXPECT_TRUE(abandonedVehicle.Player->Host()->IsActive());
    abandonedVehicle.Reset();
    EXPECT_TRUE(IsShown(abandonedVehicle.m_vehicleParts.Body));
    for (const Ref<Renderer>& renderer : abandonedVehicle.allRendererList) EXPECT_TRUE(renderer->IsEnabled());
}

TEST(VehicleEffects, OilDisappearsByItselfButSuperPowerDoesNot) {
    RaceWorld race;
    VehicleObject& vehicle = race.Add(Team::ENEMY);
    // A cutoff of 1 means that no overlay is visible. Lower values show more of it.
    EXPECT_EQ(vehicle.GetCutOffValue(), 1);
    vehicle.HitOilEffect();
    race.Run(1);
    EXPECT_LT(MaterialValue(vehicle, "_Cutoff"), 0.5f);
    race.Run(4.3f);
    EXPECT_EQ(MaterialValue(vehicle, "_Cutoff"), 1);
    vehicle.PlaySuperPower();
    // Runs longer than the 5.3 s after which the oil was gone, to show that super power has no
    // such end.
    race.Run(7);
    EXPECT_LT(MaterialValue(vehicle, "_Cutoff"), 0.5f);
    EXPECT_EQ(MaterialValue(vehicle, "_SuperPower"), 1);
    race.battle->IsSuperPower = true;
    vehicle.HitTomatoEffect();  // must not end super power's overlay
    race.Run(6);
    EXPECT_LT(MaterialValue(vehicle, "_Cutoff"), 0.5f);
    vehicle.StopSuperPower();
    EXPECT_EQ(MaterialValue(vehicle, "_SuperPower"), 0);
    EXPECT_EQ(MaterialValue(vehicle, "_Cutoff"), 1);
}

TEST(VehicleEffects, AreReturnedForReuseWhenTheyEnd) {
    RaceWorld race;
    VehicleObject& vehicle = race.Add(Team::ENEMY);
    // Counts the pooled objects of this name that are handed out and not yet returned.
    const auto countInUse = [](const char* name) { return ObjectPoolManager::GetGotString(name).size(); };
    // Starts each effect twice. The counts of 1 below show that the second start doesn't take
    // another object from the pool.
    for (int i = 0; i < 2; ++i) {
        vehicle.ActiveEffectBurning(true);
        vehicle.PlayRegenEffect(true);
        vehicle.PlayUnbeatable(true);
        vehicle.ActiveShieldEffect(true);
    }
    vehicle.PlayHitShieldEffect();
    EXPECT_EQ(countInUse("Effect_Burning"), 1u);
    EXPECT_EQ(countInUse("Regen_Shield"), 1u);
    EXPECT_EQ(countInUse("Shield_Using_3rd"), 1u);
    vehicle.PlayRegenEffect(false);
    vehicle.PlayUnbeatable(false);
    vehicle.ActiveShieldEffect(false);
    vehicle.ClearStatus();
    // Effects may fade out before they are returned, so the pool is checked after three seconds.
    race.Run(3);
    for (const char* name : {"Effect_Burning", "Regen_Shield", "unbeatable_Short", "Shield_Using_3rd"})
        EXPECT_EQ(countInUse(name), 0u) << name;
}

TEST(Vehicle, FadesAndBecomesOpaqueAgain) {
    RaceWorld race;
    VehicleObject& vehicle = race.Add(Team::ENEMY);
    vehicle.SetAlpha(0);
    EXPECT_FALSE(vehicle.allRendererList[0]->IsEnabled());
    // Partial opacity is set as an override on the renderer. At full opacity the override is
    // removed altogether instead of being set to 1.
    vehicle.SetAlpha(0.5f);
    EXPECT_TRUE(vehicle.allRendererList[0]->IsEnabled());
    EXPECT_EQ(vehicle.allRendererList[0]->Overrides().GetFloat("_Alpha"), 0.5f);
    vehicle.SetAlpha(1);
    EXPECT_TRUE(vehicle.allRendererList[0]->Overrides().entries.empty());
}

TEST(Bike, LosesOneTyreAtMost) {
    RaceWorld race;
    const Ref<Object> host = Object::Create("bike");
    const Ref<AutoBike> bike = host->Add<AutoBike>();
    bike->m_frontTire = Object::Create("front", host);
    bike->m_backTire = Object::Create("back", host);
    // The tyre sends the message up to its parent, where the bike handles it. This is the path of
    // a hit on a tyre's object.
    EXPECT_TRUE(bike->m_frontTire->SendUp("HitTire", bike->m_frontTire));
    EXPECT_FALSE(bike->m_frontTire->IsActive());
    // The front tyre is already lost, so this hit must change nothing.
    bike->HitTire(bike->m_backTire);
    EXPECT_TRUE(bike->m_backTire->IsActive());
}
