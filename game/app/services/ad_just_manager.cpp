/*
 * Reports the price and product of a purchase to the attribution service, under the event name
 * from the "services" settings. Nothing is sent while the service is disabled.
 */
#include "game/app/services/ad_just_manager.h"

#include "io/settings.h"
#include "services/services.h"
#include "world/world.h"

COMPONENT(AdJustManager, Component)

static constexpr std::string_view STORE_PREFIX = "com.norqgames.quelto.";

struct AttributionSettings {
    std::string revenueEvent;
    FIELDS(revenueEvent)
};

Ref<AdJustManager> AdJustManager::Instance() { return World::Current().Find<AdJustManager>(true); }

void AdJustManager::AJRevenue(double price, const std::string& productID) {
    Attribution& attribution = *Services::Get().attribution;
    if (!attribution.IsEnabled()) return;
    std::string name = productID;
    // Removes the prefix wherever it occurs, so the prefix followed by gems_1 is reported as
    // gems_1.
    for (size_t at; (at = name.find(STORE_PREFIX)) != std::string::npos;) name.erase(at, STORE_PREFIX.size());
    attribution.Track(Settings::Find<AttributionSettings>("services").revenueEvent, price, name);
}

void AdJustManager::AJDayOne(DateTime) {}
void AdJustManager::AJDaySeven(DateTime) {}
