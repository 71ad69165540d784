// An SQLite database whose errors are reported as exceptions.
#pragma once
#include <functional>
#include <memory>
#include <stop_token>

#include "core/value.h"
#include "io/files.h"

struct sqlite3;

namespace Practice {

struct DamagedDatabase : DataError {
    using DataError::DataError;
};

class Database {
public:
    enum class EFileState {
        Live,   // locked for this process; Transact returns when the changes are on the disk
        Draft,  // a copy or a new file that nothing depends on yet: call Install when it is complete
    };
    // Creates the file if it is missing. All functions except Transact throw DataError on failure, DamagedDatabase if
    // the file's content is the reason.
    explicit Database(const Path& file, EFileState fileState = EFileState::Live);

    // Replaces each "?" by one of `values`: a text or a whole number. Returns the first column of the rows. In addition
    // to SQLite's own functions, statements can call checksum(number, text).
    Value::List Run(const char* statement, const Value::List& values = {}) const;
    // Runs the work in one transaction. If that fails, it changes nothing, logs the reason and returns false.
    [[nodiscard]] bool Transact(const std::function<void()>& work) const;
    // Copies the current state in small steps, so that other threads can continue to use the database. Returns false if
    // stopped.
    [[nodiscard]] bool CopyTo(const Path& draft, const std::stop_token& stop) const;
    static void Install(const Path& draft, const Path& file);  // writes a closed draft to the disk and renames it

private:
    void EmptyLog() const;
    [[noreturn]] void Fail(int code, const std::string& reason) const;

    const Path m_file;
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> m_connection;
    mutable bool m_hasFailedFrames = false;  // the log may contain frames of a failed transaction
};

}  // namespace Practice
