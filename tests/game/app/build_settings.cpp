/*
 * Checks that the practice settings are accepted and that, after one setting is replaced by an
 * unusable value, the DataError names that setting.
 */
#include "game/app/build_settings.h"

#include <gtest/gtest.h>

#include "io/json.h"
#include "io/settings.h"

TEST(BuildSettings, ErrorNamesTheInvalidSetting) {
    const Path practiceFile = "settings/practice.json";
    Settings::Use(practiceFile);
    EXPECT_NO_THROW(CheckBuildSettings());
    for (const auto& [name, change] : std::vector<std::pair<std::string, std::string>>{
             {"net.checkAddress", R"({"net":{"checkAddress":"http://a/check"}})"},
             {"net.checkKey", R"({"net":{"checkKey":"short"}})"},
             {"net.group512", R"({"net":{"group512":{"prime":"xyz"}}})"},
             {"refdata.packagePassword", R"({"refdata":{"packagePassword":5}})"},
             {"foundation.scrambleKey", R"({"foundation":{"scrambleKey":"Nine9Nine"}})"}}) {
        // Each round goes back to the file, since the name in the error must come from this
        // round's change alone.
        Settings::Use(practiceFile);
        Settings::Override(ReadJson(change));
        try {
            CheckBuildSettings();
            ADD_FAILURE() << name;
        } catch (const DataError& cause) {
            EXPECT_NE(std::string(cause.what()).find(name), std::string::npos) << cause.what();
        }
    }
    // The settings are shared by the whole process, so later tests must not inherit the last
    // invalid one.
    Settings::Use(practiceFile);
}
