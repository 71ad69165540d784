/*
 * Keeps kills, deaths and crowns in one table per team and works out totals, the winner and sudden
 * death from them. The rows come from BattleRoster::AddPlayer; the updates here look ids up and
 * skip unknown ones. Totals are summed on request, so there is no second count to keep in step.
 */
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"

using CommonDefine::Team;

// The member pointer picks the column to add up, so kills and crowns share one loop.
static int32_t Sum(const BattleScore::KillDeathTable& table, int32_t CommonDefine::KillDeathData::*count) {
    int32_t sum = 0;
    for (const auto& [pid, player] : table) sum += player.*count;
    return sum;
}
int32_t BattleScore::TeamTotalKill() const { return Sum(TeamKillDeathList, &CommonDefine::KillDeathData::Kill); }
int32_t BattleScore::EnemyTotalKill() const { return Sum(EnemyKillDeathList, &CommonDefine::KillDeathData::Kill); }
int32_t BattleScore::TeamTotalCrown() const { return Sum(TeamKillDeathList, &CommonDefine::KillDeathData::Crown); }
int32_t BattleScore::EnemyTotalCrown() const { return Sum(EnemyKillDeathList, &CommonDefine::KillDeathData::Crown); }

// Returns references, so callers change the tables themselves and not copies.
std::pair<BattleScore::KillDeathTable&, BattleScore::KillDeathTable&> BattleScore::VictimsAndKillers(Team victimTeam) {
    if (victimTeam == Team::ENEMY) return {EnemyKillDeathList, TeamKillDeathList};
    return {TeamKillDeathList, EnemyKillDeathList};
}

void BattleScore::SetKillDeathCount(Team team, int64_t victimID, int64_t killerID) {
    // Both conditions are needed: in sudden death the time is out but the match isn't finished,
    // and kills must still count.
    if (Me().IsTimeOut() && Me().IsFinish()) return;
    const auto& [victims, killers] = VictimsAndKillers(team);
    if (const auto victim = victims.find(victimID); victim != victims.end()) ++victim->second.Death;
    // Searches only the other team, so a player who is named as their own killer gets a death but
    // no kill.
    if (const auto killer = killers.find(killerID); killer != killers.end()) ++killer->second.Kill;
}

void BattleScore::SetCrownCount(Team team, int64_t victimID, int64_t killerID, int32_t crownCount) {
    if (AccountManager::Instance().MatchMode == EMatchMode::KillMode) return;
    const auto& [victims, killers] = VictimsAndKillers(team);
    // The victim loses all crowns. The exchange returns the old count, so the display changes only
    // if there were any.
    if (const auto victim = victims.find(victimID); victim != victims.end() && std::exchange(victim->second.Crown, 0))
        ShowCrowns(victimID, 0, HAD_CROWNS);
    const auto killer = killers.find(killerID);
    if (killer == killers.end()) return;
    // crownCount is the new total, not an increase: a killer with 2 crowns and a crownCount of 3
    // ends up with 3.
    const int32_t previousCount = std::exchange(killer->second.Crown, crownCount);
    // After an outage, the server also sends the numbers that haven't changed.
    if (crownCount || previousCount) ShowCrowns(killerID, crownCount, previousCount == 0);
}

void BattleScore::ShowCrowns(int64_t pid, int32_t count, HadNoCrowns hadNoCrowns) {
    if (pid == AccountManager::Instance().PID())
        Me().PanelIngameUI()->SetMyCrown(count, hadNoCrowns);
    else if (const Ref<UIIngameProfile> badge = PanelIngameProfile::Instance().Get(pid))
        badge->SetCrown(count);
}

int32_t BattleScore::GetCrownCount(Team team, int64_t pid) const {
    const KillDeathTable& table = team == Team::ENEMY ? EnemyKillDeathList : TeamKillDeathList;
    const auto found = table.find(pid);
    return found == table.end() ? 0 : found->second.Crown;
}

ETeam BattleScore::GetWinTeam() const {
    const QueltoNetwork& network = QueltoNetwork::Instance();
    return TeamTotalKill() > EnemyTotalKill() ? network.TEAM : network.ENEMY_TEAM;
}

bool BattleScore::IsSuddenDeath() const {
    // A tie matters only once the time is out: 4 to 4 kills then means sudden death until one side
    // leads.
    if (Me().GameTime > 0) return false;
    return AccountManager::Instance().MatchMode == EMatchMode::KillMode ? TeamTotalKill() == EnemyTotalKill()
                                                                        : TeamTotalCrown() == EnemyTotalCrown();
}
