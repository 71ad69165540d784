/*
 * Sends HTTP requests with libcurl, either on the caller's thread or on one shared transfer
 * thread. Both ways answer file addresses through ReadFile and hand others to a Transfer, which
 * sets the options, gathers the body and turns curl's result into an HttpResponse. Http::Start
 * wraps Http::Fetch, which passes a job to TransferThread through a queue guarded by a mutex. That
 * thread alone touches the list of running transfers and calls their callbacks. The flag
 * s_isClosing, set when the program closes, ends both kinds of calls.
 */
#include "io/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <condition_variable>
#include <csignal>
#include <list>
#include <mutex>
#include <thread>

#include "core/log.h"
#include "io/files.h"
#include "io/settings.h"

namespace {
// These are long because curl's variadic setters read such numbers as long and can't convert an
// int.
constexpr long MAX_CONNECT_SECONDS = 10, MAX_IDLE_SECONDS = 5, MAX_SILENCE_SECONDS = 20, MAX_REDIRECTS = 5,
               MAX_CONNECTIONS_PER_HOST = 8;

constexpr const char* CLOSING_ERROR = "The program is closing";
std::atomic<bool> s_isClosing{false};

// One request and its answer, for blocking and asynchronous calls.
class Transfer {
public:
    // curl keeps pointers to this object and its members, so a Transfer can be neither copied nor
    // moved. Problems found while setting the options go into m_abortReason, and CheckScheme then
    // stops the request before it is sent.
    explicit Transfer(HttpRequest request) : m_request(std::move(request)), m_handle(curl_easy_init()) {
        Set(CURLOPT_URL, m_request.address.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_PREREQFUNCTION, &Transfer::CheckScheme);
        Set(CURLOPT_PREREQDATA, this);
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, MAX_REDIRECTS);
        Set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));  // makes a cancelled transfer close its connection
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_CONNECTTIMEOUT, MAX_CONNECT_SECONDS);
        Set(CURLOPT_MAXAGE_CONN, MAX_IDLE_SECONDS);  // after a change of the device's address, older ones are dead
        // Together with the next option, this gives up after 20 s at less than one byte per
        // second, so a slow download may go on.
        Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        Set(CURLOPT_LOW_SPEED_TIME, MAX_SILENCE_SECONDS);
        // curl takes 0 as no limit. A timeout of 0.0004 s would be cut to 0 ms, so positive values
        // become at least 1.
        Set(CURLOPT_TIMEOUT_MS,
            std::max(long(m_request.timeoutSeconds * 1000), m_request.timeoutSeconds > 0 ? 1L : 0L));
        Set(CURLOPT_ERRORBUFFER, m_curlError);
        Set(CURLOPT_WRITEFUNCTION, &Transfer::OnData);
        Set(CURLOPT_WRITEDATA, this);
        // Without this, curl wouldn't call OnProgress, whose result ends a blocking call when the
        // program closes.
        Set(CURLOPT_NOPROGRESS, 0L);
        Set(CURLOPT_XFERINFOFUNCTION, &Transfer::OnProgress);
        Set(CURLOPT_XFERINFODATA, this);
        const auto address = Address::Parse(m_request.address);
        if (address && (address->host == "localhost" || address->host.starts_with("127."))) Set(CURLOPT_PROXY, "");
        SetCertificates();
        AddHeaders();
        if (m_request.body) {
            Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(m_request.body->size()));
            // curl doesn't copy the body, so m_request must outlive the transfer. For an empty
            // body, data() may be null, and curl would then ask a read callback for the bytes.
            Set(CURLOPT_POSTFIELDS, m_request.body->empty() ? "" : reinterpret_cast<char*>(m_request.body->data()));
        }
    }
    ~Transfer() {
        curl_easy_cleanup(m_handle);
        curl_slist_free_all(m_headers);
    }
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    template <class T>
    void Set(CURLoption option, T value) {
        curl_easy_setopt(m_handle, option, value);
    }
    CURL* Handle() const { return m_handle; }

    // Moves the answer out, so it works only once per transfer. m_abortReason comes first, because
    // curl's own error would only say that a callback stopped it. If no answer arrived, the status
    // is 0.
    HttpResponse End(CURLcode code) {
        long status = 0;
        curl_easy_getinfo(m_handle, CURLINFO_RESPONSE_CODE, &status);
        m_answer.status = int(status);
        if (!m_abortReason.empty())
            m_answer.error = m_abortReason;
        else if (code != CURLE_OK)
            m_answer.error = *m_curlError ? m_curlError : curl_easy_strerror(code);
        else if (status < 200 || status > 299)
            m_answer.error = "The server answered with status " + std::to_string(status);
        return std::move(m_answer);
    }

    // Only used by asynchronous calls.
    std::function<bool(float progress)> isWanted;
    std::function<void(HttpResponse)> done;
    float progress = 0;

private:
    void SetCertificates() {
        std::string trustFile;
        try {
            trustFile = Settings::TrustFile();
        } catch (const DataError& cause) {
            m_abortReason = cause.what();
        }
        if (trustFile.empty()) return;
        const char* folder = curl_version_info(CURLVERSION_NOW)->capath;
        Set(CURLOPT_CAINFO, trustFile.c_str());
        Set(CURLOPT_CAPATH, folder ? folder : "/etc/ssl/certs");  // keeps the system's certificates, too
    }
    void AddHeaders() {
        m_headers = curl_slist_append(m_headers, "Expect:");  // otherwise large bodies wait for the server's consent
        for (const auto& [name, value] : m_request.headers) {
            // curl sends a header without a value only if its name ends in a semicolon; with a
            // colon, it would leave the header out.
            const std::string line = value.empty() ? name + ";" : name + ": " + value;
            if (line.find_first_of("\r\n") == std::string::npos)
                m_headers = curl_slist_append(m_headers, line.c_str());
            else
                m_abortReason = "A header has more than one line";
        }
        Set(CURLOPT_HTTPHEADER, m_headers);
    }

    // Called before the first request and before each redirect.
    static int CheckScheme(void* self, char*, char*, int, int) {
        Transfer& transfer = *static_cast<Transfer*>(self);
        const char* scheme = nullptr;
        curl_easy_getinfo(transfer.m_handle, CURLINFO_SCHEME, &scheme);
        const bool isSecure = scheme && (std::string_view(scheme) == "HTTPS" || std::string_view(scheme) == "https");
        // Only a step from encrypted to unencrypted is refused: http to https to http stops at the
        // last step, while http to http passes, because m_isEncrypted starts as false.
        if (transfer.m_isEncrypted && !isSecure)
            transfer.m_abortReason = "The server redirects to an address without encryption";
        transfer.m_isEncrypted = isSecure;
        return transfer.m_abortReason.empty() ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
    }
    static std::size_t OnData(const char* data, std::size_t, std::size_t length, void* self) {
        Transfer& transfer = *static_cast<Transfer*>(self);
        Bytes& body = transfer.m_answer.body;
        // The body never exceeds maxBytes, so the subtraction can't wrap, whereas adding the two
        // sizes could. With a limit of 100 and 90 bytes received, 10 more pass, and 11 make curl
        // stop because fewer bytes were accepted than offered.
        if (length > transfer.m_request.maxBytes - body.size()) {
            transfer.m_abortReason = "The answer is larger than its limit";
            return 0;
        }
        body.insert(body.end(), data, data + length);
        return length;
    }
    static int OnProgress(void* self, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
        Transfer& transfer = *static_cast<Transfer*>(self);
        if (total > 0) transfer.progress = float(double(received) / double(total));
        return s_isClosing;
    }

    HttpRequest m_request;
    HttpResponse m_answer;
    CURL* m_handle;
    curl_slist* m_headers = nullptr;
    char m_curlError[CURL_ERROR_SIZE] = "";
    std::string m_abortReason;  // reported instead of curl's error, unless it is empty
    bool m_isEncrypted = false;
};

std::optional<HttpResponse> ReadFile(const HttpRequest& request) {
    constexpr std::string_view SCHEME = "file://";
    if (!request.address.starts_with(SCHEME)) return {};
    const Path file = request.address.substr(SCHEME.size());
    std::error_code failure;
    const auto size = std::filesystem::file_size(file, failure);
    if (!failure && size > request.maxBytes) return HttpResponse{"The file is larger than its limit"};
    auto content = file.is_absolute() ? Files::Read(file) : std::nullopt;
    if (!content) return HttpResponse{"There is no file " + file.string()};
    return HttpResponse{"", 200, std::move(*content)};
}

// Runs all asynchronous transfers on a thread of its own.
class TransferThread {
public:
    TransferThread() : m_multiHandle(curl_multi_init()) {
        curl_multi_setopt(m_multiHandle, CURLMOPT_MAX_HOST_CONNECTIONS, MAX_CONNECTIONS_PER_HOST);
        MainThreadQueue::OnClose([this] { Close(); });
        std::thread([this] { Run(); }).detach();
    }
    struct Job {
        HttpRequest request;
        std::function<bool(float)> isWanted;
        std::function<void(HttpResponse)> done;
    };
    void Add(Job job) {
        {
            const std::lock_guard lock(m_mutex);
            m_newJobs.push_back(std::move(job));
        }
        curl_multi_wakeup(m_multiHandle);
    }

private:
    void Run() {
        while (!s_isClosing) {
            LogExceptions([this] { Step(); });
            // When idle, it sleeps for up to 60 s unless Add or Close wakes it. With running
            // transfers it waits at most 50 ms, so that Step notices soon when a request is no
            // longer wanted.
            curl_multi_poll(m_multiHandle, nullptr, 0, m_runningTransfers.empty() ? 60'000 : 50, nullptr);
        }
        for (const auto& transfer : m_runningTransfers) {
            curl_multi_remove_handle(m_multiHandle, transfer->Handle());
            transfer->done({CLOSING_ERROR});
        }
        m_runningTransfers.clear();
        for (const Job& job : TakeNewJobs()) job.done({CLOSING_ERROR});
        // The flag is set under the mutex, so that Close can't miss the notification between
        // checking it and starting to wait.
        const std::lock_guard lock(m_mutex);
        m_hasThreadEnded = true;
        m_threadEndCondition.notify_all();
    }
    // Finished transfers leave the list before isWanted is asked, so an answer that has fully
    // arrived is delivered without asking again.
    void Step() {
        for (Job& job : TakeNewJobs())
            LogExceptions([&] { Begin(std::move(job)); });  // an exception must not stop the other jobs
        int count = 0;
        curl_multi_perform(m_multiHandle, &count);
        // End gets copies of both values, because curl's message becomes invalid when End removes
        // the handle.
        while (const CURLMsg* message = curl_multi_info_read(m_multiHandle, &count))
            if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
        std::erase_if(m_runningTransfers, [this](const auto& transfer) {
            if (transfer->isWanted(transfer->progress)) return false;
            curl_multi_remove_handle(m_multiHandle, transfer->Handle());  // also closes its connection
            return true;
        });
    }
    // Asks isWanted first, so that a request cancelled in the queue is never sent. File addresses
    // are answered here at once, before the request is moved into a Transfer.
    void Begin(Job job) {
        if (!job.isWanted(0)) return;
        if (auto file = ReadFile(job.request)) return job.done(std::move(*file));
        auto transfer = std::make_unique<Transfer>(std::move(job.request));
        transfer->isWanted = std::move(job.isWanted);
        transfer->done = std::move(job.done);
        curl_multi_add_handle(m_multiHandle, transfer->Handle());
        m_runningTransfers.push_back(std::move(transfer));
    }
    void End(CURL* handle, CURLcode code) {
        const auto found = std::find_if(m_runningTransfers.begin(), m_runningTransfers.end(),
                                        [&](auto& transfer) { return transfer->Handle() == handle; });
        if (found == m_runningTransfers.end()) return;
        curl_multi_remove_handle(m_multiHandle, handle);
        // Taken out of the list before done runs, so an exception from done can't leave a finished
        // transfer in it.
        const std::unique_ptr<Transfer> transfer = std::move(*found);
        m_runningTransfers.erase(found);
        LogExceptions([&] { transfer->done(transfer->End(code)); });
    }
    // Empties the queue under the mutex but leaves the work to the caller, so a callback that
    // calls Http::Fetch finds the mutex free.
    std::vector<Job> TakeNewJobs() {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_newJobs, {});
    }
    // Wakes the thread and gives it up to 5 s to report CLOSING_ERROR to its callers. The limit
    // keeps a callback that hangs from blocking the program's end.
    void Close() {
        s_isClosing = true;
        curl_multi_wakeup(m_multiHandle);
        std::unique_lock lock(m_mutex);
        m_threadEndCondition.wait_for(lock, std::chrono::seconds(5), [this] { return m_hasThreadEnded; });
    }

    CURLM* m_multiHandle;
    std::list<std::unique_ptr<Transfer>> m_runningTransfers;  // only for the transfer thread
    std::mutex m_mutex;
    std::condition_variable m_threadEndCondition;
    std::vector<Job> m_newJobs;
    bool m_hasThreadEnded = false;
};

[[maybe_unused]] const bool s_isCurlReady = [] {
    std::signal(SIGPIPE, SIG_IGN);                         // writing to a closed connection must not end the program
    curl_global_init(CURL_GLOBAL_ALL);                     // must run before any other thread starts
    MainThreadQueue::OnClose([] { s_isClosing = true; });  // ends blocking calls
    return true;
}();
}  // namespace

HttpResponse Http::Call(const HttpRequest& request) {
    if (auto file = ReadFile(request)) return std::move(*file);
    if (s_isClosing) return {CLOSING_ERROR};
    Transfer transfer(request);
    if (request.timeoutSeconds <= 0) transfer.Set(CURLOPT_TIMEOUT_MS, 10'000L);
    return transfer.End(curl_easy_perform(transfer.Handle()));
}

void Http::Fetch(HttpRequest request, std::function<bool(float)> isWanted, std::function<void(HttpResponse)> done) {
    static TransferThread& thread = *new TransferThread;  // never destroyed, because it may outlive main
    thread.Add({std::move(request), std::move(isWanted), std::move(done)});
}

Pending<HttpResponse> Http::Start(HttpRequest request) {
    Promise<HttpResponse> promise;
    // Step calls this in each round while the transfer runs, which both updates the progress and
    // asks whether the result is still wanted. If not, the transfer is dropped and Finish isn't
    // called.
    const auto isWanted = [promise](float progress) mutable {
        promise.SetProgress(progress);
        return promise.IsWanted();
    };
    Fetch(std::move(request), isWanted, [promise](HttpResponse answer) mutable { promise.Finish(std::move(answer)); });
    return promise.Get();
}
