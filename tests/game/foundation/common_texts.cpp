/*
 * Checks how texts are looked up, filled in and bound to labels, using a small table in English
 * and German that the fixture imports. It also checks the names under which weapon models are
 * looked up, which it reads from the log.
 */
#include "game/foundation/common_texts.h"

#include <gtest/gtest.h>

#include "core/log.h"
#include "game/foundation/common_resources.h"
#include "game/foundation/localization_extensions.h"
#include "tests/platform/scratch.h"
#include "ui/interface.h"
#include "world/world.h"

using namespace CommonDefine;
using LocalizationExtensions::LocalizeTranslation;

namespace {
class CommonTexts : public testing::Test {
protected:
    CommonTexts() {
        Interface::Attach(world);
        EXPECT_EQ(Texts::ImportCsv("Term,English [en],German [de]\nDay_Text,{0}d {1}h,{0}T {1}Std\n"
                                   "Hour_Text,{0}h {1}m,\nMin_Text,{0}m {1}s,\nSecond_Text,{0}s,\nOk,Ok,Gut\n"),
                  "");
        // The hour, minute and second texts have no German entry, so the durations need English.
        Texts::SetLanguage("English");
    }
    const TemporaryDataFolder device;
    World world;
    const Ref<Label> label = Object::Create("label")->Add<Label>();
};

TEST_F(CommonTexts, ShowTheTwoLargestUnitsOfADuration) {
    // Smaller units are cut off, not rounded: 86399 seconds are 23h 59m 59s and show as "23h 59m".
    // Zero and negative durations give no text.
    const std::pair<int, const char*> cases[] = {
        {86400, "1d 0h"}, {86399, "23h 59m"}, {61, "1m 1s"}, {59, "59s"}, {0, ""}, {-5, ""}};
    for (const auto& [seconds, text] : cases) EXPECT_EQ(GetSimpleTimeText(TimeSpan::OfSeconds(seconds)), text);
}

TEST_F(CommonTexts, BoundLabelFollowsTheLanguage) {
    EXPECT_EQ(LocalizeTranslation("Ok", label), "Ok");
    EXPECT_TRUE(Texts::SetLanguage("German"));
    // Nothing was set on the label since the switch; it was bound by the call above and follows
    // the language by itself.
    EXPECT_EQ(label->text, "Gut");
    EXPECT_EQ(LocalizeTranslation("Day_Text", 1), "");  // an argument is missing
    EXPECT_EQ(LocalizeTranslation("Day_Text", label, 1, 2), "1T 2Std");
    EXPECT_EQ(label->text, "1T 2Std");
    // The language isn't part of the fixture, so it is put back.
    Texts::SetLanguage("English");
}

// Weapons have a first-person model, and one that other players see.
TEST_F(CommonTexts, ThirdPersonWeaponModelNamesEndWith3rd) {
    std::string logText;
    OnLog.Add(nullptr, [&](const LogEntry& entry) { logText += entry.text + "\n"; });
    constexpr bool isWeapon = true;
    // Neither model exists, so each lookup fails and logs the name that it tried.
    for (const bool isFirstPerson : {true, false}) EXPECT_FALSE(GetResourceObject("bow", isWeapon, isFirstPerson));
    // The handler refers to the local logText, so it has to go before the test ends.
    OnLog.Clear();
    EXPECT_EQ(logText, "No template \"Prefab/bow\"\nNo template \"Prefab/bow3rd\"\n");
}
}  // namespace
