// A row class has one field for each column of its table, in the columns' order; the first one is the key.
//
// Times are milliseconds, distances world units, ratios ten-thousandths, unless a column says otherwise. A row that
// ends early leaves the rest at 0, empty or "not set".
#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "core/datetime.h"
#include "core/type_fwd.h"

namespace NORQ::ReferenceTable {
struct IReferenceTable {};
}  // namespace NORQ::ReferenceTable
