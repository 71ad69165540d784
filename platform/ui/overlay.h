// A simple interface for developers, drawn above everything else. Call the functions again in every frame.
#pragma once
#include <string_view>

#include "core/maths.h"

namespace Overlay {
inline constexpr Color White{1, 1, 1, 1};
void Text(Rect pixelRect, std::string_view text, Color color = White);
bool Button(Rect pixelRect, std::string_view caption);        // true in the frame of the tap
Rect Window(int id, Rect pixelRect, std::string_view title);  // can be dragged; returns its current place
}  // namespace Overlay
