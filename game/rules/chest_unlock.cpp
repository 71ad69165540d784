#include "game/rules/chest_unlock.h"

#include <algorithm>
#include <cmath>

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

static int32_t Config(WholeSetting key) { return DataManager::GetRefCommonconfigValueToInt(key); }

Span UnlockTime(const CRefChestInfo& chest, int32_t division) {
    const CRefLeagueDivision* league = DataManager::GetRefLeagueDivision(division);
    const double reduction = league ? league->Benefit * 0.0001 : 0;
    return Span::OfSeconds(chest.OpenTime * 60.0 * (1 - reduction));
}

int32_t OpenNowPrice(const CRefChestInfo& chest, Span left) {
    if (chest.OpenTime <= 0) return 1;
    // The server's time is only estimated, so right after the start `left` can exceed the whole time.
    const float share = std::min(float(left.TotalSeconds() / 60) / float(chest.OpenTime), 1.f);
    return std::max(1, int32_t(std::ceil(share * float(chest.OpenCost))));
}

int32_t SecondsByAdvert(Span left) {
    const int32_t percent = Config("Chest_Time_Reduce_By_Ad_Percent");  // in 1/10000
    const int32_t least = Config("Chest_Time_Reduce_By_Ad_Minimum"), most = Config("Chest_Time_Reduce_By_Ad_Maximum");
    if (percent < 0) return least;
    const float seconds = float(percent) * 0.0001f * float(left.TotalSeconds());
    return seconds > float(most) ? most : seconds < float(least) ? least : int32_t(seconds);
}
