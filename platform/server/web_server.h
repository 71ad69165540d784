// HTTP and WebSocket on one port, for the practice server and tests. The shipped game has none.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "io/files.h"
#include "io/http.h"
#include "io/websocket.h"

class SocketListener;
class WebServer {  // the destructor closes all
public:
    struct Options {
        std::string host = "127.0.0.1";
        int port = 0;           // 0 takes a free one
        Path certificate, key;  // present: TLS only
    };
    // Both run on the socket thread and must not block.
    using Answer = std::function<HttpAnswer(const HttpRequest&)>;  // `address` holds the path with its query
    using Accept = SocketAccept;

    WebServer(const Options& options, Answer answer, Accept accept);  // throws std::runtime_error: the port is taken
    ~WebServer();
    WebServer(const WebServer&) = delete;
    WebServer& operator=(const WebServer&) = delete;
    int Port() const;

private:
    std::shared_ptr<SocketListener> m_listener;
};

// Self-made, for localhost and 127.0.0.1. A whole pair that is there already stays.
[[nodiscard]] bool MakeCertificate(const Path& certificate, const Path& key);
