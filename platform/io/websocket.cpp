#include "io/websocket.h"

#include <openssl/ssl.h>

#include <boost/asio/connect.hpp>
#include <boost/asio/dispatch.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <future>
#include <thread>

#include "core/log.h"
#include "core/pending.h"
#include "io/settings.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace ssl = asio::ssl;
using asio::ip::tcp;
using Failure = beast::error_code;
using Plain = tcp::socket;
using Secure = beast::ssl_stream<tcp::socket>;

static constexpr std::chrono::seconds kHandshakeTime(10), kLeaveTime(2), kQuestionTime(60), kAnswerTime(600);
static constexpr std::size_t kMostMessageBytes = 4 << 20, kMostQuestionBytes = 16 << 20;

// -- plain TCP or TLS, decided while running

namespace {
// Everything above calls it with handlers of many types, which all become one: so HTTP and WebSocket are compiled once,
// and the libraries below them, too.
class Wire {
public:
    explicit Wire(Plain socket) : m_stream(std::move(socket)) {}
    Wire(Plain socket, ssl::context& context) : m_stream(std::in_place_type<Secure>, std::move(socket), context) {}
    Secure* Tls() { return std::get_if<Secure>(&m_stream); }  // null: plain
    Plain& Socket() { return Tls() ? Tls()->next_layer() : std::get<Plain>(m_stream); }
    void Close() {
        Failure ignored;
        Socket().close(ignored);
    }

    // What the libraries ask of a stream.
    using executor_type = Plain::executor_type;
    executor_type get_executor() { return Socket().get_executor(); }
    template <class Buffers, class Handler>
    void async_read_some(const Buffers& buffers, Handler&& handler) {
        asio::mutable_buffer to;
        for (auto at = asio::buffer_sequence_begin(buffers); at != asio::buffer_sequence_end(buffers); ++at)
            if (to.size() == 0) to = *at;
        Read(to, Done(std::forward<Handler>(handler)));
    }
    template <class Buffers, class Handler>
    void async_write_some(const Buffers& buffers, Handler&& handler) {
        Pieces from;  // the rest is asked for again
        std::size_t count = 0;
        for (auto at = asio::buffer_sequence_begin(buffers); at != asio::buffer_sequence_end(buffers); ++at)
            if (const asio::const_buffer piece = *at; piece.size() > 0 && count < from.size()) from[count++] = piece;
        Write(from, Done(std::forward<Handler>(handler)));
    }
    template <class Handler>
    friend void async_teardown(beast::role_type role, Wire& wire, Handler&& handler) {
        wire.End(role, Done([handler = std::forward<Handler>(handler)](Failure failure, std::size_t) mutable {
                     handler(failure);
                 }));
    }
    friend void beast_close_socket(Wire& wire) { wire.Close(); }

private:
    using Pieces = std::array<asio::const_buffer, 16>;
    class Done {
    public:
        template <class Handler>
        requires(!std::is_same_v<std::decay_t<Handler>, Done>) explicit Done(Handler&& handler)
            : m_handler(std::make_shared<std::decay_t<Handler>>(std::forward<Handler>(handler))),
              m_call([](void* held, Failure failure, std::size_t count) {
                  (*static_cast<std::decay_t<Handler>*>(held))(failure, count);
              }) {}
        void operator()(Failure failure, std::size_t count = 0) const { m_call(m_handler.get(), failure, count); }

    private:
        std::shared_ptr<void> m_handler;
        void (*m_call)(void*, Failure, std::size_t);
    };
    void Read(asio::mutable_buffer to, Done done) {
        Tls() ? Tls()->async_read_some(to, std::move(done)) : Socket().async_read_some(to, std::move(done));
    }
    void Write(const Pieces& from, Done done) {
        Tls() ? Tls()->async_write_some(from, std::move(done)) : Socket().async_write_some(from, std::move(done));
    }
    void End(beast::role_type role, Done done) {
        using beast::websocket::async_teardown;
        Tls() ? async_teardown(role, *Tls(), std::move(done)) : async_teardown(role, Socket(), std::move(done));
    }
    std::variant<Plain, Secure> m_stream;
};
}  // namespace

// -- the one thread that serves all sockets
namespace {
// That thread may outlive main, so OpenSSL must not take itself apart meanwhile. Its first use decides: this is it.
[[gnu::constructor(101)]] void KeepOpenSsl() { OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr); }

class SocketThread {
public:
    static SocketThread& Get() {
        static SocketThread& one = *new SocketThread;  // may outlive main
        return one;
    }
    asio::io_context context{1};
    std::atomic<int> leaving{0};  // disposed, with messages still to go

private:
    SocketThread() {
        Intake::OnClose([this] { Close(); });
        std::promise<void> ended;
        m_ended = ended.get_future();
        std::thread([this, ended = std::move(ended)]() mutable {
            while (!context.stopped()) Guard([this] { context.run(); });
            ended.set_value();
        }).detach();
    }
    void Close() {  // what was queued may still leave
        for (int i = 0; i < 200 && leaving > 0; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
        context.stop();
        m_ended.wait_for(std::chrono::seconds(3));
    }
    asio::executor_work_guard<asio::io_context::executor_type> m_work{context.get_executor()};
    std::future<void> m_ended;
};

// Closes a socket that takes too long.
class Deadline {
public:
    explicit Deadline(asio::io_context& context) : m_timer(context) {}
    template <class F>
    void Start(std::chrono::steady_clock::duration time, F expire) {
        m_timer.expires_after(time);
        m_timer.async_wait([expire = std::move(expire)](Failure failure) {
            if (!failure) expire();
        });
    }
    void Stop() { m_timer.cancel(); }

private:
    asio::steady_timer m_timer;
};
}  // namespace

// -- one connection
class SocketSession : public std::enable_shared_from_this<SocketSession> {
public:
    explicit SocketSession(std::shared_ptr<SocketEvents> events) : m_events(std::move(events)) {}
    virtual ~SocketSession() = default;

    const SocketId id = ++s_lastId;

    void Open() { Post(&SocketSession::Connect); }
    bool IsOpen() const { return m_isOpen && !m_isDisposed; }
    void Send(Bytes message) {
        if (!IsOpen()) return;
        {
            const std::lock_guard lock(m_mutex);
            m_queue.push_back(std::move(message));
            if (m_isBusy) return;
            m_isBusy = true;
        }
        Post(&SocketSession::WriteNext);
    }
    void Dispose() {
        if (m_isDisposed.exchange(true)) return;
        ++SocketThread::Get().leaving;
        Post(&SocketSession::Leave);
    }

protected:
    // All below belongs to the socket thread.
    virtual void Connect() = 0;
    virtual void Write(const Bytes& message) = 0;
    virtual void SayGoodbye() = 0;
    virtual void Cut() = 0;

    void Post(void (SocketSession::*step)()) {
        asio::dispatch(SocketThread::Get().context, [self = shared_from_this(), step] { (*self.*step)(); });
    }
    // No event begins once the socket is disposed.
    template <class F>
    void Tell(F event) {
        const std::shared_ptr<SocketEvents> events = m_events;
        if (events && !m_isDisposed) Guard([&] { event(*events); });
    }
    void Started() {
        m_isReady = m_isOpen = true;
        Tell([this](SocketEvents& events) { events.OnOpened(id); });
        WriteNext();
    }
    void WriteNext() {
        if (!m_isReady || m_isWriting) return;
        if (m_leaving.empty()) {
            const std::lock_guard lock(m_mutex);
            m_leaving.swap(m_queue);
            m_isBusy = !m_leaving.empty();
        }
        if (!m_leaving.empty()) {
            m_isWriting = true;
            Write(m_leaving.front());
        } else if (m_isDisposed && !std::exchange(m_isGone, true)) {
            SayGoodbye();
        }
    }
    void Written(const Failure& failure) {
        m_isWriting = false;
        const bool isLeaving = failure == beast::websocket::error::closed || failure == asio::error::operation_aborted;
        if (failure) return End(isLeaving ? "" : failure.message());
        m_leaving.pop_front();
        if (m_isLeaving) LimitLeaving();
        WriteNext();
    }
    void Leave() {
        m_isLeaving = true;
        if (m_isEnded) return Left();
        m_events = nullptr;
        if (!m_isReady) return End("");
        LimitLeaving();
        WriteNext();
    }
    void LimitLeaving() {  // anew with each message: a slow line still gets them all
        m_deadline.Start(kLeaveTime, [self = shared_from_this()] { self->End(""); });
    }
    void Left() {
        if (std::exchange(m_isLeaving, false)) --SocketThread::Get().leaving;
    }
    void End(const std::string& reason) {
        if (std::exchange(m_isEnded, true)) return;
        m_isOpen = false;
        m_deadline.Stop();
        Cut();
        if (!reason.empty()) Tell([&](SocketEvents& events) { events.OnError(id, reason); });
        Tell([this](SocketEvents& events) { events.OnClosed(id); });
        m_events = nullptr;
        Left();
    }

    std::shared_ptr<SocketEvents> m_events;
    Deadline m_deadline{SocketThread::Get().context};
    bool m_isEnded = false;
    std::atomic<bool> m_isOpen{false};

private:
    static inline std::atomic<SocketId> s_lastId{0};

    std::deque<Bytes> m_leaving;  // taken from the queue in one go
    bool m_isReady = false, m_isWriting = false, m_isGone = false, m_isLeaving = false;

    std::atomic<bool> m_isDisposed{false};
    std::mutex m_mutex;
    std::deque<Bytes> m_queue;
    bool m_isBusy = false;  // somebody empties the queue
};

namespace {
class Link : public SocketSession {
public:
    using SocketSession::SocketSession;

protected:
    std::shared_ptr<Link> Self() { return std::static_pointer_cast<Link>(shared_from_this()); }
    Wire& Transport() { return m_socket->next_layer(); }
    void Take(Wire wire) {
        m_socket.emplace(std::move(wire));
        m_socket->binary(true);
        m_socket->auto_fragment(false);
        m_socket->read_message_max(kMostMessageBytes);
    }
    void Begin() {
        m_deadline.Stop();
        Started();
        ReadNext();
    }
    void ReadNext() {
        m_socket->async_read(m_arrived, [self = Self()](Failure failure, std::size_t) {
            if (failure == beast::websocket::error::closed) return self->End("");
            if (failure) return self->End(failure.message());
            self->Arrived();
        });
    }
    void Arrived() {
        if (m_socket->got_binary()) {
            const auto* data = static_cast<const std::uint8_t*>(m_arrived.data().data());
            Tell([&](SocketEvents& events) { events.OnMessage(id, Bytes(data, data + m_arrived.size())); });
        }
        m_arrived.clear();
        if (!m_isEnded) ReadNext();
    }
    void Write(const Bytes& message) override {
        m_socket->async_write(asio::buffer(message),
                              [self = Self()](Failure failure, std::size_t) { self->Written(failure); });
    }
    void SayGoodbye() override {
        m_socket->async_close(beast::websocket::close_code::normal, [self = Self()](Failure) { self->End(""); });
    }
    void Cut() override {
        if (m_socket) Transport().Close();
    }

    std::optional<beast::websocket::stream<Wire, false>> m_socket;  // never compresses
    beast::flat_buffer m_arrived;
};

// -- the client's end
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
            if (self->m_isEnded) return;
            if (failure) return self->End(failure.message());
            next(*self, result...);
        };
    }
    void Connect() override {
        if (m_isEnded || std::exchange(m_isAsked, true)) return;
        m_deadline.Start(kHandshakeTime, [self = Self()] { self->End("The server takes too long"); });
        m_resolver.async_resolve(
            m_address.host, std::to_string(m_address.port),
            Then([](Caller& self, const tcp::resolver::results_type& found) { self.Reach(found); }));
    }
    void Reach(const tcp::resolver::results_type& found) {
        asio::async_connect(Transport().Socket(), found, Then([](Caller& self, const auto&) { self.Reached(); }));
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
        Link::Cut();
    }

    const Address m_address;
    const std::shared_ptr<ssl::context> m_trust;
    tcp::resolver m_resolver{SocketThread::Get().context};
    bool m_isAsked = false;
};

std::shared_ptr<ssl::context> TrustedRoots() {
    auto roots = std::make_shared<ssl::context>(ssl::context::tls_client);
    SSL_CTX_set_min_proto_version(roots->native_handle(), TLS1_2_VERSION);
    Failure ignored;  // without them no server is trusted, and the handshake says so
    roots->set_default_verify_paths(ignored);
    if (const std::string own = Settings::TrustFile(); !own.empty()) roots->load_verify_file(own, ignored);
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

// -- the server's end
class SocketListener : public std::enable_shared_from_this<SocketListener> {
public:
    SocketListener(const WebServer::Options& options, WebServer::Answer answer, WebServer::Accept accept)
        : m_answer(std::move(answer)), m_accept(std::move(accept)) {
        if (!options.certificate.empty()) {
            m_secret.emplace(ssl::context::tls_server);
            SSL_CTX_set_min_proto_version(m_secret->native_handle(), TLS1_2_VERSION);
            m_secret->use_certificate_chain_file(options.certificate);
            m_secret->use_private_key_file(options.key, ssl::context::pem);
        }
        const tcp::endpoint place(asio::ip::make_address(options.host), std::uint16_t(options.port));
        m_acceptor.open(place.protocol());
        m_acceptor.set_option(tcp::acceptor::reuse_address(true));
        m_acceptor.bind(place);
        m_acceptor.listen();
        port = m_acceptor.local_endpoint().port();
    }
    int port = 0;

    void Listen();
    void Close() {
        shutdown(m_acceptor.native_handle(), SHUT_RDWR);  // the port is free when this returns
        const std::lock_guard lock(m_calling);
        m_isClosed = true;
        asio::post(SocketThread::Get().context, [self = shared_from_this()] {
            Failure ignored;
            self->m_acceptor.close(ignored);
            for (const auto& one : std::exchange(self->m_visitors, {})) one.second();
        });
        for (const auto& one : std::exchange(m_sessions, {}))
            if (const auto session = one.lock()) session->Dispose();
    }

    // What the owner gave runs under a lock, so that nothing of his is called once he has closed.
    HttpAnswer Ask(const HttpRequest& request) {
        const std::lock_guard lock(m_calling);
        HttpAnswer answer{"The server is closed", 503};
        if (m_isClosed) return answer;
        answer = {"The answer failed", 500};
        Guard([&] { answer = m_answer(request); });
        return answer;
    }
    // Nothing refuses the visitor.
    std::shared_ptr<SocketEvents> Admit(const std::string& path, const std::shared_ptr<SocketSession>& session) {
        const std::lock_guard lock(m_calling);
        std::shared_ptr<SocketEvents> events;
        if (!m_isClosed && m_accept) Guard([&] { events = m_accept(path, std::make_unique<WebSocket>(session)); });
        std::erase_if(m_sessions, [](const auto& one) { return one.expired(); });
        if (events) m_sessions.push_back(session);
        return events;
    }
    void Remember(const void* visitor, std::function<void()> cut) { m_visitors[visitor] = std::move(cut); }
    void Forget(const void* visitor) { m_visitors.erase(visitor); }

private:
    tcp::acceptor m_acceptor{SocketThread::Get().context};
    Deadline m_pause{SocketThread::Get().context};
    std::optional<ssl::context> m_secret;
    std::map<const void*, std::function<void()>> m_visitors;  // socket thread: connections that ask

    std::recursive_mutex m_calling;  // a handler may close the server
    bool m_isClosed = false;
    std::vector<std::weak_ptr<SocketSession>> m_sessions;
    const WebServer::Answer m_answer;
    const WebServer::Accept m_accept;
};

namespace {
class Guest : public Link {
public:
    Guest() : Link(nullptr) { m_isOpen = true; }  // what is sent at once waits for the handshake
    template <class Question>
    void Enter(Wire wire, const Question& question, std::shared_ptr<SocketEvents> events) {
        if (m_isEnded) return;
        m_events = std::move(events);
        Take(std::move(wire));
        const auto self = std::static_pointer_cast<Guest>(shared_from_this());
        m_deadline.Start(kHandshakeTime, [self] { self->End("The client takes too long"); });
        m_socket->async_accept(question, [self](Failure failure) {
            if (!self->m_isEnded) failure ? self->End(failure.message()) : self->Begin();
        });
    }
    void Refuse() { End(""); }

private:
    void Connect() override {}
};

// One that has come in and asks: for pages, one after the other, or to become a WebSocket.
class Visitor : public std::enable_shared_from_this<Visitor> {
public:
    Visitor(Wire wire, std::shared_ptr<SocketListener> server) : m_wire(std::move(wire)), m_server(std::move(server)) {}

    void Start() {
        m_server->Remember(this, [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->Cut();
        });
        if (!m_wire.Tls()) return ReadNext();
        Limit(kHandshakeTime);
        m_wire.Tls()->async_handshake(ssl::stream_base::server, [self = shared_from_this()](Failure failure) {
            failure ? self->End() : self->ReadNext();
        });
    }

private:
    void Limit(std::chrono::seconds time) {
        m_deadline.Start(time, [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->Cut();
        });
    }
    void Cut() { m_wire.Close(); }
    void End() {
        m_deadline.Stop();
        m_server->Forget(this);
        Cut();
    }
    void ReadNext() {
        Limit(kQuestionTime);
        m_question.emplace();
        m_question->body_limit(kMostQuestionBytes);
        http::async_read(m_wire, m_arrived, *m_question, [self = shared_from_this()](Failure failure, std::size_t) {
            if (failure) return self->End();
            beast::websocket::is_upgrade(self->m_question->get()) ? self->Upgrade() : self->Answer();
        });
    }
    void Answer() {
        auto& question = m_question->get();
        HttpRequest request;
        request.address = std::string(question.target());
        for (const auto& field : question) request.headers.emplace_back(field.name_string(), field.value());
        if (question.method() == http::verb::post) request.body = std::move(question.body());
        const bool isKnown = request.body || question.method() == http::verb::get;
        Reply(isKnown ? m_server->Ask(request) : HttpAnswer{"Only GET and POST", 405});
    }
    void Reply(HttpAnswer answer) {
        const int status = answer.status ? answer.status : answer.error.empty() ? 200 : 500;
        m_answer = {http::int_to_status(unsigned(status)), m_question->get().version()};
        m_answer.body() = std::move(answer.body);
        m_answer.keep_alive(m_question->get().keep_alive());
        m_answer.prepare_payload();
        Limit(kAnswerTime);
        http::async_write(m_wire, m_answer, [self = shared_from_this()](Failure failure, std::size_t) {
            failure || !self->m_answer.keep_alive() ? self->End() : self->ReadNext();
        });
    }
    void Upgrade() {
        const auto& question = m_question->get();
        const auto guest = std::make_shared<Guest>();
        if (auto events = m_server->Admit(std::string(question.target()), guest)) {
            m_deadline.Stop();
            m_server->Forget(this);
            guest->Enter(std::move(m_wire), question, std::move(events));
        } else {
            guest->Refuse();
            Reply({"No such socket", 404});
        }
    }

    Wire m_wire;
    const std::shared_ptr<SocketListener> m_server;
    Deadline m_deadline{SocketThread::Get().context};
    beast::flat_buffer m_arrived;
    std::optional<http::request_parser<http::vector_body<std::uint8_t>>> m_question;
    http::response<http::vector_body<std::uint8_t>> m_answer;
};
}  // namespace

void SocketListener::Listen() {
    m_acceptor.async_accept([self = shared_from_this()](Failure failure, tcp::socket socket) {
        if (!self->m_acceptor.is_open()) return;
        if (failure) {  // too many open files, for one: better a pause than a busy loop
            self->m_pause.Start(std::chrono::milliseconds(100), [self] { self->Listen(); });
            return;
        }
        socket.set_option(tcp::no_delay(true), failure);
        if (self->m_secret)
            std::make_shared<Visitor>(Wire(std::move(socket), *self->m_secret), self)->Start();
        else
            std::make_shared<Visitor>(Wire(std::move(socket)), self)->Start();
        self->Listen();
    });
}

WebServer::WebServer(const Options& options, Answer answer, Accept accept)
    : m_listener(std::make_shared<SocketListener>(options, std::move(answer), std::move(accept))) {
    asio::post(SocketThread::Get().context, [listener = m_listener] { listener->Listen(); });
}
WebServer::~WebServer() { m_listener->Close(); }
int WebServer::Port() const { return m_listener->port; }
