// Schedules reminders that the device shows while the game is in the background, and cancels them when it returns.
#pragma once
#include <optional>
#include <string>

#include "core/datetime.h"
#include "game/refdata/presentation_rows.h"
#include "world/component.h"

class PushManager : public Component {
public:
    enum class EPushConditionType {
        None,
        CreateFreeChest,
        ComeBack,
        EndSeason,
        StartSeason,
        OpenChest,
        UnlockableChest,
        DemotionLeague,
        RegistInvitedFacebookFriend,
        OpenableFriendGift,
        GoldRushEndSeason,
        GoldRushStartSeason,
        Max
    };
    struct PushInfo {
        int64_t remainTime = 0;  // seconds
        std::string message;
        int32_t id = 0;
    };

    void ClearPush();
    void Return() { ClearPush(); }
    void Background() { MakeCallBackPush(); }
    void MakePush() { MakeCallBackPush(); }
    static void PlayPush(int64_t remainSeconds, const std::string& text, int32_t id);
    static bool ComparePushTime(const PushInfo& a, const PushInfo& b) { return a.remainTime < b.remainTime; }

protected:
    void OnWake() override;
    void OnStart() override;

private:
    void OnPause(bool isPaused);
    void MakeCallBackPush();
    // Empty if the player shouldn't be reminded, for example because it would be at night.
    static std::optional<PushInfo> PlanPush(const NORQ::ReferenceTable::CRefPushInfo& row);
    static std::optional<PushInfo> PlanChestPush(const std::string& textKey);

    bool bIsFirst = true, m_isMakePush = false;  // bIsFirst: OnPause was never called; m_isMakePush: unused
};

class AlarmControl {
public:
    static void LocalNotification(int64_t seconds, const std::string& title, const std::string& content, int32_t id);
    static void CancelLocalNotification();
};
