#include <gtest/gtest.h>

#include <thread>

#include "io/http.h"
#include "io/timer.h"
#include "io/websocket.h"
#include "raw_server.h"
#include "server/web_server.h"

using namespace std::chrono_literals;

// Closes the main-thread queue while requests and a timer are running. Returns 0 if the requests fail soon.
static int CloseWhileBusy() {
    const auto server = new RawServer([](auto, auto&) { std::this_thread::sleep_for(600s); });
    const HttpRequest longRequest{.address = server->Address(), .timeoutSeconds = 600};
    const Pending<HttpResponse> answer = Http::Start(longRequest);
    std::atomic<bool> hasFailed{false};
    std::thread caller([&] { hasFailed = !Http::Call(longRequest).error.empty(); });
    const Timer timer(0, 10, [] { std::this_thread::sleep_for(1ms); });
    std::this_thread::sleep_for(100ms);
    const auto start = std::chrono::steady_clock::now();
    MainThreadQueue::Close();
    caller.join();
    const bool isQuick = std::chrono::steady_clock::now() - start < 15s;  // without Close, a request fails after 20 s
    return answer.Done() && !answer.Result().error.empty() && hasFailed && isQuick ? 0 : 1;
}

// Closes the main-thread queue right after a client has sent messages and disposed its socket, as a game does that ends
// while the player changes a setting. Returns 0 if the server has received all messages.
static int CloseAfterLastMessage() {
    constexpr int MESSAGE_COUNT = 50;
    struct Counter : SocketEventHandler {
        void OnMessage(SocketId, Bytes) override { ++messageCount; }
        void OnClosed(SocketId) override {}
        std::atomic<int> messageCount{0};
        std::unique_ptr<WebSocket> socket;
    };
    const auto received = std::make_shared<Counter>(), answers = std::make_shared<Counter>();
    const auto server = new WebServer(
        {}, [](const HttpRequest&) { return HttpResponse(); },
        [=](const std::string&, std::unique_ptr<WebSocket> socket) {
            socket->Send({'h', 'i'});
            received->socket = std::move(socket);
            return received;
        });
    WebSocket client({"ws", "127.0.0.1", "/", server->Port()}, answers);
    client.Open();
    for (int i = 0; i < 1000 && answers->messageCount == 0; ++i) std::this_thread::sleep_for(10ms);
    for (int i = 0; i < MESSAGE_COUNT; ++i) client.Send(Bytes(200000, 'x'));
    client.Dispose();
    MainThreadQueue::Close();
    return received->messageCount == MESSAGE_COUNT ? 0 : 1;
}

TEST(MainThreadQueueDeathTest, CloseMakesRunningHttpRequestsFail) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // starts this program again: a fork would lack its threads
    EXPECT_EXIT(_exit(CloseWhileBusy()), testing::ExitedWithCode(0), "");
}

TEST(MainThreadQueueDeathTest, CloseWaitsUntilLastMessagesAreSent) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(_exit(CloseAfterLastMessage()), testing::ExitedWithCode(0), "");
}
