// The reference tables as the game loads them.
#pragma once
#include <string>

#include "game/refdata/table_package.h"
#include "tools/builder/cache.h"

namespace Content {

// Reads and checks all tables, and throws with everything that is wrong. `server` stands for "{server}" in the cells:
// scheme, host and port. Without the folder there are no texts.
TableTexts ReadTables(const Path& folder, const std::string& server);

struct TablePackage {
    int version = 0;
    Bytes archive;
};
// The package is kept while the texts inside are equal, for encryption gives other bytes each time.
TablePackage MakePackage(const TableTexts& texts, Cache& cache);

}  // namespace Content
