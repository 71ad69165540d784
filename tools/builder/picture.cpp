/*
 * Holds pictures as RGBA bytes, converts them from and to file formats with the stb libraries, and
 * has rsvg-convert draw SVG text. Decode and Encode both work with four channels, so the other
 * methods can step through the pixels four bytes at a time. The functions for SVG text search the
 * root element as plain text instead of parsing XML.
 */
#include "tools/builder/picture.h"

#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <cstdlib>

#include "core/text.h"
#include "tools/builder/disk.h"

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wshadow"
#pragma GCC diagnostic ignored "-Wsign-compare"
#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
// Takes the place of stb's own PNG compressor, so its macro must be defined before
// stb_image_write.h is included. The buffer comes from malloc because stb releases it with free.
// `size` goes in as the capacity and comes back as the length used.
static unsigned char* CompressPngData(unsigned char* data, int length, int* packedLength, int /*quality*/) {
    uLongf size = compressBound(uLong(length));
    auto* packedData = static_cast<unsigned char*>(std::malloc(size));
    compress2(packedData, &size, data, uLong(length), 9);
    *packedLength = int(size);
    return packedData;
}
#define STBIW_ZLIB_COMPRESS CompressPngData
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

namespace Content {

Picture Picture::Decode(ByteView png) {
    int width = 0, height = 0, channels = 0;
    // Asks for four channels whatever the file has; `channels` only receives the file's own count.
    // The pointer frees stb's buffer, also when an exception is thrown.
    std::unique_ptr<stbi_uc, void (*)(void*)> pixels(
        stbi_load_from_memory(png.data(), int(png.size()), &width, &height, &channels, 4), stbi_image_free);
    if (!pixels) throw DataError(std::string("This is not a picture: ") + stbi_failure_reason());
    Picture picture(width, height);
    std::copy_n(pixels.get(), picture.m_pixels.size(), picture.m_pixels.begin());
    return picture;
}

// stb may deliver a file in several pieces, so each call adds to the end.
static void AppendTo(void* to, void* data, int size) {
    const auto* from = static_cast<std::uint8_t*>(data);
    static_cast<Bytes*>(to)->insert(static_cast<Bytes*>(to)->end(), from, from + size);
}

Bytes Picture::Encode() const {
    Bytes png;
    stbi_write_png_to_func(AppendTo, &png, m_width, m_height, 4, m_pixels.data(), m_width * 4);
    return png;
}

Bytes Picture::EncodeJpeg() const {
    static constexpr int background[] = {0x10, 0x18, 0x2B};
    Bytes rgb, jpeg;
    for (std::size_t i = 0; i < m_pixels.size(); i += 4)
        for (std::size_t c = 0; c < 3; ++c) {
            // JPEG has no alpha, so the pixel is blended with the background. Adding 127 rounds to
            // the nearest value: 255 at alpha 128 over 16 gives 34799 / 255 = 136, not 135.
            const int alpha = m_pixels[i + 3];
            rgb.push_back(std::uint8_t((m_pixels[i + c] * alpha + background[c] * (255 - alpha) + 127) / 255));
        }
    stbi_write_jpg_to_func(AppendTo, &jpeg, m_width, m_height, 3, rgb.data(), 90);
    return jpeg;
}

Picture Picture::Flipped() const {
    Picture flipped(m_width, m_height);
    for (int y = 0; y < m_height; ++y)
        for (int x = 0; x < m_width; ++x) std::copy_n(At(x, y), 4, flipped.At(m_width - 1 - x, y));
    return flipped;
}

// Nothing is clipped: `other` must fit completely inside this picture at the given position.
void Picture::Place(const Picture& other, int x, int y) {
    for (int row = 0; row < other.m_height; ++row)
        std::copy_n(other.At(0, row), std::size_t(other.m_width) * 4, At(x, y + row));
}

Bytes DrawSvg(std::string_view svg, std::string_view style, float zoom) {
    // rsvg-convert accepts a style sheet only as a file. It is removed after the call.
    char name[] = "/tmp/styleXXXXXX";
    // Writes the real name over the X's, which is why `name` is a writable array.
    const int file = mkstemp(name);
    if (file < 0) throw SourceError(name, "cannot be created");
    const bool isWritten = write(file, style.data(), style.size()) == ssize_t(style.size());
    close(file);
    // Removes the file on the throw below as well as after the tool has finished, since the return
    // value is computed before the destructor runs.
    struct FileRemoval {
        const char* name;
        ~FileRemoval() { unlink(name); }
    } removal{name};
    if (!isWritten) throw SourceError(name, "cannot be written");
    return RunTool({"rsvg-convert", "--unlimited", "--stylesheet", name, "--zoom", std::to_string(zoom)}, AsBytes(svg));
}

std::string RootAttribute(std::string_view svg, std::string_view name) {
    const std::size_t start = svg.find("<svg");
    if (start == svg.npos) return {};
    const std::string_view element = svg.substr(start, svg.find('>', start) - start);
    for (const char quote : {'"', '\''}) {
        // The leading space keeps "width" from matching the end of "stroke-width".
        const std::string prefix = " " + std::string(name) + "=" + quote;
        const std::size_t at = element.find(prefix);
        if (at == element.npos) continue;
        const std::string_view value = element.substr(at + prefix.size());
        return std::string(value.substr(0, value.find(quote)));
    }
    return {};
}

Vector2 SvgSize(std::string_view svg) {
    const auto width = Parse<float>(RootAttribute(svg, "width")), height = Parse<float>(RootAttribute(svg, "height"));
    if (width && height) return {*width, *height};
    // The last two of the four numbers are the size: "0 0 64 32" gives 64 by 32.
    const std::vector<std::string> viewBox = Split(RootAttribute(svg, "viewBox"), " ");
    if (viewBox.size() != 4) throw DataError("The drawing has neither width and height nor a view box");
    return {Parse<float>(viewBox[2]).value_or(0), Parse<float>(viewBox[3]).value_or(0)};
}

}  // namespace Content
