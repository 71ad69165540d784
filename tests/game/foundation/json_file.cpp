/*
 * Checks that a JsonFile reads back the value it saved, and that it reports failure if there is
 * nothing to save or load. The functions passed to Save and Load supply and receive the value.
 */
#include "game/foundation/json_file.h"

#include <gtest/gtest.h>

#include "tests/platform/scratch.h"

TEST(JsonFile, LoadsWhatItSaved) {
    const TemporaryDataFolder device;
    JsonFile file;
    Value loadedValue;
    const auto storeValue = [&](const Value& values) { loadedValue = values; };
    EXPECT_EQ(file.GetFilePath().filename(), "jsonfile");
    EXPECT_FALSE(file.Save());
    // Fails because there is no file yet, but the function is kept and used by the later Load
    // without arguments.
    EXPECT_FALSE(file.Load(storeValue));
    // The count needs more than 32 bits, and the name has letters outside ASCII.
    const Value::Record values{{"name", "Zoë 한"}, {"count", int64_t(1) << 40}, {"isOn", true}};
    EXPECT_TRUE(file.Save([&] { return values; }));
    EXPECT_TRUE(file.Load());
    EXPECT_EQ(loadedValue, Value(values));
    EXPECT_TRUE(Files::Replace(file.GetFilePath(), {}));
    EXPECT_FALSE(file.Load());
    file.Delete();
    EXPECT_FALSE(Files::Exists(file.GetFilePath()));
}
