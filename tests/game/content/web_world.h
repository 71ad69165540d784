// A test with a device, a world that it steps, and a web server on loopback that records its requests.
#pragma once
#include <gtest/gtest.h>

#include <map>
#include <mutex>

#include "assets/bundle.h"
#include "core/pending.h"
#include "io/settings.h"
#include "server/web_server.h"
#include "tests/platform/scratch.h"
#include "tests/platform/until.h"
#include "world/world.h"

// The test's calls and the server's handler share the pages, the recorded paths and the number of
// refusals, so both sides take m_lock before they touch them.
class WebWorld : public testing::Test {
protected:
    // The members are already initialized here, so the certificate exists. Naming it as the trust
    // file lets the game's requests accept this server. The empty path closes any built-in bundle
    // left open.
    WebWorld() {
        Settings::Use("settings/practice.json");
        Settings::Override(Value(Value::Record{{"io", Value(Value::Record{{"trustFile", certificate.string()}})}}));
        OpenBuiltInBundle({});
    }
    // Closes the bundle while its folder still exists, since the members are destroyed after this
    // body.
    ~WebWorld() override { OpenBuiltInBundle({}); }

    // Replaces an earlier page with the same path. Empty content is still a page and gives 200,
    // not 404.
    void Publish(const std::string& path, ByteView content) {
        std::lock_guard lock(m_lock);
        m_pages[path] = Bytes(content.begin(), content.end());
    }
    // The next requests get status 503, whatever their path. The count replaces the previous one,
    // so 0 ends the refusals.
    void RefuseRequests(int count) {
        std::lock_guard lock(m_lock);
        m_refusalsLeft = count;
    }
    std::string TakeRequestedPaths() {  // paths since the last call: "/a /b "
        std::lock_guard lock(m_lock);
        return std::exchange(m_requestedPaths, "");
    }
    std::string Address(const std::string& path) const {
        return "https://127.0.0.1:" + std::to_string(server.Port()) + path;
    }
    // A bundle is written as a whole, so it is made again from all resources added so far and then
    // reopened.
    void AddBuiltInResource(const std::string& name, std::string_view text, const std::string& resourceKind = "text") {
        m_builtInResources.push_back({name, resourceKind, Bytes(text.begin(), text.end())});
        const Path file = device.folder / "builtin.bundle";
        EXPECT_TRUE(Files::Replace(file, WriteBundle("builtin", {}, m_builtInResources)));
        OpenBuiltInBundle(file);
    }

    bool Until(const std::function<bool()>& isDone, float seconds = 60) { return ::Until(world, isDone, seconds); }
    // Queued callbacks run first, so that the world's step already sees their results.
    void Step(float seconds = 1 / 60.f) {
        MainThreadQueue::Run();
        world.Step(seconds);
    }

    TemporaryDataFolder device;
    const Path certificate = device.folder / "certificate.pem", key = device.folder / "key.pem";
    // Held as a member so that the certificate is made after its paths are known and before the
    // server starts.
    const bool hasCertificate = EnsureCertificate(certificate, key);
    World world;

private:
    // Records the path before deciding on the answer, so refused and unknown requests are counted
    // too. The query is cut off: "/58.refs?a=/1.5" is recorded as "/58.refs".
    HttpResponse Answer(const HttpRequest& request) {
        std::lock_guard lock(m_lock);
        const std::string path = request.address.substr(0, request.address.find('?'));
        m_requestedPaths += path + " ";
        const auto page = m_pages.find(path);
        if (m_refusalsLeft > 0) {
            --m_refusalsLeft;
            return HttpResponse{{}, 503, {}};
        }
        // A posted body is sent back, which lets a test see what was transferred.
        if (request.body) return {{}, 200, *request.body};
        return page == m_pages.end() ? HttpResponse{{}, 404, {}} : HttpResponse{{}, 200, page->second};
    }
    std::mutex m_lock;
    std::map<std::string, Bytes> m_pages;
    std::string m_requestedPaths;
    std::vector<BundleResource> m_builtInResources;
    int m_refusalsLeft = 0;

protected:
    // Declared last, so it starts when everything that Answer uses exists and is destroyed before
    // any of it.
    const WebServer server{
        {.certificate = certificate, .key = key}, [this](const HttpRequest& request) { return Answer(request); }, {}};
};
