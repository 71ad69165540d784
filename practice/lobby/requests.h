// The operation for each request. It changes the account; the lobby then sends the changes and the answer.
#pragma once
#include <functional>
#include <map>

#include "game/net/protocol/lobby_messages.h"
#include "practice/lobby/lobby.h"

namespace Practice {

using RequestHandler = std::function<void(Player&, const CMessage&)>;
const std::map<EProtocolID, RequestHandler>& LobbyRequestHandlers();

// Sends an answer with `code` only, so that no client waits. For requests that no operation answers.
void AnswerByDefault(Player& player, EProtocolID request, EErrorCode code);

}  // namespace Practice
