// Checks that the tables contain what the game relies on. The builder calls it before packing them.
#pragma once
#include <vector>

#include "game/refdata/table_package.h"

namespace NORQ::ReferenceTable {

// Checks references between rows, the items' levels and the settings, and that no divisor is 0.
std::vector<TableProblem> CheckTables(const TableTexts& texts);

}  // namespace NORQ::ReferenceTable
using namespace NORQ::ReferenceTable;
