/*
 * Divides a rectangle into cells in two ways. GetRect calculates a column from relative widths and
 * leaves its input alone, while GetRectH and GetRectV change the rectangle they get, so the order
 * of their calls decides where the cells lie.
 */
#include "game/rules/rect_layout.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace {
constexpr float LINE_HEIGHT = 25;

// A negative w asks for all the space. The interval is subtracted only from widths that fit: with
// a rect width of 100 and an interval of 4, 50 gives 46, but 99 gives 98.
float CellWidth(const Rect& rect, float w, int interval) {
    const float width = w < 0 ? std::numeric_limits<float>::max() : w;
    return width > rect.width - 2 ? rect.width - 2 : width - float(interval);
}
}  // namespace

float CROExt::Sum(std::span<const float> array) { return std::accumulate(array.begin(), array.end(), 0.0f); }

float CROExt::GetRate(std::span<const float> rate, int index, int) { return rate[size_t(index)] / Sum(rate); }

float CROExt::GetWidth(const Rect& rect, std::span<const float> rate, int index, int interval) {
    // Takes off one interval per column first: for width 100, rates 1 and 3 and interval 4, column
    // 0 gets a quarter of 92, which is 23.
    return GetRate(rate, index, interval) * (rect.width - float(int(rate.size()) * interval));
}

float CROExt::GetPos(const Rect& rect, std::span<const float> rate, int index, int interval) {
    float x = rect.x;
    // GetRect passes index - 1, so for column 0 the loop doesn't run and the result is rect.x.
    for (int i = 0; i <= std::min(index, int(rate.size()) - 1); ++i)
        x += float(interval) + GetWidth(rect, rate, i, interval);
    return x;
}

Rect CROExt::GetRect(const Rect& rect, std::span<const float> rate, int index, int interval) {
    constexpr int GAP = 4;  // `interval` changes the column's width, but not its position
    return {GetPos(rect, rate, index - 1, GAP), rect.y, GetWidth(rect, rate, index, interval), LINE_HEIGHT};
}

Rect CROExt::GetRectH(Rect& rect, float w, int interval) {
    const float width = CellWidth(rect, w, interval);
    const Rect cell = {rect.x + float(interval), rect.y, width, LINE_HEIGHT};
    rect.x = cell.x + width;
    rect.width = std::max(rect.width - width, 0.0f);
    return cell;
}

Rect CROExt::GetRectV(Rect& rect, float w, float h, int interval) {
    const Rect cell = {rect.x + float(interval), rect.y, CellWidth(rect, w, interval), std::max(h, LINE_HEIGHT)};
    rect.y = cell.y + cell.height + 2;
    return cell;
}
