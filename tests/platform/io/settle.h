// Waits until the socket thread has delivered the one or two messages that were sent last. The thread serves sockets in
// the order in which data arrives, so it does this before it answers all requests made here.
#pragma once
#include "io/http.h"
#include "server/web_server.h"

inline void SettleSockets() {
    const WebServer server({}, [](const HttpRequest&) { return HttpResponse{"", 200, {}}; }, {});
    for (int i = 0; i < 10; ++i) (void)Http::Call({"http://127.0.0.1:" + std::to_string(server.Port())});
}
