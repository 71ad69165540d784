// Prices. Client and server must calculate the same ones.
#include <gtest/gtest.h>

#include "game/refdata/reference_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/offer_price.h"

using namespace NORQ::ReferenceTable;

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
