// From the tables' sources, one CSV file each, to the package that the game loads.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/bytes.h"
#include "game/refdata/file_compressor.h"

namespace NORQ::ReferenceTable {

struct TableProblem {
    std::string file;  // "RefArena.csv"
    int line = 0;      // 0: the whole file
    std::string text;
};

// Reads <folder>/<table>.csv of every table: the first line names the columns, as the row class does. An empty cell of
// a number becomes 0, "{server}" the given address ("https://127.0.0.1:8443"). All that is wrong is told at once; the
// texts are whole only without problems.
TableTexts ReadTableSources(const Path& folder, std::string_view server, std::vector<TableProblem>& problems);

// Packed under the build's password. Equal texts give other bytes each time: versions are taken from the texts.
Bytes PackTables(const TableTexts& texts);

}  // namespace NORQ::ReferenceTable
using namespace NORQ::ReferenceTable;
