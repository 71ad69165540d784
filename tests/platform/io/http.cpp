/*
 * Runs the HTTP client against servers on the loopback interface and checks what comes back.
 * Well-formed answers come from a WebServer with Echo as its handler, malformed or endless ones
 * from a RawServer whose handler writes the bytes itself. Http::Call hands back its response
 * directly, while Http::Start gives a Pending that Wait completes by running the main thread's
 * queue. The certificate test changes the trustFile setting, which outlives a single request, and
 * sets it again before it ends.
 */
#include "io/http.h"

#include <gtest/gtest.h>

#include <thread>

#include "io/json.h"
#include "io/settings.h"
#include "raw_server.h"
#include "server/web_server.h"
#include "tests/platform/free_port.h"
#include "tests/platform/scratch.h"

using namespace std::chrono_literals;

// Answers with "address|content type|body", so that a test sees what reached the server. A missing
// body becomes "none" and an empty one stays empty: "/a||none" against "/a|t|".
static HttpResponse Echo(const HttpRequest& request) {
    std::string mimeType;
    for (const auto& [name, value] : request.headers)
        if (name == "Content-Type") mimeType = value;
    const std::string text = request.address + "|" + mimeType + "|" + (request.body ? ToText(*request.body) : "none");
    // "/lost" gets the same text with status 404, to show that the body of an error page is kept.
    return {"", request.address == "/lost" ? 404 : 200, Bytes(text.begin(), text.end())};
}
// Runs the main thread's queue until the answer is there. After a timeout the expectation has
// failed already, and a placeholder is returned so that Result() isn't called on an unfinished
// answer.
static HttpResponse Wait(const Pending<HttpResponse>& answer, float seconds = 60) {
    EXPECT_TRUE(MainThreadQueue::RunUntil([&] { return answer.Done(); }, seconds));
    return answer.Done() ? answer.Result() : HttpResponse{"none"};
}

TEST(Address, IsParsedOrRejected) {
    // The scheme becomes lower case but the host keeps its case, the missing port becomes 443 for
    // wss, the query stays in the path, and the fragment is dropped.
    const auto address = Address::Parse("WSS://Host.example/lobby?a=1#x");
    ASSERT_TRUE(address);
    EXPECT_EQ(address->scheme + " " + address->host + " " + std::to_string(address->port) + " " + address->path,
              "wss Host.example 443 /lobby?a=1");
    EXPECT_EQ(Address::Parse("http://h:81")->Text(), "http://h:81/");
    // The brackets of an IPv6 host are taken off when parsing. Text() has to put them back, or the
    // colons of the host would run into the one before the port.
    EXPECT_EQ(Address::Parse("http://[::1]:81/a")->host, "::1");
    EXPECT_EQ(Address::Parse("http://[::1]:81/a")->Text(), "http://[::1]:81/a");
    EXPECT_EQ(Address::Parse("http://[::1]/a")->port, 80);
    // A blank is allowed in the path of a file, but not in that of an http address, as the list
    // below shows.
    EXPECT_EQ(Address::Parse("file:///a b")->path, "/a b");
    // Covers missing parts, port 0, ports that aren't numbers, user names, a file address with a
    // host, and blanks or line breaks, which would break up the request line.
    for (const char* invalidAddress : {"", "host", "ftp://a", "http://", "http://a:0", "http://a:x",
                                       "http://a:", "http://u@h", "file://a/b", "http://h/a b", "http://h/\r\n"})
        EXPECT_FALSE(Address::Parse(invalidAddress)) << invalidAddress;
}

TEST(EscapeQuery, EscapesReservedCharacters) {
    // A letter outside ASCII is escaped byte by byte in UTF-8, so this one becomes the three
    // groups EA, B9 and 80.
    EXPECT_EQ(EscapeQuery("aZ9-._~ &=%김"), "aZ9-._~%20%26%3D%25%EA%B9%80");
}

TEST(Http, ReturnsTheBodyOfAnswersAndErrors) {
    const WebServer server({}, Echo, {});
    const std::string address = "http://127.0.0.1:" + std::to_string(server.Port());
    const HttpResponse page = Http::Call({address + "/a?b=1"});
    EXPECT_EQ(page.error, "");
    EXPECT_EQ(page.status, 200);
    EXPECT_EQ(ToText(page.body), "/a?b=1||none");
    // A body without a content type is sent as a form. The next call shows that a given type
    // replaces this default, and that an empty body still counts as a body.
    EXPECT_EQ(ToText(Http::Call({address + "/a", {}, Bytes{'x'}}).body), "/a|application/x-www-form-urlencoded|x");
    EXPECT_EQ(ToText(Http::Call({address + "/a", {{"Content-Type", "t"}}, Bytes()}).body), "/a|t|");

    const Pending<HttpResponse> lostPage = Http::Start({address + "/lost"});
    // Nothing has run the main thread's queue since the start, so the answer must still be
    // pending, however fast the server is.
    EXPECT_FALSE(lostPage.Done());
    EXPECT_EQ(Wait(lostPage).status, 404);
    // Status 404 sets the error, yet status and body remain readable.
    EXPECT_NE(lostPage.Result().error, "");
    EXPECT_EQ(ToText(lostPage.Result().body), "/lost||none");
    EXPECT_NE(Http::Call({address, {{"A", "b\r\nC: d"}}}).error, "");  // a line break would begin another header
}

TEST(Http, ReadsFiles) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "with a blank";
    ASSERT_TRUE(Files::Replace(file, AsBytes("content")));
    EXPECT_EQ(ToText(Http::Call({"file://" + file.string()}).body), "content");
    EXPECT_EQ(Wait(Http::Start({"file://" + file.string()})).error, "");
    // The added letter names a file that doesn't exist.
    EXPECT_NE(Wait(Http::Start({"file://" + file.string() + "x"})).error, "");
    HttpRequest limitedRequest{"file://" + file.string()};
    // The file has 7 bytes. Exceeding the limit must give an error, not a shortened body.
    limitedRequest.maxBytes = 3;
    EXPECT_NE(Http::Call(limitedRequest).error, "");
}

TEST(Http, ReportsFailedTransfers) {
    struct Case {
        const char* name;
        RawServer::Handler answer;
    };
    const std::vector<Case> cases = {
        {"closes without an answer", [](auto, auto&) {}},
        {"cut short", [](auto send, auto&) { send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nabc"); }},
        {"stated too large", [](auto send, auto&) { send("HTTP/1.1 200 OK\r\nContent-Length: 2000\r\n\r\nabc"); }},
        {"too large", [](auto send, auto&) { send("HTTP/1.1 200 OK\r\n\r\n" + std::string(2000, 'x')); }},
        {"silent", [](auto, auto&) { std::this_thread::sleep_for(700ms); }},
        {"redirects for ever",
         [](auto send, auto&) { send("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: /\r\n\r\n"); }},
        {"redirects to a file",
         [](auto send, auto&) {
             send("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: file:///etc/passwd\r\n\r\n");
         }},
    };
    // Each case runs through both the blocking and the queued way, since both have to report the
    // failure.
    for (const Case& test : cases) {
        const RawServer server(test.answer);
        HttpRequest request{server.Address()};
        // Shorter than the 700 ms for which the "silent" case holds the connection, so that this
        // case ends by timeout.
        request.timeoutSeconds = 0.5f;
        // Below the 2000 bytes of the two "too large" cases, but above the 100 that "cut short"
        // states, so that one fails for its missing 97 bytes and not for its size.
        request.maxBytes = 1000;
        EXPECT_NE(Http::Call(request).error, "") << test.name;
        EXPECT_NE(Wait(Http::Start(request)).error, "") << test.name;
    }
    // The same shortened answer as above, but the connection ends with a reset instead of an
    // orderly close.
    RawServer crashingServer([](auto send, auto&) { send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nabc"); });
    crashingServer.resetsConnections = true;
    EXPECT_NE(Http::Call({crashingServer.Address()}).error, "");
    const FreePort unusedPort;
    EXPECT_NE(Http::Call({"http://127.0.0.1:" + std::to_string(unusedPort.number)}).error, "");
    EXPECT_NE(Http::Call({"gopher://127.0.0.1/"}).error, "");
}

TEST(Http, ChecksCertificatesAndRejectsUnencryptedRedirects) {
    const TemporaryDataFolder scratch;
    const Path certificate = scratch.folder / "cert.pem", key = scratch.folder / "key.pem";
    ASSERT_TRUE(EnsureCertificate(certificate, key));
    const WebServer server({"127.0.0.1", 0, certificate, key}, Echo, {});
    const std::string port = ":" + std::to_string(server.Port());
    Settings::Override(ReadJson(R"({"io":{"trustFile":""}})"));
    EXPECT_NE(Http::Call({"https://127.0.0.1" + port}).error, "");

    Settings::Override(Value(Value::Record{{"io", Value::Record{{"trustFile", certificate.string()}}}}));
    EXPECT_EQ(Http::Call({"https://127.0.0.1" + port}).error, "");
    EXPECT_EQ(Http::Call({"https://localhost" + port}).error, "");
    const WebServer otherServer({"127.0.0.2", 0, certificate, key}, Echo, {});
    const std::string otherAddress = "https://127.0.0.2:" + std::to_string(otherServer.Port());
    EXPECT_NE(Http::Call({otherAddress}).error, "") << "an address that the certificate doesn't name must be refused";

    const WebServer plainServer({}, Echo, {});
    const std::string target = "http://127.0.0.1:" + std::to_string(plainServer.Port()) + "/";
    // Refers to target instead of copying it, so target has to outlive the servers that use this
    // handler.
    const RawServer::Handler redirect = [&](auto send, auto&) {
        send("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: " + target + "\r\n\r\n");
    };
    // A redirect from http to http is followed. The temporary server lives until the end of this
    // statement, and so through the whole call.
    EXPECT_EQ(Http::Call({RawServer(redirect).Address()}).error, "");
    const RawServer secureServer(redirect, certificate, key);
    EXPECT_NE(Http::Call({secureServer.Address()}).error, "");
    // Leads from http to https and then back to http. The first step is harmless, so the refusal
    // must look at each redirect and not just at the scheme of the first address.
    const RawServer redirectingServer([&](auto send, auto&) {
        send("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: " + secureServer.Address() + "\r\n\r\n");
    });
    EXPECT_NE(Http::Call({redirectingServer.Address()}).error, "");
    Settings::Override(ReadJson(R"({"io":{"trustFile":""}})"));
}

TEST(Http, DoesNotReportTheAnswerOfACancelledRequest) {
    // Declared before the server, whose destructor joins the thread that still uses these
    // variables.
    std::atomic<bool> isTestOver{false};
    std::atomic<int> sentParts{0};
    const RawServer server([&](auto send, auto&) {
        send("HTTP/1.1 200 OK\r\nContent-Length: 1000000000\r\n\r\n");
        // At most 2000 parts of 10000 bytes are sent, 20 MB of the stated 1 GB, so the answer
        // can't complete by itself.
        for (; sentParts < 2000 && !isTestOver; ++sentParts) {
            send(std::string(10000, 'x'));
            std::this_thread::sleep_for(1ms);
        }
    });
    int callbackCalls = 0;
    {
        Tracked owner;
        Pending<HttpResponse> answer = Http::Start({server.Address()});
        // Waits for the first data, so that Cancel() meets a transfer that is under way.
        MainThreadQueue::RunUntil([&] { return answer.Progress() > 0; }, 60);
        EXPECT_GT(answer.Progress(), 0);
        answer.Finished().Add(&owner, [&](const HttpResponse&) { ++callbackCalls; });
        answer.Cancel();
    }
    // Gives a wrongly reported answer time to reach the queue, which the next line then runs.
    std::this_thread::sleep_for(200ms);
    MainThreadQueue::Run();
    EXPECT_EQ(callbackCalls, 0);
    isTestOver = true;
}

TEST(Http, AbortsATransferThatIsNoLongerWanted) {
    std::atomic<bool> isTestOver{false};
    const RawServer server([&](auto send, auto&) {
        send("HTTP/1.1 200 OK\r\nContent-Length: 1000000000\r\n\r\n");
        for (int i = 0; i < 2000 && !isTestOver; ++i) {
            send(std::string(10000, 'x'));
            std::this_thread::sleep_for(1ms);
        }
    });
    std::atomic<int> refusals{0}, answers{0};
    // Accepts progress 0 and refuses anything above it. The counter is at least 1 after its
    // increment, so the negation gives false and the count tells how often the refusal was given.
    const auto isWanted = [&](float progress) { return progress == 0 || !++refusals; };
    Http::Fetch({server.Address()}, isWanted, [&](const HttpResponse&) { ++answers; });
    EXPECT_TRUE(MainThreadQueue::RunUntil([&] { return refusals > 0; }, 60));
    const WebServer otherServer({}, Echo, {});
    (void)Wait(Http::Start({"http://127.0.0.1:" + std::to_string(otherServer.Port())}));  // lets the HTTP thread run
    // After one refusal the function must not be asked again, and the answer must not be
    // delivered.
    EXPECT_EQ(refusals, 1);
    EXPECT_EQ(answers, 0);
    isTestOver = true;
}

// After a change of the device's address, the old connections are dead, although neither side has closed them.
TEST(Http, OpensANewConnectionAfterAPause) {
    // Answers the first request of each connection, then neither reads from it nor closes it. A
    // second request on the same connection would therefore wait until its timeout.
    class OneAnswerPerConnection : public SilentServer {
    public:
        ~OneAnswerPerConnection() {
            // Makes the blocked accept() fail, which ends Serve(). The clients are closed after
            // the join, when the thread no longer adds to the list.
            shutdown(m_socket, SHUT_RDWR);
            m_thread.join();
            for (const int client : m_clients) close(client);
        }

    private:
        void Serve() {
            for (int client; (client = accept(m_socket, nullptr, nullptr)) >= 0; m_clients.push_back(client)) {
                char request[4096];
                constexpr std::string_view ANSWER = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi";
                if (read(client, request, sizeof request) > 0) send(client, ANSWER.data(), ANSWER.size(), MSG_NOSIGNAL);
            }
        }
        std::vector<int> m_clients;
        // Declared last, because Serve() starts at once and needs m_clients to exist.
        std::thread m_thread{[this] { Serve(); }};
    };
    const OneAnswerPerConnection server;
    const HttpRequest request{.address = "http://127.0.0.1:" + std::to_string(server.number), .timeoutSeconds = 10};
    EXPECT_EQ(ToText(Wait(Http::Start(request)).body), "hi");
    // Long enough that the client must give up the idle connection. If it reused it, the second
    // request would fail after its 10 s.
    std::this_thread::sleep_for(6s);
    EXPECT_EQ(ToText(Wait(Http::Start(request)).body), "hi");
}
