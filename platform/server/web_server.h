// An HTTP and WebSocket server on one port, for the practice server and tests. The shipped game doesn't contain it.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "io/files.h"
#include "io/http.h"
#include "io/websocket.h"

class SocketListener;
class WebServer {  // the destructor closes all connections
public:
    struct Options {
        std::string host = "127.0.0.1";
        int port = 0;                           // 0 selects a free port
        Path certificate, key;                  // if set, the server accepts TLS only
        std::size_t maxRequestBytes = 4 << 20;  // limit for an HTTP body and for a WebSocket message
    };
    // Handler and Acceptor run on the socket thread and must not block.
    using Handler =
        std::function<HttpResponse(const HttpRequest&)>;  // the request's `address` is the path with its query
    using Acceptor = SocketAcceptor;

    WebServer(const Options& options, Handler handler, Acceptor accept);  // throws runtime_error if the port is taken
    ~WebServer();
    WebServer(const WebServer&) = delete;
    WebServer& operator=(const WebServer&) = delete;
    int Port() const;

private:
    std::shared_ptr<SocketListener> m_listener;
};

// Creates a self-signed certificate for localhost and 127.0.0.1, unless both files exist and are valid.
[[nodiscard]] bool EnsureCertificate(const Path& certificate, const Path& key);
