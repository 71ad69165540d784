#include <gtest/gtest.h>

#include "io/settings.h"

// Loads the build's keys, which the key agreement needs.
class PracticeSettings : public testing::Environment {
    void SetUp() override { Settings::Use("settings/practice.json"); }
};
static const auto* const SETTINGS = testing::AddGlobalTestEnvironment(new PracticeSettings);
