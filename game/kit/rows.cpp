/*
 * Opens a list over several frames, because the scroll view and the list may only move once the
 * grid has placed its rows.
 */
#include "game/kit/rows.h"

#include "ui/tween.h"

Routine OpenList(Ref<Grid> grid, Ref<ScrollView> view, Ref<Object> list, Vector3 restPosition) {
    co_await EndOfFrame();
    if (grid) {
        grid->SetSortedByName(false);
        grid->SetEnabled(true);
    }
    while (grid && grid->IsEnabled()) co_await NextFrame();  // it disables itself after the layout
    if (view) view->ResetPosition();
    if (list) SpringTo(list, restPosition, 8);
}
