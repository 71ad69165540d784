// Plays practice matches as somebody of ordinary skill would: about half of his shots strike, he dodges now and then,
// and shoots as often as his weapon and his eye allow. No client takes part, so hundreds of matches pass in seconds.
#pragma once
#include <optional>

#include "game/rules/weapon_cycle.h"
#include "practice/battle/battle.h"

namespace Practice {

class SimulatedPlayer {
public:
    static constexpr double AIM_SECONDS = 0.8;  // to bring the crosshair onto somebody

    struct Match {
        bool isWon = false;
        int32_t points = 0;             // of both teams
        int32_t kills = 0, deaths = 0;  // his own
    };
    // A whole match of this account's, beginning at this time. So many of his shots strike.
    static Match Play(Account& account, int32_t arena, EMatchMode mode, DateTime& now, int64_t room, double aim = 0.5);

    // What a gun does on average to somebody who stands still; 0: it is none.
    static double DamagePerSecond(const CEquipInfo& weapon);

private:
    SimulatedPlayer(Battle& match, Fighter& self, double aim) : m_battle(match), m_me(self), m_aim(aim) {}
    void Update(DateTime now);
    void Drive(DateTime now);
    void Shoot(DateTime now);

    Battle& m_battle;
    Fighter& m_me;
    const double m_aim;
    int64_t m_target = 0;
    DateTime m_nextShot, m_nextMove, m_nextDodge;
    CommonDefine::WeaponCycle m_cycle;
};

}  // namespace Practice
