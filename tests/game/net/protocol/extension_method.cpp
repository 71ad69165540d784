/*
 * Checks the conversions between shared records or enum values and their text, including input
 * that has no valid counterpart.
 */
#include "game/net/protocol/extension_method.h"

#include <gtest/gtest.h>

#include "core/type.h"

namespace {

TEST(SharedRecords, RewardsCanBeConvertedToTextAndBack) {
    EXPECT_EQ(ToRewardString({.ItemType = EItemType::Gold, .ItemValue = 500}), "Gold:0:500");
    // The type may be given by name or by number; both forms yield the same item.
    for (const char* text : {"Gold:0:500", "2:0:500"}) {
        const auto item = ToRewardItem(text);
        ASSERT_TRUE(item) << text;
        EXPECT_EQ(item->ItemType, EItemType::Gold);
        EXPECT_EQ(item->ItemValue, 500);
        EXPECT_FALSE(item->ChestRewardInfo);
    }
    // Rejected are a name in the wrong case, a missing part, a part that isn't a number, a surplus
    // part and empty text.
    for (const char* text : {"gold:0:500", "Gold:0", "Gold:x:500", "Gold:0:500:1", ""})
        EXPECT_FALSE(ToRewardItem(text)) << text;
}

TEST(SharedRecords, StoresAndServerGroupsAreConvertedToNames) {
    EXPECT_EQ(ToMarketType(EStoreType::IOS), EMarketType::AppStore);
    EXPECT_EQ(ToMarketType(EStoreType::Max), EMarketType::None);
    EXPECT_EQ(ToOSType(EStoreType::AOS), "AOS");
    // A value without a name becomes its number as text.
    EXPECT_EQ(ToOSType(EStoreType(9)), "9");
    EXPECT_FALSE(IsLocalServerGroup(EServerGroupType::Release));
    EXPECT_TRUE(IsLocalServerGroup(EServerGroupType(101)));
    EXPECT_EQ(ToName(EServerGroupType::Release), "Release");
    // Local groups such as 101 take their names from a separate enum, ELocalServerGroupType.
    EXPECT_EQ(ToName(EServerGroupType(101)), NameOf(ELocalServerGroupType(101)));
    EXPECT_EQ(ToName(EServerGroupType(7)), "7");
}

}  // namespace
