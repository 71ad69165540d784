// Requests to web servers: one that waits, and one whose answer comes later.
#pragma once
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
Pending<HttpAnswer> Start(HttpRequest request);
}  // namespace Http

struct Address {  // http, https, ws, wss or file
    std::string scheme, host, path;
    int port = 0;  // a missing one is the scheme's
    static std::optional<Address> Parse(std::string_view text);
    std::string Text() const;
};
std::string EscapeQuery(std::string_view text);  // all but letters, digits and -._~ becomes %XX
