// Six participants as the battle builds them, with riders and equipment, on the ground of an arena.
#include "core/flag.h"
#include "game/battle/back_ground_manager.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/content/asset_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "io/files.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "tests/game/popup_world.h"

namespace {
// Builds a battle for six from equipment lists and asset bundles, the way the game does, and
// checks the result on the ground of an arena. The constructor loads the asset lists, logs in and
// fills the player list before it copies the arena, because the teams are created from that list.
// Finish then drives the battle's loading routines one after another. The tests check sides, team
// colours and movement, and compare the riders' meshes with their portraits.
struct Arena : testing::Test {
    Arena() {
        DataFolders::Use(BuiltContent::Folder(), world.device.folder);
        // Reads each asset list in the Android folder. value() throws if a file can't be read, so
        // the fixture fails at once instead of missing models later.
        for (const auto& file : std::filesystem::directory_iterator(BuiltContent::Folder() / "Android"))
            if (file.path().extension() == ".av")
                AssetManager::Instance().LoadAssetList(AssetManager::ATTACHED_LIST, Files::Read(file.path()).value());
        world.LogIn();
        AccountManager::Instance().SelectedArenaID = 101;
        for (int i = 0; i < 6; ++i) {
            const std::vector<CBattleEquipInfo> equips{{.Slot = EEquipSlot::Vehicle, .ID = BUGGY + i, .Level = 1},
                                                       {.Slot = EEquipSlot::Weapon1, .ID = CROSSBOW, .Level = 1},
                                                       {.Slot = EEquipSlot::Weapon2, .ID = AXE, .Level = 1},
                                                       {.Slot = EEquipSlot::ThrowWeapon, .ID = GRENADE, .Level = 1},
                                                       {.Slot = EEquipSlot::Helmet, .ID = BUCKET_HELMET, .Level = 1},
                                                       {.Slot = EEquipSlot::Armor, .ID = VEST, .Level = 1},
                                                       {.Slot = EEquipSlot::Shield, .ID = LID_SHIELD, .Level = 1}};
            // The first participant has ID 7, the others 101 to 105. Participants 0 to 2 form team
            // A and 3 to 5 team B, each with slots 0 to 2, and each one has a different vehicle.
            QueltoNetwork::Instance().PlayerList.push_back({.PlayerPID = i ? 100 + i : 7,
                                                            .Team = i < 3 ? ETeam::A : ETeam::B,
                                                            .TeamSlot = uint8_t(i % 3),
                                                            .EquipInfos = equips});
        }
        FindTemplate("Battle/Arena")->Copy();
        world.Step();
    }
    // The asset manager is shared by all tests in the process. Resetting it keeps the loaded lists
    // out of the next test.
    ~Arena() override { AssetManager::Reset(); }
    // Runs a routine to its end, and waits for all models. Game time stops while they load.
    void Finish(Component& component, Routine work) {
        // The routine runs on the given component, so that component must exist until the routine
        // has ended.
        const RoutineHandle routine = component.Start("work", std::move(work));
        EXPECT_TRUE(MainThreadQueue::RunUntil(
            [&] {
                // A step of 0 s lets loading and routines go on without advancing the game's
                // clock.
                world.world->Step(AssetManager::Instance().IsCompleted() ? 1 / 60.f : 0);
                return !routine.IsRunning() && AssetManager::Instance().IsCompleted();
            },
            60));
    }
    PopupWorld world;
};
}  // namespace

TEST_F(Arena, SixPlayersDriveOnTheirOwnTeamsSide) {
    GameManager& battle = GameManager::Instance();
    BackGroundManager& scenery = BackGroundManager::Instance();
    // The ground comes first, then the own team, then the enemies. Each routine has finished, with
    // its models loaded, before the next one starts.
    Finish(scenery, scenery.CreateGround(101));
    Finish(battle, battle.CreateTeam(ASYNC));
    Finish(battle, battle.CreateEnemy(ASYNC, GameManager::FOR_MATCH));
    ASSERT_EQ(battle.TeamList.size() + battle.EnemyList.size(), 6u);
    battle.BattleClock::GameTime = 100;
    LandManager::Instance().Play();
    for (const Ref<NetworkPlayer>& player : battle.m_playerList) player->Play();
    world.Run(3);
    for (const Ref<NetworkPlayer>& player : battle.m_playerList) {
        ASSERT_TRUE(player->Vehicle && player->Character);
        const bool isEnemy = player->Team == CommonDefine::Team::ENEMY;
        // The sign turns both sides into one check: enemies must be beyond z 60 and the own team
        // beyond -60.
        EXPECT_GT(player->_position().z * (isEnemy ? 1 : -1), 60) << player->Name;
        // The flag in the material must be 1 for enemies and 0 for teammates, on the vehicle's
        // body as well as on the rider.
        for (const Ref<Renderer>& part :
             {player->Vehicle->m_vehicleParts.Body.Mesh, player->Character->allRendererList[0]})
            EXPECT_EQ(part->materials[0]->values.GetFloat("_IsEnemy"), isEnemy) << player->Name;
        EXPECT_EQ(player->Vehicle->MoveLevel, VehicleObject::eLevel::Move) << player->Name;
    }
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    for (const Ref<Camera>& other : world.world->All<Camera>())  // only the battle's camera draws the arena
        if (!other->isOrthographic && Ref<Object>(other->Host()) != camera) other->SetEnabled(false);
    camera->SetPosition({0, 22, -130});
    camera->SetRotation({1, 0, 0, 0});
    Look(*world.world, "race");
    camera->SetPosition({0, 60, -330});
    Look(*world.world, "own_side");
}

TEST_F(Arena, EachBotHasTheFaceAndHairOfItsPortrait) {
    // One rider is reused for all bots, so SetID must also replace the face and hair of the
    // previous bot.
    const auto rider = FindTemplate("Prefab/Character01")->Copy()->Get<CharacterObject>();
    for (const CRefAIProfile& bot : DataManager::DicRefAIProfile()) {
        rider->SetID(bot.ID);
        const std::string body = rider->Motion->Host()->Get<SkinnedRenderer>()->mesh->name;
        // Compares the last part of the mesh's path, including its slash: a body "a/b" needs a
        // portrait ending in "/b.jpg". The slash prevents a match with a longer name that merely
        // ends in "b".
        EXPECT_TRUE(bot.ImgAsset.ends_with(body.substr(body.rfind('/')) + ".jpg")) << bot.Name << " has " << body;
        EXPECT_EQ(rider->HairObject->Get<MeshRenderer>()->mesh->name, body + "Hair") << bot.Name;
    }
}
