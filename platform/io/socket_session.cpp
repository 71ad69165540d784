/*
 * Runs WebSocket connections on one background thread, from the handshake to the closed transport.
 * Other threads only touch atomics and a locked queue; Post carries the remaining work to the
 * socket thread, where the steps move the stage forward until End. WriteNext and OnWritten form
 * the sending loop, ReadNext and OnMessageArrived the receiving one. Dispose silences the event
 * handler at once, while the messages already queued on an open connection are still sent.
 */
#include "io/socket_session.h"

#include <thread>

#include "core/pending.h"

using namespace Sockets;

static constexpr std::chrono::seconds DRAIN_TIMEOUT(2);
// 4 MiB for one received message, and 16 MiB for everything a session has accepted but not yet
// written.
static constexpr std::size_t MAX_MESSAGE_BYTES = 4 << 20, MAX_UNSENT_BYTES = 16 << 20;

// -- transport

void AnyStream::Read(asio::mutable_buffer to, Callback done) {
    if (Tls())
        Tls()->async_read_some(to, std::move(done));
    else
        Socket().async_read_some(to, std::move(done));
}
void AnyStream::Write(const BufferPieces& from, Callback done) {
    if (Tls())
        Tls()->async_write_some(from, std::move(done));
    else
        Socket().async_write_some(from, std::move(done));
}
// Ends the connection below the WebSocket. Beast's overload for TLS also shuts down the TLS
// session.
void AnyStream::End(beast::role_type role, Callback done) {
    using beast::websocket::async_teardown;
    if (Tls())
        async_teardown(role, *Tls(), std::move(done));
    else
        async_teardown(role, Socket(), std::move(done));
}

// -- socket thread

// The socket thread may outlive main, so OpenSSL must not clean up at exit. Only the first OpenSSL call can set that.
[[gnu::constructor(101)]] static void KeepOpenSsl() { OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr); }

SocketThread& SocketThread::Get() {
    static SocketThread& thread = *new SocketThread;  // never destroyed, because it may outlive main
    return thread;
}
SocketThread::SocketThread() {
    MainThreadQueue::OnClose([this] { Close(); });
    // A detached thread can't be joined, so this promise reports its end and lets Close wait for a
    // limited time.
    std::promise<void> threadEnd;
    m_threadEnd = threadEnd.get_future();
    // An exception from a handler leaves run(); it is logged and the loop enters run() again. The
    // work guard keeps run() from returning while there is nothing to do, so the loop ends only
    // after stop().
    std::thread([this, threadEnd = std::move(threadEnd)]() mutable {
        while (!context.stopped()) LogExceptions([this] { context.run(); });
        threadEnd.set_value();
    }).detach();
}
void SocketThread::Close() {  // waits up to 2 s for the queued messages of disposed sockets
    for (int i = 0; i < 200 && drainingCount > 0; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    context.stop();
    m_threadEnd.wait_for(std::chrono::seconds(3));
}

// -- session

bool SocketSession::IsOpen() const {
    // Read once, so that both comparisons see the same stage even if the socket thread changes it
    // meanwhile.
    const EStage stage = m_stage;
    return (stage == EStage::Accepted || stage == EStage::Open) && !m_isDisposed;
}

void SocketSession::Send(Bytes message) {
    if (!IsOpen()) return;
    // The message counts before the check: with 15 MiB unsent, another 2 MiB makes 17 and ends the
    // session, and the message isn't queued.
    if ((m_unsentBytes += message.size()) > MAX_UNSENT_BYTES) return Post(&SocketSession::EndBecauseSlow);
    {
        const std::lock_guard lock(m_mutex);
        m_queuedMessages.push_back(std::move(message));
        if (m_queuedMessages.size() > 1) return;  // the WriteNext that sends the first one sends this one, too
    }
    Post(&SocketSession::WriteNext);
}

void SocketSession::Dispose() {
    if (m_isDisposed.exchange(true)) return;
    // Counted before the step is posted, so that SocketThread::Close already waits for it. Drain
    // or End takes it back exactly once.
    ++SocketThread::Get().drainingCount;
    Post(&SocketSession::Drain);
}

void SocketSession::Post(void (SocketSession::*step)()) {
    // Runs the step at once if this is the socket thread, otherwise queues it. `self` keeps the
    // session alive until then, so sessions must be owned by a shared_ptr.
    asio::dispatch(SocketThread::Get().context, [self = shared_from_this(), step] { (*self.*step)(); });
}

void SocketSession::SetOpen() {
    // Set before the handler is called, so that OnOpened can already send. The WriteNext below
    // sends what was queued during the handshake.
    m_stage = EStage::Open;
    Notify([this](SocketEventHandler& eventHandler) { eventHandler.OnOpened(id); });
    WriteNext();
}

void SocketSession::WriteNext() {
    // A message in m_messagesToWrite means that a write is running, and Beast allows only one at a
    // time. OnWritten continues from there.
    if ((m_stage != EStage::Open && m_stage != EStage::Draining) || !m_messagesToWrite.empty()) return;
    {
        const std::lock_guard lock(m_mutex);
        m_messagesToWrite.swap(m_queuedMessages);
    }
    if (!m_messagesToWrite.empty()) return Write(m_messagesToWrite.front());
    // Nothing is left to send. A disposed session now starts the closing handshake; the drain
    // timeout keeps running in case the other end doesn't answer.
    if (m_stage != EStage::Draining) return;
    m_stage = EStage::Closing;
    StartClosing();
}

void SocketSession::OnWritten(const Failure& failure) {
    // These two failures are the normal result of closing, so the handler gets OnClosed without
    // OnError.
    const bool isClosed = failure == beast::websocket::error::closed || failure == asio::error::operation_aborted;
    if (failure) return End(isClosed ? "" : failure.message());
    m_unsentBytes -= m_messagesToWrite.front().size();
    // The message may only be removed now, since the write used its bytes in place.
    m_messagesToWrite.pop_front();
    if (m_stage == EStage::Draining) RestartDrainTimeout();
    if (m_messagesToWrite.empty())
        WriteNext();
    else
        Write(m_messagesToWrite.front());
}

void SocketSession::Drain() {
    m_eventHandler = nullptr;
    const EStage oldStage = m_stage;
    // End ran before Dispose's step and didn't lower the count, so it is lowered here.
    if (oldStage == EStage::Ended) {
        --SocketThread::Get().drainingCount;
        return;
    }
    // Must be set before End is called, which lowers the count only for a session that was
    // draining or closing. Without a completed handshake, queued messages are dropped.
    m_stage = EStage::Draining;
    if (oldStage != EStage::Open) return End("");
    RestartDrainTimeout();
    WriteNext();
}

void SocketSession::RestartDrainTimeout() {
    // Starting the timer again cancels the earlier wait, whose handler then does nothing.
    m_deadline.Start(DRAIN_TIMEOUT, [self = shared_from_this()] { self->End(""); });
}

// Protects the server's memory from clients that send requests without reading the answers.
void SocketSession::EndBecauseSlow() { End("The other end reads too slowly"); }

void SocketSession::End(const std::string& reason) {
    // Only the first call gets past the exchange. Closing the transport aborts pending reads and
    // writes, and their handlers may call End again.
    const EStage oldStage = m_stage.exchange(EStage::Ended);
    if (oldStage == EStage::Ended) return;
    m_deadline.Stop();
    CloseTransport();
    if (!reason.empty()) Notify([&](SocketEventHandler& eventHandler) { eventHandler.OnError(id, reason); });
    Notify([this](SocketEventHandler& eventHandler) { eventHandler.OnClosed(id); });
    m_eventHandler = nullptr;
    if (oldStage == EStage::Draining || oldStage == EStage::Closing) --SocketThread::Get().drainingCount;
}

// -- WebSocket stream

void StreamSession::SetStream(AnyStream stream) {
    m_socket.emplace(std::move(stream));
    m_socket->binary(true);
    // Sends each message as a single frame.
    m_socket->auto_fragment(false);
    m_socket->read_message_max(MAX_MESSAGE_BYTES);
}

void StreamSession::OnHandshakeComplete() {
    m_deadline.Stop();
    // Reading starts after SetOpen, so that OnOpened comes before the first OnMessage.
    SetOpen();
    ReadNext();
}

void StreamSession::ReadNext() {
    m_socket->async_read(m_readBuffer, [self = Self()](Failure failure, std::size_t) {
        if (failure == beast::websocket::error::closed) return self->End("");
        if (failure) return self->End(failure.message());
        self->OnMessageArrived();
    });
}

void StreamSession::OnMessageArrived() {
    // Text messages are ignored.
    if (m_socket->got_binary()) {
        const auto* data = static_cast<const std::uint8_t*>(m_readBuffer.data().data());
        Notify([&](SocketEventHandler& eventHandler) {
            eventHandler.OnMessage(id, Bytes(data, data + m_readBuffer.size()));
        });
    }
    // Without this, the next message would be appended to this one.
    m_readBuffer.clear();
    if (m_stage != EStage::Ended) ReadNext();
}

void StreamSession::Write(const Bytes& message) {
    // The buffer only refers to `message`, which must stay unchanged until OnWritten.
    m_socket->async_write(asio::buffer(message),
                          [self = Self()](Failure failure, std::size_t) { self->OnWritten(failure); });
}

void StreamSession::StartClosing() {
    m_socket->async_close(beast::websocket::close_code::normal, [self = Self()](Failure) { self->End(""); });
}

void StreamSession::CloseTransport() {
    // There is no stream yet if the session ends before SetStream.
    if (m_socket) Transport().Close();
}
