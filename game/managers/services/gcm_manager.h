// Saves the device's address for push messages.
#pragma once
#include <string>

#include "world/component.h"

class GCMManager : public Component {
public:
    static std::string SaveRegisterId();  // "" if there is none yet
    static void SaveRegisterId(const std::string& id);
    void Registeration(const std::string& registrationID) { SaveRegisterId(registrationID); }

protected:
    void OnWake() override;
    void OnStart() override;

private:
    void OnTokenReceived(std::string token);
    void OnMessageReceived(std::string sender, std::string messageID);
    static inline Ref<GCMManager> m_instance;
};
