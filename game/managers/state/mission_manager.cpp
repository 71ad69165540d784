/*
 * Stores the server's state of the daily missions, the free chest and the kill chest, and derives
 * from it what the player can collect. Each of the three Setting methods replaces its part, fires
 * its event and then sets its load flag; IsAllLoad needs all three flags. Limits and default
 * chests come from the reference tables, so these must be loaded before the Setting methods run.
 */
#include "game/managers/state/mission_manager.h"

#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/texts.h"

// The start value in MinTime, which any earlier refresh time replaces.
static constexpr DateTime LAST_MOMENT{3155378975999999999};  // end of the year 9999

// Returns the ID of the reward's chest in the player's highest arena, or 0. The setting contains the reward's ID.
static int32_t ArenaChestID(IntSetting configKey) {
    const std::vector<int32_t> chestIDs = DataManager::GetArenaChestIDList(
        DataManager::GetRefCommonconfigValueToInt(configKey), AccountManager::Instance().MaxUnlockArenaID);
    return chestIDs.empty() ? 0 : chestIDs.front();
}

// -- missions

void MissionManager::SettingDailyMission(const CDailyMissionInfo& info) {
    m_missionList = info.Missions;
    m_missionRefreshTime = info.NextRefreshTime;
    // The server sends the exchanges already used. With a maximum of 3, 1 used leaves 2, and 5
    // used leave 0 instead of -2.
    m_renewCount =
        std::max(0, DataManager::GetRefCommonconfigValueToInt("DailyMissionRenewMaxCount") - info.RenewCount);
    onRefreshMission();
    // Set after the event, so during the first refresh a listener still sees IsAllLoad as false.
    // The two chest methods use the same order.
    m_isLoadMission = true;
}

// Returns a copy of the first completed mission in list order, so it stays valid after
// RemoveMission.
std::optional<CMissionInfo> MissionManager::GetCompleteMission() const {
    const auto found = std::ranges::find(m_missionList, EMissionState::Completed, &CMissionInfo::State);
    return found == m_missionList.end() ? std::nullopt : std::optional(*found);
}

// Removes the mission only if it is completed: the server may already have assigned the same mission again.
void MissionManager::RemoveMission(int64_t id) {
    // If mission 5 was collected and the list already holds a new, uncompleted mission 5, the new
    // one stays. The event is fired even if nothing was removed.
    std::erase_if(m_missionList, [=](const CMissionInfo& mission) {
        return mission.ID == id && mission.State == EMissionState::Completed;
    });
    onRefreshMission();
}

// The value in the mission's text: a grade, an item or a number.
static std::string TextValueOf(const CMissionInfo& mission, const CRefDailyMissionInfo& row) {
    // Gives an empty text if the item isn't in the reference tables.
    const auto nameOf = [](const auto* item, auto key) { return item ? Texts::Translate(item->*key) : std::string(); };
    // The types that name one piece of equipment use the mission's own RandomID, while grades,
    // throw weapons and plain numbers use MissionValueA, which is the same for everyone with this
    // mission.
    switch (mission.Type) {
        case EMissionType::UseWeaponGrade:
        case EMissionType::UseHelmetGrade:
        case EMissionType::UseArmorGrade:
        case EMissionType::UseVehicleGrade: return Texts::Translate(EquipmentManager::GetGrade(row.MissionValueA));
        case EMissionType::UseWeapon:
            return nameOf(DataManager::GetRefWeapon(mission.RandomID), &CRefWeapon::WeaponName);
        case EMissionType::UseHelmet:
            return nameOf(DataManager::GetRefHelmet(mission.RandomID), &CRefHelmet::HelmetName);
        case EMissionType::UseArmor: return nameOf(DataManager::GetRefArmor(mission.RandomID), &CRefArmor::ArmorName);
        case EMissionType::UseVehicle:
            return nameOf(DataManager::GetRefVehicle(mission.RandomID), &CRefVehicle::VehicleName);
        case EMissionType::UseThrowWeapon:
            return nameOf(DataManager::GetRefWeapon(row.MissionValueA), &CRefWeapon::WeaponName);
        default: return std::to_string(row.MissionValueA);
    }
}

std::string MissionManager::GetMissionName(const CMissionInfo& mission) {
    const CRefDailyMissionInfo* row = DataManager::GetRefDailyMissionInfo(int32_t(mission.ID));
    return row ? Texts::Translate(row->MissionDesc, row->MissionCount, TextValueOf(mission, *row)) : "";
}

// -- the free chest

void MissionManager::SettingFreeChest(int32_t chestCount, DateTime addTime) {
    m_hasCount = chestCount;
    m_addTime = addTime;
    // Also true above the limit: with a maximum of 2, both 2 and 3 chests count as full.
    m_isFull = chestCount >= DataManager::GetRefCommonconfigValueToInt("MaxFreeChestChanceCnt");
    onRefreshFree();
    m_isLoadFree = true;
}

// The chest depends on the player's highest arena, which may become known later. So each call looks it up again.
int32_t MissionManager::FreeChestID() const {
    // A lookup that gives 0 keeps the last ID found. The member is mutable because this const
    // method updates it.
    if (const int32_t id = ArenaChestID("FreeChestRewardID")) m_freeChestID = id;
    return m_freeChestID;
}

// -- the kill chest

void MissionManager::SettingKillChest(int32_t dailyChestCount, int32_t killCount, int32_t chestID,
                                      DateTime refreshTime) {
    m_maxKillCount = DataManager::GetRefCommonconfigValueToInt("MaxKillCnt");
    // Must run before the new count is stored. The initial -1 is skipped: if 12 and then 15
    // arrive, the previous count is 0 after the first call and 12 after the second.
    if (m_killCount >= 0) m_prevKillCount = m_killCount;
    m_killCount = killCount;
    m_killChestID = chestID;
    m_killDailyChestCount = dailyChestCount;
    m_killRefreshtime = refreshTime;
    onRefreshKill();
    m_isLoadKill = true;
}

// The ID sent by the server takes precedence; 0 falls back to the chest of the player's arena.
int32_t MissionManager::KillChestID() const {
    return m_killChestID ? m_killChestID : ArenaChestID("KillChestRewardID");
}

// NaN or infinite if the maximum is 0.
float MissionManager::KillRatio() const { return float(m_killCount) / float(m_maxKillCount); }

// With 30 of 30 kills the ratio is 1 and the chest is ready, provided the daily count is above 0.
// Before the first SettingKillChest, -1 / 0 gives minus infinity, so it isn't ready.
bool MissionManager::IsKillChestReady() const { return KillRatio() >= 1 && KillDailyChestCount() > 0; }

// -- missions and chests together

int32_t MissionManager::TotalRewardCount() const {
    const auto completedCount = std::ranges::count(m_missionList, EMissionState::Completed, &CMissionInfo::State);
    // Each free chest counts, but the kill chest counts once at most. Two completed missions, one
    // free chest and a ready kill chest make 4.
    return int32_t(completedCount) + m_hasCount + (IsKillChestReady() ? 1 : 0);
}

DateTime MissionManager::MinTime() const {
    const DateTime now = QueltoNetwork::Instance().ServerTime();
    DateTime nextRefreshTime = LAST_MOMENT;
    // Times that have passed, or equal the server's time now, are skipped. Otherwise an outdated
    // reset would hide the one still to come.
    for (const DateTime time : {m_missionRefreshTime, m_killRefreshtime})
        if (time > now) nextRefreshTime = std::min(nextRefreshTime, time);
    return nextRefreshTime;
}

// Resets only the flags. Missions, counts and times keep their old values until the next Setting
// calls.
void MissionManager::Clear() { m_isLoadMission = m_isLoadFree = m_isLoadKill = false; }
