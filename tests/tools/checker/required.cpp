#include "tools/checker/required.h"

#include <gtest/gtest.h>

#include "tests/platform/scratch.h"

TEST(RequiredContentFile, ReadsAllColumns) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "required.csv";
    ASSERT_TRUE(Files::Replace(file, AsBytes("Kind,Owner,Name,Mark\nclip,PanelA,In,!\nterm,,Ok\n")));
    const auto all = ReadRequired(file);
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0].owner + all[0].name + all[0].mark, "PanelAIn!");
    EXPECT_EQ(all[1].line, 3);
    EXPECT_TRUE(ReadRequired(scratch.folder / "none.csv").empty());
}
