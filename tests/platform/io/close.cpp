#include <gtest/gtest.h>

#include <thread>

#include "io/http.h"
#include "io/timer.h"
#include "io/websocket.h"
#include "raw_server.h"

using namespace std::chrono_literals;

// Closes the main-thread queue while requests and a timer are running. Returns 0 if the requests fail soon.
static int CloseWhileBusy() {
    const auto server = new RawServer([](auto, auto&) { std::this_thread::sleep_for(600s); });
    const HttpRequest longRequest{.address = server->Address(), .limitSeconds = 600};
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

TEST(MainThreadQueueDeathTest, CloseMakesRunningHttpRequestsFail) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // starts this program again: a fork would lack its threads
    EXPECT_EXIT(_exit(CloseWhileBusy()), testing::ExitedWithCode(0), "");
}
