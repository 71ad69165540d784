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

// For a request that nobody answers: the record of the same name, with default values, so that no client waits for
// ever.
void AnswerByDefault(Player& player, EProtocolID request);

}  // namespace Practice
