/*
 * Drives the vertical scroll bar from the length of all data. OnUpdateItemCount() stores that
 * length, and UpdateScrollbars() hands the window's edges, as positions in the list, to
 * UpdateScrollBarPos().
 */
#include "game/screens/custom_scroll_view.h"

#include <algorithm>
#include <cmath>

#include "ui/controls.h"

COMPONENT(CustomScrollView, ScrollView)

void CustomScrollView::OnWake() {
    ScrollView::OnWake();
    if (targetWrapContent) m_itemSize = targetWrapContent->itemSize;
}

void CustomScrollView::OnUpdateItemCount(int count) {
    const int itemsPerLine = targetWrapContent ? std::max(targetWrapContent->columnLimit, 1) : 1;
    // Rounds up to whole lines: 7 items with 3 per line take 3 lines.
    m_maxSize = float(m_itemSize * ((count + itemsPerLine - 1) / itemsPerLine));
    UpdateScrollbars(true);
}

void CustomScrollView::UpdateScrollbars(NewBounds) {
    const Ref<DrawLayer> layer = Layer();
    if (!layer || !verticalBar || ContentBounds().height <= 0) return;
    const Rect window = layer->Window();
    const int height = int(std::lrint(window.height)) & ~1;
    const float halfHeight = std::nearbyint(float(height) * 0.5f) - (layer->clips ? layer->softness.y : 0);
    const float centerY = window.y + window.height / 2;
    UpdateScrollBarPos(centerY - halfHeight, centerY + halfHeight, float(height));
}

// `viewMin` and `viewMax` are positions in the list, which extends from 0 down to -m_maxSize.
void CustomScrollView::UpdateScrollBarPos(float viewMin, float viewMax, float viewSize) {
    if (m_maxSize == 0 || !verticalBar || viewSize <= 0) return;
    const float hiddenSize = m_maxSize - viewSize;
    float value = pivot >= Pivot::BottomLeft ? 1 : 0;
    // With 1000 of data, a window of 400 and viewMax at -300, 300 of the 600 hidden units are
    // above: 0.5.
    if (hiddenSize > 0) value = hiddenSize < 0.001f ? 0 : -viewMax / hiddenSize;
    // Scrolling past an end adds to the total, which shrinks the thumb.
    const float totalSize = std::max(viewMax, 0.f) - std::min(viewMin, -m_maxSize);
    verticalBar->SetThumbSize(1 / std::max(1.f, totalSize / viewSize));
    verticalBar->ShowValue(std::clamp(value, 0.f, 1.f));
}
