// The operation for each request. It changes the account; the lobby then sends the changes and the answer.
#pragma once
#include <functional>
#include <map>

#include "game/net/protocol/lobby_messages.h"
#include "practice/lobby/lobby.h"

namespace Practice {

using RequestHandler = std::function<void(Player&, const CMessage&)>;
const std::map<EProtocolID, RequestHandler>& LobbyRequestHandlers();

// Answers a refused, failed or unknown request with nothing but `code`, so that the client doesn't wait forever.
void AnswerWithCode(Player& player, EProtocolID requestID, EErrorCode code);

}  // namespace Practice
