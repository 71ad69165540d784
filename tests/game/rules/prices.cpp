// Prices. Client and server must calculate the same ones.
#include <gtest/gtest.h>

#include "game/refdata/reference_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/chest_unlock.h"
#include "game/rules/offer_price.h"

// The products are 7.5, 10.5 and 16.5. Rounding halves up would give 11 and 17 for the last two.
// The third must come out as a true half although 1.1 has no exact binary form.
TEST(DailyOffers, RoundHalvesToTheEvenNumber) {
    const auto priceOf = [](int32_t cost, const char* factor) {
        CReferenceManager::Instance().RegistRefCommonconfig(
            {{.ConfigKey = "EquipCurationNewEquipMultiple", .ConfigValue = factor}});
        constexpr bool isOwned = false;
        return OfferPrice({.Cost = cost}, isOwned);
    };
    EXPECT_EQ(priceOf(5, "1.5"), 8);
    EXPECT_EQ(priceOf(7, "1.5"), 10);
    EXPECT_EQ(priceOf(15, "1.1"), 16);
}

// The share counts in ten-thousandths, so 1000 is a tenth: 7200 seconds save 720. Half an hour
// would save 180 and is raised to 300, a day would save 8640 and is cut to 7200.
TEST(ChestTime, IsShortenedByTheExactShare) {
    CReferenceManager::Instance().RegistRefCommonconfig(
        {{.ConfigKey = "Chest_Time_Reduce_By_Ad_Percent", .ConfigValue = "1000"},
         {.ConfigKey = "Chest_Time_Reduce_By_Ad_Minimum", .ConfigValue = "300"},
         {.ConfigKey = "Chest_Time_Reduce_By_Ad_Maximum", .ConfigValue = "7200"}});
    const auto savedSecondsOf = [](double hours) { return SecondsSavedByAd(TimeSpan::OfSeconds(hours * 3600)); };
    EXPECT_EQ(savedSecondsOf(2), 720);
    EXPECT_EQ(savedSecondsOf(0.5), 300) << "the minimum";
    EXPECT_EQ(savedSecondsOf(24), 7200) << "the maximum";
}
