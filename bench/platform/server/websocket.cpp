// Compares the platform's WebSocket classes with plain Boost.Beast. Small messages go back and forth on loopback.
#include "server/web_server.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <condition_variable>
#include <mutex>

#include "bench/figure.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
using asio::ip::tcp;

// Both measurements play the same exchange: a client sends 40 bytes, the server returns them, and
// so on until the client has received 20,000 messages. OurSeconds runs it through the platform's
// event handlers and waits on a condition variable. BeastSeconds drives both ends on one thread
// with an io_context. Connecting stays outside the timed parts, and the smallest of five times
// counts for each.
constexpr int ROUNDS = 20'000;
constexpr std::size_t MESSAGE_BYTES = 40;

// Serves as either end. The server's peer keeps the negative count and answers each message, while
// the client's counts down and wakes the waiting thread at 0.
struct EchoPeer : SocketEventHandler {
    std::unique_ptr<WebSocket> socket;
    std::mutex mutex;
    std::condition_variable stateChange;
    int messagesLeft = -1;  // messages still to receive; negative: no limit
    void OnMessage(SocketId, Bytes message) override {
        // With 3 left, the first two messages are answered and the third is not. At 0 the first
        // test fails, so a further message neither counts nor gets an answer.
        if (messagesLeft != 0 && --messagesLeft != 0) return socket->Send(std::move(message));
        const std::lock_guard lock(mutex);
        stateChange.notify_all();
    }
    void OnOpened(SocketId) override {
        // The waiting thread holds the mutex from its check until it sleeps, so this notification
        // can't slip in between.
        const std::lock_guard lock(mutex);
        stateChange.notify_all();
    }
    void OnClosed(SocketId) override {}
};

static double OurSeconds() {
    std::shared_ptr<EchoPeer> peer;
    const WebServer server({}, {}, [&](const std::string&, std::unique_ptr<WebSocket> socket) {
        peer = std::make_shared<EchoPeer>();
        peer->socket = std::move(socket);
        return peer;
    });
    const auto client = std::make_shared<EchoPeer>();
    client->messagesLeft = ROUNDS;
    client->socket = std::make_unique<WebSocket>(Address{"ws", "127.0.0.1", "/", server.Port()}, client);
    // Taken before Open, so OnOpened can't notify until the wait below releases the mutex.
    std::unique_lock lock(client->mutex);
    client->socket->Open();
    client->stateChange.wait(lock, [&] { return client->socket->IsOpen(); });
    const double seconds = Bench::Seconds([&] {
        client->socket->Send(Bytes(MESSAGE_BYTES));
        client->stateChange.wait(lock, [&] { return client->messagesLeft == 0; });
    });
    client->socket->Dispose();
    peer->socket->Dispose();
    return seconds;
}

// Read and Write start each other from their completion handlers and share one buffer, so what was
// received is what goes back. The handlers keep `this`, so a peer must not move once it has
// started.
struct BeastPeer {
    beast::websocket::stream<tcp::socket> socket;
    beast::flat_buffer buffer;
    int messagesLeft;
    void Read() {
        socket.async_read(buffer, [this](beast::error_code failure, std::size_t) {
            if (!failure && --messagesLeft != 0) Write();
        });
    }
    void Write() {
        socket.async_write(buffer.data(), [this](beast::error_code, std::size_t) {
            // Cleared after the write has finished, because the write still reads from the buffer
            // until then.
            buffer.clear();
            Read();
        });
    }
};

static double BeastSeconds() {
    asio::io_context context{1};
    tcp::acceptor acceptor(context, {asio::ip::address_v4::loopback(), 0});
    tcp::socket near(context);
    // One thread can connect before it accepts, because the system completes connections to a
    // listening socket by itself.
    near.connect(acceptor.local_endpoint());
    BeastPeer server{beast::websocket::stream<tcp::socket>(acceptor.accept()), {}, -1};
    BeastPeer client{beast::websocket::stream<tcp::socket>(std::move(near)), {}, ROUNDS};
    // Each handshake waits for the other side, so both are started before run() carries them
    // through.
    server.socket.async_accept([](beast::error_code) {});
    client.socket.async_handshake("localhost", "/", [](beast::error_code) {});
    context.run();
    for (BeastPeer* end : {&server, &client}) {
        end->socket.binary(true);
        // Without this, TCP may hold back small messages to join them with later ones.
        end->socket.next_layer().set_option(tcp::no_delay(true));
    }
    // run() ended for lack of work, which leaves the context stopped. Without a restart, run_one
    // would return at once and the loop below would never end.
    context.restart();
    // Marks 40 bytes as filled, so the client's first Write has a message to send.
    client.buffer.commit(asio::buffer_size(client.buffer.prepare(MESSAGE_BYTES)));
    server.Read();
    return Bench::Seconds([&] {
        client.Write();
        while (client.messagesLeft != 0) context.run_one();
    });
}

int main() {
    double ourSeconds = 1e9, beastSeconds = 1e9;
    for (int i = 0; i < 5; ++i) {
        beastSeconds = std::min(beastSeconds, BeastSeconds());
        ourSeconds = std::min(ourSeconds, OurSeconds());
    }
    Bench::Report("small WebSocket messages / with bare Beast", ourSeconds / beastSeconds, 2);
    return Bench::s_exitCode;
}
