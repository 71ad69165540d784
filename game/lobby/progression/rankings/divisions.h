// The league's divisions as screens show them, the lowest first.
#pragma once
#include <vector>

#include "ui/layout.h"
#include "ui/sprite.h"

namespace NORQ::ReferenceTable {
struct CRefLeagueDivision;
}

const NORQ::ReferenceTable::CRefLeagueDivision* DivisionAt(size_t index);  // from 0; none beyond the last one
void ShowEmblem(const Ref<Picture>& picture, const NORQ::ReferenceTable::CRefLeagueDivision& division);
double PerkOf(const NORQ::ReferenceTable::CRefLeagueDivision& division);  // percent by which chests open faster
// Brings what lies in a grid into this order: rows, and what stands between them.
void Arrange(const Ref<Grid>& grid, const std::vector<Ref<Object>>& order);
