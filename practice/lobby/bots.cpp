/*
 * Derives everything about a bot from its pid, so that nothing has to be stored and each request
 * gives the same answer. TraitOf supplies the repeatable random numbers for trophies, records and
 * equipment. For matches, the player's trophies, streak and kill ratio select a group of AI
 * patterns, the pid selects a pattern in it, and EquipsOfBot exchanges the pattern's protective
 * items and vehicle for the bot's own.
 */
#include "practice/lobby/bots.h"

#include <algorithm>

#include "core/random.h"
#include "core/text.h"
#include "game/refdata/data_manager.h"

namespace Practice {

// A new generator is seeded for each call, so the result doesn't depend on earlier calls. Changing
// the factors would give all bots new traits.
int32_t TraitOf(int64_t pid, int32_t topic, int32_t count) {
    return SeededRandom(int32_t(pid * 7919 + int64_t(topic) * 104729)).NextBelow(count);
}

// The range is tested first: a large pid cut to 32 bits could otherwise match a bot's row.
bool IsBot(int64_t pid) { return pid < FIRST_PLAYER_PID && DataManager::GetRefAIProfile(int32_t(pid)); }

static int32_t UsualTrophies(int64_t pid) {
    int32_t limit = 0;
    // The sum over all arenas is the limit that the bots' trophies are scaled to.
    for (const CRefArena& arena : DataManager::DicRefArena()) limit += arena.MaxTrophy;
    // The curve spreads bots from the top down to nearly 0. With a limit of 4000, the best usually
    // has 3440 trophies, and a bot with a gap of 0.5 has 62.5 % of that, 2150. The best one's peak
    // is 3440 * 1.15 = 3956.
    const double gap = TraitOf(pid, 1, 1000) / 1000.0;         // 0 for the best
    return int32_t(limit * 0.86 * (1 - gap * (gap + 1) / 2));  // even 15 % more are within the limit
}

// A bot's trophies vary by up to 15 % around a mean, so that places in the world ranking change.
int32_t BotTrophies(int64_t pid) {
    static constexpr double WEEK_SECONDS = 7 * 86400;
    static constexpr int32_t WEEK_TOPIC = 1000000;
    const double weeks = (DateTime::SteadyNow() - DateTime{}).TotalSeconds() / WEEK_SECONDS;
    const auto week = int32_t(weeks);
    const int64_t seed = pid * 13;  // with `pid`, all good bots would have their best weeks at the same time
    // Each week has its own bonus from 0 to 30. Next week's bonus is computed now and becomes the
    // current one later, so the trophies don't jump when the week changes.
    const int32_t weekBonus = TraitOf(seed, WEEK_TOPIC + week, 31),
                  nextWeekBonus = TraitOf(seed, WEEK_TOPIC + week + 1, 31);
    // Moves in a straight line from one bonus to the next. With bonuses of 10 and 30, the middle
    // of the week gives 85 + 10 + 20 * 0.5 = 105 %.
    const double trophyPercent = 85 + weekBonus + (nextWeekBonus - weekBonus) * (weeks - week);
    return int32_t(UsualTrophies(pid) * trophyPercent / 100);
}

std::vector<CEquipInfo> EquipsOfPattern(int32_t patternID) {
    const CRefAIPattern* pattern = CReferenceManager::Instance().FindRefAIPattern(patternID);
    if (!pattern) return {};
    using enum EEquipType;
    // The throwing weapon has no level in the pattern, so it gets level 1 and a count of 10.
    return {{pattern->WeaponSlot1ID, Weapon, EEquipSlot::Weapon1, pattern->WeaponSlot1LV, 0},
            {pattern->WeaponSlot2ID, Weapon, EEquipSlot::Weapon2, pattern->WeaponSlot2LV, 0},
            {pattern->WeaponSlot3ID, Weapon, EEquipSlot::ThrowWeapon, 1, 10},
            {pattern->UsingHelmetID, Helmet, EEquipSlot::Helmet, pattern->UsingHelmetLV, 0},
            {pattern->UsingArmorID, Armor, EEquipSlot::Armor, pattern->UsingArmorLV, 0},
            {pattern->UsingShieldID, Shield, EEquipSlot::Shield, pattern->UsingShieldLV, 0},
            {pattern->UsingVehicleID, Vehicle, EEquipSlot::Vehicle, pattern->UsingVehicleLV, 0}};
}

// -- groups of bots

static constexpr int32_t MAX_CONTRIBUTION = 10000;
static constexpr int64_t MIN_KILLS_AND_DEATHS = 8;  // fewer say little about a player's skill

// The share of kills among kills and deaths, from 0 to 10000. 30 kills and 20 deaths give 6000,
// but 3 kills and 1 death only 3 / 8, which is 3750. The product needs 64 bits from about 215,000
// kills.
static int32_t Contribution(const CArenaRecordInfo& totals) {
    const int64_t killsAndDeaths = int64_t(totals.KillCnt) + totals.DeadCnt;
    return int32_t(int64_t(MAX_CONTRIBUTION) * totals.KillCnt / std::max(MIN_KILLS_AND_DEATHS, killsAndDeaths));
}

// All bounds are inclusive. If several rules match, the last one in the table wins; if none does,
// the group is 0.
static int32_t FindBotGroup(int32_t arena, EStreak streak, int32_t trophies, int32_t contribution) {
    int32_t group = 0;
    if (const auto* rules = CReferenceManager::Instance().FindRefAIMatching(arena))
        for (const CRefAIMatching& rule : *rules)
            if (EStreak(rule.StatusType) == streak && rule.MinTrophy <= trophies && trophies <= rule.MaxTrophy &&
                rule.MinContribution <= contribution && contribution <= rule.MaxContribution)
                group = rule.AIGroupID;
    return group;
}

// A streak starts with the second win or loss in a row.
static EStreak StreakOf(const Account& player) {
    return player.streak > 1 ? EStreak::Winning : player.losses > 1 ? EStreak::Losing : EStreak::None;
}

int32_t EnemyPatternGroup(const Account& player, int32_t arena) {
    const CArenaRecordInfo totals = player.Totals();
    return FindBotGroup(arena, StreakOf(player), totals.Trophy, Contribution(totals));
}

int32_t MatePatternGroup(const Account& player, int32_t arena) {
    const CArenaRecordInfo totals = player.Totals();
    EStreak streak = StreakOf(player);
    // The kill ratio acts only through this choice of streak, since the search below always passes
    // the highest contribution. Below 5000, even a losing player gets the teammates of a winning
    // streak.
    if (Contribution(totals) < MAX_CONTRIBUTION / 2)
        streak = EStreak::Winning;
    else if (streak == EStreak::Losing)
        streak = EStreak::None;  // losing streaks don't affect the teammates
    return FindBotGroup(arena, streak, totals.Trophy, MAX_CONTRIBUTION);
}

std::vector<int32_t> PatternsOfGroup(int32_t group) {
    std::vector<int32_t> patterns;
    for (const CRefAIPattern& pattern : CReferenceManager::Instance().GetRefAIPatterns())
        if (pattern.GroupID == group) patterns.push_back(pattern.ID);
    return patterns;
}

// The same bot always gets the same pattern of a group: pid 17 takes index 2 of 5 patterns.
int32_t PatternOfBot(int64_t pid, int32_t group) {
    const std::vector<int32_t> patterns = PatternsOfGroup(group);
    return patterns.empty() ? 0 : patterns[size_t(pid) % patterns.size()];
}

// Replaces the item by one of `rows` that is available in this arena, at the level that makes it about as strong.
// `strength` is the health or durability in a level's row, `minStrength` the least share of the old item's.
// `randomNumber` decides which item is taken.
template <class LevelRow>
static void ReplaceItem(CEquipInfo& item, const auto& rows, const LevelRow* (*levelOf)(int32_t id, int32_t level),
                        int32_t LevelRow::*strength, float minStrength, int32_t arena, size_t& randomNumber) {
    // Without a row for the old item there is nothing to compare with, so the item stays as it is.
    const LevelRow* oldRow = levelOf(item.ID, item.Level);
    if (!oldRow) return;
    std::vector<const LevelRow*> candidates;
    for (const auto& row : rows) {
        if (row.AppearanceStage > arena) continue;
        // Finds the level of this item that is closest in strength. On a tie, the lower level
        // stays.
        const LevelRow* best = nullptr;
        const auto difference = [&](const LevelRow* level) { return std::abs(level->*strength - oldRow->*strength); };
        for (int32_t level = 1; level <= row.MaxLevel; ++level)
            if (const LevelRow* levelRow = levelOf(row.ID, level);
                levelRow && (!best || difference(levelRow) < difference(best)))
                best = levelRow;
        // Only weakness excludes an item. For an old strength of 1000 and a share of 0.9, a best
        // level of 890 is dropped, while one of 1200 is kept.
        if (best && float(best->*strength) >= float(oldRow->*strength) * minStrength) candidates.push_back(best);
    }
    if (candidates.empty()) return;
    const LevelRow& chosen = *candidates[randomNumber % candidates.size()];
    item.ID = chosen.ID;
    item.Level = chosen.CurrentLevel;
    // Division leaves the unused part for the next item. With 457 and 10 candidates, this call
    // takes index 7 and leaves 45; with 6 candidates, the next takes index 3 and leaves 7.
    randomNumber /= candidates.size();
}

std::vector<CEquipInfo> EquipsOfBot(int64_t pid, int32_t arena, int32_t patternID) {
    std::vector<CEquipInfo> equips = EquipsOfPattern(patternID);
    auto randomNumber = size_t(TraitOf(pid, 2, 1000000));  // each call of ReplaceItem uses up a part of it
    const auto replace = [&](CEquipInfo& item, const auto& rows, auto levelOf, auto strength,
                             float minStrength = 0.9f) {
        ReplaceItem(item, rows, levelOf, strength, minStrength, arena, randomNumber);
    };
    using Tables = DataManager;
    // Helmets and shields matter less than vehicles and armour. With 0.9, all good players would wear the same ones.
    constexpr float FOR_VARIETY = 0.75f;
    // The order of the items matters, because each replacement changes the number left for the
    // next. Weapons fall to the default case and keep the pattern's choice.
    for (CEquipInfo& equip : equips) {
        switch (equip.Type) {
            case EEquipType::Helmet:
                replace(equip, Tables::DicRefHelmet(), &Tables::GetRefHelmetLVup, &CRefHelmetLVup::HP, FOR_VARIETY);
                break;
            case EEquipType::Armor:
                replace(equip, Tables::DicRefArmor(), &Tables::GetRefArmorLVup, &CRefArmorLVup::HP);
                break;
            case EEquipType::Shield:
                replace(equip, Tables::DicRefShield(), &Tables::GetRefShieldLVup, &CRefShieldLVup::Durability,
                        FOR_VARIETY);
                break;
            case EEquipType::Vehicle:
                replace(equip, Tables::DicRefVehicle(), &Tables::GetRefVehicleLVup, &CRefVehicleLVup::HP);
                break;
            default: break;
        }
    }
    return equips;
}

CAnotherPlayerProfileInfo BotProfile(int64_t pid, const Account& viewer) {
    const CRefAIProfile* row = DataManager::GetRefAIProfile(int32_t(pid));
    if (!row) return {};
    CAnotherPlayerProfileInfo profile{.PlayerPID = pid,
                                      .FacebookFirstName = row->Name,
                                      .CountryCode = Upper(row->CountryCode),
                                      .TrophyCnt = BotTrophies(pid)};
    // Enough matches for the bot's score in the viewer's league.
    profile.PlayCnt = 60 * viewer.division + UsualTrophies(pid) / 4 + TraitOf(pid, 3, 60);
    // The win rate is 45 to 59 %, so 200 matches at 50 % give 100 wins.
    profile.WinCnt = profile.PlayCnt * (45 + TraitOf(pid, 4, 15)) / 100;
    profile.WinningGold = profile.WinCnt * 150;
    // The best streak is at least 3 and the current one at most 2, so the two can't contradict
    // each other.
    profile.BestStreakWinCnt = 3 + TraitOf(pid, 5, 8);
    profile.StreakWinCnt = TraitOf(pid, 6, 3);
    profile.KillCnt = profile.PlayCnt * 2 + TraitOf(pid, 7, 40);
    profile.HeadShotCnt = profile.KillCnt / 3;
    profile.DeadCnt = profile.PlayCnt * 2;
    const int32_t arena = viewer.maxArena;
    // Uses the group that the viewer's enemies come from, so the profile shows what the bot would
    // wear in a match there.
    profile.EquipInfos = EquipsOfBot(pid, arena, PatternOfBot(pid, EnemyPatternGroup(viewer, arena)));
    return profile;
}

}  // namespace Practice
