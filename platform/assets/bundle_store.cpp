#include "assets/bundle_store.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "io/http.h"

namespace fs = std::filesystem;

static std::atomic<std::uint64_t> s_limit{1 << 30};

static bool IsInPlace(const std::string& path) { return path.starts_with("file://"); }
static Path Folder() { return Places::Get().saved / "bundles"; }

// Empty for a path that ends in no usable name.
static std::string NameIn(std::string_view path) {
    path = path.substr(0, path.find_first_of("?#"));
    path = path.substr(path.rfind('/') + 1);
    const std::string name = Lower(path.substr(0, path.rfind('.')));
    return Files::IsPlainName(name) ? name : "";
}
static Path FileOf(const std::string& path, const Hash128& hash) {
    const std::string name = NameIn(path);
    return name.empty() || hash == Hash128() ? Path() : Folder() / name / hash.Text();
}

// -- opening
namespace {
// One opening. But for its start and its end it lives on the transfer thread.
class Opening : public std::enable_shared_from_this<Opening> {
public:
    Opening(std::string path, const Hash128& hash) : m_path(std::move(path)), m_hash(hash) {
        if (!IsInPlace(m_path)) m_kept = FileOf(m_path, hash);
    }
    Pending<OpenedBundle> Start() {
        if (m_hash == Hash128())
            m_promise.Finish({{}, "No hash is known for this bundle"});
        else if (!IsInPlace(m_path) && m_kept.empty())
            m_promise.Finish({{}, "This is no address of a bundle"});
        else if (!m_kept.empty() && Files::Exists(m_kept))
            Fetch("file://" + m_kept.string(), &Opening::TakeKept);
        else
            Fetch(m_path, &Opening::Take);
        return m_promise.Get();
    }

private:
    void Fetch(const std::string& address, void (Opening::*next)(HttpAnswer)) {
        const auto isWanted = [self = shared_from_this()](float progress) {
            self->m_promise.Advance(progress);
            return self->m_promise.IsWanted();
        };
        Http::Fetch({address}, isWanted,
                    [self = shared_from_this(), next](HttpAnswer answer) { (*self.*next)(std::move(answer)); });
    }
    void TakeKept(HttpAnswer answer) {
        if (answer.error.empty() && IsTrue(answer.body)) {
            std::error_code ignored;
            fs::last_write_time(m_kept, fs::file_time_type::clock::now(), ignored);
            return Finish(std::move(answer.body));
        }
        Log(ELog::Warning, "The bundle " + NameIn(m_path) + " is damaged and fetched again");
        Files::Delete(m_kept);
        Fetch(m_path, &Opening::Take);
    }
    void Take(HttpAnswer answer) {
        if (!answer.error.empty()) return m_promise.Finish({{}, answer.error, answer.status == 404});
        if (!IsTrue(answer.body)) return m_promise.Finish({{}, "The bundle is not the one that was asked for", true});
        if (!m_kept.empty()) Keep(answer.body);
        Finish(std::move(answer.body));
    }
    // Each time: a file may change during the run, and what was loaded from it is known by its place in the manifest.
    bool IsTrue(const Bytes& content) const { return Hash128::Of(content) == m_hash; }
    void Keep(const Bytes& content) const;
    void Finish(Bytes content) {
        try {
            const auto file = std::make_shared<BundleFile>(std::move(content));
            MainThreadQueue::Post([self = shared_from_this(), file] { self->HandOver(std::move(*file)); });
        } catch (const DataError& cause) {
            m_promise.Finish({{}, cause.what()});
        }
    }
    void HandOver(BundleFile file) {
        if (!m_promise.IsWanted()) return;
        const Ref<Bundle> bundle = Bundle::Open(std::move(file), m_hash);
        m_promise.Finish({bundle, ""});
        // Nobody else would close what nobody got.
        MainThreadQueue::Post([self = shared_from_this(), bundle] {
            if (!self->m_promise.IsWanted() && bundle) bundle->Close(Loaded::Keep);
        });
    }

    const std::string m_path;
    const Hash128 m_hash;
    Path m_kept;  // empty for a bundle that is read in place
    Promise<OpenedBundle> m_promise;
};

// -- the folder of kept bundles
void MakeRoom(const Path& folder, std::uint64_t needed) {
    struct Old {
        fs::file_time_type used;
        Path file;
        std::uint64_t size;
    };
    std::vector<Old> all;
    std::uint64_t sum = needed;
    std::error_code failure;
    for (fs::directory_iterator name(folder, failure), end; !failure && name != end; name.increment(failure))
        for (const Path& file : Files::List(name->path())) {
            std::error_code gone;
            all.push_back({fs::last_write_time(file, gone), file, fs::file_size(file, gone)});
            if (gone)
                all.pop_back();
            else
                sum += all.back().size;
        }
    std::sort(all.begin(), all.end(), [](const Old& a, const Old& b) { return a.used < b.used; });
    for (const Old& one : all) {
        if (sum <= s_limit) return;
        if (Files::Delete(one.file)) sum -= one.size;
    }
}

void Opening::Keep(const Bytes& content) const {
    if (content.size() > s_limit) return;
    MakeRoom(m_kept.parent_path().parent_path(), content.size());
    if (!Files::Replace(m_kept, content)) Log(ELog::Warning, "The next run fetches " + NameIn(m_path) + " again");
}
}  // namespace

Pending<OpenedBundle> BundleStore::Open(const std::string& path, const Hash128& hash) {
    return std::make_shared<Opening>(path, hash)->Start();
}

bool BundleStore::Has(const std::string& path, const Hash128& hash) {
    if (IsInPlace(path)) return Files::Exists(path.substr(std::string_view("file://").size()));
    const Path file = FileOf(path, hash);
    return !file.empty() && Files::Exists(file);
}

void BundleStore::MarkUsed(const std::string& path, const Hash128& hash) {
    std::error_code ignored;  // it may be read in place, or have made room
    if (const Path file = FileOf(path, hash); !file.empty())
        fs::last_write_time(file, fs::file_time_type::clock::now(), ignored);
}

void BundleStore::RemoveOthers(std::string_view bundle, const Hash128& keep) {
    const std::string name = NameIn(bundle);
    if (name.empty()) return;
    for (const Path& file : Files::List(Folder() / name))
        if (file.filename() != keep.Text()) Files::Delete(file);
}

void BundleStore::SetLimit(std::uint64_t bytes) { s_limit = bytes; }
void BundleStore::Clear() { Files::DeleteFolder(Folder()); }
