/*
 * Shows the network latency in milliseconds on a label, rewriting the text only when the value has
 * changed.
 */
#include "game/battle/display/ping_label.h"

#include "core/text.h"
#include "game/managers/network/quelto_network.h"

COMPONENT(NetPing, Component)

void NetPing::OnStart() { Host()->SetActive(false); }

void NetPing::OnFrame() {
    const int ping = QueltoNetwork::Instance().PING();
    // A first reading of 0 equals the initial m_lastPing, so the label keeps its text until
    // another value arrives.
    if (ping != std::exchange(m_lastPing, ping)) label->SetText(Format("{0}ms", ping));
}
