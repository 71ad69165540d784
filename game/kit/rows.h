// Lists whose rows are copies of a template that lies hidden beside them.
#pragma once
#include "core/text.h"
#include "game/foundation/utility_objects.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"

// Fills the rows that exist, makes those that are missing, hides the rest, and lays them out.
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

// One more row at the end of a list that has no grid; none where the original is no such row.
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

// How a popup with a list opens: its rows are laid out first, then the list springs to its place.
Routine OpenList(Ref<Grid> grid, Ref<ScrollView> view, Ref<Object> list, Vector3 rest);
