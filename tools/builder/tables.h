// Builds the package of reference tables that the game loads.
#pragma once
#include <string>

#include "game/refdata/table_package.h"
#include "tools/builder/cache.h"

namespace Content {

// Reads and checks all tables. Throws one error that lists the problems found. `server` (scheme, host and port)
// replaces "{server}" in the cells. Returns no texts if the folder doesn't exist.
TableTexts ReadTables(const Path& folder, const std::string& server);

struct TablePackage {
    int version = 0;
    Bytes archive;
};
// Returns the cached package until texts or password change, because encryption produces different bytes each time.
TablePackage MakePackage(const TableTexts& texts, Cache& cache);

}  // namespace Content
