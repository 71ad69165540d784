// Measures kills per minute with all but throwing weapons, at equal levels. An average player shoots at three bots that
// drive, dodge and raise their shields. Teammates don't attack, and the player can't be hurt.
//
//     build/bench_game_battle_weapons                     four matches with each weapon; prints only the final result
//     build/bench_game_battle_weapons 8 flail minigun     eight matches with each of the two; prints a line for each
//     build/bench_game_battle_weapons 4 5                 the next four matches with each weapon, from the fifth on
#include "bench/figure.h"
#include "bench/game/battle/touch_player.h"
#include "io/settings.h"
#include "practice/lobby/bots.h"
#include "tests/game/items.h"

namespace {
constexpr int32_t ARENA = 103, TROPHIES = 400, LEVEL = 5;  // LEVEL: the weapon's level; the bots' items have the same
constexpr int32_t MATCH_SECONDS = 120;

struct Tally {
    float kills = 0, minutes = 0;  // kills: damage divided by the enemies' full health
    int shots = 0, hits = 0;
    float KillsPerMinute() const { return minutes > 0 ? kills / minutes : 0; }
};

bool Play(const CRefWeapon& weapon, unsigned seed, Tally& tally) {
    UndrawnMatch match(ARENA, MATCH_SECONDS);
    Practice::Account& account = match.Account();
    account.freeChests.nextCharge = match.now + TimeSpan::OfSeconds(1e6);  // a free chest would cover the start button
    account.Record(101).WinCnt = 1;
    account.Record(ARENA).Trophy = TROPHIES;
    const auto equip = [&](int32_t id, EEquipSlot slot) {
        std::erase_if(account.equips, [&](const CEquipInfo& owned) { return owned.Slot == slot || owned.ID == id; });
        account.equips.push_back({id, EEquipType::Weapon, slot, LEVEL, 0});
    };
    equip(weapon.ID == CROSSBOW ? AXE : CROSSBOW, EEquipSlot::Weapon2);
    equip(weapon.ID, EEquipSlot::Weapon1);
    match.servers.lobby.OpenRoom = [&, open = match.servers.lobby.OpenRoom](auto& players, int32_t arena, auto mode) {
        Random::Seed(seed);
        return open(players, arena, mode);
    };
    if (!match.GoHome() || !match.Start() || !match.Until(match.IsFighting, 90)) return false;
    Practice::Battle& battle = *match.servers.battles.Find(match.servers.roomID);
    Practice::Fighter& me = *battle.Find(account.PID);
    me.protectedUntil = match.now + TimeSpan::OfSeconds(1e6);
    std::map<int64_t, int32_t> enemyHealth;
    for (auto& fighter : battle.fighters)
        if (fighter->team == me.team)
            fighter->patternID = 0;  // drives, but doesn't attack
        else
            enemyHealth[fighter->PID] = fighter->hp;
    const double startTime = match.world->clock.now;
    match.world->OnInput.Add(nullptr, [&](float) {
        if (!match.servers.battles.Find(match.servers.roomID)) return;
        for (auto& [pid, oldHealth] : enemyHealth) {
            const Practice::Fighter& enemy = *battle.Find(pid);
            tally.kills += float(std::max(0, oldHealth - enemy.hp)) / float(enemy.maxHP);
            oldHealth = enemy.hp;
        }
    });
    TouchPlayer player(match, SKILLS[2], seed);
    while (match.IsFighting() && !GameManager::Instance().IsFinish() && !match.Result()) player.Act();
    tally.minutes += float(match.world->clock.now - startTime) / 60;
    tally.shots += player.shots;
    tally.hits += player.hits;
    return true;
}
}  // namespace

int main(int count, char** words) {
    const bool isVerbose = count > 1;
    const int matches = isVerbose ? std::atoi(words[1]) : 4, chosenSeed = count > 2 ? std::atoi(words[2]) : 0;
    const std::vector<std::string_view> weaponNames(words + std::min(count, chosenSeed ? 3 : 2), words + count);
    float worstKillRate = 1e9f, bestKillRate = 0;
    std::vector<CRefWeapon> weapons;
    {
        Settings::Use("settings/practice.json");
        UseTables(GameTables());
        for (const CRefWeapon& row : DataManager::DicRefWeapon())
            if (row.WeaponType <= int(EWeaponType::Melee) &&
                (weaponNames.empty() || std::ranges::count(weaponNames, row.WeaponAssetID)))
                weapons.push_back(row);
    }
    for (const CRefWeapon& weapon : weapons) {
        Tally tally;
        for (int match = 0; match < matches; ++match)
            if (!Play(weapon, unsigned(std::max(chosenSeed, 1) + match), tally))
                return std::puts("A match did not begin"), 1;
        worstKillRate = std::min(worstKillRate, tally.KillsPerMinute());
        bestKillRate = std::max(bestKillRate, tally.KillsPerMinute());
        if (isVerbose) {
            std::printf("%-22s grade %d, from arena %d: %.2f kills a minute, %d hits with %d shots\n",
                        weapon.WeaponAssetID.c_str(), weapon.Grade, weapon.AppearanceStage, tally.KillsPerMinute(),
                        tally.hits, tally.shots);
            std::fflush(stdout);
        }
    }
    Bench::Report("kills a minute: best weapon / worst weapon", bestKillRate / worstKillRate, 2.5);
    return Bench::s_exitCode;
}
