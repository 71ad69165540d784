// A picture in memory: rows from top to bottom, four bytes per pixel.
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
    Bytes EncodeJpeg() const;             // transparent pixels become dark blue
    int Width() const { return m_width; }
    int Height() const { return m_height; }
    std::uint8_t* At(int x, int y) { return &m_pixels[std::size_t(y * m_width + x) * 4]; }
    const std::uint8_t* At(int x, int y) const { return &m_pixels[std::size_t(y * m_width + x) * 4]; }
    Picture Flipped() const;                         // mirrored horizontally
    void Place(const Picture& other, int x, int y);  // copies `other` to this position, without blending

private:
    int m_width = 0, m_height = 0;
    Bytes m_pixels;
};

// Returns a PNG. `style` is the palette's style sheet; `zoom` is in pixels per unit of the drawing.
Bytes DrawSvg(std::string_view svg, std::string_view style, float zoom = 1);
std::string RootAttribute(std::string_view svg, std::string_view name);  // an attribute of the svg element, or empty
Vector2 SvgSize(std::string_view svg);  // width and height of the drawing, or of its view box

}  // namespace Content
