/*
 * Finds the program's folders and reads, writes, lists and deletes files. The folders are computed
 * on first use or set by DataFolders::Use, and are kept in one State guarded by a mutex. Replacing
 * a file goes through ReplaceFile, which fills a draft beside the target and renames it.
 * DataFolders::Lock deletes leftover drafts, so it must run before the program itself starts
 * writing. Failures come back as false or an empty optional, and failed writes and deletions are
 * also logged.
 */
#include "io/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <tuple>
#include <utility>

#include "core/log.h"
#include "core/text.h"
#include "io/inner.h"
#include "io/settings.h"
#include "io/start_option.h"

namespace fs = std::filesystem;

static constexpr const char* DRAFT_EXTENSION = ".part";  // extension of files that are being written

// -- folders
namespace {
struct State {
    std::mutex mutex;
    std::optional<DataFolders> folders;
};
State& CurrentState() {
    static State& state = *new State;  // never destroyed, because threads that outlive main may still use it
    return state;
}
DataFolders DataFoldersIn(const Path& content, const Path& data) { return {content, data / "cache", data / "saved"}; }

Path DataFolder() {
    if (auto option = StartOption("data"); option && !option->empty()) return fs::absolute(*option);
    const char* dataHome = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    const Path parent = dataHome && *dataHome ? Path(dataHome) : Path(home && *home ? home : "/tmp") / ".local/share";
    const std::string id = SettingText("app", "id");
    // An id such as .. or one with a slash would lead out of the parent folder, and an empty one
    // would be the parent itself.
    return parent / (Files::IsSafeName(id) ? id : "game");
}
}  // namespace

// Must not read settings, because reading them calls this function. Folders that are already set
// win over the start option; without either, the folder lies next to the executable.
Path ContentFolder() {
    {
        const std::lock_guard lock(CurrentState().mutex);
        if (CurrentState().folders) return CurrentState().folders->content;
    }
    if (auto option = StartOption("content"); option && !option->empty()) return fs::absolute(*option);
    std::error_code failure;
    return fs::read_symlink("/proc/self/exe", failure).parent_path() / "content";
}

const DataFolders& DataFolders::Get() {
    State& state = CurrentState();
    {
        const std::lock_guard lock(state.mutex);
        if (state.folders) return *state.folders;
    }
    // Not locked: DataFolder reads a setting, and reading settings calls ContentFolder, which takes the lock.
    const DataFolders folders = DataFoldersIn(ContentFolder(), DataFolder());
    const std::lock_guard lock(state.mutex);
    // Another thread may have set the folders while the mutex was free. Its value stays, so that
    // both threads get the same folders.
    if (!state.folders) state.folders = folders;
    return *state.folders;
}

void DataFolders::Use(const Path& content, const Path& data) {
    {
        std::lock_guard lock(CurrentState().mutex);
        CurrentState().folders = DataFoldersIn(content, data);
    }
    ForgetPreferences();
}

bool DataFolders::Lock() {
    const Path savedFolder = Get().saved;
    std::error_code failure;
    fs::create_directories(savedFolder, failure);
    // flock ties the lock to the open handle, so the handle stays open on success. O_CLOEXEC keeps
    // it from programs started by this one, which could otherwise hold the lock after the game has
    // ended.
    const int lock = open((savedFolder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // The lock is held until the program ends. If the lock file can't be created, the game starts anyway.
    if (lock < 0) return true;
    if (flock(lock, LOCK_EX | LOCK_NB) != 0) {
        // Read before close, which may change errno. Only a lock held elsewhere counts as another
        // game; after other errors, such as a file system without locks, the game starts.
        const bool isOtherGameRunning = errno == EWOULDBLOCK;
        close(lock);
        return !isOtherGameRunning;
    }
    for (const Path& folder : {savedFolder, Get().cache})  // removes a killed program's drafts, not in subfolders
        for (const Path& file : Files::List(folder))
            if (file.extension() == DRAFT_EXTENSION) Files::Delete(file);
    return true;
}

// -- files
namespace {
struct File {
    int handle;
    explicit File(int openHandle) : handle(openHandle) {}
    ~File() { Close(); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;
    // The handle becomes -1 before close runs, so the destructor can't close the same number again
    // after another thread has been given it.
    bool Close() { return handle < 0 || close(std::exchange(handle, -1)) == 0; }
    explicit operator bool() const { return handle >= 0; }
};

// write may take only a part: of 10 bytes it may write 6, and the next round offers the other 4. A
// result of 0 counts as a failure, or the loop might not end.
bool WriteAll(int handle, ByteView content) {
    while (!content.empty()) {
        const ssize_t writtenBytes = write(handle, content.data(), content.size());
        if (writtenBytes < 0 && errno == EINTR) continue;
        if (writtenBytes <= 0) return false;
        content = content.subspan(std::size_t(writtenBytes));
    }
    return true;
}

bool ReportFailure(const char* action, const Path& file, int errorNumber) {
    Log(ELog::Error, std::string(action) + " " + file.string() + " failed: " + std::strerror(errorNumber));
    return false;
}

void MakeFolderOf(const Path& file) {
    std::error_code failure;  // ignored, because the write that follows reports the failure
    if (file.has_parent_path()) fs::create_directories(file.parent_path(), failure);
}

// The draft lies in the same folder, because rename can't replace a file across file systems. For
// prefs.json in process 123, the first draft is prefs.json.123-1.part. As the draft is a new file,
// the result gets `permissions`, less the umask, whatever the old file had.
bool ReplaceFile(const Path& file, ByteView content, mode_t permissions) {
    static std::atomic<unsigned> s_draftCount;  // makes names unique: two threads may write the same file
    MakeFolderOf(file);
    Path draft = file;
    draft += "." + std::to_string(getpid()) + "-" + std::to_string(++s_draftCount) + DRAFT_EXTENSION;
    unlink(draft.c_str());  // may remain from a killed program; in containers, process ids often repeat
    // unlink usually sets ENOENT here, which would be reported if a later step failed without
    // setting errno, as when write returns 0.
    errno = 0;
    File target(open(draft.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, permissions));
    // The order matters: the content must be on the disk before the rename, or a crash could leave
    // an incomplete file under the final name.
    if (target && WriteAll(target.handle, content) && fsync(target.handle) == 0 && target.Close() &&
        rename(draft.c_str(), file.c_str()) == 0)
        return true;
    const int errorNumber = errno;
    unlink(draft.c_str());
    return ReportFailure("Writing", file, errorNumber);
}
}  // namespace

// The reported size only sets the first buffer. Reading ends where read returns 0, so content
// added meanwhile is included. An empty file gives empty Bytes, but a folder or a failed read
// gives no value.
std::optional<Bytes> Files::Read(const Path& file) {
    const File source(open(file.c_str(), O_RDONLY | O_CLOEXEC));
    struct stat info {};
    if (!source || fstat(source.handle, &info) != 0 || S_ISDIR(info.st_mode)) return {};
    Bytes content(std::size_t(std::max<off_t>(info.st_size, 0)));
    std::size_t length = 0;
    for (;;) {
        if (length == content.size()) {
            std::uint8_t buffer[4096];  // for content beyond the reported size, which is 0 in /proc
            const ssize_t readBytes = read(source.handle, buffer, sizeof buffer);
            if (readBytes < 0 && errno == EINTR) continue;
            if (readBytes < 0) return {};
            if (readBytes == 0) return content;
            content.insert(content.end(), buffer, buffer + readBytes);
            length = content.size();
            continue;
        }
        const ssize_t readBytes = read(source.handle, content.data() + length, content.size() - length);
        if (readBytes < 0 && errno == EINTR) continue;
        if (readBytes < 0) return {};
        // The file got shorter after fstat. If 10 bytes were reported and 6 came, the content
        // shrinks to 6, and the next round confirms the end through the small buffer.
        if (readBytes == 0) content.resize(length);
        length += std::size_t(readBytes);
    }
}

bool Files::Replace(const Path& file, ByteView content) { return ReplaceFile(file, content, 0644); }
bool Files::ReplacePrivate(const Path& file, ByteView content) { return ReplaceFile(file, content, 0600); }

bool Files::Append(const Path& file, std::string_view text) {
    MakeFolderOf(file);
    File target(open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644));
    if (!target) return ReportFailure("Opening", file, errno);
    struct stat oldInfo {};
    fstat(target.handle, &oldInfo);
    if (WriteAll(target.handle, AsBytes(text))) return true;
    const int errorNumber = errno;
    if (ftruncate(target.handle, oldInfo.st_size) != 0) ReportFailure("Shortening", file, errno);
    return ReportFailure("Writing", file, errorNumber);
}

bool IsMissing(const Path& file) {
    std::error_code failure;
    return fs::status(file, failure).type() == fs::file_type::not_found;
}
Path BackupPathOf(const Path& file) { return file.string() + ".copy"; }

// The file is written first: if that fails, the copy still holds the previous content. A failed
// copy doesn't make the result false, because the file itself is complete.
bool Files::ReplaceAndBackUp(const Path& file, ByteView content) {
    if (!ReplacePrivate(file, content)) return false;
    if (!ReplacePrivate(BackupPathOf(file), content))
        Delete(BackupPathOf(file));  // an outdated copy is worse than none
    return true;
}

std::optional<Bytes> Files::ReadFileOrBackup(const Path& file, const std::function<bool(const Bytes&)>& isValid) {
    for (const Path& candidate : {file, BackupPathOf(file)}) {
        if (std::optional<Bytes> content = Read(candidate); content && isValid(*content)) {
            if (candidate != file) std::ignore = ReplacePrivate(file, *content);  // logs failures
            return content;
        }
        if (!IsMissing(candidate)) Log(ELog::Error, candidate.string() + " is damaged or can't be read");
    }
    return {};
}

bool Files::Exists(const Path& file) {
    std::error_code failure;
    return fs::is_regular_file(file, failure);
}

bool Files::Delete(const Path& file) {
    if (unlink(file.c_str()) == 0 || errno == ENOENT || errno == ENOTDIR) return true;
    return ReportFailure("Deleting", file, errno);
}

// True if `folder` is in the program's own folders. Resolves links in its path, but not `folder` itself.
static bool IsInOwnFolders(const Path& folder) {
    std::error_code failure;
    Path normalPath = fs::absolute(folder, failure).lexically_normal();
    if (!normalPath.has_filename()) normalPath = normalPath.parent_path();
    // The last name stays unresolved because DeleteFolder removes a link itself: what counts is
    // where the link lies, not where it points.
    const Path target = fs::weakly_canonical(normalPath.parent_path(), failure) / normalPath.filename();
    for (const Path& ownFolder : {DataFolders::Get().cache, DataFolders::Get().saved}) {
        const Path root = fs::weakly_canonical(ownFolder, failure);
        // Compares whole path elements, so /d/cache2 isn't inside /d/cache, though its text begins
        // the same.
        if (std::mismatch(root.begin(), root.end(), target.begin(), target.end()).first == root.end()) return true;
    }
    return false;
}

bool Files::DeleteFolder(const Path& folder) {
    if (!IsInOwnFolders(folder)) {
        Log(ELog::Error, "Not deleted, because it is outside the program's folders: " + folder.string());
        return false;
    }
    std::error_code failure;
    fs::remove_all(folder, failure);  // removes a link itself, never its target
    return failure ? ReportFailure("Deleting", folder, failure.value()) : true;
}

// A missing folder gives an empty list, and an error midway ends the list early. Links to files
// are included, because is_regular_file follows them.
std::vector<Path> Files::List(const Path& folder) {
    std::vector<Path> files;
    std::error_code failure;
    for (fs::directory_iterator at(folder, failure), end; !failure && at != end; at.increment(failure))
        if (std::error_code ignoredFailure; at->is_regular_file(ignoredFailure)) files.push_back(at->path());
    std::sort(files.begin(), files.end());
    return files;
}

bool Files::IsSafeName(std::string_view name) {
    if (name.empty() || name.size() > 200 || name == "." || name == "..") return false;
    // As signed chars, the bytes of letters beyond ASCII would be negative, hence below 32, and
    // such names would be refused.
    return std::none_of(name.begin(), name.end(),
                        [](unsigned char c) { return c == '/' || c == '\\' || c < 32 || c == 127; });
}

bool Files::IsSafePath(std::string_view path) { return std::ranges::all_of(Split(path, "/"), IsSafeName); }
