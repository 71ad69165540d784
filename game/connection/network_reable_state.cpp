#include "game/connection/network_reable_state.h"

COMPONENT(NetworkReableState, Component)

void NetworkReableState::OnLateFrame() {
    static constexpr const char* TEXTS[] = {"Not Reachable.", "Reachable via carrier data network.",
                                            "Reachable via Local Area Network."};
    const int reachability = readReachability();
    if (reachability < 0 || reachability > 2) return;
    SetReachability(NetworkReachability(reachability));
    m_ReachabilityText = TEXTS[reachability];
}

void NetworkReableState::SetReachability(NetworkReachability reachability) {
    // Stored before the call: if the handler throws, it doesn't get the same change again each frame.
    if (std::exchange(m_Reachability, reachability) != reachability) actionChagnedState(reachability);
}
