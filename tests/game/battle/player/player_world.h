// An arena with the local player and one enemy, built from the server's list as in a match, and at play.
//
//     PlayerWorld battle;
//     battle.TellState(*battle.enemy, EBattlePlayerState::Dead);
//     battle.Run(3);
#pragma once
#include "audio/audio.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/create_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/content/asset_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/battle_messages.h"
#include "physics/physics.h"
#include "render/render.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby_world.h"
#include "tests/game/look.h"
#include "ui/interface.h"
#include "ui/testing.h"
#include "world/template.h"

class PlayerWorld : public BuiltContent, public LobbyWorld {
public:
    static constexpr int64_t ME = 70001, MATE = 70002, ENEMY = 70003;

    // Order matters here: the subsystems are attached and the asset lists loaded before the arena
    // is copied, and the player list is filled before the teams are created from it. With side B
    // the enemy is on A. Without hasMate no record carries MATE, so a test that uses mate must ask
    // for one.
    explicit PlayerWorld(ETeam side = ETeam::A, bool hasMate = false) {
        Interface::Attach(*world);
        Physics::Attach(*world);
        Render::Attach(*world);
        Audio::Attach(*world);
        Places::Use(Folder(), device.folder);
        for (const auto& file : std::filesystem::directory_iterator(Folder() / "Android"))
            if (file.path().extension() == ".av")
                AssetManager::Instance().LoadAssetList(true, Files::Read(file.path()).value());
        LogIn(ME);
        Connect(EServerType::Battle);
        const ETeam other = side == ETeam::A ? ETeam::B : ETeam::A;
        QueltoNetwork& net = QueltoNetwork::Instance();
        net.TEAM = side;
        net.ENEMY_TEAM = other;
        net.PlayerList = {Record(ME, side), Record(ENEMY, other)};
        if (hasMate) net.PlayerList.push_back(Record(MATE, side));

        const Ref<Object> arena = FindTemplate("Battle/Arena")->Copy();
        game = arena->Get<GameManager>();
        Step();
        // Finish steps the world until the routine has ended, so the enemy's creation starts only
        // after the team's, and the lookups below come after both.
        Finish(game->Start(game->CreateTeam(true, {})));
        Finish(game->Start(game->CreateEnemy(true, false, {})));
        me = game->FindPlayer(ME);
        mate = game->FindPlayer(MATE);
        enemy = game->FindPlayer(ENEMY);
        // Two loops with a pause between them: everyone is ready before anyone starts to play.
        for (const Ref<NetworkPlayer>& one : game->m_playerList) one->Ready();
        Settle();
        for (const Ref<NetworkPlayer>& one : game->m_playerList) one->Play();
        Run(0.1f);
    }
    // A destructor's body runs before its members and bases are destroyed, so the built-in content
    // still exists while the asset manager lets go of its models.
    ~PlayerWorld() {
        AssetManager::Instance().Clear();  // models end with the built-in set that they borrow from
        AssetManager::Reset();
    }

    // Models come from another thread, which a stepped clock outruns: until they are there, no time passes.
    void Settle(const std::function<bool()>& done = {}) {
        // At least 30 steps are taken, even if done would be true sooner. After that done is asked
        // before each step, up to 900 in all: a routine that ends in step 5 costs 30 steps, one
        // that ends in step 40 costs 40.
        for (int i = 0; i < 30 || (done && !done() && i < 900); ++i) {
            while (!AssetManager::Instance().IsCompleted()) {
                Intake::Run();
                world->Step(0);
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            Step();
        }
    }
    // ASSERT_FALSE returns from the function around it, so it needs a void method and could not
    // stand in the constructor. After a failure the caller still goes on.
    void Finish(const RoutineHandle& routine) {
        Settle([&] { return !routine.IsRunning(); });
        ASSERT_FALSE(routine.IsRunning());
    }

    // The HP is sent as given, whatever the state: Dead without a third argument still carries
    // 500.
    void TellState(const NetworkPlayer& one, EBattlePlayerState state, int32_t hp = 500) {
        Tell(CPData_NotifyBattlePlayerStateInfo{
            .BattlePlayerStateInfo = {.PlayerPID = one.ID, .State = state, .HP = hp}});
    }
    // A picture from nearby, when the test is asked for one.
    void LookAt(const NetworkPlayer& one, const std::string& name) {
        const Ref<Object> lens = CameraManager::Instance().CamTrans();
        // The offset is along the world's axes, so the picture doesn't turn with the player.
        lens->SetPosition(one._position() + Vector3(-25, 32, -95));
        lens->LookAt(one._position() + Vector3(0, 20, 0));
        Look(*world, name);
    }
    // One hit of the local player's crossbow, as its bolt reports it.
    CommonDefine::Damage Hit(CommonDefine::eDamageParts part) const {
        CommonDefine::Damage hit;
        hit.id = ME;
        // This ID is also in the equipment that Record gives to each player.
        hit.serverWeaponID = 1000000;
        hit.weaponType = CommonDefine::eWeaponType::CROSSBOW;
        hit.isSendProtocol = true;
        hit.damageParts = part;
        // The position is read at the time of the call, so make the hit after the enemy has moved.
        hit.effectPos = enemy->_position();
        return hit;
    }

    Ref<GameManager> game;
    Ref<NetworkPlayer> me, mate, enemy;
    Hand hand;

private:
    // Participants differ only in ID, name and team; slot and equipment are the same for all.
    static CJoinedBattlePlayerInfo Record(int64_t pid, ETeam side) {
        return {.PlayerPID = pid,
                .FacebookFirstName = "Player " + std::to_string(pid),
                .Team = side,
                .TeamSlot = 1,
                .EquipInfos = QueltoNetwork::CreateDummyEquipInfos(
                    {0, 1000000, 1000019, 1000010, 2000000, 3000011, 4000000, 5000000, 6000000})};
    }
};
