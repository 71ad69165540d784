// Watches the kind of the device's network connection, and reports each change. Not used yet.
#pragma once
#include <functional>
#include <string>

#include "core/event.h"
#include "device/device_facts.h"
#include "game/foundation/mono_singleton.h"

class NetworkReableState : public MonoSingleton<NetworkReableState> {
public:
    enum class NetworkReachability { NotReachable, ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork };

    Callback<NetworkReachability> actionChagnedState;
    std::function<int()> readReachability = &DeviceFacts::Reachability;  // replaced by tests
    const std::string& ReachabilityText() const { return m_ReachabilityText; }

protected:
    void OnWake() override { m_Reachability = NetworkReachability::NotReachable; }
    void OnLateFrame() override;

private:
    void SetReachability(NetworkReachability reachability);

    NetworkReachability m_Reachability{};
    std::string m_ReachabilityText;
};
