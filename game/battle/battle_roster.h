// Who takes part in the battle, and on which side.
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
    struct Seats {  // where participants of the own side stand: the local player, and his mates
        Ref<Object> m_player, m_playerLeft, m_playerRight;
        FIELDS(m_player, m_playerLeft, m_playerRight)
    } seats;
    Ref<NetworkPlayer> Player;                                          // the local one
    std::vector<Ref<NetworkPlayer>> TeamList, EnemyList, m_playerList;  // the local player first; everybody
    std::vector<Ref<VehicleObject>> m_teamVehicles, m_enemyVehicles, m_vehicleList;
    std::vector<CommonDefine::RespawnPlayerData> m_respawnPlayerList;

    void Enrol(NetworkPlayer& one);  // has an id, a side and a vehicle by now
    Ref<NetworkPlayer> FindPlayer(int64_t pid) const;
    Vector3 GetCenterPosition(bool isEnemyTeam) const;  // of the living ones' heads
    const std::vector<Ref<VehicleObject>>& GetEnemyVehicleList() const { return m_enemyVehicles; }
    void UpdateVehicles(VehicleObject& my);  // it gives way to mates who come too close

    // Nobody asks for these yet.
    const CommonDefine::RespawnPlayerData* MyRespawnData() const;
    Ref<VehicleObject> GetVehicle() const;                    // any enemy's
    Ref<Object> GetOtherEnemy(const Ref<Object>& but) const;  // the first enemy vehicle that is another one
    void TeamEnable(bool on);                                 // all mates
    int32_t GiveNpcID() { return m_npcID++; }

protected:
    int32_t m_npcID = 0;

private:
    std::map<int64_t, Ref<NetworkPlayer>> m_playerDict;
};
