#include "io/websocket.h"

#include <list>

#include "io/files.h"
#include "io/settings.h"
#include "io/socket_session.h"

using namespace Sockets;

static constexpr std::chrono::milliseconds PATIENCE(250);  // with an address, before the next one is tried beside it

namespace {
class Caller : public Link {
public:
    Caller(const Address& address, std::shared_ptr<ssl::context> trust, Wire wire, std::shared_ptr<SocketEvents> events)
        : Link(std::move(events)), m_address(address), m_trust(std::move(trust)) {
        Take(std::move(wire));
    }

private:
    std::shared_ptr<Caller> Self() { return std::static_pointer_cast<Caller>(shared_from_this()); }

    // Runs the next step, unless this one failed or the time is up.
    template <class F>
    auto Then(F next) {
        return [self = Self(), next](Failure failure, const auto&... result) {
            if (self->m_stage == EStage::Ended) return;
            if (failure) return self->End(failure.message());
            next(*self, result...);
        };
    }
    void Connect() override {
        if (m_stage != EStage::New) return;
        m_stage = EStage::Connecting;
        m_deadline.Start(HANDSHAKE_TIME, [self = Self()] { self->End("The server takes too long"); });
        m_resolver.async_resolve(
            m_address.host, std::to_string(m_address.port),
            Then([](Caller& self, const tcp::resolver::results_type& found) { self.Reach(found); }));
    }
    // The first address that answers is taken; the others may be silent.
    void Reach(const tcp::resolver::results_type& found) {
        m_addresses.assign(found.begin(), found.end());
        TryNext();
    }
    void TryNext() {
        if (m_addresses.empty()) return;
        Plain& socket = m_attempts.emplace_back(SocketThread::Get().context);
        socket.async_connect(m_addresses.front(),
                             [self = Self(), &socket](Failure failure) { self->Tried(socket, failure); });
        m_addresses.pop_front();
        m_patience.Start(PATIENCE, [self = Self()] { self->TryNext(); });
    }
    void Tried(Plain& socket, Failure failure) {
        if (m_attempts.empty()) return;  // another one was faster, or the time is up
        if (!failure) {
            Transport().Socket() = std::move(socket);
            StopTrying();
            return Reached();
        }
        m_attempts.remove_if([&](const Plain& one) { return &one == &socket; });
        if (!m_addresses.empty()) return TryNext();
        if (m_attempts.empty()) End(failure.message());
    }
    void StopTrying() {
        m_patience.Stop();
        m_addresses.clear();
        m_attempts.clear();
    }
    void Reached() {
        Failure ignored;
        Transport().Socket().set_option(tcp::no_delay(true), ignored);
        Secure* secure = Transport().Tls();
        if (!secure) return Greet();
        Failure isName;
        asio::ip::make_address(m_address.host, isName);
        if (isName) SSL_set_tlsext_host_name(secure->native_handle(), m_address.host.c_str());
        secure->set_verify_mode(ssl::verify_peer);
        secure->set_verify_callback(ssl::host_name_verification(m_address.host));
        secure->async_handshake(ssl::stream_base::client, Then([](Caller& self) { self.Greet(); }));
    }
    void Greet() {
        const std::string host =
            m_address.host.find(':') == std::string::npos ? m_address.host : "[" + m_address.host + "]";
        m_socket->async_handshake(host + ":" + std::to_string(m_address.port), m_address.path,
                                  Then([](Caller& self) { self.Begin(); }));
    }
    void Cut() override {
        m_resolver.cancel();
        StopTrying();
        Link::Cut();
    }

    const Address m_address;
    const std::shared_ptr<ssl::context> m_trust;
    tcp::resolver m_resolver{SocketThread::Get().context};
    std::deque<tcp::endpoint> m_addresses;  // not tried yet
    std::list<Plain> m_attempts;
    Deadline m_patience{SocketThread::Get().context};
};

// Reading all the system's roots takes longer than a frame.
std::shared_ptr<ssl::context> TrustedRoots() {
    static std::shared_ptr<ssl::context> roots;
    static std::optional<Bytes> s_own;
    const std::string own = Settings::TrustFile();
    std::optional<Bytes> content = Files::Read(own);  // the server may have made itself another one
    if (roots && s_own == content) return roots;
    s_own = std::move(content);
    roots = std::make_shared<ssl::context>(ssl::context::tls_client);
    SSL_CTX_set_min_proto_version(roots->native_handle(), TLS1_2_VERSION);
    Failure ignored;  // without them no server is trusted, and the handshake says so
    roots->set_default_verify_paths(ignored);
    if (!own.empty()) roots->load_verify_file(own, ignored);
    return roots;
}

std::shared_ptr<SocketSession> MakeCaller(const Address& address, std::shared_ptr<SocketEvents> events) {
    asio::io_context& context = SocketThread::Get().context;
    if (address.scheme != "wss")
        return std::make_shared<Caller>(address, nullptr, Wire(Plain(context)), std::move(events));
    auto roots = TrustedRoots();
    return std::make_shared<Caller>(address, roots, Wire(Plain(context), *roots), std::move(events));
}
}  // namespace

WebSocket::WebSocket(const Address& address, std::shared_ptr<SocketEvents> events)
    : m_session(MakeCaller(address, std::move(events))) {}
WebSocket::WebSocket(std::shared_ptr<SocketSession> accepted) : m_session(std::move(accepted)) {}
WebSocket::~WebSocket() { Dispose(); }
SocketId WebSocket::Id() const { return m_session->id; }
void WebSocket::Open() { m_session->Open(); }
bool WebSocket::IsOpen() const { return m_session->IsOpen(); }
void WebSocket::Send(Bytes message) { m_session->Send(std::move(message)); }
void WebSocket::Dispose() { m_session->Dispose(); }
