// One end of a WebSocket with binary messages. Addresses with wss use TLS.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "core/bytes.h"
#include "io/http.h"

using SocketId = std::uint64_t;  // never reused

// Called on the socket thread, until Dispose. Every connection and every failed attempt ends with OnClosed; an error is
// reported with OnError before.
class SocketEventHandler {
public:
    virtual ~SocketEventHandler() = default;
    virtual void OnOpened(SocketId) {}
    virtual void OnMessage(SocketId socketID, Bytes message) = 0;
    virtual void OnError(SocketId, const std::string& /*reason*/) {}
    virtual void OnClosed(SocketId socketID) = 0;
};

class SocketSession;
class WebSocket {  // the destructor calls Dispose
public:
    WebSocket(const Address& address, std::shared_ptr<SocketEventHandler> eventHandler);
    explicit WebSocket(std::shared_ptr<SocketSession> session);
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;
    WebSocket& operator=(const WebSocket&) = delete;

    SocketId Id() const;
    void Open();
    bool IsOpen() const;
    void Send(Bytes message);  // any thread; queues the message, or ignores it if the socket isn't open
    // Any thread. Doesn't wait for an event handler that is running. Handlers must therefore compare the event's id
    // with that of their current socket. If the handshake is complete, queued messages are still sent, with a limit of
    // 2 s for each.
    void Dispose();

private:
    std::shared_ptr<SocketSession> m_session;
};

// Handles a server's new socket, which can already send. Returns null to refuse it. Must not block the socket thread.
using SocketAcceptor =
    std::function<std::shared_ptr<SocketEventHandler>(const std::string& path, std::unique_ptr<WebSocket>)>;
