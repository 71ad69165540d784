// Whether the tables hold what the game relies on. The builder asks before it packs them.
#pragma once
#include <vector>

#include "game/refdata/table_package.h"

namespace NORQ::ReferenceTable {

// Ids lead somewhere, levels close, settings are there, and nothing is 0 that the game divides by.
std::vector<TableProblem> CheckTables(const TableTexts& texts);

}  // namespace NORQ::ReferenceTable
using namespace NORQ::ReferenceTable;
