// PNG and JPEG pictures. Some are downloaded, so they are decoded by system libraries, which get security updates.
#pragma once
#include "core/bytes.h"

struct Pixels {
    int width = 0, height = 0;
    Bytes rgba;  // bottom row first
};
Pixels ReadPicture(ByteView file);                        // throws DataError
Bytes WritePng(int width, int height, ByteView rgbRows);  // bottom row first
