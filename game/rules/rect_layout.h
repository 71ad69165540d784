// Rows and columns for windows that developers draw anew each frame. `rate` gives the columns' relative widths.
#pragma once
#include <span>

#include "core/maths.h"

struct CROExt {
    static float Sum(std::span<const float> array);
    static float GetRate(std::span<const float> rate, int index, int interval);  // the gap plays no part
    static float GetWidth(const Rect& rect, std::span<const float> rate, int index, int interval);
    static float GetPos(const Rect& rect, std::span<const float> rate, int index, int interval);  // where it ends
    static Rect GetRect(const Rect& rect, std::span<const float> rate, int index, int interval);

    static Rect X(Rect rect, float value) { return rect.x = value, rect; }
    static Rect Y(Rect rect, float value) { return rect.y = value, rect; }
    static Rect W(Rect rect, float value) { return rect.width = value, rect; }
    static Rect H(Rect rect, float value) { return rect.height = value, rect; }
    static Rect AddX(Rect rect, float value) { return rect.x += value, rect; }
    static Rect AddY(Rect rect, float value) { return rect.y += value, rect; }
    static Rect AddW(Rect rect, float value) { return rect.width += value, rect; }
    static Rect AddH(Rect rect, float value) { return rect.height += value, rect; }

    // Cut a cell from the left of `rect`, a row from its top. A negative width takes all there is.
    static Rect GetRectH(Rect& rect, float w, int interval);
    static Rect GetRectV(Rect& rect, float w, float h, int interval);
};
