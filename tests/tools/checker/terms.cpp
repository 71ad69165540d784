/*
 * Checks that CheckTerms reports a repeated term at its second row, names the line of the first,
 * and has nothing to report for the project's own assets.
 */
#include "tools/checker/terms.h"

#include <gtest/gtest.h>

#include "tests/platform/scratch.h"

TEST(Terms, MayStandOnlyOnce) {
    const Scratch sources;
    const std::string text = "Term,English,German\nCoin,Coin,Münze\nGem,Gem,Edelstein\nCoin,Penny,Pfennig\n";
    ASSERT_TRUE(Files::Replace(sources.folder / "texts/terms.csv", AsBytes(text)));
    const std::vector<Finding> found = CheckTerms(sources.folder);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].line, 4);
    EXPECT_EQ(found[0].text, "Coin stands in line 2");
    EXPECT_TRUE(CheckTerms("assets").empty());
}
