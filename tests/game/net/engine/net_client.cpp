/*
 * Tests how the client connects, authenticates, resumes a session, gives up and exchanges
 * messages, over real local WebSockets but with simulated time. RunFrame updates the client and
 * moves the clock, and RunUntil repeats it until a condition holds. One derived fixture also
 * updates real servers in each frame, so a test can stall a server by taking it off the list.
 * RawClient and RawPeer replace one end of the connection where a test needs exact bytes or an end
 * that doesn't acknowledge.
 */
#include "game/net/engine/net_client.h"

#include <gtest/gtest.h>

#include <numeric>

#include "core/flag.h"
#include "game/net/engine/net_settings.h"
#include "game/net/engine/peer_server.h"
#include "tests/game/net/engine/cutting_proxy.h"
#include "tests/platform/free_port.h"
#include "tests/platform/hex.h"
#include "tests/platform/io/settle.h"

namespace {
using EState = CNetClient::EState;

// Some tests recognise messages by the low byte of these numbers: Call is 30004, or 0x7534, and
// travels as "34 75".
PROTOCOLS(UpProtocol, (Count, 30001), (Secret, 30002), (Position, 30003, UNRESENDABLE), (Call, 30004))
PROTOCOLS(DownProtocol, (Count, 31001), (Secret, 31002))
struct CPData_CountUp : ProtocolData<UpProtocol::Count> {
    int32_t Number = 0;
    // Makes a message as large as a test needs.
    std::string Padding;
    FIELDS(Number, Padding)
};
// Encrypted data can be read only with the shared key of the session, which is why the handlers
// below pass CryptoSharedKey() for it and an empty key for the plain types.
struct CPData_SecretUp : ProtocolData<UpProtocol::Secret, Encrypted> {
    std::string Text;
    FIELDS(Text)
};
struct CPData_CountDown : ProtocolData<DownProtocol::Count> {
    int32_t Number = 0;
    FIELDS(Number)
};
struct CPData_SecretDown : ProtocolData<DownProtocol::Secret, Encrypted> {
    std::string Text;
    FIELDS(Text)
};

// A client with a simulated clock, so that the tests don't depend on the machine's speed. The clock runs slowly during
// the authentication, which would otherwise time out before the server's answer arrives.
class NetClient : public testing::Test {
protected:
    static constexpr CNetClient::WithPings WITH_PINGS = true;
    NetClient() : client(WITH_PINGS, ECryptographicKeySize::KS256) {
        std::string error;
        EXPECT_TRUE(CProtocolMethodManager::RegisterNames(
            {{ProtocolGroupOf<UpProtocol>(), ProtocolGroupOf<DownProtocol>()}, {}, {}}, error));
        const ProtocolModule module{{ProtocolGroupOf<UpProtocol>(), ProtocolGroupOf<DownProtocol>()}, {}, {}};
        EXPECT_TRUE(CProtocolMethodManager::Initialize(&module, error)) << error;
        // Each handler appends a word and a space, so one string shows both which callbacks ran
        // and in which order, such as "join offline online ".
        client.JoinServerHandler = [this] { events += "join "; };
        client.LeaveServerHandler = [this] { events += "leave "; };
        client.RejectServerHandler = [this] { events += "reject "; };
        client.OfflineServerHandler = [this] { events += "offline "; };
        client.OnlineServerHandler = [this] { events += "online "; };
        client.ExceptionHandler = [this](const std::exception& failure) { failures.push_back(failure.what()); };
        client.InformationHandler = [this](const std::string& text) { information += text + "\n"; };
    }

    static Address AddressOf(int port) { return *Address::Parse("ws://127.0.0.1:" + std::to_string(port) + "/lobby"); }
    static void Advance(double seconds) { s_now += TimeSpan::OfSeconds(seconds).ticks; }
    virtual void RunFrame() {
        client.Update();
        // Reconnecting passes quickly at 0.1 s per frame. In FirstConnect even 30000 frames last
        // only 6 simulated seconds, so a test that needs a timeout there must call Advance itself.
        Advance(client.State() == EState::ReConnecting ? 0.1 : client.State() == EState::FirstConnect ? 0.0002 : 0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Tests the condition before each frame, so one that already holds costs no frame. It isn't
    // tested again after the last frame. RunFrame is virtual, so the servers of a derived fixture
    // are updated here too.
    template <class F>
    bool RunUntil(F&& isDone, int frames = 30000) {
        for (int i = 0; i < frames; ++i) {
            if (isDone()) return true;
            RunFrame();
        }
        return false;
    }
    bool WaitFor(EState state) {
        return RunUntil([&] { return client.State() == state; });
    }
    void RunFrames(int count) {
        // The condition never holds, so exactly `count` frames run, or none for 0.
        RunUntil([] { return false; }, count);
    }

    // Being static, the time runs on from test to test within a process. Tests therefore measure
    // from a start value and don't expect a certain date.
    static inline std::atomic<int64_t> s_now = DateTime::Of(2020, 1, 1).ticks;
    // Members are built in order and destroyed in reverse, so this must stay declared before
    // `client`.
    struct Clock {  // outlives the client, whose timer reads it
        Clock() {
            DateTime::SetClock([] { return DateTime{s_now}; });
        }
        ~Clock() { DateTime::SetClock({}); }
    } clock;
    CNetClient client;
    std::string events, information;
    std::vector<std::string> failures;
};

// -- with a CPeerServer

struct Server {
    // Most tests leave the port at 0 and ask webServer for the real number. A fixed port is needed
    // where a second server must take the place of the first.
    explicit Server(const CPeerServer::Options& options = {}, int port = 0)
        : peers(options), webServer({.port = port}, {}, peers.Acceptor()) {
        peers.JoinHandler = [this](CPeer& joined) { peer = &joined; };
        // Only the peer that joined last is remembered, so the departure of an earlier one must
        // not clear the pointer.
        peers.LeaveHandler = [this](CPeer& leavingPeer) {
            if (peer == &leavingPeer) peer = nullptr;
        };
    }
    // Must be declared before webServer, which takes its acceptor from here and is destroyed
    // first.
    CPeerServer peers;
    // Null before the first join and after that peer has left; tests also use it to see whether a
    // session still exists.
    CPeer* peer = nullptr;
    WebServer webServer;
};

class NetClientWithServer : public NetClient {
protected:
    void RunFrame() override {
        NetClient::RunFrame();
        for (Server* server : servers) server->peers.Update();
    }
    // The servers belong to the tests. A test that destroys one must take it off this list first,
    // or the next frame would use a dangling pointer. A server off the list keeps its sockets open
    // but handles nothing.
    std::vector<Server*> servers;
};

TEST_F(NetClientWithServer, NegotiatesAKeyAndEncryptsMessages) {
    Server server;
    servers = {&server};
    std::string serverText, clientText;
    server.peers.RecvMessageHandler = [&](CPeer& peer, const CMessage& message) {
        // The answer is built from the decrypted text, so "hello too" at the client proves that
        // both ends derived the same key and that both directions work.
        serverText = message.ToProtocolData<CPData_SecretUp>(peer.CryptoSharedKey())->Text;
        CPData_SecretDown answer;
        answer.Text = serverText + " too";
        peer.SendProtocol(answer);
    };
    client.RecvMessageHandler = [&](const CMessage& message) {
        clientText = message.ToProtocolData<CPData_SecretDown>(client.CryptoSharedKey())->Text;
    };
    EXPECT_EQ(client.RemoteIP(), "");
    client.Connect(AddressOf(server.webServer.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    EXPECT_EQ(client.CryptoSharedKey().size(), 24u);
    EXPECT_EQ(client.RemotePort(), server.webServer.Port());
    CPData_SecretUp secret;
    secret.Text = "hello";
    client.SendProtocol(secret);
    EXPECT_TRUE(RunUntil([&] { return clientText == "hello too"; }));

    // A close that isn't at once takes two updates: the first leads to Closing, the second to
    // Closed. Closing again afterwards must not report a second "leave".
    client.Close(!AT_ONCE);
    client.Update();
    EXPECT_EQ(client.State(), EState::Closing);
    client.Update();
    EXPECT_EQ(client.State(), EState::Closed);
    EXPECT_EQ(client.PeerID(), EPeerID::None);
    client.Close(AT_ONCE);
    EXPECT_EQ(events, "join leave ");
    EXPECT_TRUE(failures.empty()) << failures[0];
}

TEST_F(NetClientWithServer, DeliversEachMessageOnceWhereverTheConnectionIsCut) {
    // The long time limit keeps the session alive through all the cuts, so that each reconnection
    // can resume it.
    Server server({.timeOutReConnectSec = 600});
    CuttingProxy proxy(server.webServer.Port());
    servers = {&server};
    std::vector<int> serverNumbers, receivedNumbers;
    server.peers.RecvMessageHandler = [&](CPeer& peer, const CMessage& message) {
        serverNumbers.push_back(message.ToProtocolData<CPData_CountUp>({})->Number);
        CPData_CountDown answer;
        answer.Number = serverNumbers.back();
        peer.SendProtocol(answer);
    };
    client.RecvMessageHandler = [&](const CMessage& message) {
        receivedNumbers.push_back(message.ToProtocolData<CPData_CountDown>({})->Number);
    };
    client.Connect(AddressOf(proxy.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));

    int sentCount = 0;
    // Cuts the handshake (about 200 bytes each way), the authentication, and messages.
    for (int bytes : {0, 1, 37, 150, 330, 390, 420, 500, 560, 610, 640, 680, 720, 777, 850, 1000, 1234, 2000}) {
        // Remembered before the new limit is set, so that the loop below waits for this cut and
        // not for an earlier one.
        const int oldCutCount = proxy.CutCount();
        proxy.CutAfter(bytes);
        ASSERT_TRUE(RunUntil([&] {
            CPData_CountUp count;
            count.Number = sentCount + 1;
            // Sends one message per frame, but stops while 100 are unanswered. This keeps bytes
            // flowing towards the cut without an endless backlog.
            if (sentCount < int(receivedNumbers.size()) + 100) client.SendProtocol(count), ++sentCount;
            return proxy.CutCount() > oldCutCount;
        })) << bytes;
        // For example, 0 bytes gives no frame, 1 gives one, 37 gives two and 150 gives three.
        RunFrames(bytes % 7);  // varies whether the client notices the cut before its next message
    }
    ASSERT_TRUE(RunUntil([&] { return int(receivedNumbers.size()) >= sentCount; }))
        << receivedNumbers.size() << " of " << sentCount;
    // Late duplicates get time to arrive; they would make the lists below longer than expected.
    RunFrames(100);
    std::vector<int> expectedNumbers(static_cast<size_t>(sentCount));
    std::iota(expectedNumbers.begin(), expectedNumbers.end(), 1);
    EXPECT_EQ(serverNumbers, expectedNumbers);
    EXPECT_EQ(receivedNumbers, expectedNumbers);
    // These 20 characters cover the first cut. A "leave" anywhere would mean that a session was
    // given up instead of resumed.
    EXPECT_EQ(events.substr(0, 20), "join offline online ");
    EXPECT_EQ(events.find("leave"), events.npos);
}

TEST_F(NetClientWithServer, TriesAgainIfTheServerDoesNotAnswerInTime) {
    Server server;
    servers = {&server};
    client.Connect(AddressOf(server.webServer.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    client.ForcedReConnect();
    ASSERT_TRUE(WaitFor(EState::ReConnecting));
    // The socket still opens, because that doesn't need the server's Update, but the
    // authentication request stays unanswered.
    servers.clear();  // the network stalls
    ASSERT_TRUE(WaitFor(EState::FirstConnect));
    // A frame in FirstConnect adds just 0.0002 s, so the wait for the answer has to be skipped in
    // one step.
    Advance(6);
    // The client must notice the timeout before the server is updated again, or the late answer
    // could still be accepted.
    RunFrames(3);
    servers = {&server};
    ASSERT_TRUE(WaitFor(EState::Connected)) << events;
    // Neither the forced reconnection nor the failed attempt counts as going offline, and "online"
    // instead of a second "join" shows that the session was resumed.
    EXPECT_EQ(events, "join online ");
}

TEST_F(NetClientWithServer, NeverResumesASessionThatItHasLeft) {
    Server server;
    CuttingProxy proxy(server.webServer.Port());
    servers = {&server};
    int receivedCount = 0;
    server.peers.RecvMessageHandler = [&](CPeer&, const CMessage&) { ++receivedCount; };
    client.Connect(AddressOf(proxy.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    client.Close(AT_ONCE);
    // The cut makes the client try again at a moment when it has left one session and not yet got
    // another. The second "join" shows that it asked for a new one.
    proxy.CutAfter(450);  // during the authentication
    client.Connect(AddressOf(proxy.Port()));
    EXPECT_TRUE(RunUntil([&] { return events == "join leave offline join "; }, 2000)) << events;
    // The handler would not run if the two ends disagreed about the next sequence number, for
    // example if one of them still counted from the old session.
    client.SendProtocol(CPData_CountUp{});
    EXPECT_TRUE(RunUntil([&] { return receivedCount == 1; }, 2000)) << "the server must understand the client";
}

TEST_F(NetClientWithServer, TriesAgainIfTheNextServerIsOutOfReach) {  // on the way into a battle or back
    Server server, nextServer;
    servers = {&server, &nextServer};
    client.Connect(AddressOf(server.webServer.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    client.Close(AT_ONCE);
    CuttingProxy proxy(nextServer.webServer.Port());
    // Ends the first attempt before a byte gets through; the next attempt passes the proxy.
    proxy.CutAfter(0);
    client.Connect(AddressOf(proxy.Port()));
    EXPECT_TRUE(RunUntil([&] { return events == "join leave offline join "; }, 2000)) << events;
}

TEST_F(NetClientWithServer, GivesUpTheFirstConnectionAfterALogOutAtOnce) {
    Server server;
    servers = {&server};
    client.Connect(AddressOf(server.webServer.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    client.Close(AT_ONCE);
    ASSERT_TRUE(WaitFor(EState::Closed));
    // Nothing listens on this port, so the attempts fail. Having been connected before must not
    // make the client persist: it gives up within 5 simulated seconds and reports a second
    // "leave".
    const FreePort unusedPort;
    const int64_t start = s_now;
    client.Connect(AddressOf(unusedPort.number));
    EXPECT_TRUE(RunUntil([&] { return events == "join leave offline leave "; })) << events;
    EXPECT_LT(TimeSpan{s_now - start}.TotalSeconds(), 5);
}

TEST_F(NetClientWithServer, KeepsNewConnectionAfterManyRepetitionsOnTheOldOne) {
    Server server;
    servers = {&server};
    int receivedCount = 0;
    server.peers.RecvMessageHandler = [&](CPeer&, const CMessage&) { ++receivedCount; };
    client.RecvMessageHandler = [&](const CMessage&) { ++receivedCount; };
    client.Connect(AddressOf(server.webServer.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    // Both directions run on the same client and server, so the second round also starts with a
    // connection that has been resumed once.
    for (const bool isFromClient : {true, false}) {
        SCOPED_TRACE(isFromClient ? "from the client" : "from the server");
        events.clear();
        receivedCount = 0;
        if (isFromClient)
            client.SendProtocol(CPData_CountUp{});
        else
            server.peer->SendProtocol(CPData_CountDown{});
        // The other end doesn't answer. A moment later, the sender would end the connection by itself.
        for (double time = 0; time < 11.5; time += 0.01, Advance(0.01))
            isFromClient ? client.Update() : server.peers.Update();
        // The last repetition is due about 11 s after the first sending and the sender gives up
        // about a second later, so 11.5 s lies just between. If the used-up repetitions still
        // counted on the new connection, the sender would end that one too.
        server.peers.CutConnections();
        ASSERT_TRUE(WaitFor(EState::ReConnecting));
        ASSERT_TRUE(WaitFor(EState::Connected));
        // These 200 frames last 2 simulated seconds, long enough to show a second "offline" or a
        // message delivered twice.
        RunFrames(200);
        EXPECT_EQ(receivedCount, 1);
        EXPECT_EQ(events, "offline online ");
    }
}

TEST_F(NetClientWithServer, ResendsMessagesBeyondTheServersRateLimit) {
    Server server({.timeOutReConnectSec = 600, .rateLimit = {20, 50}});
    servers = {&server};
    std::vector<int> serverNumbers;
    server.peers.RecvMessageHandler = [&](CPeer&, const CMessage& message) {
        serverNumbers.push_back(message.ToProtocolData<CPData_CountUp>({})->Number);
    };
    client.Connect(AddressOf(server.webServer.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    std::vector<int> expectedNumbers(200);
    std::iota(expectedNumbers.begin(), expectedNumbers.end(), 1);
    for (const int number : expectedNumbers) {
        CPData_CountUp count;
        count.Number = number;
        client.SendProtocol(count);
    }
    // 30 frames last about 0.3 simulated seconds, too short for the limit to let more than 60 of
    // the 200 messages through.
    RunFrames(30);
    EXPECT_LE(serverNumbers.size(), 60u);
    EXPECT_TRUE(RunUntil([&] { return serverNumbers.size() >= expectedNumbers.size(); })) << serverNumbers.size();
    // Messages over the limit are dropped, not delivered late out of turn: the client repeats
    // them, and the sequence numbers restore their order.
    EXPECT_EQ(serverNumbers, expectedNumbers);
}

TEST_F(NetClientWithServer, ServerClosesSocketsThatDoNotAuthenticate) {
    struct SocketState : SocketEventHandler {
        void OnOpened(SocketId) override { isOpen = true; }
        void OnMessage(SocketId, Bytes) override {}
        void OnClosed(SocketId) override { isClosed = true; }
        // Atomic, because the socket's thread sets them while the test reads them.
        std::atomic<bool> isOpen = false, isClosed = false;
    };
    Server server;
    const auto socketState = std::make_shared<SocketState>();
    WebSocket socket(AddressOf(server.webServer.Port()), socketState);
    socket.Open();
    // Updates only the server and leaves the clock alone, so waiting here doesn't use up the time
    // allowed for authentication.
    const auto runUntil = [&](const std::atomic<bool>& isDone) {
        for (int i = 0; i < 5000 && !isDone; ++i) {
            server.peers.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return isDone.load();
    };
    ASSERT_TRUE(runUntil(socketState->isOpen));
    // The server must learn of the connection before the clock moves, or its waiting time would
    // start only after the jump.
    WaitForSocketThread();
    server.peers.Update();
    Advance(25);  // the server must still wait, for clients with a slow line
    server.peers.Update();
    // A close event arrives through the socket's thread; without this wait, the next check could
    // pass simply because it came too early.
    WaitForSocketThread();
    EXPECT_FALSE(socketState->isClosed);
    // 35 s after the connection opened, the server's patience must be over.
    Advance(10);
    EXPECT_TRUE(runUntil(socketState->isClosed));
}

// A client that sends any bytes, valid or not.
class RawClient {
public:
    // Opening needs the server's updates, so the constructor runs them itself. A test can use the
    // client right after construction.
    explicit RawClient(Server& server) : m_server(server) {
        m_socket.Open();
        WaitFor(events->isOpen);
    }
    // Requests a new session with a valid key and waits for the first message that comes back. The
    // key pair is dropped at once, so this client can't decrypt anything.
    void Authenticate() {
        CPData_Auth request;
        request.MyPublicKey = CCryptographicKey(ECryptographicKeySize::KS256).PublicKey();
        request.KeySize = ECryptographicKeySize::KS256;
        Send(CMessage(request, {}).ToArray());
        WaitFor(events->hasAnswer);
    }
    void Send(Bytes bytes) { m_socket.Send(std::move(bytes)); }
    // Runs up to 5000 server updates with a millisecond between them. The simulated clock stands
    // still, so no timeout can be the cause of what a test observes here.
    bool WaitFor(const std::atomic<bool>& condition) {
        for (int i = 0; i < 5000 && !condition; ++i) {
            m_server.peers.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition;
    }

    struct Events : SocketEventHandler {
        void OnOpened(SocketId) override { isOpen = true; }
        void OnMessage(SocketId, Bytes) override { hasAnswer = true; }
        void OnClosed(SocketId) override { isClosed = true; }
        std::atomic<bool> isOpen = false, hasAnswer = false, isClosed = false;
    };
    // Declared before m_socket, which receives it during construction and shares its ownership.
    const std::shared_ptr<Events> events = std::make_shared<Events>();

private:
    Server& m_server;
    WebSocket m_socket{{"ws", "127.0.0.1", "/lobby", m_server.webServer.Port()}, events};
};

TEST_F(NetClientWithServer, ServerDisconnectsClientsThatBreakTheProtocol) {
    CPData_Auth wrongKey;
    wrongKey.MyPublicKey = {1, 2, 3};
    CPData_NotifyMessages bulk;  // such a message can unpack to a thousand times its size
    bulk.Datas = {Bytes(100000)};
    CMessage compressedReceipt(bulk, {});
    // The body stays a compressed bulk message while the header now claims to be a receipt, a kind
    // that has no reason to be compressed.
    compressedReceipt.Header.ProtocolID = C2SSystemProtocol::NotifyRecvedProtocolInfo;
    // The two messages of wrong length are bare headers: 8 bytes for the number, 4 for the
    // protocol ID (64 is 100, 34 75 is 30004), one more byte, and 4 for the length. The length
    // says 16,777,215 bytes, but no body follows.
    const struct {
        const char* name;
        bool isAuthenticated;
        Bytes message;
    } cases[] = {{"wrong key", false, CMessage(wrongKey, {}).ToArray()},
                 {"wrong length", false, Hex("01 00 00 00 00 00 00 00 64 00 00 00 00 FF FF FF 00")},
                 {"wrong length", true, Hex("01 00 00 00 00 00 00 00 34 75 00 00 00 FF FF FF 00")},
                 {"compressed receipt", true, compressedReceipt.ToArray()}};
    for (const auto& [name, isAuthenticated, message] : cases) {
        Server server;
        int failureCount = 0;
        server.peers.ExceptionHandler = [&](const std::exception&) { ++failureCount; };
        RawClient rawClient(server);
        if (isAuthenticated) rawClient.Authenticate();
        // Many copies are waiting when the first one fails, so a server that went on reading would
        // count more than one failure.
        for (int i = 0; i < 100; ++i) rawClient.Send(message);
        WaitForSocketThread();
        EXPECT_TRUE(rawClient.WaitFor(rawClient.events->isClosed)) << name;
        EXPECT_EQ(failureCount, 1)
            << name
            << ": the connection must end at the first failure, since each one costs time and a line in the log";
    }
}

TEST_F(NetClientWithServer, BusyClientDoesNotDelayOtherClients) {
    Server server;
    std::vector<EPeerID> senders;
    std::atomic<bool> hasAllMessages = false;
    server.peers.RecvMessageHandler = [&](CPeer& peer, const CMessage&) {
        senders.push_back(peer.PeerID());
        // The busy client sends 100 messages and the other one sends a single message.
        hasAllMessages = senders.size() == 101;
    };
    RawClient busyClient(server), otherClient(server);
    busyClient.Authenticate();
    otherClient.Authenticate();
    CMessage message{EProtocolID(UpProtocol::Call)};
    for (int number = 1; number <= 100; ++number) {
        // The numbers must rise from 1 without a gap, or the server would hold messages back.
        message.SetSequenceNum(number);
        busyClient.Send(message.ToArray());
    }
    // All messages of the busy client must be at the server before the other client's message, or
    // the test would prove nothing.
    WaitForSocketThread();
    message.SetSequenceNum(1);
    otherClient.Send(message.ToArray());
    WaitForSocketThread();
    EXPECT_TRUE(busyClient.WaitFor(hasAllMessages));
    // The second client to authenticate is peer 2. Its message must be among the first three
    // although 100 others arrived before it, so the server takes turns between clients.
    EXPECT_LT(std::ranges::find(senders, EPeerID(2)) - senders.begin(), 3);
}

TEST_F(NetClientWithServer, SlowRequestsOfManyClientsAreSpreadOverUpdates) {  // battles continue between updates
    Server server;
    int count = 0;
    server.peers.RecvMessageHandler = [&](CPeer&, const CMessage&) {
        ++count;
        // This is real time, since the server has to measure how long its update has taken; the
        // simulated clock doesn't move here.
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
    };
    RawClient clients[] = {RawClient(server), RawClient(server), RawClient(server)};
    CMessage message{EProtocolID(UpProtocol::Call)};
    // The same number does for the three clients, because each session counts on its own.
    message.SetSequenceNum(1);
    for (RawClient& rawClient : clients) rawClient.Authenticate();
    for (RawClient& rawClient : clients) rawClient.Send(message.ToArray());
    // With the three requests waiting, a count of 1 after the first update means that the server
    // stopped, not that the others were late.
    WaitForSocketThread();
    for (const int expectedCount : {1, 2, 3}) {
        server.peers.Update();
        EXPECT_EQ(count, expectedCount);
    }
}

TEST_F(NetClientWithServer, ServerEndsSessionsInWhichNothingIsAcknowledged) {  // they would fill its memory
    Server server;
    RawClient rawClient(server);
    rawClient.Authenticate();
    Bytes randomBytes(7000);  // can't be compressed
    FillRandom(randomBytes);
    CPData_SecretDown message;
    message.Text.assign(randomBytes.begin(), randomBytes.end());
    const auto send = [&](int count) {
        // The session can end within the loop, which sets server.peer to null, so it is checked
        // before each message.
        for (int i = 0; i < count && server.peer; ++i) {
            server.peer->SendProtocol(message);
            server.peers.Update();
        }
        return server.peer != nullptr;
    };
    // 100 messages are about 700 kB of text. The clock stands still, so it is the amount of
    // unconfirmed data that ends the session later, not the number of repetitions.
    EXPECT_TRUE(send(100)) << "a short outage must not end the connection";
    EXPECT_FALSE(send(1000));
    EXPECT_TRUE(rawClient.WaitFor(rawClient.events->isClosed));
}

TEST_F(NetClientWithServer, ServerDropsLargeMessagesThatArriveTooEarly) {
    // High enough for the 501 messages of this test, so that the rate limit drops none of them.
    Server server({.rateLimit = {1000, 1000}});
    int messageCount = 0;
    std::atomic<bool> hasMessage = false;
    // The count is never 0 after the increment, so the flag becomes true with each message.
    server.peers.RecvMessageHandler = [&](CPeer&, const CMessage&) { hasMessage = ++messageCount; };
    RawClient rawClient(server);
    rawClient.Authenticate();
    const auto send = [&](int number) {
        CPData_CountUp count;
        count.Padding.resize(number == 50 ? 100000 : 0);
        CMessage message(count, {});
        message.SetSequenceNum(number);
        rawClient.Send(message.ToArray());
    };
    // Sent backwards, so each message is ahead of its turn until 1 arrives. That releases 1 to 49
    // and stops at the missing 50.
    for (int number = 500; number > 0; --number) send(number);
    EXPECT_TRUE(rawClient.WaitFor(hasMessage));
    EXPECT_EQ(messageCount, 49) << "message 50 must not be stored, since it is too large";
    // Must be cleared before sending, or the next wait would end at once.
    hasMessage = false;
    send(50);
    EXPECT_TRUE(rawClient.WaitFor(hasMessage));
    // Message 50 now comes in its turn, so its size doesn't matter. It releases 51 to 100, which
    // were stored, while 101 to 500 had been refused.
    EXPECT_EQ(messageCount, 100) << "messages that are too far ahead must not be stored";
}

TEST_F(NetClientWithServer, ServerAcceptsFewerLargeMessages) {  // reading many would delay other clients
    Server server({.rateLimit = {0.001, 100}});
    int messageCount = 0;
    std::atomic<bool> hasAll = false;
    // True only while the count is exactly 9. A tenth message in the same update would make it
    // false again and fail the wait.
    server.peers.RecvMessageHandler = [&](CPeer&, const CMessage&) { hasAll = ++messageCount == 9; };
    RawClient rawClient(server);
    rawClient.Authenticate();
    for (int number = 1; number <= 20; ++number) {
        CPData_CountUp count;
        count.Padding.resize(80000);
        CMessage message(count, {});
        message.SetSequenceNum(number);
        rawClient.Send(message.ToArray());
    }
    EXPECT_TRUE(rawClient.WaitFor(hasAll));
    // Gives the rest time to arrive. The 20 messages are fewer than the 100 in the limit, yet 9
    // get through, so a large message must use up more of it than a small one.
    for (int i = 0; i < 10; ++i) {
        WaitForSocketThread();
        server.peers.Update();
    }
    EXPECT_EQ(messageCount, 9);
}

TEST_F(NetClientWithServer, StartsANewSessionAfterTheServerHasRestarted) {
    // Both servers use this port, so that the client finds the second one at the address it
    // already has.
    const FreePort port;
    auto server = std::make_unique<Server>(CPeerServer::Options{}, port.number);
    std::vector<int> serverMessageIDs;
    // Must run for each new server: the handler belongs to the server object, and the list holds
    // its address.
    auto attachServer = [&] {
        servers = {server.get()};
        server->peers.RecvMessageHandler = [&](CPeer&, const CMessage& message) {
            serverMessageIDs.push_back(int(message.ProtocolID()));
        };
    };
    std::vector<int> receivedNumbers;
    client.RecvMessageHandler = [&](const CMessage& message) { receivedNumbers.push_back(int(message.SequenceNum())); };
    attachServer();
    client.Connect(AddressOf(port.number));
    ASSERT_TRUE(WaitFor(EState::Connected));
    // These get the numbers 1, 2 and 3. The new server starts at 1 again, so a client that kept
    // its old count would drop that message as a repetition.
    for (int i = 0; i < 3; ++i) server->peer->SendProtocol(CPData_CountDown());
    ASSERT_TRUE(RunUntil([&] { return receivedNumbers.size() == 3; }));

    // The list must be emptied before the server is destroyed, since each frame updates what is on
    // it.
    servers.clear();
    server.reset();
    ASSERT_TRUE(WaitFor(EState::ReConnecting));
    client.SendProtocol(CPData_SecretUp());  // encrypted with the old key
    client.JoinServerHandler = [&] {
        events += "join ";
        // Sent from the callback, so it belongs to the new session and must arrive.
        client.SendProtocol(UpProtocol::Call);
    };
    server = std::make_unique<Server>(CPeerServer::Options{}, port.number);
    attachServer();
    ASSERT_TRUE(RunUntil([&] { return server->peer && client.State() == EState::Connected; }));
    server->peer->SendProtocol(CPData_CountDown());
    EXPECT_TRUE(RunUntil([&] { return receivedNumbers.size() == 4 && !serverMessageIDs.empty(); }));
    RunFrames(200);
    EXPECT_EQ(receivedNumbers, (std::vector<int>{1, 2, 3, 1}));
    // Only Call has arrived: the message queued for the old session must not reach a server that
    // has another key.
    EXPECT_EQ(serverMessageIDs, (std::vector<int>{int(UpProtocol::Call)}));
    // "join" instead of "online" tells the application that its old session is gone and that it
    // must start over.
    EXPECT_EQ(events, "join offline join ");
}

TEST_F(NetClientWithServer, IgnoresTheOldServerAfterConnectingToANewOne) {
    Server lobby, battle;
    servers = {&lobby, &battle};
    // The roles alternate, so each server is the old one in some rounds and the new one in others.
    for (int i = 0; i < 10; ++i) {
        Server& from = i % 2 ? battle : lobby;
        Server& to = i % 2 ? lobby : battle;
        client.Close(AT_ONCE);
        client.Connect(AddressOf(from.webServer.Port()));
        events.clear();
        ASSERT_TRUE(RunUntil([&] { return !events.empty() && client.State() == EState::Connected; })) << i;
        from.peer->Reject();  // the rejection and the close event are on their way
        from.peers.CutConnections();
        // In rounds 0, 3, 6 and 9 the client reconnects before it has read anything from the old
        // server. In the others, one update may already have read part of it.
        if (i % 3) client.Update();
        events.clear();
        client.Connect(AddressOf(to.webServer.Port()));
        ASSERT_TRUE(RunUntil([&] { return !events.empty() && client.State() == EState::Connected; })) << i;
        RunFrames(20);
        EXPECT_EQ(client.State(), EState::Connected);
        // A "reject", "offline" or "leave" here would be an event of the old connection that was
        // taken for one of the new.
        EXPECT_EQ(events, "join ") << i;
    }
}

TEST_F(NetClientWithServer, DoesNotReconnectWhenRejected) {
    Server server;
    servers = {&server};
    client.Connect(AddressOf(server.webServer.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    server.peer->Reject();
    ASSERT_TRUE(WaitFor(EState::Closed));
    // Enough frames for a reconnection to begin if the client wrongly planned one.
    RunFrames(50);
    EXPECT_EQ(client.State(), EState::Closed);
    // An "offline" may come first or not, so the comparison starts at "reject". Without that word,
    // substr throws and the test fails.
    EXPECT_EQ(events.substr(events.find("reject")), "reject leave ");
}

TEST_F(NetClientWithServer, CanConnectToAnotherServerInACallback) {
    Server firstServer, secondServer;
    servers = {&firstServer, &secondServer};
    client.JoinServerHandler = [&] {
        events += "join ";
        // The second join ends the chain; without this check, the handler would close and connect
        // again without end.
        if (secondServer.peer) return;
        // This runs inside the client's own Update, so Close and Connect must cope with being
        // called while a message is being handled.
        client.Close(AT_ONCE);
        client.Connect(AddressOf(secondServer.webServer.Port()));
    };
    client.Connect(AddressOf(firstServer.webServer.Port()));
    EXPECT_TRUE(RunUntil([&] { return secondServer.peer && client.State() == EState::Connected; }));
    EXPECT_EQ(events, "join leave join ");
}

TEST_F(NetClientWithServer, SendsRequestsMadeWhileConnectingAfterTheLogin) {  // servers ignore requests before it
    Server server;
    servers = {&server};
    std::string received;
    server.peers.RecvMessageHandler = [&](CPeer& peer, const CMessage& message) {
        // Gives no data for a message of another type, so the ID then tells Call from the login.
        const auto secret = message.ToProtocolData<CPData_SecretUp>(peer.CryptoSharedKey());
        received += secret ? secret->Text : message.ProtocolID() == UpProtocol::Call ? "call " : "login ";
    };
    client.JoinServerHandler = [&] { client.SendProtocol(UpProtocol::Count); };  // stands for the login
    // The update gets the connection under way, so the requests below are made while it is still
    // being set up.
    const auto connect = [&] { client.Connect(AddressOf(server.webServer.Port())), client.Update(); };
    connect();
    // Belongs to the first connection, which the next call replaces, so it must not appear in
    // `received`.
    client.SendProtocol(CPData_SecretUp{.Text = "for the replaced connection"});
    connect();
    client.SendProtocol(UpProtocol::Call);
    client.SendProtocol(CPData_SecretUp{.Text = "purchase"});  // before the key to encrypt it is known
    ASSERT_TRUE(RunUntil([&] { return received.ends_with("purchase"); }));
    // The message from the join handler comes first although the other two were queued before it.
    EXPECT_EQ(received, "login call purchase");
}

TEST_F(NetClientWithServer, StopsReconnectingAfterTheTimeLimitSetByTheServer) {
    auto server = std::make_unique<Server>(CPeerServer::Options{.timeOutReConnectSec = 7});
    servers = {server.get()};
    client.Connect(AddressOf(server->webServer.Port()));
    ASSERT_TRUE(WaitFor(EState::Connected));
    servers.clear();
    server.reset();
    ASSERT_TRUE(WaitFor(EState::ReConnecting));
    // The limit counts from the start of reconnecting, not from the join. Frames add 0.1 s in this
    // state, which the tolerance of 0.5 s allows for.
    const int64_t start = s_now;
    ASSERT_TRUE(WaitFor(EState::Closed));
    EXPECT_NEAR(TimeSpan{s_now - start}.TotalSeconds(), 7, 0.5);
    EXPECT_EQ(events, "join offline leave ");
    EXPECT_FALSE(failures.empty());  // each failed attempt adds one
}

TEST_F(NetClientWithServer, ClosesAndReportsAFailureWhenNoServerListens) {
    const FreePort unusedPort;
    client.Connect(AddressOf(unusedPort.number));
    ASSERT_TRUE(WaitFor(EState::Closed));
    // Both callbacks come although there was no "join", so an application can't rely on a "leave"
    // having a matching one.
    EXPECT_EQ(events, "offline leave ");
    EXPECT_FALSE(failures.empty());
}

// -- with a peer that sends given bytes

class RawPeer : public SocketEventHandler {
public:
    // Called on the socket's thread, while the test takes the messages on its own; the lock
    // protects both the list and the socket.
    void OnMessage(SocketId, Bytes message) override {
        std::lock_guard guard(m_lock);
        m_messages.push_back(std::move(message));
    }
    void OnClosed(SocketId) override {}
    // Replaces the socket of an earlier connection. Passing null destroys it, which closes the
    // connection.
    void SetSocket(std::unique_ptr<WebSocket> socket) {
        std::lock_guard guard(m_lock);
        m_socket = std::move(socket);
    }
    // Needs a connected client, since the socket is null until then. Tests ensure this by waiting
    // for its first message.
    void Send(Bytes bytes) {
        std::lock_guard guard(m_lock);
        m_socket->Send(std::move(bytes));
    }
    // Hands over what has arrived so far and leaves the list empty, so no message is returned
    // twice.
    std::vector<Bytes> Take() {
        std::lock_guard guard(m_lock);
        return std::exchange(m_messages, {});
    }

private:
    std::mutex m_lock;
    std::vector<Bytes> m_messages;
    std::unique_ptr<WebSocket> m_socket;
};

class NetClientWithPeer : public NetClient {
protected:
    // The server gets its own reference to m_peer, which must therefore be declared before
    // m_webServer. The same peer accepts each connection, so a reconnecting client finds it again.
    NetClientWithPeer()
        : m_webServer({}, {}, [peer = m_peer](const std::string&, std::unique_ptr<WebSocket> socket) {
              peer->SetSocket(std::move(socket));
              return peer;
          }) {}
    // Messages set aside earlier come first, which keeps the order of arrival.
    std::vector<Bytes> Take() {
        std::vector<Bytes> messages = std::exchange(m_earlyMessages, {});
        for (Bytes& bytes : m_peer->Take()) messages.push_back(std::move(bytes));
        return messages;
    }
    // Byte 8 is the low byte of the protocol ID, after the 8-byte number: 102 is a ping and 101 an
    // acknowledgement. Messages beyond `count` are set aside for the next call. On a timeout the
    // result is shorter, so callers check its size.
    std::vector<Bytes> WaitForMessages(size_t count) {  // ignores pings and acknowledgements
        std::vector<Bytes> messages;
        RunUntil([&] {
            for (Bytes& bytes : Take())
                if (messages.size() == count)
                    m_earlyMessages.push_back(std::move(bytes));
                else if (bytes[8] != 102 && bytes[8] != 101)
                    messages.push_back(std::move(bytes));
            return messages.size() == count;
        });
        return messages;
    }
    // Waits for a number of `Call` messages without updating the client. Returns how many have arrived.
    std::ptrdiff_t WaitForCalls(std::ptrdiff_t awaitedCount) {
        // Collects on each poll and counts over everything collected. 0x34 is the low byte of
        // Call.
        const auto receiveCalls = [&] {
            for (Bytes& bytes : m_peer->Take()) m_earlyMessages.push_back(std::move(bytes));
            return std::ranges::count_if(m_earlyMessages, [](const Bytes& bytes) { return bytes[8] == 0x34; });
        };
        EXPECT_TRUE(MainThreadQueue::RunUntil([&] { return receiveCalls() >= awaitedCount; }, 60));
        WaitForSocketThread();  // in case more arrive
        const std::ptrdiff_t callCount = receiveCalls();
        // Also drops pings and other messages collected meanwhile, so that later waits start
        // afresh.
        m_earlyMessages.clear();
        return callCount;
    }
    void Write(const std::string& hex) { m_peer->Send(Hex(hex)); }
    // Writes the number as a message contains it, low byte first: 5 becomes "05 00 00 00 ".
    static std::string IntBytes(size_t number) {
        const int32_t value = int32_t(number);
        return Show({reinterpret_cast<const uint8_t*>(&value), 4}) + " ";
    }
    using PacksMessages = Flag<struct PacksMessagesTag>;
    static constexpr PacksMessages PACKS_MESSAGES = true;
    // Sends an AuthAck: session "s1", peer 7, 30 s to reconnect, a ping each hour, 8 KiB per message, 5 resends.
    void Authenticate(PacksMessages packsMessages = false, const std::string& errorCode = "00 00 00 00 ") {
        const Bytes key = KeyPair(Settings::Get<NetSettings>("net").group256).PublicKey();
        // Low bytes come first: "02 00 00 00 73 31" is a text of length 2, "s1", then 07 is the
        // peer, 1E is 30 s and 10 0E is 3600 s. The eight bytes before the final 5 are the
        // server's time, the start of the year 2000. An error code other than 0 refuses the
        // client.
        const std::string body = "00 " + errorCode + "00 02 00 00 00 73 31 07 00 00 00 " + IntBytes(key.size()) +
                                 Show(key) + " 1E 00 00 00 10 0E 00 00 01 " + (packsMessages ? "01" : "00") +
                                 " 08 00 40 E4 47 02 22 C1 08 05 00 00 00";
        // The length counts bytes, so the text is converted first; its number of characters would
        // be about three times as large.
        Write("00 00 00 00 00 00 00 80 C8 00 00 00 00 " + IntBytes(Hex(body).size()) + body);
    }
    void ConnectToPeer(PacksMessages packsMessages = false) {
        client.Connect(AddressOf(m_webServer.Port()));
        // The request must have arrived first: before that the peer may have no socket to answer
        // through.
        ASSERT_EQ(WaitForMessages(1).size(), 1u);
        Authenticate(packsMessages);
        ASSERT_TRUE(WaitFor(EState::Connected));
    }

    std::shared_ptr<RawPeer> m_peer = std::make_shared<RawPeer>();
    std::vector<Bytes> m_earlyMessages;
    WebServer m_webServer;
};

TEST_F(NetClientWithPeer, SendsTheBytesThatServersExpect) {
    client.Connect(AddressOf(m_webServer.Port()));
    const auto request = WaitForMessages(1);
    ASSERT_EQ(request.size(), 1u);
    // Each byte takes three characters, so 39 characters are the 13 bytes before the length, and
    // the body starts at character 51, byte 17. Nine bytes later come four for the key's length,
    // and the key itself starts at byte 30, character 90.
    const std::string bytes = Show(request[0]);
    // The request names no previous peer and session. It has a public key of the 256-bit group.
    EXPECT_EQ(bytes.substr(0, 39), "00 00 00 00 00 00 00 80 64 00 00 00 00 ");
    EXPECT_EQ(bytes.substr(51, 27), "00 00 00 00 00 00 00 00 00 ");
    EXPECT_EQ(bytes.substr(90, 4), "30 7");  // the public key, in DER
    EXPECT_EQ(bytes.substr(bytes.size() - 11), "02 00 00 00");
    Authenticate();
    ASSERT_TRUE(WaitFor(EState::Connected));
    EXPECT_EQ(client.PeerID(), EPeerID{7});
    EXPECT_EQ(client.SessionID(), "s1");
    EXPECT_EQ(client.MaxProtocolLength(), 8192);
    EXPECT_EQ(client.ServerTime().Year(), 2000);

    client.SendProtocol(UpProtocol::Call);
    client.SendProtocol(UpProtocol::Position);
    const auto messages = WaitForMessages(2);
    ASSERT_EQ(messages.size(), 2u);
    // A header without a body has 17 bytes. Call has number 1; Position has the highest bit set
    // instead, which makes its number negative and so marks it as unnumbered.
    EXPECT_EQ(Show(messages[0]), "01 00 00 00 00 00 00 00 34 75 00 00 00 00 00 00 00");
    EXPECT_EQ(Show(messages[1]), "00 00 00 00 00 00 00 80 33 75 00 00 00 00 00 00 00");
}

TEST_F(NetClientWithPeer, ClosesFiveSecondsAfterAFailedAuthentication) {
    client.Connect(AddressOf(m_webServer.Port()));
    ASSERT_EQ(WaitForMessages(1).size(), 1u);
    const int64_t start = s_now;
    Authenticate(!PACKS_MESSAGES, "01 00 00 00 ");
    ASSERT_TRUE(RunUntil([&] {
        // Without this, a frame might add as little as 0.0002 s, and 5 s would take up to 25000
        // frames.
        Advance(0.01);
        return client.State() == EState::Closed;
    }));
    EXPECT_NEAR(TimeSpan{s_now - start}.TotalSeconds(), 5, 0.5);
    EXPECT_EQ(events, "offline leave ");
}

TEST_F(NetClientWithPeer, DoesNotTryAgainIfTheServerRefusesToResumeTheSession) {
    ConnectToPeer();
    client.ForcedReConnect();
    ASSERT_EQ(WaitForMessages(1).size(), 1u);
    Authenticate(!PACKS_MESSAGES, "01 00 00 00 ");
    const int64_t start = s_now;
    ASSERT_TRUE(RunUntil([&] {
        Advance(0.01);
        return client.State() == EState::Closed;
    }));
    // Closing after 5 s, well before the 30 s granted for reconnecting, shows that the client made
    // no further attempt.
    EXPECT_NEAR(TimeSpan{s_now - start}.TotalSeconds(), 5, 0.5);
}

TEST_F(NetClientWithPeer, ConnectsEvenIfItReadsTheAnswerLate) {
    client.Connect(AddressOf(m_webServer.Port()));
    ASSERT_EQ(WaitForMessages(1).size(), 1u);
    Authenticate();
    // The answer must have reached the client before the clock jumps. The client then has to
    // handle what it has received before it judges the wait as too long.
    WaitForSocketThread();
    Advance(10);
    EXPECT_TRUE(WaitFor(EState::Connected));
    EXPECT_EQ(events, "join ");
}

TEST_F(NetClientWithPeer, AcknowledgesRepeatedMessagesButDeliversThemOnce) {
    ConnectToPeer();
    std::string numbers;
    client.RecvMessageHandler = [&](const CMessage& message) {
        numbers += std::to_string(message.SequenceNum()) + " ";
    };
    // Discards what was sent during the connection, so that just the new acknowledgements are
    // counted.
    Take();
    // Message 2 is confirmed on arrival, though it is delivered only after 1. The repetitions are
    // confirmed again, since the first confirmation may have been lost.
    for (const char* number : {"02", "01", "01", "02"})
        Write(number + std::string(" 00 00 00 00 00 00 00 19 79 00 00 00 00 00 00 00"));
    Write("FF FF FF FF FF FF FF 7F 19 79 00 00 00 00 00 00 00");  // ignored: its number is far ahead
    std::string ackNumbers;
    RunUntil([&] {
        // Byte 18 is the low byte of the confirmed number, after the 17-byte header and one more
        // byte. Four entries such as "2 " make the 8 characters awaited below.
        for (const Bytes& bytes : Take())
            if (bytes[8] == 101) ackNumbers += std::to_string(bytes[18]) + " ";
        return ackNumbers.size() >= 8;
    });
    // Leaves time for a wrong fifth acknowledgement or a second delivery to show up.
    RunFrames(20);
    EXPECT_EQ(numbers, "1 2 ");
    EXPECT_EQ(ackNumbers, "2 1 1 2 ");
    Write("00 00 00 00 00 00 00 80 CD 00 00 00 00 00 00 00 00");  // an unknown system message
    EXPECT_TRUE(RunUntil([&] { return !failures.empty(); }));
    EXPECT_EQ(failures[0], "Invalid Protocol : 205");
}

TEST_F(NetClientWithPeer, SendsAtMostTwentyMessagesPerUpdateWithoutBulkMessages) {
    ConnectToPeer();
    for (int i = 0; i < 25; ++i) client.SendProtocol(UpProtocol::Call);
    Take();
    // Exactly one update, and WaitForCalls runs no other, so the count shows what a single update
    // sends. The remaining 5 follow in the frames of WaitForMessages.
    client.Update();
    EXPECT_EQ(WaitForCalls(20), 20);
    EXPECT_EQ(WaitForMessages(5).size(), 5u);
}

TEST_F(NetClientWithPeer, PacksNewMessagesIntoBulkMessagesOfLimitedSize) {
    ConnectToPeer(PACKS_MESSAGES);
    auto describeBulks = [](const std::vector<Bytes>& messages) {
        std::string text;
        for (const Bytes& bytes : messages) {
            const CMessage message(bytes);
            // Empty if the message isn't a bulk message, which the text then shows as "-".
            const auto bulk = message.ToProtocolData<CPData_NotifyMessages>({});
            text +=
                std::to_string(message.SequenceNum()) + ":" + (bulk ? std::to_string(bulk->Datas.size()) : "-") + " ";
        }
        return text;
    };
    CPData_CountUp largeMessage;
    // Two such texts exceed the 8192 bytes that the AuthAck allows, so each needs its own bulk
    // message. The third leaves room for the five small ones, which gives 6.
    largeMessage.Padding.assign(5000, 'x');
    for (int i = 0; i < 3; ++i) client.SendProtocol(largeMessage);
    for (int i = 0; i < 5; ++i) client.SendProtocol(UpProtocol::Call);
    EXPECT_EQ(describeBulks(WaitForMessages(3)), "1:1 2:1 3:6 ");
    // Messages without an acknowledgement are sent again, with their old numbers and not inside another bulk.
    EXPECT_EQ(describeBulks(WaitForMessages(3)), "1:1 2:1 3:6 ");
}

TEST_F(NetClientWithPeer, GoesOfflineWhenNothingIsAcknowledged) {
    ConnectToPeer();
    client.SendProtocol(UpProtocol::Call);
    EXPECT_TRUE(RunUntil([&] { return events == "join offline "; }));
    EXPECT_NE(information.find("] Forced Offline By Exceed ReSendCnt"), std::string::npos);
    // The log uses the server's clock, which the AuthAck set to 2000, and not the local one, which
    // starts in 2020.
    EXPECT_EQ(information.substr(0, 6), "[2000-");
    EXPECT_EQ(client.State(), EState::Offline);
    EXPECT_EQ(WaitForCalls(6), 6);  // once, and repeated five times
    m_peer->SetSocket(nullptr);     // closes the connection before the client's next update
    // The client must have the close event before its single update, which then goes straight to
    // ReConnecting.
    WaitForSocketThread();
    client.Update();
    EXPECT_EQ(client.State(), EState::ReConnecting);

    const auto secondRequest = WaitForMessages(1);  // contains the peer and the session to resume
    ASSERT_EQ(secondRequest.size(), 1u);
    EXPECT_EQ(Show(secondRequest[0]).substr(24, 9), "64 00 00 ");
    // From byte 17: one byte, peer 7, the length 2 and "s1". The first request has zeros in these
    // places.
    EXPECT_EQ(Show(secondRequest[0]).substr(51, 33), "00 07 00 00 00 02 00 00 00 73 31 ");
}

// For example because the device has a new address, and the answer to its last request is lost.
TEST_F(NetClientWithPeer, GoesOfflineWhenPingsAreNotAnswered) {
    ConnectToPeer();
    for (int i = 0; i < 3; ++i) client.SendPing();
    // 200 frames last about 2 s, far less than the resend limit or the hourly ping would need, so
    // it is the three unanswered pings that end the connection.
    EXPECT_TRUE(RunUntil([&] { return events == "join offline "; }, 200));
}

TEST_F(NetClientWithPeer, PongsMeasureTheLatencyAndSetTheClock) {
    ConnectToPeer();
    const auto isPing = [](const Bytes& bytes) { return bytes[8] == 102; };
    ASSERT_TRUE(RunUntil([&] { return std::ranges::any_of(Take(), isPing); }));
    EXPECT_EQ(client.LastLatencyMs(), 0);
    Advance(0.08);
    // A pong, ID 202, whose 9-byte body ends with the same server time as in the AuthAck.
    Write("00 00 00 00 00 00 00 80 CA 00 00 00 00 09 00 00 00 00 00 40 E4 47 02 22 C1 08");
    ASSERT_TRUE(RunUntil([&] { return client.LastLatencyMs() > 0; }));
    const int32_t latency = client.LastLatencyMs();
    EXPECT_GE(latency, 80);
    const DateTime peerTime = DateTime::Of(2000, 1, 1);
    const int64_t oldDifference = (client.ServerTime() - peerTime).ticks;
    // The answer has been under way for about half of the latency, so the clock must be ahead of
    // the pong's time by at least that: 80 ms give 40 ms, or 400000 ticks at 10000 per
    // millisecond.
    EXPECT_GE(oldDifference, latency / 2 * 10000);
    Advance(1.5005);
    // 1.5005 s become 1501 ms, which are 15010000 ticks.
    EXPECT_EQ((client.ServerTime() - peerTime).ticks - oldDifference, 15010000);  // rounded to a whole millisecond
}

TEST_F(NetClientWithPeer, ClockIsRightAgainSoonAfterAnInterruption) {
    ConnectToPeer();
    const auto isPing = [](const Bytes& bytes) { return bytes[8] == 102; };
    ASSERT_TRUE(RunUntil([&] { return std::ranges::any_of(Take(), isPing); }));
    const DateTime peerTime = DateTime::Of(2000, 1, 1);
    const auto answerPings = [&](int count) {
        // The clock moves before the answer, so an ordinary ping appears to take at least 20 ms.
        Advance(0.02);
        for (int i = 0; i < count; ++i)
            Write("00 00 00 00 00 00 00 80 CA 00 00 00 00 09 00 00 00 00 00 40 E4 47 02 22 C1 08");
        WaitForSocketThread();
        RunFrames(20);
    };
    answerPings(1);
    // No frame runs in this loop, so the client can't notice the missing answers and go offline.
    for (int i = 0; i < 3; ++i) {  // none of these is answered before the end of the interruption
        client.SendPing();
        Advance(4);
    }
    // These answers seem to have taken about 12, 8 and 4 s. Half of such a latency would put the
    // clock wrong by up to 6 s.
    answerPings(3);
    for (int i = 0; i < 3; ++i) {
        client.SendPing();
        answerPings(1);
    }
    // The pongs name the same moment, so a right clock shows just the time since the last one,
    // about 0.2 s for 20 frames. An error left from the interruption would exceed 1 s.
    EXPECT_LT((client.ServerTime() - peerTime).TotalSeconds(), 1);
}

}  // namespace
