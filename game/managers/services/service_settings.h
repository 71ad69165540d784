// Keys and IDs of external services. Adverts and attribution are off without their key.
#pragma once
#include <string>
#include <vector>

#include "io/settings.h"

struct AchievementName {
    std::string name, id;
    FIELDS(name, id)
};
struct ServiceSettings {
    std::string socialAppId, advertKey, attributionToken, revenueEvent, dayOneEvent, daySevenEvent;
    std::vector<AchievementName> achievements;
    FIELDS(socialAppId, advertKey, attributionToken, revenueEvent, dayOneEvent, daySevenEvent, achievements)

    static ServiceSettings Get() { return Settings::Find<ServiceSettings>("services"); }
};
