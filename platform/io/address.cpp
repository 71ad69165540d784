/*
 * Splits an address into scheme, host, port and path, joins the parts again, and escapes text for
 * queries. DefaultPort ties the two directions together: Parse takes from it the port of an
 * address that states none, and Text leaves that port out again. Parse reports unusable input by
 * returning nothing, so callers have to test the result.
 */
#include <algorithm>
#include <charconv>

#include "core/text.h"
#include "io/http.h"

static int DefaultPort(std::string_view scheme) {
    if (scheme == "http" || scheme == "ws") return 80;
    if (scheme == "https" || scheme == "wss") return 443;
    return scheme == "file" ? 0 : -1;
}

std::optional<Address> Address::Parse(std::string_view text) {
    const std::size_t colon = text.find("://");
    if (colon == std::string_view::npos) return {};
    Address address;
    address.scheme = Lower(text.substr(0, colon));
    address.port = DefaultPort(address.scheme);
    if (address.port < 0) return {};
    text.remove_prefix(colon + 3);
    const std::size_t pathStart = std::min(text.find_first_of("/?#"), text.size());
    std::string_view authority = text.substr(0, pathStart);
    // Without a '#', the length is a huge number and substr stops at the end of the text. A tail
    // of "?b#c" gives "?b", which becomes "/?b" below.
    address.path = text.substr(pathStart, text.find('#') - pathStart);
    if (address.path.empty() || address.path[0] == '?') address.path.insert(0, "/");
    if (address.scheme == "file") return authority.empty() ? std::optional(address) : std::nullopt;

    // The colons of an IPv6 address, as in "[::1]:80", don't begin the port.
    const std::size_t end = authority.starts_with('[') ? authority.find(']') : authority.find(':');
    // In "[::1]:80" the search starts at the bracket, index 4, and finds the colon at 5. If `end`
    // wasn't found, it starts behind the text and finds nothing.
    const std::size_t portColon = authority.find(':', end == std::string_view::npos ? authority.size() : end);
    if (portColon != std::string_view::npos) {
        const std::string_view digits = authority.substr(portColon + 1);
        const auto [numberEnd, failure] = std::from_chars(digits.data(), digits.data() + digits.size(), address.port);
        if (failure != std::errc() || numberEnd != digits.data() + digits.size()) return {};
        // from_chars accepts a minus sign, so negative numbers get this far.
        if (address.port < 1 || address.port > 65535) return {};
        authority = authority.substr(0, portColon);
    }
    if (authority.starts_with('[')) {
        if (authority.size() < 3 || authority.back() != ']') return {};
        authority = authority.substr(1, authority.size() - 2);
    }
    if (authority.empty() || authority.find_first_of("@[] \t\r\n\\") != std::string_view::npos) return {};
    if (address.path.find_first_of(" \t\r\n") != std::string::npos) return {};
    address.host = authority;
    return address;
}

std::string Address::Text() const {
    // Parse stores an IPv6 host without its brackets; a colon in the host shows that they are
    // needed again.
    std::string text = scheme + "://" + (host.find(':') == std::string::npos ? host : "[" + host + "]");
    if (port != DefaultPort(scheme)) text += ":" + std::to_string(port);
    return text + path;
}

std::string EscapeQuery(std::string_view text) {
    std::string escapedText;
    for (const char letter : text) {
        // A negative char would give a negative index into the digits below.
        const auto c = static_cast<unsigned char>(letter);
        const bool isLetterOrDigit = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
        if (isLetterOrDigit || c == '-' || c == '.' || c == '_' || c == '~')
            escapedText += char(c);
        else
            escapedText.append(1, '%').append(1, "0123456789ABCDEF"[c >> 4]).append(1, "0123456789ABCDEF"[c & 15]);
    }
    return escapedText;
}
