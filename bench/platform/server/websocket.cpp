// Compares the platform's WebSocket classes with plain Boost.Beast, by small messages back and forth on loopback.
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

constexpr int ROUNDS = 20'000;
constexpr std::size_t MESSAGE_BYTES = 40;

struct Bounce : SocketEvents {
    std::unique_ptr<WebSocket> socket;
    std::mutex mutex;
    std::condition_variable changed;
    int left = -1;  // messages still to receive; negative: no limit
    void OnMessage(SocketId, Bytes message) override {
        if (left != 0 && --left != 0) return socket->Send(std::move(message));
        const std::lock_guard lock(mutex);
        changed.notify_all();
    }
    void OnOpened(SocketId) override {
        const std::lock_guard lock(mutex);
        changed.notify_all();
    }
    void OnClosed(SocketId) override {}
};

static double Ours() {
    std::shared_ptr<Bounce> peer;
    const WebServer server({}, {}, [&](const std::string&, std::unique_ptr<WebSocket> socket) {
        peer = std::make_shared<Bounce>();
        peer->socket = std::move(socket);
        return peer;
    });
    const auto client = std::make_shared<Bounce>();
    client->left = ROUNDS;
    client->socket = std::make_unique<WebSocket>(Address{"ws", "127.0.0.1", "/", server.Port()}, client);
    std::unique_lock lock(client->mutex);
    client->socket->Open();
    client->changed.wait(lock, [&] { return client->socket->IsOpen(); });
    const double seconds = Bench::Seconds([&] {
        client->socket->Send(Bytes(MESSAGE_BYTES));
        client->changed.wait(lock, [&] { return client->left == 0; });
    });
    client->socket->Dispose();
    peer->socket->Dispose();
    return seconds;
}

struct BareEnd {
    beast::websocket::stream<tcp::socket> socket;
    beast::flat_buffer buffer;
    int left;
    void Read() {
        socket.async_read(buffer, [this](beast::error_code failure, std::size_t) {
            if (!failure && --left != 0) Write();
        });
    }
    void Write() {
        socket.async_write(buffer.data(), [this](beast::error_code, std::size_t) {
            buffer.clear();
            Read();
        });
    }
};

static double Bare() {
    asio::io_context context{1};
    tcp::acceptor acceptor(context, {asio::ip::address_v4::loopback(), 0});
    tcp::socket near(context);
    near.connect(acceptor.local_endpoint());
    BareEnd server{beast::websocket::stream<tcp::socket>(acceptor.accept()), {}, -1};
    BareEnd client{beast::websocket::stream<tcp::socket>(std::move(near)), {}, ROUNDS};
    server.socket.async_accept([](beast::error_code) {});
    client.socket.async_handshake("localhost", "/", [](beast::error_code) {});
    context.run();
    for (BareEnd* end : {&server, &client}) {
        end->socket.binary(true);
        end->socket.next_layer().set_option(tcp::no_delay(true));
    }
    context.restart();
    client.buffer.commit(asio::buffer_size(client.buffer.prepare(MESSAGE_BYTES)));
    server.Read();
    return Bench::Seconds([&] {
        client.Write();
        while (client.left != 0) context.run_one();
    });
}

int main() {
    double ours = 1e9, bare = 1e9;
    for (int i = 0; i < 5; ++i) {
        bare = std::min(bare, Bare());
        ours = std::min(ours, Ours());
    }
    Bench::Report("small WebSocket messages / with bare Beast", ours / bare, 2);
    return Bench::s_status;
}
