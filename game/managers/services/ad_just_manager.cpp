/*
 * Passes purchases and return visits to the attribution service, which OnWake starts with its
 * token. Both kinds of report are skipped while the service is disabled, and the saved flags of
 * the return visits stay untouched then.
 */
#include "game/managers/services/ad_just_manager.h"

#include "core/flag.h"
#include "game/connection/network_manager.h"
#include "game/managers/services/service_settings.h"
#include "io/preferences.h"
#include "services/services.h"
#include "world/world.h"

COMPONENT(AdJustManager, Component)

static constexpr std::string_view STORE_PREFIX = "com.norqgames.quelto.";

static Attribution& AttributionService() { return *Services::Get().attribution; }

// Searches the scene at each call, including hidden objects, and keeps no cached reference.
Ref<AdJustManager> AdJustManager::Instance() { return World::Current().Find<AdJustManager>(HIDDEN_TOO); }

void AdJustManager::OnWake() { AttributionService().Start(ServiceSettings::Get().attributionToken); }

void AdJustManager::AJRevenue(double price, const std::string& productID) {
    if (!AttributionService().IsEnabled()) return;
    std::string name = productID;
    // Repeats until the prefix is gone; an id without it passes unchanged.
    for (size_t at; (at = name.find(STORE_PREFIX)) != std::string::npos;) name.erase(at, STORE_PREFIX.size());
    AttributionService().Track(ServiceSettings::Get().revenueEvent, price, name);
}

// Saves first that the event was sent: it is better to lose an event than to send it at every login.
static void ReportReturningPlayer(const char* sentKey, DateTime creationTime, int days, const std::string& eventToken) {
    if (!AttributionService().IsEnabled() || creationTime == DateTime() || Preferences::GetInt(sentKey) != 0) return;
    // Counts full days by the server's clock: at 6 days and 23 hours, 601200 seconds are below
    // 604800 and day seven is not sent. A first call after 20 days still sends it.
    if ((CNetworkManager::Instance().ServerTime() - creationTime).TotalSeconds() < days * 86400.0) return;
    Preferences::Set(sentKey, 1);
    AttributionService().Track(eventToken, {}, "");
}

void AdJustManager::AJDayOne(DateTime accountCreationTime) {
    ReportReturningPlayer("adjustdayone", accountCreationTime, 1, ServiceSettings::Get().dayOneEvent);
}
void AdJustManager::AJDaySeven(DateTime accountCreationTime) {
    ReportReturningPlayer("adjustdayseven", accountCreationTime, 7, ServiceSettings::Get().daySevenEvent);
}
