// Pictures while they are made: rows from the top, four bytes a pixel.
#pragma once
#include <array>
#include <string_view>

#include "core/bytes.h"
#include "core/maths.h"

namespace Content {

class Picture {
public:
    Picture() = default;
    Picture(int width, int height) : m_width(width), m_height(height), m_pixels(std::size_t(width * height) * 4) {}
    static Picture Decode(ByteView png);  // throws DataError
    Bytes Encode() const;                 // PNG
    Bytes EncodeJpeg() const;             // on ink where it was see-through
    int Width() const { return m_width; }
    int Height() const { return m_height; }
    std::uint8_t* At(int x, int y) { return &m_pixels[std::size_t(y * m_width + x) * 4]; }
    const std::uint8_t* At(int x, int y) const { return &m_pixels[std::size_t(y * m_width + x) * 4]; }
    Picture Flipped() const;                         // left is right
    void Place(const Picture& other, int x, int y);  // replaces what was there

private:
    int m_width = 0, m_height = 0;
    Bytes m_pixels;
};

// The style sheet is the palette's; `zoom` is the number of pixels for one unit of the drawing.
Bytes DrawSvg(std::string_view svg, std::string_view style, float zoom = 1);  // gives PNG
std::string RootAttribute(std::string_view svg, std::string_view name);       // of the svg element; empty without it
Vector2 SvgSize(std::string_view svg);  // its width and height, else its view box's

}  // namespace Content
