/*
 * Tells clients where the game's content is and then delivers it. The resource check answers with
 * encrypted settings, whose addresses lead back to the download path here. The table package is
 * held in memory under a version name and can be replaced while the server runs, whereas other
 * downloads are read from the disk for each request. One lock guards the host, the version, the
 * package and the analytics hits. SetHost must come before the first resource check, or the
 * addresses in its answer have no host.
 */
#include "practice/http_handler.h"

#include <thread>

#include "core/text.h"
#include "game/net/engine/encryptor.h"

namespace Practice {

static constexpr size_t MAX_ANALYTICS_HITS = 100;

// The builder leaves one file of each kind; should there be more, the newest counts.
static std::string VersionOf(const Path& downloads, std::string_view extension) {
    // If a file's time can't be read, last_write_time returns the earliest possible time instead
    // of throwing, so that file loses against any readable one. The version is the name without
    // its extension: "57.refs" gives "57".
    Path newestFile;
    std::error_code failure;
    for (const Path& file : Files::List(downloads))
        if (file.extension() == extension &&
            (newestFile.empty() || last_write_time(file, failure) > last_write_time(newestFile, failure)))
            newestFile = file;
    if (newestFile.empty()) throw DataError("There is no content in " + downloads.string() + ": build it first");
    return newestFile.stem().string();
}

// The order of the members in the class matters: m_tableFile must be set before the version and
// the package, which are both derived from it.
HttpHandler::HttpHandler(const Path& downloads)
    : m_downloads(downloads),
      m_tableFile(downloads / (VersionOf(downloads, ".refs") + ".refs")),
      m_tablesVersion(m_tableFile.stem().string()),
      m_tables(Files::Read(m_tableFile).value_or(Bytes())) {
    // Called only for the exception, so that missing pictures or texts stop the start instead of
    // failing each later resource check.
    for (const char* extension : {".av", ".zip"}) VersionOf(downloads, extension);
}

void HttpHandler::SetHost(const std::string& host) {
    std::lock_guard lock(m_lock);
    m_host = host;
}

// Version and package change under one lock, so no download can get the old package under the new
// name. After a call with version 58, "58.refs" is answered from memory, even if no such file
// exists. TableFile still names the file read at the start.
void HttpHandler::PublishTables(int32_t version, Bytes package) {
    std::lock_guard lock(m_lock);
    m_tablesVersion = std::to_string(version);
    m_tables = std::move(package);
}

static HttpResponse TextResponse(std::string_view text) { return {{}, 200, Bytes(text.begin(), text.end())}; }

HttpResponse HttpHandler::Answer(const HttpRequest& request) {
    // Only the part before "?" selects the answer; without a "?", find returns npos and substr
    // keeps the whole address. The analytics hits below store the full address, since their data
    // is in the query.
    const std::string path = request.address.substr(0, request.address.find('?'));
    if (path == "/check") return AnswerResourceCheck(request);
    if (path == "/ping") return TextResponse("pong");
    if (path.starts_with("/download/")) return AnswerDownload(std::string_view(path).substr(10));
    if (path == "/__utm.gif") {
        std::lock_guard lock(m_lock);
        m_analyticsHits.push_back(request.address);
        if (m_analyticsHits.size() > MAX_ANALYTICS_HITS) m_analyticsHits.erase(m_analyticsHits.begin());
        return TextResponse("GIF89a");
    }
    return {{}, 404, {}};
}

std::vector<std::string> HttpHandler::AnalyticsHits() const {
    std::lock_guard lock(m_lock);
    return m_analyticsHits;
}

// Builds the path name by name and gives up at the first one that IsSafeName refuses. The answer
// is then the same 404 as for a missing file.
HttpResponse HttpHandler::AnswerDownload(std::string_view path) const {
    Path file = m_downloads;
    for (const std::string& name : Split(path, "/")) {
        if (!Files::IsSafeName(name)) return {{}, 404, {}};
        file /= name;
    }
    // The lock lasts until the package has been copied into the answer, and is released before the
    // disk is read for other files. An earlier version's tables are no longer in memory, so they
    // are found only if their file is still in the folder.
    if (std::lock_guard lock(m_lock); file == m_downloads / (m_tablesVersion + ".refs")) return {{}, 200, m_tables};
    auto content = Files::Read(file);
    if (!content) return {{}, 404, {}};
    return {{}, 200, std::move(*content)};
}

HttpResponse HttpHandler::AnswerResourceCheck(const HttpRequest& request) const {
    // Only tests set a delay. It may block the socket's thread, since the client sends nothing else meanwhile.
    for (float seconds = 0; seconds < resourceCheckDelaySeconds; seconds += 0.01f)  // tests may end it earlier
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    constexpr size_t MAX_FORM_BYTES = 10'000;  // decrypting a longer one would delay all players' messages
    if (request.body && request.body->size() > MAX_FORM_BYTES) return {{}, 400, {}};
    const std::string form = request.body ? ToText(*request.body) : "";
    try {
        // The text after the four characters "MSG=" only has to decrypt to something. Its content
        // isn't used: every client gets the same settings.
        if (!form.starts_with("MSG=") || CEncryptor::Decrypt(form.substr(4)).empty()) return {{}, 400, {}};
        return TextResponse(CEncryptor::Encrypt(ConnectionSettings()));
    } catch (const std::exception&) {
        return {{}, 400, {}};  // the request is encrypted with another key, or the server's content is missing
    }
}

// Host and table version are copied together under the lock, which is then released so that
// searching the folder doesn't hold up other requests. VersionOf can throw here, and the caller
// turns that into a 400.
std::string HttpHandler::ConnectionSettings() const {
    std::unique_lock lock(m_lock);
    const std::string host = m_host, tablesVersion = m_tablesVersion, downloads = "https://" + host + "/download";
    lock.unlock();
    // The content may have been rebuilt since this server started. Clients get its new pictures and texts, but the old
    // tables, which this server still uses. With the new ones they would show wrong prices.
    const std::string assetsVersion = VersionOf(m_downloads, ".av"), textsVersion = VersionOf(m_downloads, ".zip");
    std::map<std::string, std::string> settings = {{"ErrorCode", "0"},
                                                   {"ServerGroupType", "Review"},
                                                   {"ResourceVersion", tablesVersion},
                                                   {"RefsFileName", downloads + "/" + tablesVersion + ".refs"},
                                                   {"BaseAssetURL", downloads},
                                                   {"AvFileName", downloads + "/" + assetsVersion + ".av"},
                                                   {"LocalFileName", downloads + "/" + textsVersion + ".zip"},
                                                   {"ServerURL", "wss://" + host + "/lobby"},
                                                   {"MarketURL", ""},
                                                   {"RecommendUpdate", "False"},
                                                   {"RemainMaintenanceSec", "0"}};
    // Applied last, so an override can replace any of the values above and can also add a new key.
    for (const auto& [key, text] : resourceCheckOverrides.Copy()) settings[key] = text;
    std::string result;
    // Joins the pairs in the map's alphabetical order, as in "ErrorCode$0,RecommendUpdate$False".
    for (const auto& [key, text] : settings) result += (result.empty() ? "" : ",") + key + "$" + text;
    return result;
}

}  // namespace Practice
