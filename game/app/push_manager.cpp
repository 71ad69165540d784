/*
 * Plans reminders when the game goes to the background and drops them when it returns, so they
 * match the game's data at the moment of the pause. MakeCallBackPush goes through the rows of the
 * reference table. PlanPush turns a row into a delay and a text, and PushAfter rejects a delay
 * that is over or ends at night. What remains is sorted by time and handed to the device through
 * AlarmControl.
 */
#include "game/app/push_manager.h"

#include "game/connection/network_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/refdata/data_manager.h"
#include "services/services.h"
#include "ui/texts.h"
#include "world/object.h"
#include "world/world.h"

COMPONENT(PushManager, Component)

static constexpr const char* PUSH_TITLE = "QUELTO";
static constexpr int FIRST_PUSH_ID = 1000;

void AlarmControl::LocalNotification(int64_t seconds, const std::string& title, const std::string& content,
                                     int32_t id) {
    Services::Get().notifications->Schedule(seconds, title, content, id);
}
void AlarmControl::CancelLocalNotification() { Services::Get().notifications->CancelAll(); }

void PushManager::OnWake() {
    // The object outlives the scene, so the pause handler added below keeps working in later
    // scenes.
    Host()->SurviveSceneChange();
    World::Current().OnPause.Add(this, &PushManager::OnPause);
}
void PushManager::OnStart() { ClearPush(); }

// The first call usually means that the first scene has started, not that the game was paused or resumed.
void PushManager::OnPause(bool isPaused) {
    // The exchange must stand first. Behind `!isPaused ||` it would be skipped when the first call
    // is not a pause, and the first real pause would then schedule nothing.
    if (std::exchange(bIsFirst, false) || !isPaused)
        ClearPush();
    else
        MakeCallBackPush();
}

void PushManager::ClearPush() {
    AlarmControl::CancelLocalNotification();
    m_isMakePush = false;
}

void PushManager::PlayPush(int64_t remainSeconds, const std::string& text, int32_t id) {
    AlarmControl::LocalNotification(remainSeconds, PUSH_TITLE, text, id);
}

void PushManager::MakeCallBackPush() {
    // Cancelling first keeps a second call, such as Background followed by a pause, from doubling
    // the reminders. It also comes before the check of the player's setting, so switching
    // reminders off removes those scheduled earlier.
    AlarmControl::CancelLocalNotification();
    m_isMakePush = true;
    if (!AccountManager::Instance().Config(EPlayerConfig::OnPush).value_or(true)) return;  // switched off
    std::vector<PushInfo> pushes;
    for (const CRefPushInfo& row : DataManager::DicRefPushInfo()) {
        std::optional<PushInfo> info = PlanPush(row);
        if (!info) continue;
        // Ids count the accepted rows in table order, before the sorting. If the first and third
        // rows are accepted, they get 1000 and 1001.
        info->id = FIRST_PUSH_ID + int32_t(pushes.size());
        pushes.push_back(std::move(*info));
    }
    std::ranges::stable_sort(pushes, ComparePushTime);
    for (const PushInfo& info : pushes) PlayPush(info.remainTime, info.message, info.id);
}

// True if it will be day `seconds` from now: no reminder appears at night.
static bool IsPushAllowedIn(int64_t seconds) {
    const int startHour = DataManager::GetRefCommonconfigValueToInt("Push_Start_Hour"),
              endHour = DataManager::GetRefCommonconfigValueToInt("Push_End_Hour"),
              hour = (DateTime::LocalNow() + TimeSpan::OfSeconds(double(seconds))).Hour();
    // Both limits are exclusive. With 8 and 22, the hours 9 to 21 are allowed. If the start is not
    // below the end, the window runs over midnight: with 20 and 6, the hours 21 to 23 and 0 to 5
    // are allowed.
    return startHour < endHour ? startHour < hour && hour < endHour : hour > startHour || hour < endHour;
}

static std::optional<PushManager::PushInfo> PushAfter(TimeSpan delay, const std::string& message) {
    const int64_t seconds = int64_t(delay.TotalSeconds());
    // The conversion above cuts off fractions, so a delay of 0.9 seconds becomes 0 and is dropped
    // like one in the past.
    if (seconds <= 0 || !IsPushAllowedIn(seconds)) return {};
    return PushManager::PushInfo{seconds, message};
}

std::optional<PushManager::PushInfo> PushManager::PlanPush(const CRefPushInfo& row) {
    using enum EPushConditionType;
    const auto type = EPushConditionType(row.PushConditionType);
    const std::string message = Texts::Translate(row.PushTextKey);
    // The table gives hours: 24 becomes 86,400 seconds. The value is a wait for ComeBack, the time
    // before the end for the two EndSeason types, and the time after it for the two StartSeason
    // types.
    const TimeSpan delay = TimeSpan::OfSeconds(row.PushConditionValue * 3600.0);
    // These two types come before the check of the free chest's time because they use neither that
    // time nor the seasons.
    if (type == ComeBack) return PushAfter(delay, message);
    if (type == OpenChest) return PlanChestPush(row.PushTextKey);

    const DateTime freeChestTime = MissionManager::Instance().AddTime();
    if (freeChestTime == DateTime()) return {};  // the lobby's data has not arrived
    const RankManager& ranks = RankManager::Instance();
    if (type == CreateFreeChest) return PushAfter(freeChestTime - CNetworkManager::Instance().ServerTime(), message);
    // The rank times are used as time remaining. With 10 hours left and a value of 2, the reminder
    // comes in 8 hours; with 1 hour left the delay is negative and PushAfter drops it. StartSeason
    // would give 12 hours in the first case.
    if (type == EndSeason) return PushAfter(ranks.RankEndTime() - delay, message);
    if (type == StartSeason) return PushAfter(ranks.RankEndTime() + delay, message);
    if (type == GoldRushEndSeason) return PushAfter(ranks.GoldRushRankEndTime() - delay, message);
    if (type == GoldRushStartSeason) return PushAfter(ranks.GoldRushRankEndTime() + delay, message);
    return {};
}

std::optional<PushManager::PushInfo> PushManager::PlanChestPush(const std::string& textKey) {
    const DateTime now = CNetworkManager::Instance().ServerTime();
    // The chest that opens next. Chests that can be opened already are passed over, and of two
    // with the same time the first in the list wins.
    const CWinChestInfo* nextChest = nullptr;
    for (const CWinChestInfo& info : ChestManager::Instance().GetListWinChestInfo())
        if (info.OpenTime > now && (!nextChest || info.OpenTime < nextChest->OpenTime)) nextChest = &info;
    const CRefChestInfo* chest = nextChest ? DataManager::GetRefChestInfo(nextChest->ChestID) : nullptr;
    // Covers both cases: no chest is waiting, or its id has no row in the table.
    if (!chest) return {};
    return PushAfter(nextChest->OpenTime - now, Texts::Translate(textKey, Texts::Translate(chest->ChestName)));
}
