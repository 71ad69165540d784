// A plain surface above everything, for developers: call it every frame.
#pragma once
#include <string_view>

#include "core/maths.h"

namespace Overlay {
inline constexpr Color White{1, 1, 1, 1};
void Text(Rect pixels, std::string_view text, Color color = White);
bool Button(Rect pixels, std::string_view caption);        // true in the frame of the tap
Rect Window(int id, Rect pixels, std::string_view title);  // can be dragged; gives its new place
}  // namespace Overlay
