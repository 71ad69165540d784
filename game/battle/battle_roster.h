// The players and vehicles of the battle, by team.
#pragma once
#include <map>
#include <vector>

#include "core/maths.h"
#include "core/type.h"
#include "game/foundation/concern_of.h"
#include "game/rules/common_define.h"
#include "world/object.h"

class GameManager;
class NetworkPlayer;
class VehicleObject;

class BattleRoster : public ConcernOf<GameManager, BattleRoster> {
public:
    struct Seats {  // the scene's objects that become the local player and the teammates
        Ref<Object> m_player, m_playerLeft, m_playerRight;
        FIELDS(m_player, m_playerLeft, m_playerRight)
    } seats;
    Ref<NetworkPlayer> Player;                                          // the local player
    std::vector<Ref<NetworkPlayer>> TeamList, EnemyList, m_playerList;  // the local player comes first in TeamList
    std::vector<Ref<VehicleObject>> m_teamVehicles, m_enemyVehicles, m_vehicleList;
    std::vector<CommonDefine::RespawnPlayerData> m_respawnPlayerList;

    void AddPlayer(NetworkPlayer& player);  // `player` needs an id, a team and a vehicle
    Ref<NetworkPlayer> FindPlayer(int64_t pid) const;
    Vector3 GetCenterPosition(bool isEnemyTeam) const;  // centre of the living players' vehicles
    const std::vector<Ref<VehicleObject>>& GetEnemyVehicleList() const { return m_enemyVehicles; }
    void UpdateVehicles(VehicleObject& my);  // `my` dodges teammates who come too close

    // -- Not used yet.
    const CommonDefine::RespawnPlayerData* MyRespawnData() const;
    Ref<VehicleObject> GetVehicle() const;                       // a random enemy's vehicle
    Ref<Object> GetOtherEnemy(const Ref<Object>& except) const;  // the first enemy vehicle that isn't `except`
    void TeamEnable(bool on);                                    // shows or hides all teammates
    int32_t GiveNpcID() { return m_npcID++; }

protected:
    int32_t m_npcID = 0;

private:
    std::map<int64_t, Ref<NetworkPlayer>> m_playerDict;
};
