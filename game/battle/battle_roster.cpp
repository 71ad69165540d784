#include "core/random.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/managers/state/account_manager.h"

void BattleRoster::Enrol(NetworkPlayer& one) {
    if (!m_playerDict.try_emplace(one.ID, &one).second) return;
    const bool isEnemy = one.Team == CommonDefine::Team::ENEMY;
    (isEnemy ? EnemyList : TeamList).push_back(&one);
    (isEnemy ? m_enemyVehicles : m_teamVehicles).push_back(one.Vehicle);
    m_playerList.push_back(&one);
    m_vehicleList.push_back(one.Vehicle);
    (isEnemy ? Me().EnemyKillDeathList : Me().TeamKillDeathList).try_emplace(one.ID).first->second.Name = one.Name;
    if (one.Team == CommonDefine::Team::USER) Player = &one;
}

Ref<NetworkPlayer> BattleRoster::FindPlayer(int64_t pid) const {
    const auto found = m_playerDict.find(pid);
    return found == m_playerDict.end() ? Ref<NetworkPlayer>() : found->second;
}

Vector3 BattleRoster::GetCenterPosition(bool isEnemyTeam) const {
    Vector3 sum;
    int living = 0;
    for (const Ref<NetworkPlayer>& one : isEnemyTeam ? EnemyList : TeamList) {
        if (!one || one->IsDeath || !one->Character) continue;
        sum += one->Character->HeadPosition();
        ++living;
    }
    return living ? sum / float(living) : Vector3();
}

void BattleRoster::UpdateVehicles(VehicleObject& my) {
    for (const Ref<VehicleObject>& mate : m_teamVehicles) {
        if (!mate || mate == Ref(&my) || my.IgnoreDodge || !my.Player || !mate->Player) continue;
        if (my.Player->IsDeath || mate->Player->IsDeath) continue;
        if (my.IsClose(*mate)) my.PlayMoveDodge(mate->_position(), 1);
    }
}

// -- nobody asks for these yet

const CommonDefine::RespawnPlayerData* BattleRoster::MyRespawnData() const {
    const int64_t own = AccountManager::Instance().PID();
    for (const CommonDefine::RespawnPlayerData& one : m_respawnPlayerList)
        if (one.Player && one.Player->ID == own) return &one;
    return nullptr;
}

Ref<VehicleObject> BattleRoster::GetVehicle() const {
    return m_enemyVehicles.empty() ? Ref<VehicleObject>()
                                   : m_enemyVehicles[size_t(Random::Int(0, int(m_enemyVehicles.size())))];
}

Ref<Object> BattleRoster::GetOtherEnemy(const Ref<Object>& but) const {
    for (const Ref<VehicleObject>& one : m_enemyVehicles)
        if (one && Ref<Object>(one->Host()) != but) return one->Host();
    return {};
}

void BattleRoster::TeamEnable(bool on) {
    for (const Ref<NetworkPlayer>& mate : TeamList)
        if (mate && mate != Player) mate->SetActive(on);
}
