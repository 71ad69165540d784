#include "tools/checker/required.h"

#include <gtest/gtest.h>

TEST(Required, ReadsItsLines) {
    const Path file = std::filesystem::temp_directory_path() / ("required" + std::to_string(getpid()));
    ASSERT_TRUE(Files::Replace(file, AsBytes("Kind,Owner,Name,Mark\nclip,PanelA,In,!\nterm,,Ok\n")));
    const auto all = ReadRequired(file);
    Files::Delete(file);
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0].owner + all[0].name + all[0].mark, "PanelAIn!");
    EXPECT_EQ(all[1].line, 3);
    EXPECT_TRUE(ReadRequired(file).empty());
}
