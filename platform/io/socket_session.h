// What both ends of a WebSocket share. Only their sources include it.
#pragma once
#include <openssl/ssl.h>

#include <array>
#include <atomic>
#include <boost/asio/dispatch.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <chrono>
#include <deque>
#include <future>
#include <mutex>
#include <optional>
#include <variant>

#include "core/log.h"
#include "io/websocket.h"

namespace Sockets {
namespace asio = boost::asio;
namespace beast = boost::beast;
namespace ssl = asio::ssl;
using asio::ip::tcp;
using Failure = beast::error_code;
using Plain = tcp::socket;
using Secure = beast::ssl_stream<tcp::socket>;

inline constexpr std::chrono::seconds HANDSHAKE_TIME(10);

// -- plain TCP or TLS, decided while running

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
    void Read(asio::mutable_buffer to, Done done);
    void Write(const Pieces& from, Done done);
    void End(beast::role_type role, Done done);
    std::variant<Plain, Secure> m_stream;
};

class SocketThread {  // the one that serves all sockets
public:
    static SocketThread& Get();
    asio::io_context context{1};
    std::atomic<int> leaving{0};  // disposed, with messages still to go

private:
    SocketThread();
    void Close();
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
}  // namespace Sockets

// -- one connection
class SocketSession : public std::enable_shared_from_this<SocketSession> {
public:
    explicit SocketSession(std::shared_ptr<SocketEvents> events) : m_events(std::move(events)) {}
    virtual ~SocketSession() = default;

    const SocketId id = ++s_lastId;

    void Open() { Post(&SocketSession::Connect); }
    bool IsOpen() const;
    void Send(Bytes message);
    void Dispose();

protected:
    // In this order; some skip a few.
    enum class EStage {
        New,
        Connecting,
        Awaited,  // a server's end: messages may be sent already, and leave once the client has been greeted
        Open,
        Leaving,  // disposed; queued messages still leave
        Parting,  // they have, and the other end is told
        Ended
    };

    // All below belongs to the socket thread.
    virtual void Connect() = 0;
    virtual void Write(const Bytes& message) = 0;
    virtual void SayGoodbye() = 0;
    virtual void Cut() = 0;

    void Post(void (SocketSession::*step)());
    // No event begins once the socket is disposed.
    template <class F>
    void Tell(F event) {
        const std::shared_ptr<SocketEvents> events = m_events;
        if (events && !m_isDisposed) LogExceptions([&] { event(*events); });
    }
    void Started();
    void WriteNext();
    void Written(const Sockets::Failure& failure);
    void Leave();
    void LimitLeaving();  // anew with each message: a slow line still gets them all
    void End(const std::string& reason);

    std::shared_ptr<SocketEvents> m_events;
    Sockets::Deadline m_deadline{Sockets::SocketThread::Get().context};
    std::atomic<EStage> m_stage{EStage::New};  // others may read it

private:
    static inline std::atomic<SocketId> s_lastId{0};

    std::deque<Bytes> m_leaving;  // taken from the queue in one go; the first one is being written
    std::atomic<bool> m_isDisposed{false};
    std::mutex m_mutex;
    std::deque<Bytes> m_queue;
};

namespace Sockets {
class Link : public SocketSession {
public:
    using SocketSession::SocketSession;

protected:
    std::shared_ptr<Link> Self() { return std::static_pointer_cast<Link>(shared_from_this()); }
    Wire& Transport() { return m_socket->next_layer(); }
    void Take(Wire wire);
    void Begin();
    void ReadNext();
    void Arrived();
    void Write(const Bytes& message) override;
    void SayGoodbye() override;
    void Cut() override;

    std::optional<beast::websocket::stream<Wire, false>> m_socket;  // never compresses
    beast::flat_buffer m_arrived;
};
}  // namespace Sockets
