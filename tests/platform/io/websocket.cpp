/*
 * Runs the WebSocket client against an EchoServer, which greets and echoes, and against RawServers
 * that write handshakes and frames by hand. Socket events arrive on other threads and are
 * collected as words in an EventLog. The tests wait for a word there and then compare the whole
 * sequence, such as "opened hi error closed". The replaced getaddrinfo() applies to the whole
 * program, and tests that set trustFile set it again at their end.
 */
#include "server/web_server.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <openssl/sha.h>

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <future>
#include <map>
#include <mutex>
#include <thread>

#include "io/cipher.h"
#include "io/settings.h"
#include "raw_server.h"
#include "tests/platform/free_port.h"
#include "tests/platform/scratch.h"

using namespace std::chrono_literals;

// Records the events of a socket, and lets the test wait for them.
class EventLog : public SocketEventHandler {
public:
    void OnOpened(SocketId) override { Add("opened"); }
    void OnMessage(SocketId, Bytes message) override { Add(ToText(message)); }
    void OnError(SocketId, const std::string&) override { Add("error"); }
    void OnClosed(SocketId) override { Add("closed"); }

    // Called by the threads that deliver events, while the test may be waiting in WaitForAny().
    void Add(const std::string& event) {
        const std::lock_guard lock(mutex);
        events.push_back(event);
        eventAdded.notify_all();
    }
    bool WaitFor(const std::string& name, std::chrono::milliseconds limit = 60s) { return WaitForAny({name}, limit); }
    // Looks through all events since the start, so one that came before the call counts too.
    // Returns false if none of the names has appeared within the limit.
    bool WaitForAny(const std::vector<std::string>& names, std::chrono::milliseconds limit = 60s) {
        std::unique_lock lock(mutex);
        return eventAdded.wait_for(lock, limit, [&] {
            return std::find_first_of(events.begin(), events.end(), names.begin(), names.end()) != events.end();
        });
    }
    std::string All() {
        const std::lock_guard lock(mutex);
        std::string text;
        for (const auto& event : events) text += (text.empty() ? "" : " ") + event;
        return text;
    }
    // Open to the tests, which lock it when they read the events directly.
    std::mutex mutex;
    std::condition_variable eventAdded;
    std::vector<std::string> events;
};

// Sends every message back.
struct EchoServer {
    // The server's end of a connection. It logs like the client's end, and owns the socket through
    // which it answers.
    struct Peer : EventLog {
        std::unique_ptr<WebSocket> socket;
        void OnMessage(SocketId id, Bytes message) override {
            // Hands over a copy, because the message itself is moved into the reply.
            EventLog::OnMessage(id, message);
            if (socket) socket->Send(std::move(message));
        }
    };
    std::shared_ptr<Peer> peer;
    std::unique_ptr<WebServer> server;
    explicit EchoServer(const WebServer::Options& options = {}) {
        server = std::make_unique<WebServer>(
            options, [](const HttpRequest&) { return HttpResponse(); },
            [this](const std::string& path, std::unique_ptr<WebSocket> socket) -> std::shared_ptr<SocketEventHandler> {
                // Without a handler the connection is refused, which the client reports as "error
                // closed".
                if (path != "/echo") return nullptr;
                // The greeting goes out before any echo, so "hi" tells a test that the connection
                // works.
                socket->Send({'h', 'i'});
                // Only the peer of the latest connection is kept.
                peer = std::make_shared<Peer>();
                peer->socket = std::move(socket);
                return peer;
            });
    }
    ~EchoServer() {
        // The server goes first, so that no new connection can replace the peer meanwhile. The
        // socket is then released explicitly, as the peer may still be held elsewhere.
        server = nullptr;
        if (peer) peer->socket = nullptr;
    }
    Address AddressOf(const std::string& path = "/echo", const std::string& scheme = "ws") const {
        return {scheme, "127.0.0.1", path, server->Port()};
    }
};

TEST(WebSocket, SendsTheMessagesOfTwoThreadsInOrder) {
    EchoServer server;
    const auto log = std::make_shared<EventLog>();
    WebSocket socket(server.AddressOf(), log);
    socket.Send({'x'});  // ignored, since the socket isn't open yet
    socket.Open();
    ASSERT_TRUE(log->WaitFor("hi"));
    EXPECT_TRUE(socket.IsOpen());
    // Sends "a0" to "a999" or "b0" to "b999", from two threads at the same time.
    const auto send = [&](char name) {
        for (int i = 0; i < 1000; ++i) {
            const std::string text = name + std::to_string(i);
            socket.Send(Bytes(text.begin(), text.end()));
        }
    };
    std::thread otherThread(send, 'b');
    send('a');
    otherThread.join();
    ASSERT_TRUE(log->WaitFor("a999") && log->WaitFor("b999"));
    std::map<char, int> nextNumbers;
    const std::lock_guard lock(log->mutex);
    // "opened", "hi" and 2000 echoes.
    EXPECT_EQ(log->events.size(), 2002u);
    for (std::size_t i = 2; i < log->events.size(); ++i) {
        const std::string& text = log->events[i];
        // The two senders may be mixed in any way, but each one's numbers must be without gaps:
        // after "a0" the entry for 'a' is 1, so its next message must be "a1".
        ASSERT_EQ(text.substr(1), std::to_string(nextNumbers[text[0]]++));
    }
}

TEST(WebSocket, ReportsErrorAndClosedWhenItCannotConnect) {
    const TemporaryDataFolder scratch;
    EchoServer server;
    const RawServer silentServer([](auto, auto&) {}),
        httpServer([](auto send, auto&) { send("HTTP/1.1 200 OK\r\n\r\n"); });
    const FreePort unusedPort;
    // In turn: a port without a server, a path that is refused, encryption towards a plain server,
    // a server that closes without answering, and one that answers 200 instead of switching
    // protocols.
    for (const Address& address : {Address{"ws", "127.0.0.1", "/", unusedPort.number}, server.AddressOf("/nowhere"),
                                   server.AddressOf("/echo", "wss"), Address{"ws", "127.0.0.1", "/", silentServer.port},
                                   Address{"ws", "127.0.0.1", "/", httpServer.port}}) {
        const auto log = std::make_shared<EventLog>();
        WebSocket socket(address, log);
        socket.Open();
        EXPECT_TRUE(log->WaitFor("closed")) << address.Text();
        EXPECT_EQ(log->All(), "error closed") << address.Text();
        EXPECT_FALSE(socket.IsOpen());
    }
}

// The server's answer to a client's handshake.
static std::string AcceptHandshake(const std::string& request) {
    const std::string name = "Sec-WebSocket-Key: ";
    const std::size_t at = request.find(name) + name.size();
    // As the WebSocket protocol demands, the client's key is joined with a fixed text, hashed with
    // SHA-1 and returned in Base64. The request must contain the header in exactly this spelling.
    const std::string key = request.substr(at, request.find('\r', at) - at) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    Bytes hash(20);
    SHA1(reinterpret_cast<const std::uint8_t*>(key.data()), key.size(), hash.data());
    return "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: " +
           ToBase64(hash) + "\r\n\r\n";
}

TEST(WebSocket, ReportsErrorAndClosedWhenTheConnectionBreaks) {
    for (const bool isReset : {false, true}) {
        RawServer server([](auto send, auto& request) {
            // Byte 0x82 begins a complete binary frame and 0x81 a text frame, and the next byte is
            // the length. The text frame must not show up in the log. The last frame states 32
            // bytes but brings only 10, so it must end in an error and not in a message.
            send(AcceptHandshake(request) + "\x82\x02hi" + "\x81\x04text" + "\x82\x20 cut short");
            // Lets the client read the frames first, since a reset can discard data that hasn't
            // been read.
            std::this_thread::sleep_for(50ms);
        });
        server.resetsConnections = isReset;
        const auto log = std::make_shared<EventLog>();
        WebSocket socket({"ws", "127.0.0.1", "/", server.port}, log);
        socket.Open();
        EXPECT_TRUE(log->WaitFor("closed"));
        EXPECT_EQ(log->All(), "opened hi error closed");
    }
}

TEST(WebSocket, VerifiesTheServersCertificate) {
    const TemporaryDataFolder scratch;
    const Path certificate = scratch.folder / "cert.pem", key = scratch.folder / "key.pem";
    ASSERT_TRUE(EnsureCertificate(certificate, key));
    // Both servers show the same certificate and differ only in their address, so a refusal of the
    // second is due to the name.
    EchoServer server({"127.0.0.1", 0, certificate, key}), otherServer({"127.0.0.2", 0, certificate, key});
    const auto connectAndLog = [&](EchoServer& target, const std::string& host, const std::string& trustFile) {
        Settings::Override(Value(Value::Record{{"io", Value::Record{{"trustFile", trustFile}}}}));
        const auto log = std::make_shared<EventLog>();
        Address address = target.AddressOf("/echo", "wss");
        address.host = host;
        WebSocket socket(address, log);
        socket.Open();
        // A refused connection never gets the greeting, so either word ends the wait.
        EXPECT_TRUE(log->WaitForAny({"hi", "closed"}));
        return log->All();
    };
    EXPECT_EQ(connectAndLog(server, "127.0.0.1", ""), "error closed");
    EXPECT_EQ(connectAndLog(server, "127.0.0.1", certificate), "opened hi");
    EXPECT_EQ(connectAndLog(server, "localhost", certificate), "opened hi");
    EXPECT_EQ(connectAndLog(otherServer, "127.0.0.2", certificate), "error closed")
        << "a name that isn't in the certificate must be refused";
    Settings::Override(Value(Value::Record{{"io", Value::Record{{"trustFile", ""}}}}));
}

TEST(WebSocket, SendsQueuedMessagesButNoEventsAfterDispose) {
    EchoServer server;
    const auto log = std::make_shared<EventLog>();
    {
        WebSocket socket(server.AddressOf(), log);
        socket.Open();
        ASSERT_TRUE(log->WaitFor("hi"));
        // About 1 MB in all, so that much of it is probably still queued when Dispose() is called.
        // It has to arrive nevertheless.
        for (int i = 0; i < 100; ++i) socket.Send(Bytes(10000, 'x'));
        socket.Send({'e', 'n', 'd'});
        socket.Dispose();
        socket.Send({'n', 'o'});
    }
    // Once the peer has seen the end of the connection, nothing more can arrive, which is why the
    // short wait for "no" is enough.
    EXPECT_TRUE(server.peer->WaitFor("closed"));
    EXPECT_TRUE(server.peer->WaitFor("end"));
    EXPECT_FALSE(server.peer->WaitFor("no", 20ms));
    EXPECT_FALSE(log->WaitFor("closed", 50ms));
}

TEST(WebSocket, DisposeDoesNotWaitForAHandler) {
    struct BlockingLog : EventLog {
        // Separate from the log's own mutex, so that the test can hold up the handler without
        // blocking the log.
        std::mutex handlerMutex;
        std::atomic<bool> isInHandler{false};
        void OnMessage(SocketId id, Bytes message) override {
            // Set before locking, as the test waits for it while it holds the mutex.
            isInHandler = true;
            const std::lock_guard lock(handlerMutex);
            EventLog::OnMessage(id, std::move(message));
        }
    };
    EchoServer server;
    const auto log = std::make_shared<BlockingLog>();
    WebSocket socket(server.AddressOf(), log);
    {
        const std::lock_guard lock(log->handlerMutex);
        socket.Open();
        while (!log->isInHandler) std::this_thread::yield();
        socket.Dispose();  // would never return if it waited for the handler
    }
    // The handler was already running at the time of Dispose(), so it still finishes and logs its
    // message.
    EXPECT_TRUE(log->WaitFor("hi"));
}

TEST(WebSocket, CanBeDestroyedInItsOwnHandler) {
    struct DestroyingLog : EventLog {
        std::unique_ptr<WebSocket> socket;
        void OnMessage(SocketId, Bytes) override {
            // Destroys the socket from within its own event, so the destructor must not wait for
            // this handler. The log itself stays alive through the test's pointer.
            socket = nullptr;
            Add("gone");
        }
    };
    EchoServer server;
    const auto log = std::make_shared<DestroyingLog>();
    log->socket = std::make_unique<WebSocket>(server.AddressOf(), log);
    log->socket->Open();
    EXPECT_TRUE(log->WaitFor("gone"));
    EXPECT_TRUE(server.peer->WaitFor("closed"));
    EXPECT_EQ(log->All(), "opened gone");
}

TEST(WebSocket, ServerClosesConnectionsAndFreesItsPortWhenDestroyed) {
    const FreePort port;
    const WebServer::Options options{"127.0.0.1", port.number, {}, {}};
    auto server = std::make_unique<EchoServer>(options);
    const auto log = std::make_shared<EventLog>();
    WebSocket socket(server->AddressOf(), log);
    socket.Open();
    ASSERT_TRUE(log->WaitFor("hi"));
    server = nullptr;
    // Needs the port at once. The constructor throws if it is taken, as the last line shows, so
    // the old server must have freed it before its destructor returned.
    EchoServer nextServer(options);
    EXPECT_TRUE(log->WaitFor("closed"));
    socket.Send({'x'});
    EXPECT_THROW(EchoServer{options}, std::runtime_error);
}

TEST(WebSocket, ClosesWhenTheOtherEndDoesNotRead) {
    // Declared before the server, because the handler waits on it until the destructor joins the
    // thread.
    std::promise<void> testEnd;
    RawServer server([&](auto send, auto& request) {
        send(AcceptHandshake(request));
        testEnd.get_future().wait();
    });
    const auto log = std::make_shared<EventLog>();
    WebSocket socket({"ws", "127.0.0.1", "/", server.port}, log);
    socket.Open();
    EXPECT_TRUE(log->WaitFor("opened"));
    // Up to 100 messages of 1 MB, more than the connection's buffers should hold while nobody
    // reads. The loop ends early once the socket has closed.
    for (int i = 0; i < 100 && socket.IsOpen(); ++i) socket.Send(Bytes(1 << 20));
    EXPECT_TRUE(log->WaitFor("closed", 20s));
    // Must be reached before the server is destroyed, or its destructor would wait for the handler
    // for ever. The checks above are therefore EXPECT and not ASSERT, which would leave the test
    // early.
    testEnd.set_value();
}

TEST(WebSocket, ClosesWhenAMessageIsTooLarge) {
    EchoServer server;
    const auto log = std::make_shared<EventLog>();
    WebSocket socket(server.AddressOf(), log);
    socket.Open();
    ASSERT_TRUE(log->WaitFor("hi"));
    // At 5 MB it exceeds what is accepted, and both ends must then see the connection close.
    socket.Send(Bytes(5 << 20));
    EXPECT_TRUE(log->WaitFor("closed"));
    EXPECT_TRUE(server.peer->WaitFor("closed"));
}

// Replaces the system's function, to have a host name with two addresses.
extern "C" int getaddrinfo(const char* host, const char* port, const addrinfo* hints, addrinfo** foundAddresses) {
    // RTLD_NEXT finds the definition after this one, the system's. A plain call would end up here
    // again.
    static const auto s_systemFunction = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!host || std::strcmp(host, "two.addresses") != 0) return s_systemFunction(host, port, hints, foundAddresses);
    const int failure = s_systemFunction("127.0.0.2", port, hints, foundAddresses);
    return failure ? failure : s_systemFunction("127.0.0.1", port, hints, &(*foundAddresses)->ai_next);
}

TEST(WebSocket, ConnectsAlthoughTheFirstAddressIsSilent) {
    EchoServer server;
    sockaddr_in target{};
    target.sin_family = AF_INET;
    // The same port as the echo server's, since a client uses one port for all addresses of a
    // host.
    target.sin_port = htons(std::uint16_t(server.server->Port()));
    inet_pton(AF_INET, "127.0.0.2", &target.sin_addr);
    const auto* address = reinterpret_cast<const sockaddr*>(&target);
    const int silentSocket = socket(AF_INET, SOCK_STREAM, 0), queuedSocket = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(bind(silentSocket, address, sizeof target), 0);
    ASSERT_EQ(listen(silentSocket, 0), 0);
    ASSERT_EQ(connect(queuedSocket, address, sizeof target), 0);  // fills the queue: further connections get no answer

    const auto log = std::make_shared<EventLog>();
    WebSocket socket({"ws", "two.addresses", "/echo", server.server->Port()}, log);
    socket.Open();
    // The client must turn to the second address long before the system gives up on the first, and
    // the log must not mention the failed attempt.
    EXPECT_TRUE(log->WaitFor("hi", 5s));
    EXPECT_EQ(log->All(), "opened hi");
    close(queuedSocket);
    close(silentSocket);
}

TEST(WebSocket, WaitsForASlowServerButNotForASilentOne) {
    const TemporaryDataFolder scratch;
    const Path certificate = scratch.folder / "cert.pem", key = scratch.folder / "key.pem";
    ASSERT_TRUE(EnsureCertificate(certificate, key));
    Settings::Override(Value(Value::Record{{"io", Value::Record{{"trustFile", certificate.string()}}}}));
    const auto answerSlowly = [](auto send, auto& request) {
        std::this_thread::sleep_for(3s);
        send(AcceptHandshake(request) + "\x82\x02hi");
    };
    const RawServer slowServer(answerSlowly, certificate, key);  // serves one client after the other
    const SilentServer silentServer;
    const Address slowAddress{"wss", "127.0.0.1", "/", slowServer.port};
    const auto firstLog = std::make_shared<EventLog>(), secondLog = std::make_shared<EventLog>(),
               silentLog = std::make_shared<EventLog>();
    WebSocket first(slowAddress, firstLog), second(slowAddress, secondLog),
        silent({"wss", "127.0.0.1", "/", silentServer.number}, silentLog);
    first.Open();
    second.Open();  // waits 3 s for the encryption, and 3 s for the handshake
    silent.Open();
    // The second client waits about 6 s in all, more than the 5 s granted to a silent server, so
    // the limit must apply to each step and not to their sum.
    EXPECT_TRUE(secondLog->WaitForAny({"hi", "closed"}));
    // More may follow the greeting, because the server closes the connection right after its
    // answer.
    EXPECT_TRUE(secondLog->All().starts_with("opened hi")) << secondLog->All();
    EXPECT_EQ(silentLog->All(), "error closed") << "it must be given up after 5 s";
    Settings::Override(Value(Value::Record{{"io", Value::Record{{"trustFile", ""}}}}));
}
