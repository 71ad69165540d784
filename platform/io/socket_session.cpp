#include "io/socket_session.h"

#include <thread>

#include "core/pending.h"

using namespace Sockets;

static constexpr std::chrono::seconds LEAVE_TIME(2);
static constexpr std::size_t MOST_MESSAGE_BYTES = 4 << 20;

// -- the wire

void Wire::Read(asio::mutable_buffer to, Done done) {
    if (Tls())
        Tls()->async_read_some(to, std::move(done));
    else
        Socket().async_read_some(to, std::move(done));
}
void Wire::Write(const Pieces& from, Done done) {
    if (Tls())
        Tls()->async_write_some(from, std::move(done));
    else
        Socket().async_write_some(from, std::move(done));
}
void Wire::End(beast::role_type role, Done done) {
    using beast::websocket::async_teardown;
    if (Tls())
        async_teardown(role, *Tls(), std::move(done));
    else
        async_teardown(role, Socket(), std::move(done));
}

// -- the thread

// It may outlive main, so OpenSSL must not take itself apart meanwhile. Its first use decides: this is it.
[[gnu::constructor(101)]] static void KeepOpenSsl() { OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr); }

SocketThread& SocketThread::Get() {
    static SocketThread& one = *new SocketThread;  // may outlive main
    return one;
}
SocketThread::SocketThread() {
    MainThreadQueue::OnClose([this] { Close(); });
    std::promise<void> ended;
    m_ended = ended.get_future();
    std::thread([this, ended = std::move(ended)]() mutable {
        while (!context.stopped()) LogExceptions([this] { context.run(); });
        ended.set_value();
    }).detach();
}
void SocketThread::Close() {  // what was queued may still leave
    for (int i = 0; i < 200 && leaving > 0; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    context.stop();
    m_ended.wait_for(std::chrono::seconds(3));
}

// -- one connection

bool SocketSession::IsOpen() const {
    const EStage stage = m_stage;
    return (stage == EStage::Awaited || stage == EStage::Open) && !m_isDisposed;
}

void SocketSession::Send(Bytes message) {
    if (!IsOpen()) return;
    {
        const std::lock_guard lock(m_mutex);
        m_queue.push_back(std::move(message));
        if (m_queue.size() > 1) return;  // whoever takes the first takes all
    }
    Post(&SocketSession::WriteNext);
}

void SocketSession::Dispose() {
    if (m_isDisposed.exchange(true)) return;
    ++SocketThread::Get().leaving;
    Post(&SocketSession::Leave);
}

void SocketSession::Post(void (SocketSession::*step)()) {
    asio::dispatch(SocketThread::Get().context, [self = shared_from_this(), step] { (*self.*step)(); });
}

void SocketSession::Started() {
    m_stage = EStage::Open;
    Tell([this](SocketEvents& events) { events.OnOpened(id); });
    WriteNext();
}

void SocketSession::WriteNext() {
    if ((m_stage != EStage::Open && m_stage != EStage::Leaving) || !m_leaving.empty()) return;
    {
        const std::lock_guard lock(m_mutex);
        m_leaving.swap(m_queue);
    }
    if (!m_leaving.empty()) return Write(m_leaving.front());
    if (m_stage != EStage::Leaving) return;
    m_stage = EStage::Parting;
    SayGoodbye();
}

void SocketSession::Written(const Failure& failure) {
    const bool isLeaving = failure == beast::websocket::error::closed || failure == asio::error::operation_aborted;
    if (failure) return End(isLeaving ? "" : failure.message());
    m_leaving.pop_front();
    if (m_stage == EStage::Leaving) LimitLeaving();
    if (m_leaving.empty())
        WriteNext();
    else
        Write(m_leaving.front());
}

void SocketSession::Leave() {
    m_events = nullptr;
    const EStage before = m_stage;
    if (before == EStage::Ended) {
        --SocketThread::Get().leaving;
        return;
    }
    m_stage = EStage::Leaving;
    if (before != EStage::Open) return End("");
    LimitLeaving();
    WriteNext();
}

void SocketSession::LimitLeaving() {
    m_deadline.Start(LEAVE_TIME, [self = shared_from_this()] { self->End(""); });
}

void SocketSession::End(const std::string& reason) {
    const EStage before = m_stage.exchange(EStage::Ended);
    if (before == EStage::Ended) return;
    m_deadline.Stop();
    Cut();
    if (!reason.empty()) Tell([&](SocketEvents& events) { events.OnError(id, reason); });
    Tell([this](SocketEvents& events) { events.OnClosed(id); });
    m_events = nullptr;
    if (before == EStage::Leaving || before == EStage::Parting) --SocketThread::Get().leaving;
}

// -- one that speaks

void Link::Take(Wire wire) {
    m_socket.emplace(std::move(wire));
    m_socket->binary(true);
    m_socket->auto_fragment(false);
    m_socket->read_message_max(MOST_MESSAGE_BYTES);
}

void Link::Begin() {
    m_deadline.Stop();
    Started();
    ReadNext();
}

void Link::ReadNext() {
    m_socket->async_read(m_arrived, [self = Self()](Failure failure, std::size_t) {
        if (failure == beast::websocket::error::closed) return self->End("");
        if (failure) return self->End(failure.message());
        self->Arrived();
    });
}

void Link::Arrived() {
    if (m_socket->got_binary()) {
        const auto* data = static_cast<const std::uint8_t*>(m_arrived.data().data());
        Tell([&](SocketEvents& events) { events.OnMessage(id, Bytes(data, data + m_arrived.size())); });
    }
    m_arrived.clear();
    if (m_stage != EStage::Ended) ReadNext();
}

void Link::Write(const Bytes& message) {
    m_socket->async_write(asio::buffer(message),
                          [self = Self()](Failure failure, std::size_t) { self->Written(failure); });
}

void Link::SayGoodbye() {
    m_socket->async_close(beast::websocket::close_code::normal, [self = Self()](Failure) { self->End(""); });
}

void Link::Cut() {
    if (m_socket) Transport().Close();
}
