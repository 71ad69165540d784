#include "server/web_server.h"

#include <boost/beast/http.hpp>
#include <map>

#include "io/socket_session.h"

using namespace Sockets;
namespace http = beast::http;

static constexpr std::chrono::seconds QUESTION_TIME(60), ANSWER_TIME(600);
static constexpr std::size_t MOST_QUESTION_BYTES = 16 << 20;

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
        const tcp::endpoint endpoint(asio::ip::make_address(options.host), std::uint16_t(options.port));
        m_acceptor.open(endpoint.protocol());
        m_acceptor.set_option(tcp::acceptor::reuse_address(true));
        m_acceptor.bind(endpoint);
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
        LogExceptions([&] { answer = m_answer(request); });
        return answer;
    }
    // Nothing refuses the visitor.
    std::shared_ptr<SocketEvents> Admit(const std::string& path, const std::shared_ptr<SocketSession>& session) {
        const std::lock_guard lock(m_calling);
        std::shared_ptr<SocketEvents> events;
        if (!m_isClosed && m_accept)
            LogExceptions([&] { events = m_accept(path, std::make_unique<WebSocket>(session)); });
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
    Guest() : Link(nullptr) { m_stage = EStage::Awaited; }
    template <class Question>
    void Enter(Wire wire, const Question& question, std::shared_ptr<SocketEvents> events) {
        if (m_stage == EStage::Ended) return;
        m_events = std::move(events);
        Take(std::move(wire));
        const auto self = std::static_pointer_cast<Guest>(shared_from_this());
        m_deadline.Start(HANDSHAKE_TIME, [self] { self->End("The client takes too long"); });
        m_socket->async_accept(question, [self](Failure failure) {
            if (self->m_stage == EStage::Ended) return;
            if (failure)
                self->End(failure.message());
            else
                self->Begin();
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
        Limit(HANDSHAKE_TIME);
        m_wire.Tls()->async_handshake(ssl::stream_base::server, [self = shared_from_this()](Failure failure) {
            if (failure)
                self->End();
            else
                self->ReadNext();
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
        Limit(QUESTION_TIME);
        m_question.emplace();
        m_question->body_limit(MOST_QUESTION_BYTES);
        http::async_read(m_wire, m_arrived, *m_question, [self = shared_from_this()](Failure failure, std::size_t) {
            if (failure) return self->End();
            if (beast::websocket::is_upgrade(self->m_question->get()))
                self->Upgrade();
            else
                self->Answer();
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
        Limit(ANSWER_TIME);
        http::async_write(m_wire, m_answer, [self = shared_from_this()](Failure failure, std::size_t) {
            if (failure || !self->m_answer.keep_alive())
                self->End();
            else
                self->ReadNext();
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
