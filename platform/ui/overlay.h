// A simple interface for developers, drawn above everything else. Call the functions again in every frame.
#pragma once
#include <string_view>

#include "core/flag.h"
#include "core/maths.h"

namespace Overlay {
inline constexpr Color White{1, 1, 1, 1};
void Text(Rect pixelRect, std::string_view text, Color color = White);  // centred
bool Button(Rect pixelRect, std::string_view caption);                  // true in the frame of the tap
using Movable = Flag<struct MovableTag>;
Rect Window(Rect pixelRect, Movable canDrag);  // returns where it is after a drag: pass that in the next frame
}  // namespace Overlay
