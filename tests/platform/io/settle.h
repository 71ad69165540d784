// Waits until the socket thread has delivered the last one or two messages that were sent. To do so, makes ten HTTP
// requests: the thread handles data in the order of arrival, so it answers them after the messages.
#pragma once
#include "io/http.h"
#include "server/web_server.h"

inline void WaitForSocketThread() {
    const WebServer server({}, [](const HttpRequest&) { return HttpResponse{"", 200, {}}; }, {});
    for (int i = 0; i < 10; ++i) (void)Http::Call({"http://127.0.0.1:" + std::to_string(server.Port())});
}
