// Waits until the thread of the sockets has handed over all that was sent so far. One thread serves them all, in the
// order in which they have something to read: whatever is older than these questions is done before their answers.
#pragma once
#include "io/http.h"
#include "io/websocket.h"

inline void SettleSockets() {
    const WebServer server({}, [](const HttpRequest&) { return HttpAnswer{"", 200, {}}; }, {});
    for (int i = 0; i < 3; ++i) (void)Http::Call({"http://127.0.0.1:" + std::to_string(server.Port())});
}
