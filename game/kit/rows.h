// Lists whose rows are copies of a hidden original.
#pragma once
#include "core/text.h"
#include "game/foundation/utility_objects.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"

// Shows `count` rows: adds missing ones, fills them, hides the others, and lays out the grid.
template <class Row, class Fill>
void FillRows(std::vector<Ref<Row>>& rows, const Ref<Row>& original, const Ref<Grid>& grid, size_t count, Fill fill) {
    if (!original || !grid) return;
    while (rows.size() < count) {
        const Ref<Object> copy = original->Host()->Copy(grid->Host());
        copy->name = Format("{0:000}", int(rows.size()));
        rows.push_back(copy->Get<Row>());
    }
    for (size_t i = 0; i < rows.size(); ++i) {
        Show(rows[i], i < count);
        if (i < count) fill(*rows[i], i);
    }
    Show(original, false);
    grid->Reposition();
}

// Adds a row to a list without a grid. Returns null if the original has no component `Row`.
template <class Row>
Ref<Row> AddRow(const Ref<Object>& original, const Ref<Object>& list) {
    if (!original) return {};
    const Ref<Object> copy = original->Copy(list);
    Utility::Reset(copy);
    Show(copy);
    const Ref<Row> row = copy->Get<Row>();
    if (!row) copy->Destroy();
    return row;
}

// Opens a popup's list: lays out its rows, then moves the list to `restPosition`.
Routine OpenList(Ref<Grid> grid, Ref<ScrollView> view, Ref<Object> list, Vector3 restPosition);
