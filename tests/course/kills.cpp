// Records what the player sees and hears of kills in a row, of assists, and of kills with super power.
#include "tests/course/course.h"

namespace {

// RecordKills is the common series of both tests: all enemies in turn, then an assist. The second
// test runs it between switching super power on and off, so the two recordings differ by that
// effect.
class KillsLookAndSoundAsRecorded : public Course {
protected:
    std::vector<Fighter*> Enemies() {
        std::vector<Fighter*> enemies;
        for (const auto& fighter : Battle().fighters)
            if (fighter->team != me->team) enemies.push_back(fighter.get());
        // Sorting by slot fixes the order of the victims, whatever order the battle keeps its
        // fighters in.
        std::ranges::sort(enemies, {}, &Fighter::slot);
        return enemies;
    }
    void Kill(Fighter& from, Fighter& to) { HitUntil(from, to, EBattlePlayerState::Dead); }
    void RecordKills() {
        int count = 0;
        for (Fighter* victim : Enemies()) Record(Format("kill {0}", ++count), [&] { Kill(*me, *victim); });
        Run(20);
        // The player's hit must come first: the mate then finishes the same enemy, and the player
        // is left with the assist.
        Record("assist", [&] { Hit(*me, *enemy), Kill(*mate, *enemy); });
        Run(20);
    }
};

TEST_F(KillsLookAndSoundAsRecorded, InARow) {
    BeginMatch();
    RecordKills();
}

TEST_F(KillsLookAndSoundAsRecorded, WithSuperPower) {
    constexpr int32_t SUPER_POWER = 7000004;  // row of RefSupplyBoxEffect
    BeginMatch();
    // The 200 seconds have to outlast the whole series, which contains 40 seconds of pauses alone;
    // an empty time switches the effect off.
    const auto setSuperPower = [&](Fighter& fighter, bool isOn) {
        Battle().Broadcast(
            CPData_NotifySupplyBoxEffectInfo{.PlayerPID = fighter.PID,
                                             .ID = SUPER_POWER,
                                             .EffectType = ESupplyBoxEffectType::SuperPower,
                                             .ExpireTime = isOn ? home.now + TimeSpan::OfSeconds(200) : DateTime{}});
    };
    Record("begins", [&] { setSuperPower(*me, true); });
    Record("head", [&] { Hit(*me, *enemy, EEquipSlot::Helmet); });
    RecordKills();
    Record("ends", [&] { setSuperPower(*me, false); });
}

}  // namespace
