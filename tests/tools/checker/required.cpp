/*
 * Checks that ReadRequired fills owner, name and mark, numbers rows by their line in the file, and
 * returns nothing for a file that does not exist.
 */
#include "tools/checker/required.h"

#include <gtest/gtest.h>

#include "tests/platform/scratch.h"

TEST(RequiredContentFile, ReadsAllColumns) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "required.csv";
    ASSERT_TRUE(Files::Replace(file, AsBytes("Kind,Owner,Name,Mark\nclip,PanelA,In,!\nterm,,Ok\n")));
    const auto names = ReadRequired(file);
    ASSERT_EQ(names.size(), 2u);
    EXPECT_EQ(names[0].owner + names[0].name + names[0].mark, "PanelAIn!");
    EXPECT_EQ(names[1].line, 3);
    EXPECT_TRUE(ReadRequired(scratch.folder / "none.csv").empty());
}
