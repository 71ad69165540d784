/*
 * Keeps the device's push registration ID in the preferences. Once started, the component listens
 * to the notification service: each token it reports replaces the saved ID, while a message is
 * only logged.
 */
#include "game/managers/services/gcm_manager.h"

#include "core/log.h"
#include "io/preferences.h"
#include "services/services.h"
#include "world/object.h"

COMPONENT(GCMManager, Component)

static constexpr const char* REGISTRATION_KEY = "SaveRegisterId";

std::string GCMManager::SaveRegisterId() { return Preferences::GetText(REGISTRATION_KEY); }
void GCMManager::SaveRegisterId(const std::string& id) { Preferences::Set(REGISTRATION_KEY, id); }

void GCMManager::OnWake() {
    // The subscriptions made in OnStart belong to this component, so it has to outlive the scene
    // that created it.
    Host()->SurviveSceneChange();
    Host()->name = "_GlobalPush";
    m_instance = this;
}

void GCMManager::OnStart() {
    Notifications& service = *Services::Get().notifications;
    service.MessageReceived.Add(this, &GCMManager::OnMessageReceived);
    service.TokenReceived.Add(this, &GCMManager::OnTokenReceived);
}

void GCMManager::OnTokenReceived(std::string token) { SaveRegisterId(token); }

void GCMManager::OnMessageReceived(std::string sender, std::string messageID) {
    Log(ELog::Debug, "From: " + sender);
    Log(ELog::Debug, "Message ID: " + messageID);
}
