// Helper functions for screens that show the league's divisions.
#pragma once
#include <vector>

#include "ui/layout.h"
#include "ui/sprite.h"

namespace NORQ::ReferenceTable {
struct CRefLeagueDivision;
}

const NORQ::ReferenceTable::CRefLeagueDivision* DivisionAt(size_t index);  // 0 is the lowest; null beyond the last one
void ShowEmblem(const Ref<Picture>& picture, const NORQ::ReferenceTable::CRefLeagueDivision& division);
double PerkPercent(const NORQ::ReferenceTable::CRefLeagueDivision& division);  // percent by which chests open faster
// Puts the grid's objects into the given order. They are rows and the dividers between them.
void Arrange(const Ref<Grid>& grid, const std::vector<Ref<Object>>& order);
