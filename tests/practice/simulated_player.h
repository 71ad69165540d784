// Plays practice matches like a player of average aim: about half of the aimed shots hit, and the player dodges now
// and then. No client takes part, so hundreds of matches take seconds.
#pragma once
#include <optional>

#include "core/flag.h"
#include "game/rules/weapon_cycle.h"
#include "practice/battle/battle.h"

namespace Practice {

class SimulatedPlayer {
public:
    static constexpr double AIM_SECONDS = 0.8;  // needed to move the crosshair onto a target

    struct Match {
        bool isWon = false;
        int32_t allDeaths = 0;                     // deaths of all fighters
        int32_t kills = 0, deaths = 0, helps = 0;  // the player's
        int32_t lead = 0;                          // the winners' lead in kills or crowns
        double openSeconds = 0;                    // until the winners took the lead for good
    };
    using HelpsMates = Flag<struct HelpsMatesTag>;
    // Plays a complete match that begins at `now`, and advances `now`. `aim`: share of aimed shots that hit. A player
    // who helps holds the help button for each teammate on foot, and doesn't shoot meanwhile.
    static Match Play(Account& account, int32_t arena, EMatchMode mode, DateTime& now, int64_t roomID, double aim = 0.5,
                      HelpsMates helpsMates = false);

    // Average damage of a main weapon if each aimed shot hits, or every second one of an automatic weapon. 0 for other
    // weapons.
    static double DamagePerSecond(const CEquipInfo& weapon);

private:
    SimulatedPlayer(Battle& battle, Fighter& me, double aim, HelpsMates helpsMates)
        : m_battle(battle), m_me(me), m_hitRate(aim), m_helpsMates(helpsMates) {}
    void Update(DateTime now);
    void Drive(DateTime now);
    bool HelpMate(DateTime now);  // returns false if no teammate needs help
    void Shoot(DateTime now);

    Battle& m_battle;
    Fighter& m_me;
    const double m_hitRate;
    const HelpsMates m_helpsMates;
    DateTime m_helpEnd;
    int64_t m_targetPID = 0;
    DateTime m_nextShotTime, m_nextMoveTime, m_nextDodgeTime;
    CommonDefine::WeaponCycle m_cycle;
};

// Returns random equipment, as used by enemies of a good player with this number of trophies.
std::vector<CEquipInfo> EnemyEquips(int32_t arena, int32_t trophies);

}  // namespace Practice
