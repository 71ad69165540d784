/*
 * Checks the version text of four server groups, and the number that GetVersion gives for
 * arguments inside and outside its range.
 */
#include "game/content/client_version.h"

#include <gtest/gtest.h>

TEST(ClientVersion, IsDefinedForEachServerGroup) {
    const std::pair<EServerGroupType, const char*> cases[] = {{EServerGroupType::Dev, "7.01.01.000008"},
                                                              {EServerGroupType::QA, "7.01.01.000007"},
                                                              {EServerGroupType::Review, "7.01.01.000006"},
                                                              {EServerGroupType::Release, "7.01.01.000005"}};
    for (auto [group, text] : cases) EXPECT_EQ(ClientVersion::GetServerVersion(group), text);
    EXPECT_EQ(ClientVersion::GetVersion(3), 6);
    // Both 4 and -1 must give 0, so a caller gets a number even for an unsuitable argument.
    EXPECT_EQ(ClientVersion::GetVersion(4), 0);
    EXPECT_EQ(ClientVersion::GetVersion(-1), 0);
}
