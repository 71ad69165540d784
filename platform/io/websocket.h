// One end of a WebSocket. Binary messages, over TLS where the address asks for it.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "core/bytes.h"
#include "io/http.h"

using SocketId = std::uint64_t;  // never reused

// Called on the socket thread. An open connection that ends gives OnClosed; an attempt that fails gives OnError, then
// OnClosed.
class SocketEvents {
public:
    virtual ~SocketEvents() = default;
    virtual void OnOpened(SocketId) {}
    virtual void OnMessage(SocketId socket, Bytes message) = 0;
    virtual void OnError(SocketId, const std::string& /*reason*/) {}
    virtual void OnClosed(SocketId socket) = 0;
};

class SocketSession;
class WebSocket {  // the destructor disposes
public:
    WebSocket(const Address& address, std::shared_ptr<SocketEvents> events);
    explicit WebSocket(std::shared_ptr<SocketSession> accepted);
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;
    WebSocket& operator=(const WebSocket&) = delete;

    SocketId Id() const;
    void Open();
    bool IsOpen() const;
    void Send(Bytes message);  // any thread; only queues, and does nothing on a socket that is not open
    // Any thread. Never waits for the socket thread: no event begins afterwards, but one that runs may still finish, so
    // a receiver compares the id with that of its current socket. Queued messages still leave, each within 2 s.
    void Dispose();

private:
    std::shared_ptr<SocketSession> m_session;
};

// What a server does with a socket that comes in, open already: none refuses it. On the socket thread; must not block.
using SocketAccept = std::function<std::shared_ptr<SocketEvents>(const std::string& path, std::unique_ptr<WebSocket>)>;
