#include "practice/lobby/bots.h"

#include "core/random.h"
#include "core/text.h"
#include "game/refdata/data_manager.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

int32_t Steady(int64_t bot, int32_t topic, int32_t count) {
    return SeededRandom(int32_t(bot * 7919 + int64_t(topic) * 104729)).Below(count);
}

bool IsBot(int64_t pid) { return pid < 1000000 && DataManager::GetRefAIProfile(int32_t(pid)); }

int32_t BotTrophies(int64_t bot) { return 20 + Steady(bot, 1, 700); }

std::vector<CEquipInfo> PatternEquips(int32_t patternID) {
    const CRefAIPattern* one = CReferenceManager::Instance().FindRefAIPattern(patternID);
    if (!one) return {};
    using enum EEquipType;
    return {{one->WeaponSlot1ID, Weapon, EEquipSlot::Weapon1, one->WeaponSlot1LV, 0},
            {one->WeaponSlot2ID, Weapon, EEquipSlot::Weapon2, one->WeaponSlot2LV, 0},
            {one->WeaponSlot3ID, Weapon, EEquipSlot::ThrowWeapon, 1, 10},
            {one->UsingHelmetID, Helmet, EEquipSlot::Helmet, one->UsingHelmetLV, 0},
            {one->UsingArmorID, Armor, EEquipSlot::Armor, one->UsingArmorLV, 0},
            {one->UsingShieldID, Shield, EEquipSlot::Shield, one->UsingShieldLV, 0},
            {one->UsingVehicleID, Vehicle, EEquipSlot::Vehicle, one->UsingVehicleLV, 0}};
}

static std::vector<CEquipInfo> BotEquips(int64_t bot) {
    const auto& patterns = CReferenceManager::Instance().GetRefAIPatterns();
    if (patterns.empty()) return {};
    return PatternEquips((patterns.begin() + Steady(bot, 2, int32_t(patterns.size())))->ID);
}

CAnotherPlayerProfileInfo BotProfile(int64_t bot) {
    const CRefAIProfile* row = DataManager::GetRefAIProfile(int32_t(bot));
    if (!row) return {};
    CAnotherPlayerProfileInfo profile{.PlayerPID = bot,
                                      .FacebookFirstName = row->Name,
                                      .CountryCode = Upper(row->CountryCode),
                                      .TrophyCnt = BotTrophies(bot)};
    profile.PlayCnt = profile.TrophyCnt / 4 + Steady(bot, 3, 60);
    profile.WinCnt = profile.PlayCnt * (45 + Steady(bot, 4, 15)) / 100;
    profile.WinningGold = profile.WinCnt * 150;
    profile.BestStreakWinCnt = 3 + Steady(bot, 5, 8);
    profile.StreakWinCnt = Steady(bot, 6, 3);
    profile.KillCnt = profile.PlayCnt * 2 + Steady(bot, 7, 40);
    profile.HeadShotCnt = profile.KillCnt / 3;
    profile.DeadCnt = profile.PlayCnt * 2;
    profile.EquipInfos = BotEquips(bot);
    return profile;
}

}  // namespace Practice
