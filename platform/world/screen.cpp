/*
 * Keeps the latest screen values in variables of this file, which Set writes and the getters read.
 * A width or height of 0 or less leaves the previous one in place.
 */
#include "world/screen.h"

namespace {
int s_width = 1136, s_height = 640;
float s_density = 0;
DeviceOrientation s_orientation = DeviceOrientation::LandscapeLeft;
}  // namespace

int Screen::Width() { return s_width; }
int Screen::Height() { return s_height; }
float Screen::Density() { return s_density; }
DeviceOrientation Screen::Orientation() { return s_orientation; }
void Screen::Set(int width, int height, float density, DeviceOrientation orientation) {
    if (width > 0) s_width = width;  // 0 while a window is being created or hidden
    if (height > 0) s_height = height;
    s_density = density;
    s_orientation = orientation;
}
