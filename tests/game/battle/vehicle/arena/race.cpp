// Six vehicles race and fight in an arena. The test acts as the server.
#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/circle_background.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/supply_box.h"
#include "game/battle/vehicle/effect_break_car_part.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/foundation/utility_objects.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/effects/particle_behaviours.h"
#include "game/rules/geometry.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "tests/game/models.h"
#include "world/camera.h"
#include "world/clip.h"

namespace {
using CommonDefine::eDamageParts;
using Level = VehicleObject::eLevel;

// Runs battles in which the test delivers the server's messages and checks how vehicles move,
// break, fade and return. Race holds one battle of three against three in arena 101, and its
// helpers turn plain numbers into messages. A test delivers a message or calls the vehicle
// directly, runs the battle for some seconds and then compares positions, levels or renderers.
// Effects need that running time, so the order of delivery, Run and check matters. Arenas builds
// its own battle for each arena and also takes pictures.
class Race : public testing::Test {
protected:
    // The first list is the own team and the second one the enemies. An empty entry keeps the
    // default gear. Without the local player, five of the six participants remain in otherPlayers.
    Race()
        : battle(101, {{}, {.vehicle = TRIKE}, {.vehicle = REX_VEHICLE}},
                 {{.vehicle = PICKUP}, {.vehicle = CHOPPER}, {.vehicle = LIMOUSINE}}) {
        for (const Ref<NetworkPlayer>& player : battle.Battle().m_playerList)
            if (player != battle.me) otherPlayers.push_back(player);
        EXPECT_EQ(otherPlayers.size(), 5u);
    }
    VehicleObject& OwnVehicle() { return *battle.me->Vehicle; }
    VehicleMoveArea& Lane() { return *LandManager::Instance().GetMoveArea(OwnVehicle().AreaName); }
    // The message carries an end time, not a duration, so it is calculated from the battle's
    // current time.
    void SetTimeLeft(float seconds) {
        battle.Deliver(CPData_NotifyStartBattleFieldInfo{.EndTime = battle.now + TimeSpan::OfSeconds(seconds)});
    }
    // Z travels as a 16-bit integer in hundredths: 150 becomes 15000. Values beyond about 327
    // would not fit. X is sent as a plain float.
    void DeliverPosition(NetworkPlayer& player, float x, float z) {
        battle.Deliver(CPData_NotifyMoveInfo4BS{.PlayerPID = player.ID, .PosX = x, .PosZ = int16_t(z * 100)});
    }
    void DeliverEffect(EEffectType type, EEffectAction action, int64_t from, int64_t to, int32_t value = 0) {
        battle.Deliver(
            CPData_NotifyEffectEvent{.Action = action, .Type = type, .Value1 = value, .FirePID = from, .HitPID = to});
    }
    // Drops the height, so distances between players are measured on the ground.
    static Vector3 PositionOf(const Ref<NetworkPlayer>& player) { return Utility::Y(player->_position(), 0); }

    // A part is gone if its renderer is disabled or its object is inactive. Either is enough,
    // because a vehicle may hide its parts in both ways.
    static void ExpectGone(const VehicleObject& vehicle) {
        for (const Ref<Renderer>& part : vehicle.allRendererList)
            EXPECT_FALSE(part->IsEnabled() && part->Host()->IsActive())
                << vehicle.Host()->name << "'s " << part->Host()->name;
    }

    BattleWorld battle;
    std::vector<Ref<NetworkPlayer>> otherPlayers;
};

TEST_F(Race, TeamsMoveCloserTogetherAsTimeRunsOut) {
    // Each case lists the seconds left and the near and far edges of the lane. The lane keeps its
    // depth of 60 while it approaches the middle: 140 to 200, then 100 to 160, then 60 to 120.
    for (const auto& [secondsLeft, near, far] :
         {std::tuple(110.f, 140, 200), std::tuple(62.f, 100, 160), std::tuple(20.f, 60, 120)}) {
        SetTimeLeft(secondsLeft);
        battle.Run(12);  // until vehicles outside their lanes have returned
        // The lane's y is the world's z, and the own team drives on the negative side, hence the
        // minus signs.
        EXPECT_NEAR(Lane().near.y, -near, 1) << secondsLeft;
        EXPECT_NEAR(Lane().far.y, -far, 1) << secondsLeft;
        const Vector3 at = PositionOf(battle.me);
        // Allows 5 units beyond the lane's edges. With 140 and 200, z must lie between -205 and
        // -135.
        EXPECT_TRUE(at.z < 5 - near && at.z > -far - 5 && std::abs(at.x) <= 155)
            << at.x << " " << at.z << " at " << secondsLeft;
    }
}

TEST_F(Race, SendsTheLocalPlayersPositionAndShowsTheOthers) {
    OwnVehicle().PlayMoveTo(3, PositionOf(battle.me) + Vector3(60, 0, 0), AT_ONCE);
    // Discards the positions sent so far, so that the next Take counts those of the following two
    // seconds.
    battle.Take<CPData_NotifySyncPos>();
    battle.Run(2);
    EXPECT_NEAR(double(battle.Take<CPData_NotifySyncPos>().size()), 2 / OwnVehicle().m_sendInterval,
                1);  // only the local player's position is sent
    for (size_t i = 0; i < otherPlayers.size(); ++i) {
        NetworkPlayer& player = *otherPlayers[i];
        // The targets are spread over x from -100 to 100 in steps of 50, with enemies at z 150 and
        // teammates at -150.
        const Vector3 from = PositionOf(&player), to{float(i) * 50 - 100, 0, player.IsEnemy() ? 150.f : -150.f};
        DeliverPosition(player, to.x, to.z);
        battle.Run(0.1f);
        const float totalDistance = distance(from, to), distanceLeft = distance(PositionOf(&player), to);
        // After 0.1 s the vehicle must be on its way but still have more than a fifth of the
        // distance to go. This fails both if it ignores the message and if it jumps to the target.
        EXPECT_TRUE(distanceLeft < totalDistance && distanceLeft > totalDistance * 0.2f)
            << i << ": " << distanceLeft << " of " << totalDistance;
        battle.Run(2);
        EXPECT_LT(distance(PositionOf(&player), to), 1) << i;
    }
}

TEST_F(Race, VehicleReturnsToItsLaneAfterDodgesRushesAndPulls) {
    const int64_t me = battle.me->ID, enemy = battle.enemy->ID;
    // Gives the enemy a known place, since the rush and the pull below are measured by the
    // distance to it.
    DeliverPosition(*battle.enemy, 0, 150);
    battle.Run(1);
    const auto isBack = [&] {  // waits up to 15 s until the vehicle is in its lane
        return UntilWithModels(
            battle, [&] { return OwnVehicle().MoveLevel == Level::Move && Lane().Inside(PositionOf(battle.me)); }, 15);
    };
    const float x = PositionOf(battle.me).x;
    // Chooses the key by the side the vehicle is on, so that the dodge leads towards the middle
    // and has room for more than 20 units.
    battle.touch.PressKey(x > 0 ? Key::A : Key::D);
    EXPECT_EQ(OwnVehicle().MoveLevel, Level::ImmediateAvoid);
    battle.Run(0.3f);
    EXPECT_GT(std::abs(PositionOf(battle.me).x - x), 20);
    EXPECT_TRUE(isBack());

    OwnVehicle().PlayMoveRush(battle.enemy);
    battle.Run(5);
    // The rush stops 50 units in front of its target and stays there until its level is cleared.
    EXPECT_NEAR(distance(PositionOf(battle.me), PositionOf(battle.enemy)), 50, 1);
    OwnVehicle().ClearMoveLevel();  // ends the rush
    OwnVehicle().PlayMove();
    EXPECT_TRUE(isBack());

    DeliverEffect(EEffectType::InPull, EEffectAction::Invoke, enemy, me);
    battle.Run(1);
    EXPECT_EQ(OwnVehicle().MoveLevel, Level::Dragging);
    // The pull may end up to 14 units farther away than PULL_DISTANCE.
    EXPECT_LT(distance(PositionOf(battle.me), PositionOf(battle.enemy)), CommonDefine::PULL_DISTANCE + 14);
    battle.Run(1.5f);
    DeliverEffect(EEffectType::InPull, EEffectAction::Release, enemy, me);
    EXPECT_TRUE(isBack());

    // Starts from a fixed position, so the result of the knockback is known: 40 units back from
    // -150 is -190.
    OwnVehicle().SetPos({0, 0, -150});
    DeliverEffect(EEffectType::Knockback, EEffectAction::Invoke, enemy, me, 40);
    EXPECT_EQ(OwnVehicle().MoveLevel, Level::Knockback);
    battle.Run(1);
    EXPECT_NEAR(PositionOf(battle.me).z, -190, 1);
    EXPECT_TRUE(isBack());
}

TEST_F(Race, VehiclesAreRestoredAfterDamageAndExplosions) {
    for (const Ref<NetworkPlayer>& player : otherPlayers) {
        VehicleObject& vehicle = *player->Vehicle;
        const std::string name = vehicle.Host()->name;
        // Remembers the renderer before the fender breaks. After the rebirth this same renderer
        // must be visible again, not a replacement.
        const Ref<Renderer> fender = vehicle.m_vehicleParts.Fender.Mesh;
        vehicle.BreakParts(eDamageParts::CAR_FENDER);
        EXPECT_TRUE(battle.world->Find<EffectBreakCarPart>()) << name;
        EXPECT_FALSE(fender->Host()->IsActive()) << name;
        vehicle.BreakParts(eDamageParts::CAR_TIRE_BACK);
        DeliverEffect(EEffectType::MakeFlame, EEffectAction::Invoke, 7, player->ID);
        battle.Run(0.5f);
        const auto isBurning = [&] {
            // Searches again at each call, so the check works whether the fire has been hidden or
            // removed from the vehicle.
            const Ref<Object> fire = Utility::FindChildByName(vehicle.Host(), "Effect_Burning");
            return fire && fire->IsActive();
        };
        EXPECT_TRUE(isBurning()) << name;

        // The driver escapes with 200 HP: the vehicle explodes and vanishes while the character
        // goes on running at ground level.
        battle.DeliverHP(*player, 200, EBattlePlayerState::Escape);
        battle.Run(2.5f);
        EXPECT_FALSE(isBurning()) << name;
        EXPECT_TRUE(player->IsRunning && vehicle.IsExplosion) << name;
        ExpectGone(vehicle);
        EXPECT_NEAR(player->Character->_position().y, 0, 0.5f) << name;

        battle.DeliverHP(*player, 0, EBattlePlayerState::Dead);
        battle.Run(4);
        EXPECT_FALSE(player->_activeSelf()) << name;
        // Rebirth has to undo the broken parts, the explosion and the running, and the vehicle's
        // motion must return to idle.
        battle.DeliverHP(*player, 1000, EBattlePlayerState::Rebirth);
        battle.Run(1);
        EXPECT_TRUE(player->_activeSelf() && !player->IsRunning && !vehicle.IsExplosion) << name;
        EXPECT_TRUE(fender->IsEnabled() && fender->Host()->IsActive()) << name;
        EXPECT_TRUE(vehicle.Motion->IsPlaying("idle")) << name;
    }
}

TEST_F(Race, TeammatesInTheViewAreTranslucent) {
    const Ref<NetworkPlayer> mate = battle.Battle().TeamList.back();
    OwnVehicle().PlayFixed();
    battle.AimAt({PositionOf(battle.me).x, 22, 500});
    // Puts the teammate 60 units ahead and x units to the side, then waits two seconds for the
    // fade to finish. Offsets of 0 and 15 are in the line of sight, 90 is not.
    const auto opacityBeside = [&](float x) {
        DeliverPosition(*mate, PositionOf(battle.me).x + x, PositionOf(battle.me).z + 60);
        battle.Run(2);
        return mate->Alpha;
    };
    EXPECT_LT(opacityBeside(0), 0.5f);
    EXPECT_LT(opacityBeside(15), 0.5f);
    EXPECT_EQ(opacityBeside(90), 1);
    battle.DeliverHP(*mate, 200, EBattlePlayerState::Escape);  // on foot, the teammate fades without the vehicle
    battle.Run(2);
    EXPECT_LT(opacityBeside(0), 0.5f);
    EXPECT_EQ(opacityBeside(90), 1);
    // Changing the opacity must not make the exploded vehicle visible again.
    ExpectGone(*mate->Vehicle);
}

TEST_F(Race, EffectsDisappearAtTheFinishAndWinnersDriveOff) {
    const std::vector<Ref<SupplyBox>>& boxes = battle.Battle().GetSupplyBoxes();
    const auto deliverBoxes = [&](ESupplyBoxState state) {
        for (const int32_t id : {1, 2, 3}) battle.Deliver(CPData_NotifySupplyBoxInfo{.BoxID = id, .State = state});
    };
    deliverBoxes(ESupplyBoxState::Appear);
    battle.Run(4);
    EXPECT_TRUE(boxes[0]->_activeSelf());
    CameraManager::Instance().ScreenOilEffect(20);
    PanelIngameNotify& notices = PanelIngameNotify::Instance();
    notices.EmergencyEscape();
    deliverBoxes(ESupplyBoxState::Disappear);
    battle.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::A});
    // Checked without running the battle first: the notice must close as soon as the ending
    // message arrives.
    EXPECT_FALSE(notices.m_objEscape->IsActive());
    battle.Run(4);
    for (const Ref<SupplyBox>& box : boxes) EXPECT_FALSE(box->_activeSelf());
    // The oil on the screen was started for 20 s, but it must be gone from the camera 4 s after
    // the finish.
    EXPECT_FALSE(CameraManager::Instance().CamTrans()->Below<ParticleTimeControl>());
    float x = PositionOf(battle.me).x;
    // Gives the winner up to 15 s, in 30 steps of 0.5 s, to drive 100 units along x. Short steps
    // allow checking the height on the way.
    for (int i = 0; i < 30 && PositionOf(battle.me).x < x + 100; ++i) {
        battle.Run(0.5f);
        EXPECT_LT(battle.me->_position().y, 6) << "the vehicle must stay close to the road";
    }
    EXPECT_GT(PositionOf(battle.me).x, x + 100);
}

// -- appearance

// Returns the height of a vehicle's lowest visible point, without its shadow.
float LowestPoint(const VehicleObject& vehicle) {
    // Stays at 1000 if nothing is visible, so a vehicle without visible parts fails the checks for
    // a height near 0.
    float lowestY = 1000;
    for (const Ref<Renderer>& part : vehicle.allRendererList) {
        // Parts drawn by other kinds of renderers give an empty reference here and are skipped.
        const Ref<MeshRenderer> model = part.As<MeshRenderer>();
        if (!model || !model->IsEnabled() || !model->Host()->IsActive()) continue;
        if (Ref<Object>(model->Host()) == vehicle.ShadowVehicle) continue;
        for (const Vector3& point : model->mesh->vertices) lowestY = std::min(lowestY, model->Host()->ToWorld(point).y);
    }
    return lowestY;
}

class Arenas : public testing::TestWithParam<int32_t> {};

TEST_P(Arenas, AllVehiclesTouchTheGroundEvenAfterLosingParts) {
    std::vector<Gear> allVehicles;
    // Relies on consecutive vehicle IDs from BUGGY to REX_VEHICLE.
    for (int32_t vehicle = BUGGY; vehicle <= REX_VEHICLE; ++vehicle) allVehicles.push_back({.vehicle = vehicle});
    BattleWorld battle(GetParam(), {{}}, allVehicles);
    ASSERT_TRUE(battle.world->Find<CircleBackground>());
    const std::vector<Ref<NetworkPlayer>> enemies = battle.Battle().EnemyList;
    // Hides the local player, the weapon and the displays, so that they don't cover the vehicles
    // in the pictures.
    battle.me->SetActive(false);
    battle.Battle().ShowArm(false);
    battle.Battle().PanelIngameUI()->SetActive(false);
    PanelIngameProfile::Instance().Host()->SetActive(false);
    // Arranges two rows. The first four vehicles stand at x -105, -35, 35 and 105 with z 130, the
    // next ones at -70, 0, 70 and so on with z 70.
    for (size_t i = 0; i < enemies.size(); ++i)
        battle.Deliver(CPData_NotifyMoveInfo4BS{.PlayerPID = enemies[i]->ID,
                                                .PosX = i < 4 ? float(i) * 70 - 105 : float(i) * 70 - 350,
                                                .PosZ = int16_t(i < 4 ? 13000 : 7000)});
    const auto takePicture = [&](const char* state) {
        CameraManager& camera = CameraManager::Instance();
        // The camera is released from its target and its input before it is placed, otherwise
        // these could move it away again.
        camera.SetFollowTarget({});
        camera.StopInputCoroutine();
        camera.CamTrans()->SetPosition({0, 45, -130});
        camera.CamTrans()->SetAngles({6, 0, 0});
        Look(*battle.world, std::to_string(GetParam()) + state);
    };
    battle.Run(2);
    takePicture("_drive");
    const auto dustOf = [](const Ref<NetworkPlayer>& player) { return player->Vehicle->CurMaterialDustEffect(); };
    if (GetParam() != 104) {  // the harbour has no road
        // Vehicles 0 and 4 are compared because they are in different rows, one on each kind of
        // surface.
        EXPECT_NE(dustOf(enemies[0]), dustOf(enemies[4])) << "road and ground must raise different dust";
    }
    for (const Ref<NetworkPlayer>& player : enemies)
        EXPECT_NEAR(LowestPoint(*player->Vehicle), 0, 2) << player->Vehicle->Host()->name;  // the helicopter sways
    for (const Ref<NetworkPlayer>& player : enemies)
        for (int part = int(eDamageParts::CAR_TIRE_BACK); part <= int(eDamageParts::CAR_HOOD); ++part)
            player->Vehicle->BreakParts(eDamageParts(part));
    battle.Run(0.3f);
    takePicture("_breaking");
    // Waits until the parts have flown off and the vehicles have settled, because the height is
    // measured again below.
    battle.Run(3);
    takePicture("_broken");
    for (const Ref<NetworkPlayer>& player : enemies)
        EXPECT_NEAR(LowestPoint(*player->Vehicle), 0, 2) << player->Vehicle->Host()->name;
    for (const Ref<NetworkPlayer>& player : enemies) player->Vehicle->ActiveEffectBurning(true);
    battle.Run(1);
    takePicture("_burning");
    for (const Ref<NetworkPlayer>& player : enemies) battle.DeliverHP(*player, 20, EBattlePlayerState::Escape);
    // Half a second catches the explosion while it is still visible.
    battle.Run(0.5f);
    takePicture("_exploding");
}
INSTANTIATE_TEST_SUITE_P(All, Arenas, testing::Values(101, 102, 103, 104, 105));

}  // namespace
