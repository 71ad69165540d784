/*
 * Holds the battle's players and vehicles, sorted by team, and answers questions about them.
 * AddPlayer fills the lists and also creates the player's row in the score tables; BattleScore
 * updates only rows that exist, so a player has to be added before their kills and deaths can
 * count.
 */
#include "core/random.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/managers/state/account_manager.h"

void BattleRoster::AddPlayer(NetworkPlayer& player) {
    // A known id changes nothing, so no player enters the lists twice. The id, team and vehicle
    // are read here once and must be set beforehand.
    if (!m_playerDict.try_emplace(player.ID, &player).second) return;
    const bool isEnemy = player.Team == CommonDefine::Team::ENEMY;
    (isEnemy ? EnemyList : TeamList).push_back(&player);
    (isEnemy ? m_enemyVehicles : m_teamVehicles).push_back(player.Vehicle);
    m_playerList.push_back(&player);
    m_vehicleList.push_back(player.Vehicle);
    (isEnemy ? Me().EnemyKillDeathList : Me().TeamKillDeathList).try_emplace(player.ID).first->second.Name =
        player.Name;
    // USER isn't ENEMY, so the local player has also been put in TeamList above.
    if (player.Team == CommonDefine::Team::USER) Player = &player;
}

Ref<NetworkPlayer> BattleRoster::FindPlayer(int64_t pid) const {
    const auto found = m_playerDict.find(pid);
    return found == m_playerDict.end() ? Ref<NetworkPlayer>() : found->second;
}

Vector3 BattleRoster::GetCenterPosition(bool isEnemyTeam) const {
    Vector3 positionSum;
    int livingCount = 0;
    for (const Ref<NetworkPlayer>& player : isEnemyTeam ? EnemyList : TeamList) {
        if (!player || player->IsDeath) continue;
        positionSum += player->_position();
        ++livingCount;
    }
    // When nobody is alive, returns a default vector instead of dividing by zero.
    return livingCount ? positionSum / float(livingCount) : Vector3();
}

void BattleRoster::UpdateVehicles(VehicleObject& my) {
    for (const Ref<VehicleObject>& mate : m_teamVehicles) {
        // The list contains `my` itself, which must not dodge its own position.
        if (!mate || mate == Ref(&my) || my.IgnoreDodge || !my.Player || !mate->Player) continue;
        if (my.Player->IsDeath || mate->Player->IsDeath) continue;
        if (my.OverlapsWith(*mate)) my.PlayMoveDodge(mate->_position(), 1);
    }
}

// -- Not used yet.

const CommonDefine::RespawnPlayerData* BattleRoster::MyRespawnData() const {
    // The result points into m_respawnPlayerList and is valid only until that list changes.
    const int64_t localID = AccountManager::Instance().PID();
    for (const CommonDefine::RespawnPlayerData& respawn : m_respawnPlayerList)
        if (respawn.Player && respawn.Player->ID == localID) return &respawn;
    return nullptr;
}

Ref<VehicleObject> BattleRoster::GetVehicle() const {
    return m_enemyVehicles.empty() ? Ref<VehicleObject>()
                                   : m_enemyVehicles[size_t(Random::Int(0, int(m_enemyVehicles.size())))];
}

Ref<Object> BattleRoster::GetOtherEnemy(const Ref<Object>& except) const {
    for (const Ref<VehicleObject>& vehicle : m_enemyVehicles)
        if (vehicle && Ref<Object>(vehicle->Host()) != except) return vehicle->Host();
    return {};
}

void BattleRoster::TeamEnable(bool on) {
    for (const Ref<NetworkPlayer>& mate : TeamList)
        if (mate && mate != Player) mate->SetActive(on);
}
