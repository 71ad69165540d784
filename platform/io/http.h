// HTTP requests, blocking and asynchronous.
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
    std::optional<Bytes> body;  // if set, the request is a POST with these bytes
    float timeoutSeconds = 0;   // 0: 10 s in Http::Call; in Start and Fetch no limit as long as data is transferred
    std::size_t maxBytes = 256 << 20;
};
struct HttpResponse {
    std::string error;  // empty on success, which is a complete answer with a status from 200 to 299
    int status = 0;
    Bytes body;  // set for error statuses, too
};

namespace Http {
HttpResponse Call(const HttpRequest& request);  // blocks; any thread; opens a new connection
// Keep the result or subscribe to its Finished(): otherwise the request is cancelled, maybe before it is sent.
[[nodiscard]] Pending<HttpResponse> Start(HttpRequest request);
// For callers that process the answer off the main thread. Both callbacks run on the transfer thread. `isWanted`
// receives the progress, and cancels the request by returning false: `done` is not called then.
void Fetch(HttpRequest request, std::function<bool(float progress)> isWanted, std::function<void(HttpResponse)> done);
}  // namespace Http

struct Address {  // http, https, ws, wss or file
    std::string scheme, host, path;
    int port = 0;  // Parse sets the scheme's port if the text has none
    static std::optional<Address> Parse(std::string_view text);
    std::string Text() const;
};
std::string EscapeQuery(std::string_view text);  // writes all but letters, digits and -._~ as %XX
