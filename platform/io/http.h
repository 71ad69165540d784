// Requests to web servers: one that waits, and one whose answer comes later.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/bytes.h"
#include "core/pending.h"

struct HttpRequest {
    std::string address;  // http, https or file
    std::vector<std::pair<std::string, std::string>> headers;
    std::optional<Bytes> body;  // present: a POST of exactly these bytes
    float limitSeconds = 0;     // for the whole exchange; 0: none, for Call 10
    std::size_t limitBytes = 256 << 20;
};
struct HttpAnswer {
    std::string error;  // empty on success: a whole answer with a status from 200 to 299
    int status = 0;
    Bytes body;  // also that of a status which is an error
};

namespace Http {
HttpAnswer Call(const HttpRequest& request);  // waits; any thread; always over a connection of its own
// Whoever drops the answer ends the request, which then may never leave.
[[nodiscard]] Pending<HttpAnswer> Start(HttpRequest request);
// For those who go on with the answer off the main thread. Both run on the transfer thread: `isWanted` hears the
// progress, and ends the work by giving false; then `done` is not called.
void Fetch(HttpRequest request, std::function<bool(float progress)> isWanted, std::function<void(HttpAnswer)> done);
}  // namespace Http

struct Address {  // http, https, ws, wss or file
    std::string scheme, host, path;
    int port = 0;  // a missing one is the scheme's
    static std::optional<Address> Parse(std::string_view text);
    std::string Text() const;
};
std::string EscapeQuery(std::string_view text);  // all but letters, digits and -._~ becomes %XX
