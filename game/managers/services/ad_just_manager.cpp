#include "game/managers/services/ad_just_manager.h"

#include "core/flag.h"
#include "game/connection/network_manager.h"
#include "game/managers/services/service_settings.h"
#include "io/preferences.h"
#include "services/services.h"
#include "world/world.h"

COMPONENT(AdJustManager, Component)

static constexpr std::string_view STORE_PREFIX = "com.norqgames.quelto.";

static Attribution& Network() { return *Services::Get().attribution; }

Ref<AdJustManager> AdJustManager::Instance() { return World::Current().Find<AdJustManager>(HIDDEN_TOO); }

void AdJustManager::OnWake() { Network().Start(ServiceSettings::Get().attributionToken); }

void AdJustManager::AJRevenue(double price, const std::string& productID) {
    if (!Network().IsEnabled()) return;
    std::string name = productID;
    for (size_t at; (at = name.find(STORE_PREFIX)) != std::string::npos;) name.erase(at, STORE_PREFIX.size());
    Network().Track(ServiceSettings::Get().revenueEvent, price, name);
}

// Saves first that the event was sent: it is better to lose an event than to send it at every login.
static void ReportReturningPlayer(const char* sentKey, DateTime creationTime, int days, const std::string& eventToken) {
    if (!Network().IsEnabled() || creationTime == DateTime() || Preferences::GetInt(sentKey) != 0) return;
    if ((CNetworkManager::Instance().ServerTime() - creationTime).TotalSeconds() < days * 86400.0) return;
    Preferences::Set(sentKey, 1);
    Network().Track(eventToken, {}, "");
}

void AdJustManager::AJDayOne(DateTime accountCreationTime) {
    ReportReturningPlayer("adjustdayone", accountCreationTime, 1, ServiceSettings::Get().dayOneEvent);
}
void AdJustManager::AJDaySeven(DateTime accountCreationTime) {
    ReportReturningPlayer("adjustdayseven", accountCreationTime, 7, ServiceSettings::Get().daySevenEvent);
}
