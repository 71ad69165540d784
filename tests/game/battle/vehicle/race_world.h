// A track with the game's vehicles on it: no match, no riders, no weapons; the test decides who drives.
//
//     RaceWorld race;
//     VehicleObject& mine = race.Add(CommonDefine::Team::USER);
//     mine.PlayMove();
//     race.Run(1);
#pragma once
#include "core/random.h"
#include "game/battle/back_ground_manager.h"
#include "game/battle/circle_background.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/collision_types.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "platform/assets/bundle.h"
#include "render/render.h"
#include "tests/game/built_content.h"
#include "tests/game/items.h"
#include "tests/game/lobby_world.h"
#include "world/camera.h"
#include "world/template.h"

// The constructor logs in, connects and builds the light, the GameManager, the ground and the
// camera. Add then creates one player with a vehicle and a lane per call, and hands it the shared
// battle, land and camera, which therefore have to exist first. Models come from bundles that stay
// open until the destructor closes them.
class RaceWorld : public BuiltContent, public LobbyWorld {
public:
    explicit RaceWorld(const std::string& ground = {}, int arena = 101) : arenaID(arena) {
        // Seeded before anything is created, so that random choices repeat from run to run.
        Random::Seed(3);
        LogIn();
        Connect(EServerType::Battle);
        AccountManager::Instance().SelectedArenaID = arena;
        const Ref<Object> sunObject = Object::Create("sun");
        sunObject->SetAngles({50, 30, 0});
        const Ref<Sun> sun = sunObject->Add<Sun>();
        sun->color = {0.72f, 0.68f, 0.61f, 1};
        sun->ambient = {0.64f, 0.66f, 0.72f, 1};
        // An inactive GameManager answers queries, but isn't updated.
        const Ref<Object> battleObject = Object::Create("battle");
        battleObject->SetActive(false);
        battleObject->Add<GameManager>();
        battle = &GameManager::Instance();
        // As the manager isn't updated, the time stays at 120 unless a test changes it.
        battle->GameTime = 120;
        battle->effects.m_breakCarPart = FindTemplate("Prefab/BreakCarPart");
        FindTemplate("Battle/Pools")->Copy();
        const Ref<Object> landObject = FindTemplate("Battle/Land")->Copy();
        land = landObject->Below<LandManager>();
        // Without a name, the game's own scenery code creates the ground; otherwise the named
        // model is loaded and attached to the land.
        if (ground.empty()) {
            BackGroundManager& scenery = *landObject->Below<BackGroundManager>();
            scenery.Start("ground", scenery.CreateGround(0));
        } else {
            const Ref<Object> groundModel = LoadModel(ground)->Copy(landObject);
            groundModel->SetLocalPosition({0, 0, -700});
            groundModel->SetLocalAngles({-90, 0, 0});
            groundModel->SetActive(true);
        }
        camera = Object::Create("camera");
        camera->SetPosition({0, 22, -170});
        const Ref<Camera> cameraComponent = camera->Add<Camera>();
        cameraComponent->fieldOfView = 40;
        cameraComponent->nearClip = 0.2f;
        cameraComponent->farClip = 12000;
        cameraComponent->background = {0.56f, 0.87f, 0.94f, 1};
        // Takes the first step with the scene complete, before a test adds any vehicle.
        Step();
    }

    ~RaceWorld() {  // closes the bundles before the built-in assets to which they refer are destroyed
        // Lets the world process a step without any time passing, while the bundles' resources
        // still exist.
        world->Step(0);
        for (const Ref<Bundle>& bundle : bundles) bundle->Close(LoadedResources::Destroy);
    }

    // Searches the content folder and its subfolders for a file called name + ".bundle", opens the
    // first match and returns the root of the template of that name. A matching file has to exist,
    // because the result is taken from the bundle opened last. The root belongs to the template,
    // so callers copy it before they place it in the world.
    Ref<Object> LoadModel(const std::string& name) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(Folder())) {
            if (file.path().filename() != name + ".bundle") continue;
            const Bytes content = Files::Read(file.path()).value();
            // Kept in the list so that the model's resources stay loaded as long as this world
            // exists.
            bundles.push_back(Bundle::Open(BundleFile(content), Hash128::Of(content)));
            break;
        }
        return bundles.back()->Load<Template>(name)->root;
    }

    // Creates a player, attaches the vehicle's model, connects the two, assigns a lane and starts
    // the vehicle in the middle of it. The team decides the player's ID and the list in which the
    // vehicle is registered, while side is stored separately as the player's RealTeam. The vehicle
    // must have a row in the reference data and a model bundle. The returned reference points to a
    // component of the new model.
    VehicleObject& Add(CommonDefine::Team team, int32_t vehicle = BUGGY, ETeam side = ETeam::A) {
        const bool isEnemy = team == CommonDefine::Team::ENEMY;
        const CRefVehicle* const row = DataManager::GetRefVehicle(vehicle);
        const Ref<Object> playerObject = Object::Create("player");
        playerObject->SetRotation(AxisAngle({0, 1, 0}, 180));
        playerObject->SetLocalScale({2, 2, 2});
        const Ref<NetworkPlayer> player = playerObject->Add<NetworkPlayer>();
        player->SetEnabled(false);  // the participant's own updates aren't tested here
        // The user's own vehicle gets the ID of the logged-in account; the others are numbered
        // 101, 102 and so on, so that lanes and players can be told apart.
        player->ID = team == CommonDefine::Team::USER ? AccountManager::Instance().PID() : 100 + ++lastPID;
        player->Team = team;
        player->RealTeam = side;
        // Filled in before Init, which receives the player along with its equipment and speeds.
        player->EquipInfos = {
            {.Slot = EEquipSlot::Vehicle,
             .ID = vehicle,
             .Stats = {{EEquipStat::MinMoveSpeed, 20}, {EEquipStat::MaxMoveSpeed, 40}, {EEquipStat::RushSpeed, 100}}}};
        const Ref<Object> model = LoadModel(row->VehicleAssetID)->Copy(playerObject);
        // The copy is moved to the player's origin before it is activated, whatever position its
        // template has.
        model->SetLocalPosition({});
        model->SetLocalRotation({1, 0, 0, 0});
        model->SetActive(true);
        VehicleObject& vehicleObject = *model->Get<VehicleObject>();
        // The link goes both ways: the player refers to the vehicle here, and Init gives the
        // vehicle its player.
        player->Vehicle = &vehicleObject;
        vehicleObject.MaterialOptimize();
        vehicleObject.Init(*player, row, DataManager::GetRefVehicleLVup(vehicle, 1));
        vehicleObject.SetManager(battle, land, camera);
        vehicleObject.SetDefaultObjects();
        // The land creates the lane under a name, through which its area ID is then found. This
        // has to happen before Play, since Lane looks the area up by the vehicle's AreaID.
        const std::string laneName = land->Add(player->ID, team, arenaID);
        vehicleObject.SetMoveLogic(laneName, land->GetMoveAreaID(laneName));
        (isEnemy ? battle->m_enemyVehicles : battle->m_teamVehicles).push_back(&vehicleObject);
        vehicleObject.Play(Lane(vehicleObject).CenterArea());
        return vehicleObject;
    }
    VehicleMoveArea& Lane(const VehicleObject& vehicle) { return *land->GetMoveArea(vehicle.AreaID); }

    int arenaID;
    // Counts the players other than the user; it is raised before use, so the first one gets 100 +
    // 1.
    int64_t lastPID = 0;
    Ref<GameManager> battle;
    Ref<LandManager> land;
    Ref<Object> camera;
    // Every bundle opened by LoadModel, in order; the destructor closes them and destroys what was
    // loaded from them.
    std::vector<Ref<Bundle>> bundles;
};
