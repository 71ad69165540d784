// Who takes part in the battle, and on which side.
#pragma once
#include <map>
#include <vector>

#include "core/maths.h"
#include "core/type.h"
#include "game/foundation/concern_of.h"
#include "world/object.h"

class GameManager;
class NetworkPlayer;
class VehicleObject;

class BattleRoster : public ConcernOf<GameManager, BattleRoster> {
public:
    struct Seats {  // where participants of the own side stand: the local player, and his mates
        Ref<Object> m_player, m_playerLeft, m_playerRight;
        FIELDS(m_player, m_playerLeft, m_playerRight)
    } seats;
    Ref<NetworkPlayer> Player;                                          // the local one
    std::vector<Ref<NetworkPlayer>> TeamList, EnemyList, m_playerList;  // the local player first; everybody
    std::vector<Ref<VehicleObject>> m_teamVehicles, m_enemyVehicles, m_vehicleList;

    void Enrol(NetworkPlayer& one);
    Ref<NetworkPlayer> FindPlayer(int64_t pid) const;
    Vector3 GetCenterPosition(bool isEnemyTeam) const;
    const std::vector<Ref<VehicleObject>>& GetEnemyVehicleList() const { return m_enemyVehicles; }

private:
    std::map<int64_t, Ref<NetworkPlayer>> m_playerDict;
};
