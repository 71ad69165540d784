/*
 * Stores an id as text in the preferences under a fixed key and reads it back.
 */
#include "game/app/services/gcm_manager.h"

#include "io/preferences.h"

COMPONENT(GCMManager, Component)

static constexpr const char* KEY = "SaveRegisterId";

std::string GCMManager::SaveRegisterId() { return Preferences::GetText(KEY); }
void GCMManager::SaveRegisterId(const std::string& id) { Preferences::Set(KEY, id); }
