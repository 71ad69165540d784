// The reference tables as the game loads them.
#pragma once
#include <string>

#include "tools/builder/cache.h"

struct TablePackage {
    int version = 0;  // 0: there are no tables
    Bytes archive;
};
// `server` stands for "{server}" in the cells: scheme, host and port. The package is kept while the texts inside are
// equal, for encryption gives other bytes each time.
TablePackage MakeTables(const Path& folder, const std::string& server, Cache& cache);
