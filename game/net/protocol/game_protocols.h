// The message ids of both game servers, for CProtocolMethodManager. Handlers are added by the caller.
#pragma once
#include "game/net/engine/protocol_method_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"

inline ProtocolModule GameProtocols() {
    return {{ProtocolGroupOf<C2LSProtocol>(), ProtocolGroupOf<LS2CProtocol>(), ProtocolGroupOf<C2BSProtocol>(),
             ProtocolGroupOf<BS2CProtocol>()},
            {},
            {}};
}
