// Builds the package of tables that the game loads. The sources are CSV files, one per table.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/bytes.h"
#include "game/refdata/file_compressor.h"

namespace NORQ::ReferenceTable {

struct TableProblem {
    std::string file;  // such as "RefArena.csv"; empty if unknown
    int line = 0;      // 0: the whole file
    std::string text;
};

// Reads <folder>/<table>.csv of every table. The first line must name the fields of the row class. An empty number
// becomes 0. "{server}" is replaced by `server`, such as "https://127.0.0.1:8443". Lists errors in `problems`; the
// texts are complete only if there are none.
TableTexts ReadTableSources(const Path& folder, std::string_view server, std::vector<TableProblem>& problems);

// Encrypts with the build's password. The bytes differ each time, so compute a package's version from `texts`.
Bytes PackTables(const TableTexts& texts);

}  // namespace NORQ::ReferenceTable
