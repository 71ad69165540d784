#include "practice/lobby/due_dates.h"

#include <algorithm>

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "practice/account.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

DateTime After(DateTime now, double seconds) { return now + Span::OfSeconds(seconds); }
DateTime NextMidnight(DateTime now) { return After(now.Date(), 86400); }
double SocialGiftSeconds() { return DataManager::GetRefCommonconfigValueToInt("GiftOpenInterval") * 60.0; }

static void Bound(DateTime& date, DateTime latest) { date = std::min(date, latest); }

void CorrectDates(Account& account, DateTime now) {
    for (DateTime* past : {&account.created, &account.lastLogin, &account.latestMatch}) Bound(*past, now);
    for (DateTime* daily : {&account.killChest.nextRefresh, &account.nextFreeRoulette,
                            &account.missions.NextRefreshTime, &account.dailyOffer.end, &account.videos.nextReset})
        Bound(*daily, NextMidnight(now));
    Bound(account.freeChests.nextCharge, After(now, FREE_CHEST_SECONDS));
    for (CWinChestInfo& won : account.winChests)
        if (const CRefChestInfo* chest = DataManager::GetRefChestInfo(won.ChestID))
            Bound(won.OpenTime, After(now, chest->OpenTime * 60.0));
    if (const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(account.offerArena))
        Bound(account.offerEnd, After(now, offer->ActivePeriodHour * 3600.0));
    for (CGiftInfo& gift : account.gifts) Bound(gift.ExpireTime, After(now, GIFT_EXPIRY_SECONDS));
    for (CSocialFriendInfo& person : account.friends) {
        Bound(person.LastLoginTime, now);
        Bound(person.ExpireRecvGiftCoolTime, After(now, SocialGiftSeconds()));
        Bound(person.ExpireSendGiftCoolTime, After(now, SocialGiftSeconds()));
    }
    for (CSocialGiftInfo& gift : account.socialGifts) {
        Bound(gift.CreateTime, now);
        Bound(gift.FriendExpireRecvGiftCoolTime, After(now, SocialGiftSeconds()));
    }
    Bound(account.privacy.NextPrivacyInfoUpdateTime, After(now, NAME_SECONDS));
}

}  // namespace Practice
