// The local player and one enemy in the middle of a fight. The test is the server: what `Tell` says is so, and `Take`
// reads what was asked.
//
//     BattleWorld battle;
//     battle.AimAt(battle.enemy->Character->BodyObject->Position());
//     battle.Hold(1), battle.Release(), battle.Run(1);
//     EXPECT_EQ(battle.Take<CPData_NotifyHitInfo>().at(0).VictimPID, battle.enemy->ID);
//
// Its records stand in game/net/protocol/battle_messages.h.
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
    int32_t weapon = CROSSBOW, level = 1, vehicle = BUGGY;  // the weapon goes where its kind belongs
};

class BattleWorld : public BuiltContent, public LobbyWorld {
public:
    explicit BattleWorld(const Gear& mine = {}, const Gear& other = {}, ETeam side = ETeam::A);
    // Both sides, up to three on the own one; its first is the player.
    BattleWorld(int32_t arena, const std::vector<Gear>& own, const std::vector<Gear>& others);
    // With all who take part in a recording of practice-server --record, from tests/game/battle/streams. `Replay` tells
    // what it says from the first shot on.
    explicit BattleWorld(const std::string& stream);

    Ref<NetworkPlayer> me, enemy;
    GameManager& Battle() { return GameManager::Instance(); }
    NetworkPlayer& AddPlayer(ETeam side, const Gear& gear = {});  // an enemy, during the fight

    void Face(float distance);  // both stand still, the enemy so far in front of the lens

    // Time stands still while models come: they are another thread's, and nobody in a battle waits long for them.
    void Run(float seconds);

    // -- the thumb on the aim pad
    void AimAt(Vector3 point);
    void Hold(float seconds);
    void Release();
    // The weapon for which the gear was given, drawn and let go.
    Vector3 ShootAt(Vector3 point, float holdSeconds = 1.5f);
    bool TakeUp(CommonDefine::eCombatType slot);  // and waits until it is ready

    // -- the server
    void DeliverFire(const NetworkPlayer& one, int32_t weaponID, Vector3 direction);  // in team A's frame
    void DeliverHP(const NetworkPlayer& one, int32_t hp, EBattlePlayerState state = EBattlePlayerState::Battle);

    void LookAt(const NetworkPlayer& one, const std::string& name);  // a picture from nearby
    void Replay(float seconds = 1000);
    std::string Describe() const;  // all health, durability and states, the score, the display

    TouchSimulator touch;

private:
    void Begin(int64_t pid, ETeam side, int32_t arena = 101);
    void Join(int64_t pid, ETeam side, const Gear& gear);
    void Build();
    void BeginPlay();
    int64_t m_lastPID = 0;
    std::string m_stream;
    Vector3 m_aim{0, 0, 1};
};
