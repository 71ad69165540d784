// The local player and one enemy in the middle of a fight. The test acts as the server: `Deliver` sends messages to the
// client, and `Take` returns those that the client has sent.
//
//     BattleWorld battle;
//     battle.AimAt(battle.enemy->Character->BodyObject->Position());
//     battle.Hold(1), battle.Release(), battle.Run(1);
//     EXPECT_EQ(battle.Take<CPData_NotifyHitInfo>().at(0).VictimPID, battle.enemy->ID);
//
// The messages are declared in game/net/protocol/battle_messages.h.
#pragma once
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/weapons/weapon.h"
#include "tests/game/built_content.h"
#include "tests/game/items.h"
#include "tests/game/lobby_world.h"
#include "ui/testing.h"

struct Gear {
    int32_t weapon = CROSSBOW, level = 1, vehicle = BUGGY;  // a thrown weapon gets the slot for thrown ones
};

class BattleWorld : public BuiltContent, public LobbyWorld {
public:
    explicit BattleWorld(const Gear& ownGear = {}, const Gear& enemyGear = {}, ETeam side = ETeam::A);
    // Creates both teams. The first player of `ownTeam` is the local player, with up to two teammates.
    BattleWorld(int32_t arena, const std::vector<Gear>& ownTeam, const std::vector<Gear>& enemyTeam);
    // Creates the players of a recording from tests/game/battle/streams, made by practice-server --record. `Replay`
    // delivers its messages from the beginning of the fight on.
    explicit BattleWorld(const std::string& recordingName);

    Ref<NetworkPlayer> me, enemy;
    GameManager& Battle() { return GameManager::Instance(); }
    NetworkPlayer& AddPlayer(ETeam side, const Gear& gear = {});  // adds a player who joins during the fight

    void PlaceEnemy(float distance);  // stops the local player, and puts the enemy this far in front of the camera

    // Game time stops while models load, because the battle would soon give up waiting for them.
    void Run(float seconds);

    // -- touches on the aim pad
    void AimAt(Vector3 point);
    void Hold(float seconds);
    void Release();
    // Aims at the point, holds the touch and releases it. Returns the camera's direction.
    Vector3 ShootAt(Vector3 point, float holdSeconds = 1.5f);
    bool SelectWeapon(CommonDefine::eCombatType slot);  // changes the weapon and waits until it is ready

    // -- the server
    void DeliverFire(const NetworkPlayer& player, int32_t weaponID, Vector3 direction);  // in team A's coordinates
    void DeliverHP(const NetworkPlayer& player, int32_t hp, EBattlePlayerState state = EBattlePlayerState::Battle);

    void TakePicture(const NetworkPlayer& player, const std::string& name);  // if LOOK is set, see tests/game/look.h
    void Replay(float seconds = 1000);
    std::string Describe() const;  // health, durability and states of all players, and the display

    TouchSimulator touch;

private:
    void ConnectToBattle(int64_t pid, ETeam side, int32_t arena = 101);
    void AddToPlayerList(int64_t pid, ETeam side, const Gear& gear);
    void CreateBattle();
    void BeginPlay();
    int64_t m_lastPID = 0;
    std::string m_recordingText;
    Vector3 m_aimedPoint{0, 0, 1};
};
