// The message ids of both game servers, for CProtocolMethodManager. Handlers are added by the caller.
#pragma once
#include "game/net/engine/protocol_method_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"

inline ProtocolModule GameProtocols() {
    return {
        {DefinerOf<C2LSProtocol>(), DefinerOf<LS2CProtocol>(), DefinerOf<C2BSProtocol>(), DefinerOf<BS2CProtocol>()},
        {},
        {}};
}
