/*
 * Opens bundles by path and hash, and keeps downloaded ones in a cache folder with one subfolder
 * per bundle name and one file per hash. A BundleOpener tries the cached file first and downloads
 * if that is absent or doesn't match the hash. Fetching, checking and saving happen on the
 * transfer thread, then the bundle is opened on the main thread. File times record the last use,
 * and the files unused for longest are deleted when a new one needs room.
 */
#include "assets/bundle_store.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "io/http.h"

namespace fs = std::filesystem;

// Atomic because the transfer thread reads it while SetCacheLimit may change it. The initial value
// is 1 GiB.
static std::atomic<std::uint64_t> s_cacheLimit{1 << 30};

static bool IsLocalFile(const std::string& path) { return path.starts_with("file://"); }
static Path CacheFolder() { return DataFolders::Get().saved / "bundles"; }

// Returns the bundle's name, or an empty text if the path doesn't end in a valid one.
static std::string BundleNameIn(std::string_view path) {
    // "cdn/Cars.bundle?v=2" loses the query, then the folders, then the extension, and gives
    // "cars". A path without a slash is kept whole, since npos + 1 is 0.
    path = path.substr(0, path.find_first_of("?#"));
    path = path.substr(path.rfind('/') + 1);
    const std::string name = Lower(path.substr(0, path.rfind('.')));
    return Files::IsSafeName(name) ? name : "";
}
// Returns an empty path when no name can be taken from the path or the hash is unknown. Callers
// treat that as not cached.
static Path CacheFileOf(const std::string& path, const Hash128& hash) {
    const std::string name = BundleNameIn(path);
    return name.empty() || hash == Hash128() ? Path() : CacheFolder() / name / hash.Text();
}

// -- opening and downloading bundles
namespace {
// Opens one bundle. Runs on the transfer thread, except for Start and OpenAndFinish.
class BundleOpener : public std::enable_shared_from_this<BundleOpener> {
public:
    BundleOpener(std::string path, const Hash128& hash) : m_path(std::move(path)), m_hash(hash) {
        if (!IsLocalFile(m_path)) m_file = CacheFileOf(m_path, hash);
    }
    // The checks go from hopeless to costly: no hash, no usable name, a file in the cache, and
    // last a download. In the first two cases the result is finished before it is returned.
    Pending<OpenedBundle> Start() {
        if (m_hash == Hash128())
            m_promise.Finish({{}, "No hash is known for this bundle"});
        else if (!IsLocalFile(m_path) && m_file.empty())
            m_promise.Finish({{}, "This is not the address of a bundle"});
        else if (!m_file.empty() && Files::Exists(m_file))
            Fetch("file://" + m_file.string(), &BundleOpener::OnCachedFile);
        else
            Fetch(m_path, &BundleOpener::OnDownload);
        return m_promise.Get();
    }

private:
    void Fetch(const std::string& address, void (BundleOpener::*next)(HttpResponse)) {
        // Called with the progress. Its answer tells Http::Fetch whether somebody still wants the
        // bundle.
        const auto isWanted = [self = shared_from_this()](float progress) {
            self->m_promise.SetProgress(progress);
            return self->m_promise.IsWanted();
        };
        // Both functions hold a shared pointer to the opener, which keeps it alive until the
        // transfer has ended, although Start's caller doesn't keep it.
        Http::Fetch({address}, isWanted,
                    [self = shared_from_this(), next](HttpResponse answer) { (*self.*next)(std::move(answer)); });
    }
    void OnCachedFile(HttpResponse answer) {
        if (answer.error.empty() && HasExpectedHash(answer.body)) {
            std::error_code ignoredError;
            // Counts as a use, so MakeRoom deletes this file later than others. A failure affects
            // only that order and is ignored.
            fs::last_write_time(m_file, fs::file_time_type::clock::now(), ignoredError);
            return Finish(std::move(answer.body));
        }
        Log(ELog::Warning,
            "The bundle " + BundleNameIn(m_path) + " in the cache can't be used and will be downloaded again");
        if (answer.error.empty()) Files::Delete(m_file);  // no error: the file was read, but its content is damaged
        Fetch(m_path, &BundleOpener::OnDownload);
    }
    void OnDownload(HttpResponse answer) {
        // The third value is true for status 404 and for a wrong hash below, but not for other
        // failures such as a broken connection.
        if (!answer.error.empty()) return m_promise.Finish({{}, answer.error, answer.status == 404});
        if (!HasExpectedHash(answer.body))
            return m_promise.Finish({{}, "The content of the bundle does not match its hash", true});
        // Has to come before Finish, which takes the content away.
        if (!m_file.empty()) SaveToCache(answer.body);
        Finish(std::move(answer.body));
    }
    // Checked at each opening: if the file has changed, its resources don't match those already loaded for this hash.
    bool HasExpectedHash(const Bytes& content) const { return Hash128::Of(content) == m_hash; }
    void SaveToCache(const Bytes& content) const;
    void Finish(Bytes content) {
        try {
            // The manifest is parsed and checked here, on the transfer thread, so the main thread
            // has only the opening left to do.
            const auto file = std::make_shared<BundleFile>(std::move(content));
            MainThreadQueue::Post([self = shared_from_this(), file] { self->OpenAndFinish(std::move(*file)); });
        } catch (const DataError& cause) {
            m_promise.Finish({{}, cause.what()});
        }
    }
    void OpenAndFinish(BundleFile file) {
        // Nobody could close a bundle opened for a cancelled request, so it isn't opened at all.
        if (!m_promise.IsWanted()) return;
        const Ref<Bundle> bundle = Bundle::Open(std::move(file), m_hash);
        m_promise.Finish({bundle, ""});
        // Closes the bundle if the result was cancelled before it arrived.
        MainThreadQueue::Post([self = shared_from_this(), bundle] {
            if (!self->m_promise.IsWanted() && bundle) bundle->Close(LoadedResources::Keep);
        });
    }

    const std::string m_path;
    const Hash128 m_hash;
    Path m_file;  // the file in the cache; empty for "file://" bundles, which aren't cached
    Promise<OpenedBundle> m_promise;
};

// -- cache folder
void MakeRoom(const Path& folder, std::uint64_t neededBytes) {
    struct CachedFile {
        fs::file_time_type usedAt;
        Path file;
        std::uint64_t size;
    };
    std::vector<CachedFile> files;
    // Starts with the size of the new file. With a limit of 1000, files of 500 and 400 and a new
    // one of 300, the total is 1200. Deleting the older one, of 500, leaves 700, and the loop
    // stops.
    std::uint64_t totalBytes = neededBytes;
    std::error_code failure;
    // If the folder doesn't exist yet, failure is set and the loop doesn't run.
    for (fs::directory_iterator bundle(folder, failure), end; !failure && bundle != end; bundle.increment(failure))
        for (const Path& file : Files::List(bundle->path())) {
            std::error_code accessError;
            files.push_back({fs::last_write_time(file, accessError), file, fs::file_size(file, accessError)});
            if (accessError)
                files.pop_back();
            else
                totalBytes += files.back().size;
        }
    std::sort(files.begin(), files.end(), [](const CachedFile& a, const CachedFile& b) { return a.usedAt < b.usedAt; });
    for (const CachedFile& cachedFile : files) {
        if (totalBytes <= s_cacheLimit) return;
        // A file that can't be deleted still takes up space, so its size stays in the total and
        // the next one is tried.
        if (Files::Delete(cachedFile.file)) totalBytes -= cachedFile.size;
    }
}

void BundleOpener::SaveToCache(const Bytes& content) const {
    // A bundle above the limit could never fit, and making room for it would empty the cache for
    // nothing.
    if (content.size() > s_cacheLimit) return;
    // Two levels up from name/hash lies the cache folder, so files of all bundles compete for the
    // room.
    MakeRoom(m_file.parent_path().parent_path(), content.size());
    if (!Files::Replace(m_file, content))
        Log(ELog::Warning, "The bundle " + BundleNameIn(m_path) + " could not be cached");
}
}  // namespace

Pending<OpenedBundle> BundleStore::Open(const std::string& path, const Hash128& hash) {
    // The opener must be owned by a shared pointer before Start runs, because Fetch calls
    // shared_from_this.
    return std::make_shared<BundleOpener>(path, hash)->Start();
}

// Looks only whether the file exists. Its content is checked when it is opened, so Open may still
// have to download it.
bool BundleStore::IsOnDevice(const std::string& path, const Hash128& hash) {
    if (IsLocalFile(path)) return Files::Exists(path.substr(std::string_view("file://").size()));
    const Path file = CacheFileOf(path, hash);
    return !file.empty() && Files::Exists(file);
}

void BundleStore::MarkUsed(const std::string& path, const Hash128& hash) {
    std::error_code ignoredError;  // the file may not be in the cache
    if (const Path file = CacheFileOf(path, hash); !file.empty())
        fs::last_write_time(file, fs::file_time_type::clock::now(), ignoredError);
}

void BundleStore::RemoveOtherVersions(std::string_view path, const Hash128& keptHash) {
    const std::string name = BundleNameIn(path);
    // Without a name, the path below would be the cache folder itself instead of one bundle's
    // folder.
    if (name.empty()) return;
    for (const Path& file : Files::List(CacheFolder() / name))
        if (file.filename() != keptHash.Text()) Files::Delete(file);
}

// Deletes nothing by itself: the new limit counts from the next time a bundle is saved.
void BundleStore::SetCacheLimit(std::uint64_t bytes) { s_cacheLimit = bytes; }
void BundleStore::Clear() { Files::DeleteFolder(CacheFolder()); }
