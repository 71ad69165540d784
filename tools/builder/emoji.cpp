/*
 * Rewrites a font so that its glyph pictures have half the size and a small palette. ShrinkEmoji
 * takes the font apart into tables and joins them again. In between, ShrinkGlyphs walks the glyph
 * lists in CBLC and rebuilds CBDT record by record, with new PNGs from ShrinkPicture. The two
 * tables must change together, since one holds positions in the other.
 */
#include "tools/builder/emoji.h"

#include <png.h>

#include <algorithm>
#include <array>
#include <map>

#include "tools/builder/picture.h"

namespace Content {

// -- fewer colours
namespace {
struct Pixel {
    std::array<int, 4> color{};  // red, green, blue, alpha; premultiplied
    // The pixel's place in the picture, needed because GroupColors sorts the pixels.
    std::size_t index = 0;
};
using Pixels = std::span<Pixel>;
}  // namespace

// Returns the colour channel in which the pixels differ most, and by how much.
static std::pair<std::size_t, int> WidestChannel(Pixels pixels) {
    std::pair<std::size_t, int> widest{0, 0};
    for (std::size_t channel = 0; channel < 4; ++channel) {
        const auto [low, high] = std::ranges::minmax(pixels, {}, [&](const Pixel& one) { return one.color[channel]; });
        if (const int diff = high.color[channel] - low.color[channel]; diff > widest.second) widest = {channel, diff};
    }
    return widest;
}

// Splits the pixels into groups of similar colours. Each step splits the group with the greatest differences at its
// median.
static std::vector<Pixels> GroupColors(Pixels allPixels, std::size_t limit) {
    std::vector<std::pair<int, Pixels>> groups{{WidestChannel(allPixels).second, allPixels}};
    while (groups.size() < limit) {
        auto& [diff, pixels] = *std::ranges::max_element(groups, {}, [](const auto& one) { return one.first; });
        // Each group now has a single colour, so more groups would gain nothing.
        if (!diff) break;
        const auto valueOf = [channel = WidestChannel(pixels).first](const Pixel& one) { return one.color[channel]; };
        std::ranges::sort(pixels, {}, valueOf);
        // Pixels with the same value stay together.
        std::size_t middle = std::size_t(
            std::ranges::lower_bound(pixels, valueOf(pixels[pixels.size() / 2]), {}, valueOf) - pixels.begin());
        // The median can equal the smallest value: 1, 1, 1, 5 gives a middle of 0. The split then
        // goes behind the smallest values, here at 3. As the channel's values differ, neither half
        // is empty.
        if (!middle)
            middle = std::size_t(std::ranges::upper_bound(pixels, valueOf(pixels[0]), {}, valueOf) - pixels.begin());
        const Pixels upperHalf = pixels.subspan(middle);
        pixels = pixels.first(middle);
        diff = WidestChannel(pixels).second;
        // This must come last: it can move the groups in memory, and `diff` and `pixels` refer to
        // one of them.
        groups.emplace_back(WidestChannel(upperHalf).second, upperHalf);
    }
    std::vector<Pixels> out;
    for (const auto& [diff, pixels] : groups) out.push_back(pixels);
    return out;
}

// Divides by the summed alpha to undo the premultiplication. An opaque red pixel and a transparent
// one give red 255 * 255 / 255 = 255 and alpha 255 / 2 = 127, so transparency doesn't darken the
// colour. A fully transparent group stays black.
static std::array<std::uint8_t, 4> AverageColor(Pixels pixels) {
    std::array<int, 4> sum{};
    for (const Pixel& pixel : pixels)
        for (std::size_t channel = 0; channel < 4; ++channel) sum[channel] += pixel.color[channel];
    std::array<std::uint8_t, 4> out{};
    for (std::size_t channel = 0; channel < 3 && sum[3]; ++channel)
        out[channel] = std::uint8_t(std::min(sum[channel] * 255 / sum[3], 255));
    out[3] = std::uint8_t(sum[3] / int(pixels.size()));
    return out;
}

// -- halved pictures
static Pixel MixFourPixels(const Picture& from, int x, int y) {
    Pixel out;
    for (int i = 0; i < 4; ++i) {
        // `i` visits (0, 0), (1, 0), (0, 1) and (1, 1). With an odd width or height, the last
        // column or row is used twice.
        const std::uint8_t* pixel =
            from.At(std::min(x + i % 2, from.Width() - 1), std::min(y + i / 2, from.Height() - 1));
        for (std::size_t channel = 0; channel < 3; ++channel) out.color[channel] += pixel[channel] * pixel[3] / 255;
        out.color[3] += pixel[3];
    }
    for (int& channel : out.color) channel /= 4;
    return out;
}

static Bytes ShrinkPicture(ByteView file) {
    constexpr std::size_t MAX_COLORS = 64;
    const Picture from = Picture::Decode(file);
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    // Rounded up, so 5 pixels become 3. AppendShrunkGlyph rounds the size in the metrics the same
    // way.
    image.width = png_uint_32(from.Width() + 1) / 2;
    image.height = png_uint_32(from.Height() + 1) / 2;
    image.format = PNG_FORMAT_RGBA_COLORMAP;
    std::vector<Pixel> pixels(image.width * image.height);
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        pixels[i] = MixFourPixels(from, int(i % image.width) * 2, int(i / image.width) * 2);
        pixels[i].index = i;
    }
    std::vector<std::array<std::uint8_t, 4>> colors;
    Bytes indices(pixels.size());
    for (const Pixels group : GroupColors(pixels, MAX_COLORS)) {
        // The group's colour is added after this loop, so the current size is its index. With at
        // most 64 colours it fits into a byte.
        for (const Pixel& pixel : group) indices[pixel.index] = std::uint8_t(colors.size());
        colors.push_back(AverageColor(group));
    }
    image.colormap_entries = png_uint_32(colors.size());
    // An upper limit for the file's size; writing replaces it with the real size, to which the
    // buffer is then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes out(size);
    if (!png_image_write_to_memory(&image, out.data(), &size, 0, indices.data(), 0, colors.data()))
        throw DataError(std::string("A picture of the font cannot be written: ") + image.message);
    out.resize(size);
    return out;
}

// -- font tables
static std::uint32_t Read(const Bytes& from, std::size_t at, int length) {  // big-endian
    // The bytes 1 and 2 give 1 << 8 | 2 = 258.
    std::uint32_t out = 0;
    for (; length > 0; --length) out = out << 8 | from.at(at++);
    return out;
}
// Overwrites four bytes, highest first. The space must already exist.
static void Write(Bytes& to, std::size_t at, std::size_t value) {
    for (int shift = 24; shift >= 0; shift -= 8) to.at(at++) = std::uint8_t(value >> shift);
}

// A record has five bytes of metrics, the length of the picture, and the picture.
static void AppendShrunkGlyph(Bytes& to, ByteView record) {
    constexpr std::size_t METRICS_SIZE = 5, PICTURE_BEGIN = METRICS_SIZE + 4;
    // A glyph without a picture adds nothing, so its begin and end offsets stay equal.
    if (record.size() < PICTURE_BEGIN) return;
    const Bytes picture = ShrinkPicture(record.subspan(PICTURE_BEGIN));
    for (std::size_t i = 0; i < METRICS_SIZE; ++i) {
        const bool isSize = i < 2;
        to.push_back(std::uint8_t(isSize ? (record[i] + 1) / 2 : std::int8_t(record[i]) / 2));
    }
    to.resize(to.size() + 4);
    Write(to, to.size() - 4, picture.size());
    to.insert(to.end(), picture.begin(), picture.end());
}

// `places` has the position of each glyph's record in `pictures`.
static void ShrinkGlyphs(Bytes& places, Bytes& pictures) {
    constexpr std::size_t START = 8, STRIDE = 48;
    Bytes out(pictures.begin(), pictures.begin() + 4);  // the table's version number
    // The count of entries is at position 4 and the entries follow from 8, so one entry ends at
    // 56.
    for (std::size_t entry = START, end = START + Read(places, 4, 4) * STRIDE; entry < end; entry += STRIDE) {
        const std::size_t listsAt = Read(places, entry, 4);
        for (std::size_t list = listsAt; list < listsAt + 8 * Read(places, entry + 8, 4); list += 8) {
            // Both glyph numbers are inclusive: 10 to 12 are three glyphs.
            const std::size_t glyphCount = Read(places, list + 2, 2) - Read(places, list, 2) + 1;
            const std::size_t subtable = listsAt + Read(places, list + 4, 4), from = Read(places, subtable + 4, 4),
                              to = out.size();
            // The loop below relies on four-byte offsets and on the record layout of
            // AppendShrunkGlyph; other formats would be misread.
            if (Read(places, subtable, 2) != 1 || Read(places, subtable + 2, 2) != 17)
                throw DataError("The pictures of this font have an unknown format");
            Write(places, subtable + 4, to);
            for (std::size_t offset = subtable + 8; offset < subtable + 8 + glyphCount * 4; offset += 4) {
                // Both old offsets are read before the first is overwritten. The second is still
                // the old one when the next glyph needs it as its begin.
                const std::size_t glyphBegin = from + Read(places, offset, 4),
                                  glyphEnd = from + Read(places, offset + 4, 4);
                Write(places, offset, out.size() - to);
                AppendShrunkGlyph(out, ByteView(pictures).subspan(glyphBegin, glyphEnd - glyphBegin));
            }
            // The list has one offset more than glyphs; it marks the end of the last record.
            Write(places, subtable + 8 + glyphCount * 4, out.size() - to);
        }
        for (const std::size_t fontSizeOffset : {entry + 44, entry + 45}) places.at(fontSizeOffset) /= 2;
    }
    pictures = std::move(out);
}

Bytes ShrinkEmoji(const Bytes& font) {
    constexpr std::size_t START = 12, STRIDE = 16;  // an entry has the name, checksum, position and length of a table
    const std::size_t end = START + STRIDE * Read(font, 4, 2);
    std::map<std::string, Bytes> tables;  // by name, which is also the order of the entries
    for (std::size_t entry = START; entry < end; entry += STRIDE) {
        const ByteView table = ByteView(font).subspan(Read(font, entry + 8, 4), Read(font, entry + 12, 4));
        tables[std::string(&font[entry], &font[entry + 4])] = Bytes(table.begin(), table.end());
    }
    if (!tables.contains("CBLC") || !tables.contains("CBDT"))
        throw DataError("The font's glyphs are not pictures (tables CBLC and CBDT)");
    ShrinkGlyphs(tables["CBLC"], tables["CBDT"]);
    Bytes out(font.begin(), font.begin() + std::ptrdiff_t(end));
    std::size_t entry = START;
    // The n-th table is written to the n-th entry, whose name is kept from the font. This works
    // only if the entries are sorted by name, without duplicates.
    for (const auto& [name, table] : tables) {
        Write(out, entry + 8, out.size());
        Write(out, entry + 12, table.size());
        out.insert(out.end(), table.begin(), table.end());
        // The next table starts at a multiple of four: 10 bytes are padded to 12. The entry keeps
        // the length without padding.
        out.resize((out.size() + 3) / 4 * 4);
        entry += STRIDE;
    }
    return out;
}

}  // namespace Content
