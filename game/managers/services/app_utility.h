// Device functions for screens: installed apps, sharing a text, the screen's safe area. Not used yet.
#pragma once
#include <string>

#include "core/maths.h"

class AppUtility {
public:
    static bool IsAppInstalled(const std::string& packageName);
    // Without a package name the player chooses the app. Returns false if nothing was shown.
    static bool ShareWhatsappText(const std::string& packageName, const std::string& subject, const std::string& text);
    static bool WhatsAppOpenURL(const std::string& link);
    static bool IsDeviceiPhoneXIdentifier() { return false; }
    static Vector4 GetEdgeInsets() { return {0, 0, 0, 0}; }
};
