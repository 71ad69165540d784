#include "practice/database.h"

#include <sqlite3.h>

#include "core/log.h"
#include "core/type.h"

namespace Practice {

// What isn't in the file yet stands in a log beside it. Without the file SQLite would drop that and begin anew.
static bool IsLost(const Path& file) {
    const auto isEmpty = [](const Path& one) {
        std::error_code failure;
        const auto size = std::filesystem::file_size(one, failure);
        return failure || !size;
    };
    return isEmpty(file) && !isEmpty(file.string() + "-wal");
}

Database::Database(const Path& file) : m_file(file), m_open(nullptr, &sqlite3_close) {
    if (IsLost(file)) throw DataError(file.string() + " is missing or empty, though its log is here");
    std::error_code failure;  // what follows reports it
    std::filesystem::create_directories(file.parent_path(), failure);
    sqlite3* opened = nullptr;
    const int code = sqlite3_open(file.c_str(), &opened);
    m_open.reset(opened);
    if (code != SQLITE_OK) throw DataError(file.string() + ": " + sqlite3_errstr(code));
    std::filesystem::permissions(file, std::filesystem::perms(0600), failure);  // SQLite's other files take them over
    Run("PRAGMA locking_mode = EXCLUSIVE");
    Run("PRAGMA journal_mode = WAL");
    const Value::List state = Run("PRAGMA quick_check(1)");
    if (state != Value::List{"ok"}) throw DataError(file.string() + " is damaged: " + *state.at(0).As<std::string>());
}

Value::List Database::Run(const char* statement, const Value::List& values) const {
    sqlite3_stmt* prepared = nullptr;
    int code = sqlite3_prepare_v2(m_open.get(), statement, -1, &prepared, nullptr);
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> owner(prepared, &sqlite3_finalize);
    for (int i = 0; i < int(values.size()); ++i) {
        if (const auto* text = values[size_t(i)].If<std::string>())
            sqlite3_bind_text(prepared, i + 1, text->data(), int(text->size()), SQLITE_STATIC);
        else
            sqlite3_bind_int64(prepared, i + 1, values[size_t(i)].As<int64_t>().value());
    }
    Value::List found;
    if (code == SQLITE_OK)
        while ((code = sqlite3_step(prepared)) == SQLITE_ROW) {
            if (sqlite3_column_type(prepared, 0) == SQLITE_INTEGER)
                found.push_back(int64_t(sqlite3_column_int64(prepared, 0)));
            else
                found.push_back(reinterpret_cast<const char*>(sqlite3_column_text(prepared, 0)));
        }
    if (code != SQLITE_DONE) throw DataError(m_file.string() + ": " + sqlite3_errmsg(m_open.get()));
    return found;
}

bool Database::Keep(const std::function<void()>& work) const {
    try {
        Run("BEGIN");
        work();
        Run("COMMIT");
        return true;
    } catch (const std::exception& failure) {
        Log(ELog::Error, failure.what());
        if (!sqlite3_get_autocommit(m_open.get())) Run("ROLLBACK");  // some failures have done so already
        return false;
    }
}

}  // namespace Practice
