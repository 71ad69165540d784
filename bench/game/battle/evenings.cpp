// Measures how often new players win on their first evening: ten matches in a row, with a new account and a crossbow.
//
//     build/bench_game_battle_evenings                     four evenings of beginners
//     build/bench_game_battle_evenings --each good 5 102   five evenings of good players in arena 102; lists matches
//     build/bench_game_battle_evenings --each good 5 102 6 the next five evenings
//
// In later arenas the player is equipped like the enemies.
#include <optional>

#include "bench/figure.h"
#include "bench/game/battle/touch_player.h"
#include "practice/lobby/bots.h"
#include "tests/game/items.h"

static constexpr int MATCHES = 10;  // matches per evening
static constexpr double LATE_PHASE_SECONDS = 30;

struct Tally {
    int matches = 0, victories = 0, matchesWithKill = 0;
    int matchesWithLeadChange = 0;     // matches in which the lead passed from one team to the other
    int lateDecisions = 0;             // matches whose final lead began in the last LATE_PHASE_SECONDS
    int evenings = 0, goodStarts = 0;  // goodStarts: evenings with a victory in the first two matches

    double Percent(int count) const { return matches ? 100.0 * count / matches : 0; }
};

// Follows which team leads. The final score doesn't show how close a match was, above all in crown mode: a single kill
// may move most of the crowns.
struct Lead {
    int leader = 0;        // 1: the player's team, -1: the other team, 0: a tie
    double beginTime = 0;  // time at which the current lead or tie began
    int leadChanges = 0;   // changes from one team to the other

    void Update(int pointsAhead, double now) {
        const int newLeader = (pointsAhead > 0) - (pointsAhead < 0);
        if (newLeader == leader) return;
        leader = newLeader;
        beginTime = now;
        if (newLeader) leadChanges += std::exchange(m_lastLeader, newLeader) == -newLeader;
    }

private:
    int m_lastLeader = 0;
};

class Evening {
public:
    Evening(const Skill& skill, int32_t arena, int number) : m_skill(skill), m_arena(arena), m_number(number) {}

    bool Play(Tally& tally, bool isVerbose) {
        const int oldVictories = tally.victories;
        for (int match = 0; match < MATCHES; ++match) {
            if (!PlayMatch(unsigned(m_number * 100 + match), tally, isVerbose)) return false;
            if (match == 1) tally.goodStarts += tally.victories > oldVictories;
        }
        ++tally.evenings;
        return true;
    }

private:
    void PrepareAccount(Practice::Account& account) {
        m_account = account;
        m_account->records.clear();
        if (m_arena == 101) return;
        const auto& arena = *DataManager::GetRefArena(m_arena);
        m_account->Record(m_arena) = {.ArenaID = m_arena,
                                      .Trophy = arena.UnlockTrophy + m_number * 37 % arena.MaxTrophy,
                                      .KillCnt = m_skill.killPercentage,
                                      .DeadCnt = 100 - m_skill.killPercentage};
        const int32_t enemyPattern =
            Practice::PatternsOfGroup(Practice::EnemyPatternGroup(*m_account, m_arena)).front();
        for (CEquipInfo item : Practice::EquipsOfPattern(enemyPattern)) {
            if (item.Slot == EEquipSlot::Weapon1) item.ID = CROSSBOW;
            std::erase_if(m_account->equips,
                          [&](const CEquipInfo& owned) { return owned.Slot == item.Slot || owned.ID == item.ID; });
            m_account->equips.push_back(item);
        }
    }

    bool PlayMatch(unsigned seed, Tally& tally, bool isVerbose) {
        UndrawnMatch match(m_arena, 120);
        Practice::Account& account = match.Account();
        if (!m_account) PrepareAccount(account);
        account.equips = m_account->equips;
        account.freeChests.nextCharge =
            match.now + TimeSpan::OfSeconds(1e6);  // a free chest would cover the start button
        account.Record(101).WinCnt = 1;
        match.servers.lobby.OpenRoom = [&, open = match.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                auto mode) {
            m_account->PID = account.PID;
            m_account->keys = account.keys;
            m_account->newKeys = account.newKeys;
            account = *m_account;  // restores the account as it was after the previous match
            Random::Seed(seed);
            return open(players, arena, mode);
        };
        const EMatchMode mode = m_arena > 101 && seed % 2 ? EMatchMode::CrownMode : EMatchMode::KillMode;
        if (!match.GoHome() || !match.Start(mode) || !match.Until(match.IsFighting, 90)) return false;
        TouchPlayer player(match, m_skill, seed);
        Practice::Battle& battle = *match.servers.battles.Find(match.servers.roomID);
        const Practice::Fighter& me = *battle.Find(account.PID);
        int kills = 0, deaths = 0, ownScore = 0, enemyScore = 0;
        Lead lead;
        double end = 0;
        QueltoNetwork::Instance().OnNotifyBattleFieldScoreInfo.Add(
            nullptr, [&, ownTeam = me.team](const CPData_NotifyBattleFieldScoreInfo& data) {
                int pointsAhead = 0;
                for (const auto& [team, points] : data.DicTeamScore) pointsAhead += team == ownTeam ? points : -points;
                lead.Update(pointsAhead, match.world->clock.now);
            });
        while (!match.Result()) {
            if (match.IsFighting() && !GameManager::Instance().IsFinish())
                player.Act();
            else
                match.Run(0.5f);
            if (!match.servers.battles.Find(match.servers.roomID)) continue;
            if (battle.IsFighting()) end = match.world->clock.now;
            kills = me.kills;
            deaths = me.deaths;
            ownScore = enemyScore = 0;
            for (const auto& fighter : battle.fighters) {
                const bool isOwnTeam = fighter->team == me.team;
                if (mode == EMatchMode::CrownMode)
                    (isOwnTeam ? ownScore : enemyScore) += fighter->crowns;
                else
                    (isOwnTeam ? enemyScore : ownScore) += fighter->deaths;
            }
        }
        m_account = account;
        ++tally.matches;
        tally.victories += account.streak > 0;
        tally.matchesWithKill += kills > 0;
        tally.matchesWithLeadChange += lead.leadChanges > 0;
        tally.lateDecisions += end - lead.beginTime <= LATE_PHASE_SECONDS;
        if (isVerbose)
            std::printf(
                "evening %d, %s, %s %d:%d, %d kills, %d deaths, %d of %d shots hit, %d trophies, lead turned %d times, "
                "last change %.0f s before the end\n",
                m_number, NameOf(mode).data(), account.streak ? "won" : "lost", ownScore, enemyScore, kills, deaths,
                player.hits, player.shots, account.Totals().Trophy, lead.leadChanges, end - lead.beginTime);
        return true;
    }

    const Skill& m_skill;
    const int32_t m_arena;
    const int m_number;
    std::optional<Practice::Account> m_account;
};

int main(int count, char** words) {
    const bool isVerbose = count > 4;
    const Skill* skill = std::ranges::find(SKILLS, std::string_view(isVerbose ? words[2] : "beginner"), &Skill::name);
    if (skill == std::end(SKILLS)) return 1;
    Tally tally;
    const int firstEvening = count > 5 ? std::atoi(words[5]) : 1;
    for (int number = firstEvening; number < firstEvening + (isVerbose ? std::atoi(words[3]) : 4); ++number)
        if (!Evening(*skill, isVerbose ? std::atoi(words[4]) : 101, number).Play(tally, isVerbose)) {
            std::puts("A match did not begin");
            return 1;
        }
    if (isVerbose)
        std::printf(
            "%s: %.0f %% won, %.0f %% with a kill by the player, %.0f %% in which the lead turned, %.0f %% "
            "decided in the last %.0f seconds, %d of %d evenings began well\n",
            skill->name.data(), tally.Percent(tally.victories), tally.Percent(tally.matchesWithKill),
            tally.Percent(tally.matchesWithLeadChange), tally.Percent(tally.lateDecisions), LATE_PHASE_SECONDS,
            tally.goodStarts, tally.evenings);
    // New players win nearly 60 % of many matches. Chance alone can change the result of four evenings by 15 %.
    Bench::Report("matches lost, percent", 100 - tally.Percent(tally.victories), 60);
    Bench::Report("matches without a kill by the player, percent", 100 - tally.Percent(tally.matchesWithKill), 25);
    return Bench::s_exitCode;
}
