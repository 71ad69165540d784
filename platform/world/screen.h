// The screen's size and orientation. Without a window the last values stay, at first 1136 × 640.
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
