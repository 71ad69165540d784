/*
 * Keeps an account's daily missions: it draws them at random, counts progress on them and pays
 * their rewards. The list in `account.missions` is the shared state. RefreshMissions fills it,
 * AdvanceMissions moves entries from Progress to Completed, and CollectMissionReward or
 * RenewMission takes them out again. An entry holds only the player's own part, such as the state
 * and the chosen item; goals and rewards are looked up by ID in the reference tables at each use.
 */
#include "practice/lobby/missions.h"

#include <algorithm>

#include "practice/lobby/due_dates.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"

namespace Practice {

// Adds up the type's weights over all groups of the table. A type without a row gets 0.
static int32_t WeightOfType(int32_t type) {
    int32_t weight = 0;
    for (const auto& group : CReferenceManager::Instance().GetRefDailyMissionTypeProbs())
        for (const CRefDailyMissionTypeProb& row : group.rows)
            if (row.MissionType == type) weight += row.MissionTypeProb;
    return weight;
}

// Returns the IDs of owned items that a mission of this type can require. `firstType` is UseWeapon or UseWeaponGrade.
// The types for helmets, armour and vehicles follow it in the enum.
static std::vector<int32_t> OwnedItems(const Account& account, EMissionType type, EMissionType firstType) {
    static constexpr EEquipType EQUIP_TYPES[] = {EEquipType::Weapon, EEquipType::Helmet, EEquipType::Armor,
                                                 EEquipType::Vehicle};
    // The position in the enum selects the equipment type: with `firstType` UseWeapon, the type
    // right after it gives index 1, so helmets are collected. Types outside the four give an empty
    // list.
    const int index = int(type) - int(firstType);
    std::vector<int32_t> ownedIDs;
    if (index < 0 || index > 3) return ownedIDs;
    for (const CEquipInfo& item : account.equips)
        if (item.Type == EQUIP_TYPES[index] && !IsStackable(item.ID)) ownedIDs.push_back(item.ID);
    return ownedIDs;
}

// Returns 0 if the type needs no certain item or the player owns none that fits. AdvanceMissions
// then accepts any item for this mission.
static int32_t ChooseItem(const Account& account, EMissionType type) {
    const std::vector<int32_t> ownedIDs = OwnedItems(account, type, EMissionType::UseWeapon);
    return ownedIDs.empty() ? 0 : ownedIDs[size_t(Random::Int(0, int(ownedIDs.size())))];
}

static bool IsOfGrade(int32_t itemID, int32_t grade) {
    const CRefEquipInfo* item = DataManager::GetRefEquipInfo(itemID);
    return item && item->Grade == grade;
}

// False if the mission requires an item of a certain grade and the player owns none.
static bool CanComplete(const Account& account, const CRefDailyMissionInfo& mission) {
    const auto type = EMissionType(mission.MissionType);
    if (type < EMissionType::UseWeaponGrade || type > EMissionType::UseVehicleGrade) return true;
    return std::ranges::any_of(OwnedItems(account, type, EMissionType::UseWeaponGrade),
                               [&](int32_t item) { return IsOfGrade(item, mission.MissionValueA); });
}

// Draws a mission that the player has unlocked and can complete, of a type not yet in the list.
// The result is empty if no row qualifies, so callers must check it.
static std::optional<CMissionInfo> ChooseMission(const Account& account) {
    std::vector<CRefDailyMissionInfo> choices;
    for (const CRefDailyMissionInfo& info : DataManager::DicRefDailyMissionInfo()) {
        const auto isSameType = [&](const CMissionInfo& other) { return other.Type == EMissionType(info.MissionType); };
        if (info.ArenaID <= account.maxArena && CanComplete(account, info) &&
            std::ranges::none_of(account.missions.Missions, isSameType))
            choices.push_back(info);
    }
    // A row's weight is its own probability scaled by that of its type: 5000 and 2000 give 5000 *
    // 2000 / 10000 = 1000. The product is computed in 64 bits so that it can't overflow, and the
    // division rounds down, so a product below 10000 counts as 0.
    const auto* row = ChooseByWeight(choices, [](const CRefDailyMissionInfo& info) {
        return int64_t(info.MissionProb) * WeightOfType(info.MissionType) / 10000;
    });
    if (!row) return {};
    const auto type = EMissionType(row->MissionType);
    return CMissionInfo{
        .ID = row->ID, .Type = type, .State = EMissionState::Progress, .RandomID = ChooseItem(account, type)};
}

// Does nothing until the refresh time is reached, so it can be called at any time.
void RefreshMissions(Account& account, DateTime now) {
    CDailyMissionInfo& dailyMissions = account.missions;
    const auto isObsolete = [](const CMissionInfo& mission) {
        return !DataManager::GetRefDailyMissionInfo(int32_t(mission.ID));
    };
    if (std::erase_if(dailyMissions.Missions, isObsolete))
        dailyMissions.NextRefreshTime = now;  // some are no longer in the tables: renews all unfinished ones
    if (dailyMissions.NextRefreshTime > now) return;
    // Completed missions stay until their reward is collected. They keep their seats: with a
    // maximum of 3 and one completed mission, only two new ones are drawn.
    std::erase_if(dailyMissions.Missions,
                  [](const CMissionInfo& mission) { return mission.State != EMissionState::Completed; });
    dailyMissions.RenewCount = 0;
    // Set before the drawing, so that a list that can't be filled is also left alone until the
    // next refresh.
    dailyMissions.NextRefreshTime = NextMidnight(now);
    const auto count = size_t(DataManager::GetRefCommonconfigValueToInt("DailyMissionMaxCount"));
    // Each added mission rules out its type for the next draw, so the loop ends early when no type
    // is left.
    while (dailyMissions.Missions.size() < count) {
        const auto mission = ChooseMission(account);
        if (!mission) return;
        dailyMissions.Missions.push_back(*mission);
    }
}

// `item` is the item used. A mission may require a certain item, or any item of a grade.
void AdvanceMissions(Account& account, EMissionType type, int32_t count, int32_t item) {
    for (CMissionInfo& mission : account.missions.Missions) {
        const CRefDailyMissionInfo* row = DataManager::GetRefDailyMissionInfo(int32_t(mission.ID));
        if (mission.Type != type || mission.State != EMissionState::Progress || !row) continue;
        const bool requiresGrade = type >= EMissionType::UseWeaponGrade && type <= EMissionType::UseVehicleGrade;
        if (requiresGrade) {
            // Here `MissionValueA` is a grade, but for UseThrowWeapon below it is an item ID.
            if (!IsOfGrade(item, row->MissionValueA)) continue;
        } else if ((mission.RandomID && mission.RandomID != item) ||
                   (type == EMissionType::UseThrowWeapon && row->MissionValueA != item)) {
            continue;
        }
        // Surplus progress is dropped: at 8 of 10, a count of 5 gives 10 and completes the
        // mission. The equality test below relies on this limit.
        mission.ProgressCount = std::min(mission.ProgressCount + count, row->MissionCount);
        if (mission.ProgressCount == row->MissionCount) mission.State = EMissionState::Completed;
    }
}

static std::optional<CChestRewardInfo> GiveReward(Account& account, const CRefDailyMissionInfo& row) {
    return GiveItem(account, row.MissionRewardType, row.MissionRewardValue, row.MissionRewardAmount,
                    row.ArenaID);  // clients show this arena's chest
}

// Clients announce gifts, but show nothing when a mission is exchanged.
static void SendReward(Account& account, const CRefDailyMissionInfo& row) {
    const auto type = EItemType(row.MissionRewardType);
    const int32_t id =
        type == EItemType::Chest ? ChestFor(row.MissionRewardValue, row.ArenaID) : row.MissionRewardValue;
    AddGift(account, EGiftType::System, type, id, row.MissionRewardAmount);
}

CPData_CollectMissionRewardAck CollectMissionReward(Player& player, const CPData_CollectMissionRewardReq& request) {
    auto& missions = player.account.missions.Missions;
    const auto mission = std::ranges::find(missions, request.MissionID, &CMissionInfo::ID);
    const CRefDailyMissionInfo* row = DataManager::GetRefDailyMissionInfo(request.MissionID);
    if (mission == missions.end() || !row) return Refusal{EErrorCode::MISSION_NOT_FOUND_MISSION};
    if (mission->State != EMissionState::Completed) return Refusal{EErrorCode::MISSION_CAN_NOT_COLLECT_REWARD};
    // `row` belongs to the reference tables, so it stays usable after the mission is erased.
    missions.erase(mission);
    player.areMissionsDeferred = true;  // the client's list must still contain the mission when the answer arrives
    player.rewards.openedChest = GiveReward(player.account, *row);
    return {};
}

CPData_RenewMissionAck RenewMission(Player& player, const CPData_RenewMissionReq& request) {
    CDailyMissionInfo& dailyMissions = player.account.missions;
    const auto mission = std::ranges::find(dailyMissions.Missions, request.MissionID, &CMissionInfo::ID);
    if (mission == dailyMissions.Missions.end()) return Refusal{EErrorCode::MISSION_NOT_FOUND_MISSION};
    if (dailyMissions.RenewCount >= DataManager::GetRefCommonconfigValueToInt("DailyMissionRenewMaxCount"))
        return Refusal{EErrorCode::MISSION_CAN_NOT_CHANGE_MISSION};
    // The old mission is still in the list during the draw, so the new one always has a different
    // type. All refusals come before the first change to the account.
    const auto newMission = ChooseMission(player.account);
    if (!newMission) return Refusal{EErrorCode::MISSION_FAILED_CHOOSE_MISSION};
    const CRefDailyMissionInfo* row = DataManager::GetRefDailyMissionInfo(request.MissionID);
    // A completed mission can be exchanged before its reward was collected, so the reward is paid
    // here, while the old state can still be read.
    if (row && mission->State == EMissionState::Completed) SendReward(player.account, *row);
    *mission = *newMission;
    ++dailyMissions.RenewCount;
    return {};
}

// Sends nothing itself; the next SendChanges does, unless the missions are deferred.
void RefreshDailyMission(Player& player) { player.ForgetSentRecord<CPData_NotifyDailyMissionInfo>(); }

}  // namespace Practice
