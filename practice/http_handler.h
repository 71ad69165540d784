// The server's HTTP answers: resource check, downloads, pings and analytics hits.
//
// Requests are answered on the socket's thread, so all shared data here is locked or atomic.
#pragma once
#include <atomic>
#include <map>
#include <mutex>
#include <vector>

#include "io/http.h"
#include "server/web_server.h"

namespace Practice {

// Texts by key, for use on any thread: overrides["RemainMaintenanceSec"] = "600".
class SharedTexts {
public:
    class Entry {
    public:
        Entry(SharedTexts& owner, std::string key) : m_owner(owner), m_key(std::move(key)) {}
        void operator=(std::string text) {
            std::lock_guard lock(m_owner.m_lock);
            m_owner.m_texts[m_key] = std::move(text);
        }

    private:
        SharedTexts& m_owner;
        std::string m_key;
    };
    Entry operator[](std::string key) { return {*this, std::move(key)}; }
    void clear() {
        std::lock_guard lock(m_lock);
        m_texts.clear();
    }
    std::map<std::string, std::string> Copy() const {
        std::lock_guard lock(m_lock);
        return m_texts;
    }

private:
    mutable std::mutex m_lock;
    std::map<std::string, std::string> m_texts;
};

class HttpHandler {
public:
    explicit HttpHandler(const Path& downloads);  // throws DataError if the content has not been built
    HttpResponse Answer(const HttpRequest& request);
    void SetHost(const std::string& host);
    const Path& TableFile() const { return m_tableFile; }
    void PublishTables(int32_t version, Bytes package);  // replaces the package that clients download

    SharedTexts resourceCheckOverrides;  // values to replace in the resource check's answer, by key
    std::atomic<float> resourceCheckDelaySeconds = 0;
    std::vector<std::string> AnalyticsHits() const;  // the last hundred, oldest first

private:
    HttpResponse AnswerResourceCheck(const HttpRequest& request) const;
    HttpResponse AnswerDownload(std::string_view path) const;
    std::string ConnectionSettings() const;

    const Path m_downloads, m_tableFile;
    mutable std::mutex m_lock;
    std::string m_tablesVersion;
    Bytes m_tables;
    std::string m_host;
    std::vector<std::string> m_analyticsHits;
};

}  // namespace Practice
