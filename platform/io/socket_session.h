// Code that the client's and the server's end of a WebSocket share. Only their sources include it.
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
using TcpSocket = tcp::socket;
using TlsStream = beast::ssl_stream<tcp::socket>;

inline constexpr std::chrono::seconds HANDSHAKE_TIMEOUT(10);

// -- transport

// A stream over TCP or TLS, chosen at run time. Beast's templates for HTTP and WebSocket are compiled once for this
// class, instead of once for each kind of stream. Handlers are converted to `Callback`, also to compile less code.
class AnyStream {
public:
    explicit AnyStream(TcpSocket socket) : m_stream(std::move(socket)) {}
    AnyStream(TcpSocket socket, ssl::context& tlsContext)
        : m_stream(std::in_place_type<TlsStream>, std::move(socket), tlsContext) {}
    TlsStream* Tls() { return std::get_if<TlsStream>(&m_stream); }  // null for plain TCP
    TcpSocket& Socket() { return Tls() ? Tls()->next_layer() : std::get<TcpSocket>(m_stream); }
    void Close() {
        Failure ignoredFailure;
        Socket().close(ignoredFailure);
    }

    // Interface that Asio and Beast need.
    using executor_type = TcpSocket::executor_type;
    executor_type get_executor() { return Socket().get_executor(); }
    template <class Buffers, class Handler>
    void async_read_some(const Buffers& buffers, Handler&& handler) {
        asio::mutable_buffer to;
        for (auto at = asio::buffer_sequence_begin(buffers); at != asio::buffer_sequence_end(buffers); ++at)
            if (to.size() == 0) to = *at;
        Read(to, Callback(std::forward<Handler>(handler)));
    }
    template <class Buffers, class Handler>
    void async_write_some(const Buffers& buffers, Handler&& handler) {
        BufferPieces from;  // at most 16 buffers; the caller sends the rest with its next call
        std::size_t count = 0;
        for (auto at = asio::buffer_sequence_begin(buffers); at != asio::buffer_sequence_end(buffers); ++at)
            if (const asio::const_buffer piece = *at; piece.size() > 0 && count < from.size()) from[count++] = piece;
        Write(from, Callback(std::forward<Handler>(handler)));
    }
    template <class Handler>
    friend void async_teardown(beast::role_type role, AnyStream& stream, Handler&& handler) {
        stream.End(role, Callback([handler = std::forward<Handler>(handler)](Failure failure, std::size_t) mutable {
                       handler(failure);
                   }));
    }
    friend void beast_close_socket(AnyStream& stream) { stream.Close(); }

private:
    using BufferPieces = std::array<asio::const_buffer, 16>;
    class Callback {
    public:
        template <class Handler>
        requires(!std::is_same_v<std::decay_t<Handler>, Callback>) explicit Callback(Handler&& handler)
            : m_handler(std::make_shared<std::decay_t<Handler>>(std::forward<Handler>(handler))),
              m_call([](void* storedHandler, Failure failure, std::size_t bytes) {
                  (*static_cast<std::decay_t<Handler>*>(storedHandler))(failure, bytes);
              }) {}
        void operator()(Failure failure, std::size_t bytes = 0) const { m_call(m_handler.get(), failure, bytes); }

    private:
        std::shared_ptr<void> m_handler;
        void (*m_call)(void*, Failure, std::size_t);
    };
    void Read(asio::mutable_buffer to, Callback done);
    void Write(const BufferPieces& from, Callback done);
    void End(beast::role_type role, Callback done);
    std::variant<TcpSocket, TlsStream> m_stream;
};

class SocketThread {  // serves all sockets
public:
    static SocketThread& Get();
    asio::io_context context{1};
    std::atomic<int> drainingCount{0};  // number of disposed sockets that aren't closed yet

private:
    SocketThread();
    void Close();
    asio::executor_work_guard<asio::io_context::executor_type> m_workGuard{context.get_executor()};
    std::future<void> m_threadEnd;
};

// Calls a function after some time, unless it is stopped before.
class DelayedCall {
public:
    explicit DelayedCall(asio::io_context& context) : m_timer(context) {}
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

// -- sessions
class SocketSession : public std::enable_shared_from_this<SocketSession> {
public:
    explicit SocketSession(std::shared_ptr<SocketEventHandler> eventHandler)
        : m_eventHandler(std::move(eventHandler)) {}
    virtual ~SocketSession() = default;

    const SocketId id = ++s_lastId;

    void Open() { Post(&SocketSession::Connect); }
    bool IsOpen() const;
    void Send(Bytes message);
    void Dispose();

protected:
    // Stages follow each other in this order; some may be skipped.
    enum class EStage {
        New,
        Connecting,
        Accepted,  // server only: messages can be queued, and are sent after the handshake
        Open,
        Draining,  // disposed; queued messages are still sent
        Closing,   // all messages are sent; waits for the closing handshake
        Ended
    };

    // Called on the socket thread, except for Post.
    virtual void Connect() = 0;
    virtual void Write(const Bytes& message) = 0;
    virtual void StartClosing() = 0;
    virtual void CloseTransport() = 0;

    void Post(void (SocketSession::*step)());
    // Passes the socket's event handler to `call`, unless the socket is disposed.
    template <class F>
    void Notify(F call) {
        const std::shared_ptr<SocketEventHandler> eventHandler = m_eventHandler;
        if (eventHandler && !m_isDisposed) LogExceptions([&] { call(*eventHandler); });
    }
    void SetOpen();
    void WriteNext();
    void OnWritten(const Sockets::Failure& failure);
    void Drain();
    void RestartDrainTimeout();  // called for each sent message, so that slow connections can finish
    void EndBecauseSlow();
    void End(const std::string& reason);

    std::shared_ptr<SocketEventHandler> m_eventHandler;
    Sockets::DelayedCall m_deadline{Sockets::SocketThread::Get().context};
    std::atomic<EStage> m_stage{EStage::New};  // other threads may read it

private:
    static inline std::atomic<SocketId> s_lastId{0};

    std::deque<Bytes> m_messagesToWrite;  // taken from the queue all at once; the first one is being written
    std::atomic<bool> m_isDisposed{false};
    std::atomic<std::size_t> m_unsentBytes{0};
    std::mutex m_mutex;
    std::deque<Bytes> m_queuedMessages;
};

namespace Sockets {
class StreamSession : public SocketSession {  // base of the client's and the server's sessions
public:
    using SocketSession::SocketSession;

protected:
    std::shared_ptr<StreamSession> Self() { return std::static_pointer_cast<StreamSession>(shared_from_this()); }
    AnyStream& Transport() { return m_socket->next_layer(); }
    void SetStream(AnyStream stream);
    void OnHandshakeComplete();
    void ReadNext();
    void OnMessageArrived();
    void Write(const Bytes& message) override;
    void StartClosing() override;
    void CloseTransport() override;

    std::optional<beast::websocket::stream<AnyStream, false>> m_socket;  // never compresses
    beast::flat_buffer m_readBuffer;
};
}  // namespace Sockets
