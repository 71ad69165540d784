/*
 * Works out what it costs to skip a chest's remaining time and how many seconds an advert takes
 * off it, both from the time left and reference data.
 */
#include "game/ui/lobby/economy/chests/chest_unlock.h"

#include <algorithm>
#include <cmath>

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

static int32_t Config(std::string_view key) { return DataManager::GetRefCommonconfigValueToInt(key); }

int32_t OpenNowPrice(const CRefChestInfo& chest, Span left) {
    if (chest.OpenTime <= 0) return 1;
    const float minutes = float(left.TotalSeconds() / 60);
    // OpenTime counts minutes. With OpenTime 240, OpenCost 40 and 3,600 seconds left, 60 / 240 *
    // 40 gives 10; fractions round up and the price never falls below 1.
    return std::max(1, int32_t(std::ceil(minutes / float(chest.OpenTime) * float(chest.OpenCost))));
}

int32_t SecondsByAdvert(Span left) {
    const int32_t percent = Config("Chest_Time_Reduce_By_Ad_Percent");  // in hundredths
    const int32_t least = Config("Chest_Time_Reduce_By_Ad_Minimum"), most = Config("Chest_Time_Reduce_By_Ad_Maximum");
    if (percent < 0) return least;
    // A percent of 2,500 is a quarter, so 7,200 seconds left give about 1,800 before the limits
    // apply. The minimum holds even when less time than that is left.
    const float seconds = float(percent) * 0.0001f * float(left.TotalSeconds());
    return seconds > float(most) ? most : seconds < float(least) ? least : int32_t(seconds);
}
