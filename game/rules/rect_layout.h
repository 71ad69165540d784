// Rows and columns for developer windows. `rate` contains the columns' relative widths. Not used yet.
#pragma once
#include <span>

#include "core/maths.h"

struct CROExt {
    static float Sum(std::span<const float> array);
    static float GetRate(std::span<const float> rate, int index, int interval);  // ignores the interval
    static float GetWidth(const Rect& rect, std::span<const float> rate, int index, int interval);
    // Returns the x coordinate of the column after column `index`.
    static float GetPos(const Rect& rect, std::span<const float> rate, int index, int interval);
    static Rect GetRect(const Rect& rect, std::span<const float> rate, int index, int interval);

    static Rect X(Rect rect, float value) { return rect.x = value, rect; }
    static Rect Y(Rect rect, float value) { return rect.y = value, rect; }
    static Rect W(Rect rect, float value) { return rect.width = value, rect; }
    static Rect H(Rect rect, float value) { return rect.height = value, rect; }
    static Rect AddX(Rect rect, float value) { return rect.x += value, rect; }
    static Rect AddY(Rect rect, float value) { return rect.y += value, rect; }
    static Rect AddW(Rect rect, float value) { return rect.width += value, rect; }
    static Rect AddH(Rect rect, float value) { return rect.height += value, rect; }

    // GetRectH returns a cell at the left of `rect`, GetRectV one at its top. Both move `rect` past the returned cell.
    static Rect GetRectH(Rect& rect, float w, int interval);
    static Rect GetRectV(Rect& rect, float w, float h, int interval);
};
