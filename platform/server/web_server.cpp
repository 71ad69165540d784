/*
 * Runs an HTTP and WebSocket server on the shared socket thread. The WebServer constructor binds
 * the port and posts Listen, which accepts sockets one by one and gives each to an HttpConnection.
 * That connection reads a request, gets the reply from SocketListener::Answer, writes it, and
 * reads again while the client keeps the connection alive. An upgrade request goes through Admit
 * instead; if it is accepted, the stream moves to a ServerSession. Close may come from another
 * thread, so m_callMutex guards the closed flag, the session list and the owner's handlers, while
 * m_connections stays on the socket thread.
 */
#include "server/web_server.h"

#include <boost/beast/http.hpp>
#include <map>

#include "io/socket_session.h"

using namespace Sockets;
namespace http = beast::http;

// The request limit also covers the idle wait between two requests on a kept connection, since
// ReadNext starts it before the first byte arrives.
static constexpr std::chrono::seconds REQUEST_TIMEOUT(60), RESPONSE_TIMEOUT(600);

class SocketListener : public std::enable_shared_from_this<SocketListener> {
public:
    SocketListener(const WebServer::Options& options, WebServer::Handler handler, WebServer::Acceptor accept)
        : maxRequestBytes(options.maxRequestBytes),
          m_requestHandler(std::move(handler)),
          m_acceptSocket(std::move(accept)) {
        if (!options.certificate.empty()) {
            m_tls.emplace(ssl::context::tls_server);
            SSL_CTX_set_min_proto_version(m_tls->native_handle(), TLS1_2_VERSION);
            m_tls->use_certificate_chain_file(options.certificate);
            m_tls->use_private_key_file(options.key, ssl::context::pem);
        }
        const tcp::endpoint endpoint(asio::ip::make_address(options.host), std::uint16_t(options.port));
        m_acceptor.open(endpoint.protocol());
        // Lets a restarted server bind the port while old connections on it are still in the
        // TIME_WAIT state.
        m_acceptor.set_option(tcp::acceptor::reuse_address(true));
        m_acceptor.bind(endpoint);
        m_acceptor.listen();
        // With port 0 the system chooses the number, so the real one is known only after bind.
        port = m_acceptor.local_endpoint().port();
    }
    int port = 0;
    const std::size_t maxRequestBytes;

    void Listen();
    // The lock makes this wait for a handler that is running on another thread. The posted
    // function holds a shared pointer, so the listener outlives its WebServer at least until the
    // acceptor is closed.
    void Close() {
        shutdown(m_acceptor.native_handle(), SHUT_RDWR);  // frees the port before this function returns
        const std::lock_guard lock(m_callMutex);
        m_isClosed = true;
        asio::post(SocketThread::Get().context, [self = shared_from_this()] {
            Failure ignoredFailure;
            self->m_acceptor.close(ignoredFailure);
            // The map is emptied before the loop, since stopping a connection can lead to
            // Unregister, which would otherwise erase entries during the iteration.
            for (const auto& [connection, stop] : std::exchange(self->m_connections, {})) stop();
        });
        for (const auto& weakSession : std::exchange(m_sessions, {}))
            if (const auto session = weakSession.lock()) session->Dispose();
    }

    // The owner's handlers run under a lock, so that none is called after Close.
    HttpResponse Answer(const HttpRequest& request) {
        const std::lock_guard lock(m_callMutex);
        HttpResponse answer{"The server is closed", 503};
        if (m_isClosed) return answer;
        answer = {"The answer failed", 500};
        // If the handler throws, nothing is assigned and the 500 from the line above remains the
        // answer.
        LogExceptions([&] { answer = m_requestHandler(request); });
        return answer;
    }
    // Returns null if the server refuses the socket.
    std::shared_ptr<SocketEventHandler> Admit(const std::string& path, const std::shared_ptr<SocketSession>& session) {
        const std::lock_guard lock(m_callMutex);
        std::shared_ptr<SocketEventHandler> eventHandler;
        if (!m_isClosed && m_acceptSocket)
            LogExceptions([&] { eventHandler = m_acceptSocket(path, std::make_unique<WebSocket>(session)); });
        // Sessions are held weakly, so ended ones leave expired entries behind. Dropping them at
        // each admission keeps the list from growing with every socket ever opened.
        std::erase_if(m_sessions, [](const auto& entry) { return entry.expired(); });
        if (eventHandler) m_sessions.push_back(session);
        return eventHandler;
    }
    void Register(const void* connection, std::function<void()> stop) { m_connections[connection] = std::move(stop); }
    void Unregister(const void* connection) { m_connections.erase(connection); }

private:
    tcp::acceptor m_acceptor{SocketThread::Get().context};
    DelayedCall m_retryTimer{SocketThread::Get().context};
    std::optional<ssl::context> m_tls;
    std::map<const void*, std::function<void()>> m_connections;  // functions that close them; used on the socket thread

    std::recursive_mutex m_callMutex;  // recursive, since a handler may close the server
    bool m_isClosed = false;
    std::vector<std::weak_ptr<SocketSession>> m_sessions;
    const WebServer::Handler m_requestHandler;
    const WebServer::Acceptor m_acceptSocket;
};

namespace {
class ServerSession : public StreamSession {
public:
    ServerSession() : StreamSession(nullptr) { m_stage = EStage::Accepted; }
    template <class Message>
    void Accept(AnyStream stream, const Message& message, std::shared_ptr<SocketEventHandler> eventHandler,
                std::size_t maxMessageBytes) {
        // The acceptor gets the WebSocket before this call, so the session may already have ended
        // by now.
        if (m_stage == EStage::Ended) return;
        m_eventHandler = std::move(eventHandler);
        SetStream(std::move(stream));
        m_socket->read_message_max(maxMessageBytes);
        const auto self = std::static_pointer_cast<ServerSession>(shared_from_this());
        m_deadline.Start(HANDSHAKE_TIMEOUT, [self] { self->End("The client takes too long"); });
        m_socket->async_accept(message, [self](Failure failure) {
            if (self->m_stage == EStage::Ended) return;
            if (failure)
                self->End(failure.message());
            else
                self->OnHandshakeComplete();
        });
    }
    void Refuse() { End(""); }

private:
    void Connect() override {}
};

// An incoming connection. It answers HTTP requests one after the other, until one turns it into a WebSocket.
class HttpConnection : public std::enable_shared_from_this<HttpConnection> {
public:
    HttpConnection(AnyStream stream, std::shared_ptr<SocketListener> server)
        : m_stream(std::move(stream)), m_server(std::move(server)) {}

    void Start() {
        // The map holds a weak pointer, so that registration alone doesn't keep a connection
        // alive; the pending operations do that. This can't move to the constructor, because
        // weak_from_this needs an existing shared owner.
        m_server->Register(this, [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->Close();
        });
        if (!m_stream.Tls()) return ReadNext();
        CloseAfter(HANDSHAKE_TIMEOUT);
        m_stream.Tls()->async_handshake(ssl::stream_base::server, [self = shared_from_this()](Failure failure) {
            if (failure)
                self->End();
            else
                self->ReadNext();
        });
    }

private:
    void CloseAfter(std::chrono::seconds time) {
        m_deadline.Start(time, [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->Close();
        });
    }
    // Leaves the connection registered. The pending handshake, read or write fails once the stream
    // is closed, and its handler then calls End, which cleans up.
    void Close() { m_stream.Close(); }
    void End() {
        m_deadline.Stop();
        m_server->Unregister(this);
        Close();
    }
    void ReadNext() {
        CloseAfter(REQUEST_TIMEOUT);
        // A Beast parser handles a single message, so each request needs a new one. The read
        // buffer is kept, because it may already hold the start of the next request.
        m_parser.emplace();
        m_parser->body_limit(m_server->maxRequestBytes);
        http::async_read(m_stream, m_readBuffer, *m_parser, [self = shared_from_this()](Failure failure, std::size_t) {
            if (failure) return self->End();
            if (beast::websocket::is_upgrade(self->m_parser->get()))
                self->UpgradeToWebSocket();
            else
                self->Answer();
        });
    }
    void Answer() {
        auto& message = m_parser->get();
        HttpRequest request;
        request.address = std::string(message.target());
        for (const auto& field : message) request.headers.emplace_back(field.name_string(), field.value());
        // A POST with an empty body still sets the optional body and so counts as supported. A PUT
        // leaves it unset and gets 405.
        if (message.method() == http::verb::post) request.body = std::move(message.body());
        const bool isMethodSupported = request.body || message.method() == http::verb::get;
        Reply(isMethodSupported ? m_server->Answer(request) : HttpResponse{"Only GET and POST", 405});
    }
    void Reply(HttpResponse answer) {
        // A status of 0 means that the handler chose none: without an error text it becomes 200,
        // with one 500. A given status such as 404 is used as it is.
        const int status = answer.status ? answer.status : answer.error.empty() ? 200 : 500;
        m_answer = {http::int_to_status(unsigned(status)), m_parser->get().version()};
        m_answer.body() = std::move(answer.body);
        m_answer.keep_alive(m_parser->get().keep_alive());
        // Derives the Content-Length header from the body, so the body has to be in place before
        // this call.
        m_answer.prepare_payload();
        CloseAfter(RESPONSE_TIMEOUT);
        // The write continues after Reply returns, so the message is a member and the handler
        // keeps the connection alive.
        http::async_write(m_stream, m_answer, [self = shared_from_this()](Failure failure, std::size_t) {
            if (failure || !self->m_answer.keep_alive())
                self->End();
            else
                self->ReadNext();
        });
    }
    void UpgradeToWebSocket() {
        const auto& message = m_parser->get();
        const auto session = std::make_shared<ServerSession>();
        if (auto eventHandler = m_server->Admit(std::string(message.target()), session)) {
            // The stream is about to move to the session, so neither the deadline nor the listener
            // may close it through this object any more. No new operation is started here, so the
            // connection is destroyed once the read handler finishes.
            m_deadline.Stop();
            m_server->Unregister(this);
            session->Accept(std::move(m_stream), message, std::move(eventHandler), m_server->maxRequestBytes);
        } else {
            session->Refuse();
            Reply({"No such socket", 404});
        }
    }

    AnyStream m_stream;
    const std::shared_ptr<SocketListener> m_server;
    DelayedCall m_deadline{SocketThread::Get().context};
    beast::flat_buffer m_readBuffer;
    std::optional<http::request_parser<http::vector_body<std::uint8_t>>> m_parser;
    http::response<http::vector_body<std::uint8_t>> m_answer;
};
}  // namespace

void SocketListener::Listen() {
    m_acceptor.async_accept([self = shared_from_this()](Failure failure, tcp::socket socket) {
        // Returning without another accept drops this reference to the listener. After Close, a
        // retry that is still waiting ends here too, since accepting on a closed acceptor fails.
        if (!self->m_acceptor.is_open()) return;
        if (failure) {  // such as too many open files: a pause avoids a busy loop
            self->m_retryTimer.Start(std::chrono::milliseconds(100), [self] { self->Listen(); });
            return;
        }
        socket.set_option(tcp::no_delay(true), failure);
        if (self->m_tls)
            std::make_shared<HttpConnection>(AnyStream(std::move(socket), *self->m_tls), self)->Start();
        else
            std::make_shared<HttpConnection>(AnyStream(std::move(socket)), self)->Start();
        self->Listen();
    });
}

WebServer::WebServer(const Options& options, Handler handler, Acceptor accept)
    : m_listener(std::make_shared<SocketListener>(options, std::move(handler), std::move(accept))) {
    // Listen calls shared_from_this, so it has to wait until make_shared has finished and can't be
    // part of the listener's constructor. Clients can connect even before it runs, as the port is
    // already listening.
    asio::post(SocketThread::Get().context, [listener = m_listener] { listener->Listen(); });
}
WebServer::~WebServer() { m_listener->Close(); }
int WebServer::Port() const { return m_listener->port; }
