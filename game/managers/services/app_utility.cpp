/*
 * Forwards the calls of AppUtility and the battery query of FrameRateByBattery to the device
 * service.
 */
#include "game/managers/services/app_utility.h"

#include "game/managers/services/frame_rate_by_battery.h"
#include "services/services.h"

COMPONENT(FrameRateByBattery, Component)

static Handset& Device() { return *Services::Get().handset; }

bool AppUtility::IsAppInstalled(const std::string& packageName) { return Device().IsInstalled(packageName); }

bool AppUtility::ShareWhatsappText(const std::string& packageName, const std::string& subject,
                                   const std::string& text) try {
    // An empty name skips the check, since there is no particular app to look for.
    if (!packageName.empty() && !IsAppInstalled(packageName)) return false;
    return Device().ShareText(packageName, subject, text);
} catch (const std::exception&) {
    // The try covers the whole function body, so an exception from the installation check also
    // ends here.
    return false;
}

bool AppUtility::WhatsAppOpenURL(const std::string& link) { return ShareWhatsappText("com.whatsapp", "", link); }

float FrameRateByBattery::GetBatteryLevel() { return Device().BatteryPercent(); }
