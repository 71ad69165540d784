/*
 * Computes due dates and limits stored ones to what the rules could have set. CorrectDates
 * compares each date with the latest value possible from now: past events can't lie ahead, daily
 * dates end at midnight, and waiting times can't exceed their full length. Dates are only moved
 * earlier, so a second call with the same time changes nothing.
 */
#include "practice/lobby/due_dates.h"

#include <algorithm>

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "practice/account.h"

namespace Practice {

DateTime After(DateTime start, double seconds) { return start + TimeSpan::OfSeconds(seconds); }
// The result is always later than `now`: exactly at midnight, it is the following one.
DateTime NextMidnight(DateTime now) { return After(now.Date(), 86400); }
double SocialGiftPauseSeconds() { return DataManager::GetRefCommonconfigValueToInt("GiftOpenInterval") * 60.0; }

// An unset date is the smallest value and stays unset, so its special meaning survives.
static void LimitDate(DateTime& date, DateTime limit) { date = std::min(date, limit); }

void CorrectDates(Account& account, DateTime now) {
    for (DateTime* pastDate : {&account.created, &account.lastLogin, &account.latestMatch}) LimitDate(*pastDate, now);
    for (DateTime* dailyDate : {&account.killChest.nextRefresh, &account.nextFreeRoulette,
                                &account.missions.NextRefreshTime, &account.dailyOffer.end, &account.videos.nextReset})
        LimitDate(*dailyDate, NextMidnight(now));
    LimitDate(account.freeChests.nextCharge, After(now, FREE_CHEST_SECONDS));
    // Empty slots have no table row and are skipped. OpenTime in the table is in minutes: with
    // 180, a chest can be at most 3 hours from opening.
    for (CWinChestInfo& winChest : account.winChests)
        if (const CRefChestInfo* chest = DataManager::GetRefChestInfo(winChest.ChestID))
            LimitDate(winChest.OpenTime, After(now, chest->OpenTime * 60.0));
    // The limit is the full length of the offer for this arena, as if it had begun just now.
    if (const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(account.offerArena))
        LimitDate(account.offerEnd, After(now, offer->ActivePeriodHour * 3600.0));
    for (CGiftInfo& gift : account.gifts) LimitDate(gift.ExpireTime, After(now, GIFT_EXPIRY_SECONDS));
    for (CSocialFriendInfo& person : account.friends) {
        LimitDate(person.LastLoginTime, now);
        // Both pauses use the configured interval, which is in minutes: 240 allows a date up to 4
        // hours ahead.
        LimitDate(person.ExpireRecvGiftCoolTime, After(now, SocialGiftPauseSeconds()));
        LimitDate(person.ExpireSendGiftCoolTime, After(now, SocialGiftPauseSeconds()));
    }
    for (CSocialGiftInfo& gift : account.socialGifts) {
        LimitDate(gift.CreateTime, now);
        LimitDate(gift.FriendExpireRecvGiftCoolTime, After(now, SocialGiftPauseSeconds()));
    }
    LimitDate(account.privacy.NextPrivacyInfoUpdateTime, After(now, NAME_UPDATE_SECONDS));
}

}  // namespace Practice
