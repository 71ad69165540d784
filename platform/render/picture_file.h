// PNG and JPEG pictures. Some are downloaded, so they are decoded by system libraries, which get security updates.
#pragma once
#include <memory>

#include "core/bytes.h"

struct Pixels {
    int width = 0, height = 0;
    Bytes rgba;  // bottom row first
};
Pixels ReadPicture(ByteView file);                        // throws DataError
Bytes WritePng(int width, int height, ByteView rgbRows);  // bottom row first

// Decodes a picture a few rows at a time, so that large pictures need little memory and can be spread over frames.
class PictureReader {
public:
    explicit PictureReader(ByteView file);  // throws DataError. The file must exist as long as the reader
    ~PictureReader();
    int Width() const { return m_width; }
    int RowsLeft() const { return m_rowsLeft; }
    // Returns at most `count` rows, beginning at the top of the picture; the lowest of them first. Throws DataError.
    Bytes ReadRows(int count);

private:
    struct PngRows;
    std::unique_ptr<PngRows> m_pngRows;  // null for JPEG and unusual PNG files, which are decoded at once
    Bytes m_rgba;                        // their pixels, bottom row first
    int m_width = 0, m_rowsLeft = 0;
};
