// The screen's size and position in the hand, as the device reports them. Plain data: without a window it keeps what
// was set last, at first 1136 × 640.
#pragma once
#include "core/type_fwd.h"

enum class DeviceOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };
NAMES(DeviceOrientation, Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight)

namespace Screen {
int Width();  // pixels
int Height();
float Density();  // dots per inch, 0 when unknown
DeviceOrientation Orientation();
void Set(int width, int height, float density = 0, DeviceOrientation orientation = DeviceOrientation::LandscapeLeft);
}  // namespace Screen
