/*
 * Opens client connections and gives callers a WebSocket that forwards to its session. A
 * ClientSession resolves the host, tries its addresses in parallel, adds TLS for wss and then does
 * the WebSocket handshake; the completion of one step starts the next. A deadline is set anew as
 * each of these steps begins. Completion handlers own a shared pointer to the session, so it
 * outlives its pending operations.
 */
#include "io/websocket.h"

#include <list>

#include "io/files.h"
#include "io/settings.h"
#include "io/socket_session.h"

using namespace Sockets;

static constexpr std::chrono::milliseconds ATTEMPT_INTERVAL(250);  // time before another address is tried in parallel

// Limits each step of opening a connection. Slow networks need several seconds for all of them together.
static constexpr std::chrono::seconds MAX_SILENCE(5);

namespace {
class ClientSession : public StreamSession {
public:
    ClientSession(const Address& address, std::shared_ptr<ssl::context> trustedRoots, AnyStream stream,
                  std::shared_ptr<SocketEventHandler> eventHandler)
        : StreamSession(std::move(eventHandler)), m_address(address), m_trustedRoots(std::move(trustedRoots)) {
        SetStream(std::move(stream));
    }

private:
    // Needs a shared_ptr that already owns the session, so it can't be called in the constructor.
    std::shared_ptr<ClientSession> Self() { return std::static_pointer_cast<ClientSession>(shared_from_this()); }

    // Returns a completion handler that calls `next`, or ends the session if the operation has failed.
    template <class F>
    auto IfOk(F next) {
        return [self = Self(), next](Failure failure, const auto&... result) {
            // Asio also calls the handlers of cancelled operations. After the end, such a call
            // must neither start another step nor end the session again.
            if (self->m_stage == EStage::Ended) return;
            if (failure) return self->End(failure.message());
            next(*self, result...);
        };
    }
    void EndAfter(std::chrono::seconds time) {  // replaces the limit of the last step
        m_deadline.Start(time, [self = Self()] { self->End("The server takes too long"); });
    }
    void Connect() override {
        // Connecting starts from the stage New alone, so a repeated call can't begin a second
        // resolution.
        if (m_stage != EStage::New) return;
        m_stage = EStage::Connecting;
        EndAfter(HANDSHAKE_TIMEOUT);  // resolvers need more than 5 s if their first server is down
        m_resolver.async_resolve(m_address.host, std::to_string(m_address.port),
                                 IfOk([](ClientSession& self, const tcp::resolver::results_type& hostAddresses) {
                                     self.ConnectToAny(hostAddresses);
                                 }));
    }
    // Uses the first address that answers, since others may stay silent.
    void ConnectToAny(const tcp::resolver::results_type& hostAddresses) {
        EndAfter(MAX_SILENCE);
        // Copies the endpoints, because they are used one at a time, long after this handler has
        // returned.
        m_addresses.assign(hostAddresses.begin(), hostAddresses.end());
        TryNextAddress();
    }
    // Called for the first address, by the timer and after a failed attempt. With no address left
    // it does nothing, and the attempts still pending go on until one succeeds, all fail or the
    // deadline ends them.
    void TryNextAddress() {
        if (m_addresses.empty()) return;
        // The handler keeps a reference to this socket. A std::list leaves its elements in place
        // when others are added or removed; a vector would move them.
        TcpSocket& socket = m_attempts.emplace_back(SocketThread::Get().context);
        socket.async_connect(m_addresses.front(),
                             [self = Self(), &socket](Failure failure) { self->OnAttemptEnded(socket, failure); });
        m_addresses.pop_front();
        // Three silent addresses are tried at about 0, 250 and 500 ms, and none of the earlier
        // attempts is given up for a later one.
        m_attemptTimer.Start(ATTEMPT_INTERVAL, [self = Self()] { self->TryNextAddress(); });
    }
    void OnAttemptEnded(TcpSocket& socket, Failure failure) {
        // StopTrying destroys the sockets while their handlers may still be due, so `socket` can
        // refer to a destroyed object here. The list has to be checked before the reference is
        // used.
        if (m_attempts.empty()) return;  // already connected, or the session has ended
        if (!failure) {
            // The winner must be moved out before StopTrying, which destroys the list's sockets,
            // including this one. Clearing the list also closes the slower attempts.
            Transport().Socket() = std::move(socket);
            StopTrying();
            return OnConnected();
        }
        // Compares addresses in memory to find the list element that belongs to this handler.
        m_attempts.remove_if([&](const TcpSocket& attempt) { return &attempt == &socket; });
        // A refused connection leads to the next address at once, without waiting for the attempt
        // timer.
        if (!m_addresses.empty()) return TryNextAddress();
        // The session fails when no address and no attempt is left, so the reported reason is that
        // of the attempt that failed last.
        if (m_attempts.empty()) End(failure.message());
    }
    void StopTrying() {
        m_attemptTimer.Stop();
        m_addresses.clear();
        m_attempts.clear();
    }
    void OnConnected() {
        // Without this option small messages may merely be delayed, so a failure to set it doesn't
        // end the connection.
        Failure ignoredFailure;
        Transport().Socket().set_option(tcp::no_delay(true), ignoredFailure);
        TlsStream* tls = Transport().Tls();
        if (!tls) return StartHandshake();
        EndAfter(MAX_SILENCE);
        Failure ipParseFailure;
        // Parsing serves as a test for an IP address. The TLS server name extension allows host
        // names but no literal addresses, so the name is set if parsing fails.
        asio::ip::make_address(m_address.host, ipParseFailure);
        if (ipParseFailure) SSL_set_tlsext_host_name(tls->native_handle(), m_address.host.c_str());
        tls->set_verify_mode(ssl::verify_peer);
        // A chain to a trusted root proves only that the certificate is genuine. This callback
        // also demands that it was issued for the host we wanted.
        tls->set_verify_callback(ssl::host_name_verification(m_address.host));
        tls->async_handshake(ssl::stream_base::client, IfOk([](ClientSession& self) { self.StartHandshake(); }));
    }
    void StartHandshake() {
        EndAfter(MAX_SILENCE);
        // An IPv6 address needs brackets to set its colons apart from the port's: "::1" with port
        // 8080 becomes "[::1]:8080".
        const std::string host =
            m_address.host.find(':') == std::string::npos ? m_address.host : "[" + m_address.host + "]";
        m_socket->async_handshake(host + ":" + std::to_string(m_address.port), m_address.path,
                                  IfOk([](ClientSession& self) { self.OnHandshakeComplete(); }));
    }
    // The resolver and the parallel attempts belong to this class, so they are stopped here before
    // the base class closes the stream.
    void CloseTransport() override {
        m_resolver.cancel();
        StopTrying();
        StreamSession::CloseTransport();
    }

    const Address m_address;
    // Keeps the context of the TLS stream alive after TrustedRoots has replaced its cached one.
    // Null for plain connections.
    const std::shared_ptr<ssl::context> m_trustedRoots;
    tcp::resolver m_resolver{SocketThread::Get().context};
    std::deque<tcp::endpoint> m_addresses;  // not tried yet
    std::list<TcpSocket> m_attempts;
    DelayedCall m_attemptTimer{SocketThread::Get().context};
};

// Cached, because reading the system's root certificates takes longer than a frame.
std::shared_ptr<ssl::context> TrustedRoots() {
    static std::shared_ptr<ssl::context> roots;
    static std::optional<Bytes> s_trustFileContent;
    const std::string trustFile = Settings::TrustFile();
    std::optional<Bytes> content = Files::Read(trustFile);  // the practice server may have created a new certificate
    // Compares the file's content, so a certificate replaced under the same name is noticed.
    // Sessions made earlier keep their old context.
    if (roots && s_trustFileContent == content) return roots;
    s_trustFileContent = std::move(content);
    roots = std::make_shared<ssl::context>(ssl::context::tls_client);
    SSL_CTX_set_min_proto_version(roots->native_handle(), TLS1_2_VERSION);
    Failure ignoredFailure;  // without certificates the handshake fails and reports it
    roots->set_default_verify_paths(ignoredFailure);
    if (!trustFile.empty()) roots->load_verify_file(trustFile, ignoredFailure);
    return roots;
}

// The stream decides the later path: with a plain one, Tls() gives null and OnConnected goes
// straight to the WebSocket handshake.
std::shared_ptr<SocketSession> MakeClientSession(const Address& address,
                                                 std::shared_ptr<SocketEventHandler> eventHandler) {
    asio::io_context& context = SocketThread::Get().context;
    if (address.scheme != "wss")
        return std::make_shared<ClientSession>(address, nullptr, AnyStream(TcpSocket(context)),
                                               std::move(eventHandler));
    auto roots = TrustedRoots();
    return std::make_shared<ClientSession>(address, roots, AnyStream(TcpSocket(context), *roots),
                                           std::move(eventHandler));
}
}  // namespace

WebSocket::WebSocket(const Address& address, std::shared_ptr<SocketEventHandler> eventHandler)
    : m_session(MakeClientSession(address, std::move(eventHandler))) {}
WebSocket::WebSocket(std::shared_ptr<SocketSession> session) : m_session(std::move(session)) {}
WebSocket::~WebSocket() { Dispose(); }
SocketId WebSocket::Id() const { return m_session->id; }
void WebSocket::Open() { m_session->Open(); }
bool WebSocket::IsOpen() const { return m_session->IsOpen(); }
void WebSocket::Send(Bytes message) { m_session->Send(std::move(message)); }
void WebSocket::Dispose() { m_session->Dispose(); }
