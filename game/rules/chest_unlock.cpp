/*
 * Computes a chest's opening time, the price of skipping the rest and the time an advert saves,
 * from table rows and settings.
 */
#include "game/rules/chest_unlock.h"

#include <algorithm>
#include <cmath>

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

TimeSpan UnlockDuration(const CRefChestInfo& chest, int32_t divisionID) {
    const CRefLeagueDivision* divisionRow = DataManager::GetRefLeagueDivision(divisionID);
    // Benefit is in 1/10000 and OpenTime in minutes: 2500 turns 60 minutes into 2700 seconds.
    const double reduction = divisionRow ? divisionRow->Benefit * 0.0001 : 0;
    return TimeSpan::OfSeconds(chest.OpenTime * 60.0 * (1 - reduction));
}

int32_t OpenNowPrice(const CRefChestInfo& chest, TimeSpan timeLeft) {
    if (chest.OpenTime <= 0) return 1;
    // The server's time is only estimated, so when unlocking begins, `timeLeft` can exceed the chest's opening time.
    const float remainingFraction = std::min(float(timeLeft.TotalSeconds() / 60) / float(chest.OpenTime), 1.f);
    // Rounds up: with OpenCost 10 and 31 of 60 minutes left, 5.17 becomes 6. Even with no time
    // left the price is 1.
    return std::max(1, int32_t(std::ceil(remainingFraction * float(chest.OpenCost))));
}

int32_t SecondsSavedByAd(TimeSpan timeLeft) {
    const int32_t reduction = ConfigValue("Chest_Time_Reduce_By_Ad_Percent");  // in 1/10000
    const int32_t min = ConfigValue("Chest_Time_Reduce_By_Ad_Minimum"),
                  max = ConfigValue("Chest_Time_Reduce_By_Ad_Maximum");
    if (reduction < 0) return min;
    const double savedSeconds = timeLeft.TotalSeconds() * reduction / 10000;
    // The limits apply before the cast. A reduction of 1000 saves 360 of 3600 seconds if they
    // allow it.
    return savedSeconds > max ? max : savedSeconds < min ? min : int32_t(savedSeconds);
}
