/*
 * Shows the items of one slot as a scrolling grid that reuses a small pool of cells. Play sorts
 * and stores the items, marks the slot's cells as outdated and shows that slot's root;
 * FillVisibleCells then finds the grid, and FillCells hands items to cells. The scroll view's
 * clip-move event calls FillVisibleCells again, so scrolling and Play work on the same m_slot and
 * m_items. Cells are kept per slot but m_items isn't, which is why a slot that is shown again must
 * have its cells refilled.
 */
#include "game/lobby/equipment/ui_outgame_equip_category.h"

#include <algorithm>
#include <cmath>

#include "core/flag.h"
#include "game/refdata/data_manager.h"

COMPONENT(UIOutgameEquipCategory, Component)

void UIOutgameEquipCategory::OnWake() {
    if (m_uiScrollview) m_uiScrollview->Layer()->OnClipMove.Add(this, [this](Ref<DrawLayer>) { FillVisibleCells(); });
}

void UIOutgameEquipCategory::Play(EEquipSlot slot, std::vector<CEquipInfo> items, bool isRefresh) {
    // The sort is stable, so items with equal keys keep the order in which the caller passed them.
    std::ranges::stable_sort(items, {},
                             [](const CEquipInfo& item) { return DataManager::RefDataListSort(item.Type, item.ID); });
    m_slot = slot;
    m_items = std::move(items);
    for (Cell& cell : m_categorySlots[slot]) cell.isOutdated = true;
    for (const EquipCategory& category : m_equipCategory) Show(category.objRoot, category.slotType == slot);
    FillVisibleCells();
    if (!m_uiScrollview) return;
    // OnEnable sets m_isFirst and only a refreshing call clears it, so the first refresh after
    // enabling still starts at the top.
    if (!isRefresh || m_isFirst)
        m_uiScrollview->ResetPosition();
    else
        m_uiScrollview->RestrictWithinBounds(AT_ONCE);  // the list may have become shorter
    if (isRefresh) m_isFirst = false;
}

void UIOutgameEquipCategory::FillVisibleCells() {
    const auto category = std::ranges::find(m_equipCategory, m_slot, &EquipCategory::slotType);
    if (category != m_equipCategory.end() && category->grid && category->Contents && m_uiScrollview)
        FillCells(*category, m_categorySlots[m_slot]);
}

// Item i uses cell i % count, so that a cell keeps its item while the item is visible.
void UIOutgameEquipCategory::FillCells(const EquipCategory& category, std::vector<Cell>& cells) {
    const Rect view = m_uiScrollview->Layer()->Window();
    const Vector2 size(category.grid->cellWidth, category.grid->cellHeight);
    // A window 700 wide with cells of 200 has floor(3.5) = 3 columns. The minimum of 1 prevents a
    // division by zero below if the window is narrower than a cell.
    const size_t columnCount = size_t(std::max(1.f, std::floor(view.width / size.x)));
    // Rounds up: 10 items in 3 columns need (10 + 2) / 3 = 4 rows. The additional visible row is
    // for positions where rows are cut off at both edges: a height of 500 with cells of 200 gives
    // 3 + 1 = 4.
    const size_t rowCount = (m_items.size() + columnCount - 1) / columnCount,
                 visibleRows = size_t(std::ceil(view.height / size.y)) + 1;
    if (const Ref<Widget> area = category.objRoot ? category.objRoot->Get<Widget>() : Ref<Widget>()) {
        area->SetWidth(int(float(columnCount) * size.x));
        area->SetHeight(int(float(rowCount) * size.y));
    }
    if (cells.size() != columnCount * visibleRows) {
        // Surplus cells are destroyed before resize drops the references to them.
        for (size_t i = columnCount * visibleRows; i < cells.size(); ++i)
            if (cells[i].slot) cells[i].slot->Host()->Destroy();  // null if the list was shorter
        cells.resize(columnCount * visibleRows);
        // Another count changes which cell an item maps to, and maybe its column, so nothing can
        // be kept.
        for (Cell& cell : cells) cell.isOutdated = true;
    }
    // Rows run downwards from y = 0. With view.y = -900 and a height of 500 the window's top is at
    // -400, so 400 lies above it: two rows of 200, and with 3 columns firstIndex is 6. The limit
    // below keeps the last rows in view when scrolled past the end.
    const float heightAboveWindow = std::max(0.f, -(view.y + view.height));
    const size_t firstIndex =
        std::min(size_t(heightAboveWindow / size.y), rowCount > visibleRows ? rowCount - visibleRows : 0) * columnCount;
    // As many consecutive indexes as there are cells, so each cell comes up exactly once. With 12
    // cells, moving firstIndex from 6 to 9 refills only cells 6 to 8, with items 18 to 20.
    for (size_t itemIndex = firstIndex; itemIndex < firstIndex + cells.size(); ++itemIndex) {
        Cell& cell = cells[itemIndex % cells.size()];
        if (!cell.isOutdated && cell.itemIndex == itemIndex) continue;
        cell.itemIndex = itemIndex;
        cell.isOutdated = false;
        // The index was stored above, so a cell without an item is hidden once and then skipped
        // until it is outdated or gets another index.
        if (itemIndex >= m_items.size()) {
            Show(cell.slot, false);
            continue;
        }
        if (!cell.slot) cell.slot = category.Contents->Host()->Copy(category.grid->Host())->Get<UIOutgameEquipSlot>();
        cell.slot->Host()->SetLocalPosition(
            {float(itemIndex % columnCount) * size.x, -float(itemIndex / columnCount) * size.y, 0});
        // A reused cell may have been hidden while it had no item.
        Show(cell.slot);
        cell.slot->Init(m_items[itemIndex], {}, UIOutgameEquipSlot::CATEGORY_SLOT);
    }
    Show(category.Contents, false);
}

// A hidden cell still holds the item it showed last, so the search accepts active cells only.
Ref<UIOutgameEquipSlot> UIOutgameEquipCategory::GetCategorySlot(EEquipSlot slot, int32_t id) const {
    const auto cells = m_categorySlots.find(slot);
    if (cells == m_categorySlots.end()) return {};
    const auto found = std::ranges::find_if(cells->second, [=](const Cell& cell) {
        return cell.slot && cell.slot->_activeSelf() && cell.slot->GetEquipID() == id;
    });
    return found == cells->second.end() ? Ref<UIOutgameEquipSlot>() : found->slot;
}
