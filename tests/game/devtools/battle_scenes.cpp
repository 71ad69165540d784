// Developers' scenes for weapons and driving, without a server.
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/devtools/test_network_logic.h"
#include "game/devtools/test_sound_player.h"
#include "game/devtools/test_weapon.h"
#include "game/devtools/test_weapon_manager.h"
#include "game/screens/prefab_manager.h"
#include "tests/game/devtools/developer_scene.h"
#include "world/screen.h"

using CommonDefine::eWeaponType;

namespace {

// Used in failure messages, so that a scene that doesn't start also shows what it has logged.
std::string JoinLines(const std::vector<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) text += line + "\n";
    return text;
}

TEST(TestBattle, LetsThePlayerShootAtADummyWithoutAServer) {
    DeveloperScene scene("test_battle");
    const Ref<TestWeaponManager> manager = scene.world->Find<TestWeaponManager>();
    ASSERT_TRUE(manager);
    // ASSERT is used because the rest of the test needs the panel and the dummy and can't go on
    // without them.
    ASSERT_TRUE(scene.Until([] { return bool(PrefabManager::Shown<PanelIngame>()); }, 40)) << JoinLines(scene.log);
    ASSERT_TRUE(manager->enemys);
    scene.Run(1);
    Look(*scene.world, "test_battle");
    int hitCount = 0;
    // The dummy calls this when it is hit, which is how the test learns that a shot has arrived.
    manager->enemys->actionHitDamageForTutorial = {&*manager, [&](int64_t) { ++hitCount; }};
    // A single shot may miss, so there are up to three attempts. The loop ends with the first hit.
    for (int i = 0; i < 3 && hitCount == 0; ++i) {
        scene.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.4f});
        const Ref<Weapon> weapon = GameManager::Instance().m_weapon;
        // Touching the screen draws the weapon, and SHOOTWAIT means that it is fully drawn.
        // Releasing earlier wouldn't shoot.
        EXPECT_TRUE(scene.Until([&] { return weapon->state() == Weapon::State::SHOOTWAIT; }, 5));
        scene.touch.Release();
        // Gives the shot time to reach the dummy before the count is looked at.
        scene.Run(3);
    }
    Look(*scene.world, "test_battle_shot");
    EXPECT_GT(hitCount, 0);
    EXPECT_EQ(scene.log, std::vector<std::string>{});
}

TEST(TestBattle, AllStartingWeaponsCanBeUsed) {
    DeveloperScene scene("test_battle");
    const Ref<TestWeaponManager> manager = scene.world->Find<TestWeaponManager>();
    ASSERT_TRUE(scene.Until([] { return bool(PrefabManager::Shown<PanelIngame>()); }, 40)) << JoinLines(scene.log);
    // Takes the weapon of a button in hand and begins to use it. The finger stays on the screen,
    // so the caller must release it before the next tap.
    const auto takeUp = [&](size_t button) {
        EXPECT_TRUE(scene.touch.Tap(PrefabManager::Shown<PanelIngame>()->buttons.m_buttons[button].button));
        scene.Run(1.5f);
        scene.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.4f});
        scene.Run(1);
    };
    bool isHit = false;
    manager->enemys->actionHitDamageForTutorial = {&*manager, [&](int64_t) { isHit = true; }};
    takeUp(1);
    // The axe hits while the finger is still down, so nothing is released before this wait.
    EXPECT_TRUE(scene.Until([&] { return isHit; }, 10)) << "the axe must reach the dummy";
    scene.touch.Release();
    scene.Run(3);
    takeUp(2);
    // Must be read after the change, since the game manager then holds the new weapon.
    const Ref<Weapon> grenade = GameManager::Instance().m_weapon;
    const int usesBefore = grenade->UsingLimitCount();
    scene.touch.Release();
    // The grenade is used up when the finger leaves the screen, so the count drops by exactly one
    // after the release.
    EXPECT_TRUE(scene.Until([&] { return grenade->UsingLimitCount() == usesBefore - 1; }, 3));
}

TEST(TestBattle, AllowsMeleeKillsAfterTheShieldIsBroken) {
    DeveloperScene scene("test_battle");
    const Ref<TestWeaponManager> manager = scene.world->Find<TestWeaponManager>();
    ASSERT_TRUE(scene.Until([] { return bool(PrefabManager::Shown<PanelIngame>()); }, 40)) << JoinLines(scene.log);
    // The hits of successive calls go to the same dummy and add up.
    const auto isDeadAfterHits = [&](int count) {
        for (int i = 0; i < count; ++i) manager->CheckMeleeAttack(0, manager->enemys);
        return manager->enemys->IsDeath;
    };
    // Must come before the shield is broken: until then, even five hits don't kill.
    EXPECT_FALSE(isDeadAfterHits(5));
    manager->player->IsShield = true;
    // The attack on the shield is a routine that goes on only while the scene runs. It is still
    // active after 2.5 seconds and has ended by 4.
    const RoutineHandle attack = manager->Start(manager->DamageToShield());
    scene.Run(2.5f);
    EXPECT_TRUE(attack.IsRunning());
    scene.Run(1.5f);
    EXPECT_FALSE(attack.IsRunning()) << "the third hit must end the attack";
    // Now the third hit kills: two leave the dummy alive and one more is enough.
    EXPECT_FALSE(isDeadAfterHits(2));
    EXPECT_TRUE(isDeadAfterHits(1));
}

TEST(TestWeaponStand, DrawsShootsAndReloadsEveryWeapon) {
    DeveloperScene scene("test_weapon");
    const Ref<TestWeapon> stand = scene.world->Find<TestWeapon>();
    ASSERT_TRUE(scene.Until([&] { return bool(stand->weapon); }, 5)) << JoinLines(scene.log);
    std::set<eWeaponType> shownTypes;
    // insert returns false for a type that has been shown before, so the loop ends when btnNext
    // has come round to a known weapon.
    while (shownTypes.insert(stand->weapon->WeaponType()).second) {
        SCOPED_TRACE(NameOf(stand->weapon->WeaponType()));
        scene.Run(2);
        // One picture is enough, so it is taken with the first weapon.
        if (shownTypes.size() == 1) Look(*scene.world, "test_weapon");
        for (const char* buttonName : {"btnPull", "btnShoot", "btnReload", "btnReady"}) {
            EXPECT_TRUE(scene.Tap(buttonName)) << buttonName;
            scene.Run(1);
        }
        EXPECT_EQ(scene.log, std::vector<std::string>{});
        // Emptied for each weapon, so that a message is blamed on the weapon that caused it.
        scene.log.clear();
        const Ref<Weapon> oldWeapon = stand->weapon;
        EXPECT_TRUE(scene.Tap("btnNext"));
        ASSERT_TRUE(scene.Until([&] { return stand->weapon != oldWeapon; }, 5));
        // One more step lets the removal of the old weapon take effect before the weapons are
        // counted.
        scene.Step();
        EXPECT_EQ(stand->root->AllBelow<Weapon>().size(), 1u) << "the old weapon must be removed";
    }
    // Guards against a round that ends too early, for example if btnNext switched between two
    // weapons only.
    EXPECT_GT(shownTypes.size(), 30u);
}

TEST(TestWeaponStand, ShootsOnlyWhenTheWeaponIsFullyDrawn) {
    DeveloperScene scene("test_weapon");
    const Ref<TestWeapon> stand = scene.world->Find<TestWeapon>();
    // The weapon must be at rest first, so that the touch below begins a new draw.
    ASSERT_TRUE(scene.Until([&] { return stand->weapon && stand->weapon->state() == Weapon::State::IDLE; }, 5));
    const Vector2 screenCenter(Screen::Width() * 0.5f, Screen::Height() * 0.5f);
    scene.touch.Touch(screenCenter);
    // The finger leaves before the world has stepped, so the weapon can't be drawn yet. It goes on
    // drawing by itself and reaches SHOOTWAIT without another touch.
    scene.touch.Release();
    scene.Step();
    EXPECT_EQ(stand->weapon->state(), Weapon::State::PULL) << "a release before the weapon is drawn must not shoot";
    ASSERT_TRUE(scene.Until([&] { return stand->weapon->state() == Weapon::State::SHOOTWAIT; }, 5));
    scene.touch.Touch(screenCenter);
    scene.touch.Release();
    // Checked without a step: once the weapon is drawn, the release shoots at once.
    EXPECT_EQ(stand->weapon->state(), Weapon::State::SHOOT);
}

TEST(TestSound, PlaysTheSoundsOfEveryWeapon) {
    DeveloperScene scene("test_sound");
    const Ref<TestSound> sound = scene.world->Find<TestSound>();
    ASSERT_TRUE(sound);
    // An empty hand counts as false, so waiting for this also waits until the weapons have been
    // loaded.
    const auto isHeldByAll = [&](eWeaponType type) {
        for (const auto* team : {&sound->teamList, &sound->enmeyList})
            for (const Ref<TestSoundPlayer>& player : *team)
                if (!player->weapon || player->weapon->WeaponType() != type) return false;
        return true;
    };
    ASSERT_TRUE(scene.Until([&] { return isHeldByAll(eWeaponType::CROSSBOW); }, 20)) << JoinLines(scene.log);
    // The two sides stand opposite each other, the enemies at z = 240 and the team at z = -240.
    EXPECT_EQ(sound->enmeyList[1]->_localPosition(), Vector3(180, 0, 240));
    EXPECT_EQ(sound->teamList[2]->_localPosition(), Vector3(-180, 0, -240));
    // A player's own setting moves the root below it and not the player. The change shows after
    // the next step.
    sound->enmeyList[0]->subPositionType = TestSoundPlayer::SubPositionType::SHORT;
    scene.Step();
    EXPECT_EQ(sound->enmeyList[0]->root->LocalPosition().z, 60);

    sound->positionType = TestSound::PositionType::NONE;
    scene.Step();
    // NONE leaves the players where they are, so z is still 240.
    EXPECT_EQ(sound->enmeyList[0]->_localPosition().z, 240);
    // Kept to show that changing the positions doesn't create the weapons anew.
    const Ref<Weapon> oldWeapon = sound->teamList[0]->weapon;
    sound->positionType = TestSound::PositionType::SHORT;
    scene.Run(1);
    Look(*scene.world, "test_sound");
    sound->positionType = TestSound::PositionType::MELEE;
    scene.Step();
    EXPECT_EQ(sound->enmeyList[0]->_localPosition().z, 8);
    // The first enemy still has the SHORT setting that put its root at 60, but MELEE overrides it.
    EXPECT_EQ(sound->enmeyList[0]->root->LocalPosition().z, 0) << "melee attacks must start in the middle";
    EXPECT_EQ(sound->teamList[0]->weapon, oldWeapon);

    // Goes through the weapons once, from the crossbow until it comes round again. The condition
    // is tested at the end because it would already stop the loop at the start.
    do {
        SCOPED_TRACE(NameOf(sound->weaponType));
        EXPECT_TRUE(scene.Tap("btnPull"));
        // Checked before the scene runs on, since a short sound could be over by then.
        EXPECT_TRUE(sound->teamList[0]->weapon->Host()->Get<AudioSource>()->IsPlaying());
        scene.Run(0.3f);
        for (const char* button : {"btnShot", "btnReload", "btnTeam1", "btnEnemy0", "btnStop"}) {
            EXPECT_TRUE(scene.Tap(button)) << button;
            scene.Run(0.3f);
        }
        EXPECT_EQ(scene.log, std::vector<std::string>{});
        scene.log.clear();
        EXPECT_TRUE(scene.Tap("btnWeapon"));
        // All players must have changed before the next round, or a button would still play the
        // old weapon.
        ASSERT_TRUE(scene.Until([&] { return isHeldByAll(sound->weaponType); }, 5));
    } while (sound->weaponType != eWeaponType::CROSSBOW);
    // A value that stands for no weapon.
    sound->weaponType = eWeaponType(999);
    scene.Run(0.2f);
    EXPECT_FALSE(sound->teamList[0]->weapon) << "an unknown weapon must leave the hand empty";
}

TEST(TestMovement, SimulatesDrivingRushesAndKnockbacks) {
    DeveloperScene scene("test_movement");
    TestNetworkLogic& logic = TestNetworkLogic::Instance();
    scene.Run(3);
    ASSERT_EQ(logic.m_totalVehicle.size(), 6u);
    Look(*scene.world, "test_movement");
    // Vehicles 0 to 2 start on the side with negative z and 3 to 5 on the other, all more than 150
    // from the middle.
    for (int64_t pid = 0; pid < 6; ++pid) {
        const Ref<Object> vehicle = scene.world->Find("vehicle" + std::to_string(pid));
        EXPECT_EQ(vehicle->Position().z < 0, pid < 3);
        EXPECT_GT(std::abs(vehicle->Position().z), 150);
    }
    // The explosion is placed 10 to the right of vehicle 1 at the same z, so it must push the
    // vehicle towards smaller x. Vehicle 4 is on the other side and out of reach.
    logic.Boom->SetPosition({logic.FindVehicle(1)->Position.X + 10, 0, logic.FindVehicle(1)->Position.Z});
    // Read before the tap, which already changes how the vehicle moves.
    const float oldX = logic.FindVehicle(1)->Position.X;
    EXPECT_TRUE(scene.Tap("btnBoom"));
    EXPECT_EQ(logic.FindVehicle(1)->MoveType, TestNetworkLogic::EMoveType::Knockback);
    EXPECT_NE(logic.FindVehicle(4)->MoveType, TestNetworkLogic::EMoveType::Knockback);
    scene.Run(0.5f);
    EXPECT_LT(logic.FindVehicle(1)->Position.X, oldX);
    // Lets the knockback end, so that the rush starts from normal driving.
    scene.Run(5);
    EXPECT_TRUE(scene.Tap("btnRush"));
    EXPECT_TRUE(
        scene.Until([&] { return logic.FindVehicle(1)->MoveType == TestNetworkLogic::EMoveType::Tracking; }, 5));
    // Vehicle 1 starts beyond z = -150, so a value above -140 means that it has left its lane for
    // the enemy's side.
    const auto isFarFromLane = [&] { return logic.FindVehicle(1)->Position.Z > -140; };
    EXPECT_TRUE(scene.Until(isFarFromLane, 20));
    // The same button also ends the rush, and five seconds are enough to drive back.
    EXPECT_TRUE(scene.Tap("btnRush"));
    scene.Run(5);
    EXPECT_FALSE(isFarFromLane()) << "the rush must end";
    EXPECT_EQ(logic.FindVehicle(99), nullptr);
    EXPECT_EQ(scene.log, std::vector<std::string>{});
}

}  // namespace
