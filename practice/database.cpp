#include "practice/database.h"

#include <fcntl.h>
#include <malloc.h>
#include <sqlite3.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <thread>

#include "core/log.h"
#include "core/type.h"

namespace Practice {

static void Checksum(sqlite3_context* context, int, sqlite3_value** values) {
    const auto number = std::bit_cast<std::array<Bytef, 8>>(int64_t(sqlite3_value_int64(values[0])));
    const auto* text = reinterpret_cast<const Bytef*>(sqlite3_value_text(values[1]));  // must be read before its length
    const uLong numberChecksum = crc32(0, number.data(), uInt(number.size()));
    sqlite3_result_int64(context, int64_t(crc32(numberChecksum, text, uInt(sqlite3_value_bytes(values[1])))));
}

// Counts the log's frames, also damaged ones, up to the end of the last transaction. After a header of 32 bytes, each
// frame has 24 bytes and a page. Frames whose salt differs from the header's are left from an earlier log.
static int CountLogFrames(const Path& logFile) {
    static constexpr size_t HEADER_BYTES = 32, FRAME_HEADER_BYTES = 24, PAGE_BYTES = 4096;
    const Bytes content = Files::Read(logFile).value_or(Bytes());
    int count = 0;
    for (size_t i = 0; HEADER_BYTES + (i + 1) * (FRAME_HEADER_BYTES + PAGE_BYTES) <= content.size(); ++i) {
        const auto frame = content.begin() + std::ptrdiff_t(HEADER_BYTES + i * (FRAME_HEADER_BYTES + PAGE_BYTES));
        const bool isCurrent = std::equal(frame + 8, frame + 16, content.begin() + 16);
        if (isCurrent && std::any_of(frame + 4, frame + 8, [](uint8_t byte) { return byte != 0; })) count = int(i) + 1;
    }
    return count;
}

// Called after each commit. By default, SQLite would write over a long log from its start. It writes a frame's header
// before its page: if the server was killed between them, the new header with an old page would look like damage. So
// new frames must always be written at the end of the file.
static int EmptyLongLog(void*, sqlite3* connection, const char* schema, int pages) {
    static constexpr int MAX_PAGES = 250;
    if (pages >= MAX_PAGES) sqlite3_wal_checkpoint_v2(connection, schema, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
    return SQLITE_OK;  // after a failure, the next commit tries again
}

// For each statement, SQLite allocates several copies of its texts. If glibc returned that memory to the system each
// time, writing a large account would take five times as long.
static void KeepFreedMemory() {
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);  // its largest value; setting only the other one would fix this one at 128 KB
}

Database::Database(const Path& file, EFileState fileState) : m_file(file), m_connection(nullptr, &sqlite3_close) {
    KeepFreedMemory();
    std::error_code failure;  // ignored: without the folder, sqlite3_open fails
    std::filesystem::create_directories(file.parent_path(), failure);
    const int frameCount = fileState == EFileState::Live ? CountLogFrames(file.string() + "-wal") : 0;
    sqlite3* connection = nullptr;
    const int code = sqlite3_open(file.c_str(), &connection);
    m_connection.reset(connection);
    if (code != SQLITE_OK) Fail(code, sqlite3_errstr(code));
    sqlite3_create_function(connection, "checksum", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, &Checksum, nullptr,
                            nullptr);
    std::filesystem::permissions(file, std::filesystem::perms(0600), failure);  // SQLite's other files inherit them
    if (fileState == EFileState::Live) {
        Run("PRAGMA locking_mode = EXCLUSIVE");
        Run("PRAGMA journal_mode = WAL");
        Run("PRAGMA synchronous = FULL");
        sqlite3_wal_hook(connection, &EmptyLongLog, nullptr);
        // SQLite silently ignores everything after damage in the log. Then it reports fewer frames than the log has.
        int frames = 0;
        if (sqlite3_wal_checkpoint_v2(connection, nullptr, SQLITE_CHECKPOINT_PASSIVE, &frames, nullptr) == SQLITE_OK &&
            frames < frameCount)
            Log(ELog::Error, file.string() + "-wal was damaged: the latest changes are lost");
        try {
            EmptyLog();
        } catch (const DataError&) {  // for example on a full disk: the log stays in use
        }
    } else {
        Run("PRAGMA synchronous = OFF");
        Run("PRAGMA journal_mode = OFF");
    }
}

void Database::Fail(int code, const std::string& reason) const {
    const std::string text = m_file.string() + ": " + reason;
    const int extendedCode = sqlite3_extended_errcode(m_connection.get());
    const bool isUnreadable = extendedCode == SQLITE_IOERR_READ || extendedCode == SQLITE_IOERR_SHORT_READ;
    // SQLITE_ERROR: tables or columns have other names than this program's statements expect.
    if (isUnreadable || code == SQLITE_CORRUPT || code == SQLITE_NOTADB || code == SQLITE_ERROR)
        throw DamagedDatabase(text);
    throw DataError(text);
}

Value::List Database::Run(const char* statement, const Value::List& values) const {
    sqlite3_stmt* query = nullptr;
    int code = sqlite3_prepare_v2(m_connection.get(), statement, -1, &query, nullptr);
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> finalizer(query, &sqlite3_finalize);
    for (int i = 0; i < int(values.size()); ++i) {
        if (const auto* text = values[size_t(i)].GetIf<std::string>())
            sqlite3_bind_text(query, i + 1, text->data(), int(text->size()), SQLITE_STATIC);
        else
            sqlite3_bind_int64(query, i + 1, values[size_t(i)].As<int64_t>().value());
    }
    Value::List rows;
    if (code == SQLITE_OK)
        while ((code = sqlite3_step(query)) == SQLITE_ROW) {
            if (sqlite3_column_type(query, 0) == SQLITE_INTEGER)
                rows.push_back(int64_t(sqlite3_column_int64(query, 0)));
            else if (const unsigned char* text = sqlite3_column_text(query, 0))
                rows.push_back(
                    std::string(reinterpret_cast<const char*>(text), size_t(sqlite3_column_bytes(query, 0))));
            else
                rows.push_back({});
        }
    if (code != SQLITE_DONE) Fail(code, sqlite3_errmsg(m_connection.get()));
    return rows;
}

bool Database::Transact(const std::function<void()>& work) const {
    try {
        if (m_hasFailedFrames) EmptyLog();  // SQLite would write over them, too
        m_hasFailedFrames = false;
        Run("BEGIN");
        work();
        Run("COMMIT");
        return true;
    } catch (const std::exception& failure) {
        Log(ELog::Error, failure.what());
        if (!sqlite3_get_autocommit(m_connection.get())) Run("ROLLBACK");  // some failures have already rolled back
        m_hasFailedFrames = true;
        return false;
    }
}

// Moves the changes in the log to the main file, which frees room on a full disk.
void Database::EmptyLog() const { Run("PRAGMA wal_checkpoint(TRUNCATE)"); }

// Copies a few pages at a time, because other threads' statements must wait meanwhile. Writes them to the disk at once,
// so that Install has less to write.
bool Database::CopyTo(const Path& draft, const std::stop_token& stop) const {
    static constexpr int PAGES_PER_STEP = 16;
    static constexpr std::chrono::milliseconds PAUSE{1};
    const Database copy(draft, EFileState::Draft);
    const std::unique_ptr<sqlite3_backup, int (*)(sqlite3_backup*)> backup(
        sqlite3_backup_init(copy.m_connection.get(), "main", m_connection.get(), "main"), &sqlite3_backup_finish);
    if (!backup) copy.Fail(sqlite3_errcode(copy.m_connection.get()), sqlite3_errmsg(copy.m_connection.get()));
    const int draftHandle = open(draft.c_str(), O_RDONLY | O_CLOEXEC);
    int code = SQLITE_OK;
    while (!stop.stop_requested() && (code == SQLITE_OK || code == SQLITE_BUSY || code == SQLITE_LOCKED)) {
        code = sqlite3_backup_step(backup.get(), PAGES_PER_STEP);
        fdatasync(draftHandle);
        std::this_thread::sleep_for(PAUSE);
    }
    close(draftHandle);
    if (code == SQLITE_DONE) return true;
    if (!stop.stop_requested()) Fail(code, sqlite3_errstr(code));
    return false;
}

void Database::Install(const Path& draft, const Path& file) {
    const int draftHandle = open(draft.c_str(), O_RDONLY | O_CLOEXEC);
    const bool isInstalled = draftHandle >= 0 && fsync(draftHandle) == 0 && rename(draft.c_str(), file.c_str()) == 0;
    const int cause = errno;
    if (draftHandle >= 0) close(draftHandle);
    if (!isInstalled) throw DataError("Replacing " + file.string() + " failed: " + std::strerror(cause));
}

}  // namespace Practice
