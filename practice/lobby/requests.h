// Which request is answered by what. An operation changes the account; the lobby then sends the changes and after them
// the answer.
#pragma once
#include <functional>
#include <map>

#include "game/net/protocol/lobby_messages.h"
#include "practice/lobby/lobby.h"

namespace Practice {

using Request = std::function<void(Player&, const CMessage&)>;
const std::map<EProtocolID, Request>& LobbyRequests();

// For a request that nobody answers, or whose operation failed: the record of the same name with nothing but its code,
// so that no client waits for ever.
void AnswerByDefault(Player& player, EProtocolID request, EErrorCode code);

}  // namespace Practice
