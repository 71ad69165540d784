// Waits until the thread of the sockets has handed over what was sent so far, if it is a message or two. One thread
// serves them all, in the order in which they have something to read: what is older than these questions is done before
// they are.
#pragma once
#include "io/http.h"
#include "server/web_server.h"

inline void SettleSockets() {
    const WebServer server({}, [](const HttpRequest&) { return HttpAnswer{"", 200, {}}; }, {});
    for (int i = 0; i < 10; ++i) (void)Http::Call({"http://127.0.0.1:" + std::to_string(server.Port())});
}
