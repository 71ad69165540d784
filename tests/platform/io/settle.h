// Waits until the socket thread has delivered what was sent so far, if that is only a message or two. The thread serves
// all sockets in the order in which data arrives, so older messages are delivered before these requests are answered.
#pragma once
#include "io/http.h"
#include "server/web_server.h"

inline void SettleSockets() {
    const WebServer server({}, [](const HttpRequest&) { return HttpResponse{"", 200, {}}; }, {});
    for (int i = 0; i < 10; ++i) (void)Http::Call({"http://127.0.0.1:" + std::to_string(server.Port())});
}
