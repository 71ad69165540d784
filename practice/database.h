// A file of tables, spoken to in SQL. Whatever it can't do throws DataError.
#pragma once
#include <functional>
#include <memory>

#include "core/value.h"
#include "io/files.h"

struct sqlite3;

namespace Practice {

class Database {
public:
    explicit Database(const Path& file);  // made when missing; nobody else may have it open

    // Texts and whole numbers take the place of each "?". Returns the first column of what was found.
    Value::List Run(const char* statement, const Value::List& values = {}) const;
    // All that the work runs, or nothing. It is on the disk when this returns true; the log says why it isn't.
    [[nodiscard]] bool Keep(const std::function<void()>& work) const;

private:
    const Path m_file;
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> m_open;
};

}  // namespace Practice
