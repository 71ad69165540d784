// Checks that the tables contain what the game relies on. The builder calls it before packing them.
#pragma once
#include <vector>

#include "game/refdata/table_package.h"

namespace NORQ::ReferenceTable {

// Checks the references between rows, the items' levels, the settings, and that some values aren't 0.
std::vector<TableProblem> CheckTables(const TableTexts& texts);

}  // namespace NORQ::ReferenceTable
