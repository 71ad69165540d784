// A row class has one field for each column of its table, in the columns' order; the first one is the key.
//
// Times are in milliseconds, distances in world units and ratios in 1/10000, unless stated otherwise. Columns that are
// missing at the end of a row stay 0, empty or unset.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "core/datetime.h"
#include "core/type_fwd.h"

namespace NORQ::ReferenceTable {
struct IReferenceTable {};
}  // namespace NORQ::ReferenceTable
