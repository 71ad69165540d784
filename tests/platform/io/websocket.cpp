#include "server/web_server.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <openssl/sha.h>

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <map>
#include <mutex>
#include <thread>

#include "io/cipher.h"
#include "io/settings.h"
#include "raw_server.h"
#include "tests/platform/free_port.h"
#include "tests/platform/scratch.h"

using namespace std::chrono_literals;

// Notes what happens, and lets the test wait for it.
class Diary : public SocketEvents {
public:
    void OnOpened(SocketId) override { Note("opened"); }
    void OnMessage(SocketId, Bytes message) override { Note(ToText(message)); }
    void OnError(SocketId, const std::string&) override { Note("error"); }
    void OnClosed(SocketId) override { Note("closed"); }

    void Note(const std::string& what) {
        const std::lock_guard lock(mutex);
        events.push_back(what);
        changed.notify_all();
    }
    bool WaitFor(const std::string& what, std::chrono::milliseconds time = 60s) { return WaitForOne({what}, time); }
    bool WaitForOne(const std::vector<std::string>& of, std::chrono::milliseconds time = 60s) {
        std::unique_lock lock(mutex);
        return changed.wait_for(lock, time, [&] {
            return std::find_first_of(events.begin(), events.end(), of.begin(), of.end()) != events.end();
        });
    }
    std::string All() {
        const std::lock_guard lock(mutex);
        std::string all;
        for (const auto& one : events) all += (all.empty() ? "" : " ") + one;
        return all;
    }
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<std::string> events;
};

// Sends everything back. Keeps its sockets.
struct EchoServer {
    struct Peer : Diary {
        std::unique_ptr<WebSocket> socket;
        void OnMessage(SocketId id, Bytes message) override {
            Diary::OnMessage(id, message);
            if (socket) socket->Send(std::move(message));
        }
    };
    std::shared_ptr<Peer> peer;
    std::unique_ptr<WebServer> server;
    explicit EchoServer(const WebServer::Options& options = {}) {
        server = std::make_unique<WebServer>(
            options, [](const HttpRequest&) { return HttpAnswer(); },
            [this](const std::string& path, std::unique_ptr<WebSocket> socket) -> std::shared_ptr<SocketEvents> {
                if (path != "/echo") return nullptr;
                socket->Send({'h', 'i'});
                auto one = std::make_shared<Peer>();
                one->socket = std::move(socket);
                peer = one;
                return one;
            });
    }
    ~EchoServer() {
        server = nullptr;
        if (peer) peer->socket = nullptr;
    }
    Address At(const std::string& path = "/echo", const std::string& scheme = "ws") const {
        return {scheme, "127.0.0.1", path, server->Port()};
    }
};

TEST(WebSocket, CarriesMessagesInOrderFromTwoThreads) {
    EchoServer server;
    const auto diary = std::make_shared<Diary>();
    WebSocket socket(server.At(), diary);
    socket.Send({'x'});  // not open yet: nothing happens
    socket.Open();
    ASSERT_TRUE(diary->WaitFor("hi"));
    EXPECT_TRUE(socket.IsOpen());
    const auto send = [&](char name) {
        for (int i = 0; i < 1000; ++i) {
            const std::string text = name + std::to_string(i);
            socket.Send(Bytes(text.begin(), text.end()));
        }
    };
    std::thread other(send, 'b');
    send('a');
    other.join();
    ASSERT_TRUE(diary->WaitFor("a999") && diary->WaitFor("b999"));
    std::map<char, int> next;
    const std::lock_guard lock(diary->mutex);
    EXPECT_EQ(diary->events.size(), 2002u);
    for (std::size_t i = 2; i < diary->events.size(); ++i) {
        const std::string& text = diary->events[i];
        ASSERT_EQ(text.substr(1), std::to_string(next[text[0]]++));
    }
}

TEST(WebSocket, AFailedAttemptEndsInClosed) {
    const Scratch scratch;
    EchoServer server;
    const RawServer silent([](auto, auto&) {}), wrong([](auto say, auto&) { say("HTTP/1.1 200 OK\r\n\r\n"); });
    const FreePort nobody;
    for (const Address& address :
         {Address{"ws", "127.0.0.1", "/", nobody.number}, server.At("/nowhere"), server.At("/echo", "wss"),
          Address{"ws", "127.0.0.1", "/", silent.port}, Address{"ws", "127.0.0.1", "/", wrong.port}}) {
        const auto diary = std::make_shared<Diary>();
        WebSocket socket(address, diary);
        socket.Open();
        EXPECT_TRUE(diary->WaitFor("closed")) << address.Text();
        EXPECT_EQ(diary->All(), "error closed") << address.Text();
        EXPECT_FALSE(socket.IsOpen());
    }
}

// The answer to a client's greeting, made by hand.
static std::string Welcome(const std::string& question) {
    const std::string name = "Sec-WebSocket-Key: ";
    const std::size_t at = question.find(name) + name.size();
    const std::string key = question.substr(at, question.find('\r', at) - at) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    Bytes sum(20);
    SHA1(reinterpret_cast<const std::uint8_t*>(key.data()), key.size(), sum.data());
    return "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: " +
           ToBase64(sum) + "\r\n\r\n";
}

TEST(WebSocket, ABrokenConnectionEndsInClosed) {
    for (const bool resets : {false, true}) {
        RawServer server([](auto say, auto& question) {
            say(Welcome(question) + "\x82\x02hi" + "\x81\x04text" + "\x82\x20 cut short");
            std::this_thread::sleep_for(50ms);
        });
        server.resets = resets;
        const auto diary = std::make_shared<Diary>();
        WebSocket socket({"ws", "127.0.0.1", "/", server.port}, diary);
        socket.Open();
        EXPECT_TRUE(diary->WaitFor("closed"));
        EXPECT_EQ(diary->All(), "opened hi error closed");
    }
}

TEST(WebSocket, VerifiesTheServersCertificate) {
    const Scratch scratch;
    const Path certificate = scratch.folder / "cert.pem", key = scratch.folder / "key.pem";
    ASSERT_TRUE(MakeCertificate(certificate, key));
    EchoServer server({"127.0.0.1", 0, certificate, key});
    const auto visit = [&](const std::string& host, const std::string& trust) {
        Settings::Override(Value(Value::Record{{"io", Value::Record{{"trustFile", trust}}}}));
        const auto diary = std::make_shared<Diary>();
        Address address = server.At("/echo", "wss");
        address.host = host;
        WebSocket socket(address, diary);
        socket.Open();
        EXPECT_TRUE(diary->WaitForOne({"hi", "closed"}));
        return diary->All();
    };
    EXPECT_EQ(visit("127.0.0.1", ""), "error closed");
    EXPECT_EQ(visit("127.0.0.1", certificate), "opened hi");
    EXPECT_EQ(visit("localhost", certificate), "opened hi");
    EXPECT_EQ(visit("127.0.0.2", certificate), "error closed");
    Settings::Override(Value(Value::Record{{"io", Value::Record{{"trustFile", ""}}}}));
}

TEST(WebSocket, WhatWasQueuedStillLeavesAndNoEventFollows) {
    EchoServer server;
    const auto diary = std::make_shared<Diary>();
    {
        WebSocket socket(server.At(), diary);
        socket.Open();
        ASSERT_TRUE(diary->WaitFor("hi"));
        for (int i = 0; i < 100; ++i) socket.Send(Bytes(10000, 'x'));
        socket.Send({'e', 'n', 'd'});
        socket.Dispose();
        socket.Send({'n', 'o'});
    }
    EXPECT_TRUE(server.peer->WaitFor("closed"));
    EXPECT_TRUE(server.peer->WaitFor("end"));
    EXPECT_FALSE(server.peer->WaitFor("no", 20ms));
    EXPECT_FALSE(diary->WaitFor("closed", 50ms));
}

TEST(WebSocket, DisposingNeverWaitsForAHandler) {
    struct Stubborn : Diary {
        std::mutex callers;
        std::atomic<bool> isInside{false};
        void OnMessage(SocketId id, Bytes message) override {
            isInside = true;
            const std::lock_guard lock(callers);
            Diary::OnMessage(id, std::move(message));
        }
    };
    EchoServer server;
    const auto diary = std::make_shared<Stubborn>();
    WebSocket socket(server.At(), diary);
    {
        const std::lock_guard lock(diary->callers);
        socket.Open();
        while (!diary->isInside) std::this_thread::yield();
        socket.Dispose();  // a deadlock, were it to wait
    }
    EXPECT_TRUE(diary->WaitFor("hi"));
}

TEST(WebSocket, MayBeDestroyedInItsOwnHandler) {
    struct Fleeting : Diary {
        std::unique_ptr<WebSocket> socket;
        void OnMessage(SocketId, Bytes) override {
            socket = nullptr;
            Note("gone");
        }
    };
    EchoServer server;
    const auto diary = std::make_shared<Fleeting>();
    diary->socket = std::make_unique<WebSocket>(server.At(), diary);
    diary->socket->Open();
    EXPECT_TRUE(diary->WaitFor("gone"));
    EXPECT_TRUE(server.peer->WaitFor("closed"));
    EXPECT_EQ(diary->All(), "opened gone");
}

TEST(WebSocket, TheServersEndClosesAllAndFreesItsPort) {
    const FreePort place;
    const WebServer::Options options{"127.0.0.1", place.number, {}, {}};
    auto server = std::make_unique<EchoServer>(options);
    const auto diary = std::make_shared<Diary>();
    WebSocket socket(server->At(), diary);
    socket.Open();
    ASSERT_TRUE(diary->WaitFor("hi"));
    server = nullptr;
    EchoServer next(options);
    EXPECT_TRUE(diary->WaitFor("closed"));
    socket.Send({'x'});
    EXPECT_THROW(EchoServer{options}, std::runtime_error);
}

TEST(WebSocket, AMessageBeyondTheLimitEndsTheConnection) {
    EchoServer server;
    const auto diary = std::make_shared<Diary>();
    WebSocket socket(server.At(), diary);
    socket.Open();
    ASSERT_TRUE(diary->WaitFor("hi"));
    socket.Send(Bytes(5 << 20));
    EXPECT_TRUE(diary->WaitFor("closed"));
    EXPECT_TRUE(server.peer->WaitFor("closed"));
}

// A name with two addresses, for which no machine needs to be set up.
extern "C" int getaddrinfo(const char* host, const char* port, const addrinfo* hints, addrinfo** found) {
    static const auto s_real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!host || std::strcmp(host, "two.addresses") != 0) return s_real(host, port, hints, found);
    const int failure = s_real("127.0.0.2", port, hints, found);
    return failure ? failure : s_real("127.0.0.1", port, hints, &(*found)->ai_next);
}

TEST(WebSocket, AnAddressThatStaysSilentHoldsNobodyUp) {
    EchoServer server;
    sockaddr_in first{};
    first.sin_family = AF_INET;
    first.sin_port = htons(std::uint16_t(server.server->Port()));
    inet_pton(AF_INET, "127.0.0.2", &first.sin_addr);
    const auto* address = reinterpret_cast<const sockaddr*>(&first);
    const int silent = socket(AF_INET, SOCK_STREAM, 0), guest = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(bind(silent, address, sizeof first), 0);
    ASSERT_EQ(listen(silent, 0), 0);
    ASSERT_EQ(connect(guest, address, sizeof first), 0);  // its queue is full now: nobody else gets an answer

    const auto diary = std::make_shared<Diary>();
    WebSocket socket({"ws", "two.addresses", "/echo", server.server->Port()}, diary);
    socket.Open();
    EXPECT_TRUE(diary->WaitFor("hi", 5s));
    EXPECT_EQ(diary->All(), "opened hi");
    close(guest);
    close(silent);
}
