// PNG and JPEG pictures, which may come from strangers: read by the system's libraries, which get security updates.
#pragma once
#include "core/bytes.h"

struct Pixels {
    int width = 0, height = 0;
    Bytes rgba;  // rows from the bottom
};
Pixels ReadPicture(ByteView file);                        // throws DataError
Bytes WritePng(int width, int height, ByteView rgbRows);  // rows from the bottom
