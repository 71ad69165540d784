// Fonts: which characters they have, and pictures of their glyphs.
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <harfbuzz/hb.h>

#include <algorithm>
#include <map>
#include <unordered_map>

#include "core/text.h"
#include "ui/glyphs.h"
#include "ui/layer.h"
#include "ui/text_layout.h"

// All faces and the stroker share this library, which is never released. If the start fails, the
// exception leaves s_library uninitialised, so the next call tries again.
static FT_Library FreeTypeLibrary() {
    static FT_Library s_library = [] {
        FT_Library library = nullptr;
        if (FT_Init_FreeType(&library)) throw std::runtime_error("FreeType cannot start");
        return library;
    }();
    return s_library;
}

// Compares number first, then offsets, so rows with the same glyphs at different distances remain
// separate keys.
static bool IsBefore(const PlacedGlyph& a, const PlacedGlyph& b) {
    return std::tie(a.number, a.offset.x, a.offset.y) < std::tie(b.number, b.offset.x, b.offset.y);
}
using GlyphRow = std::vector<PlacedGlyph>;
struct RowOrder {
    bool operator()(const GlyphRow& a, const GlyphRow& b) const {
        return std::ranges::lexicographical_compare(a, b, IsBefore);
    }
};

struct CachedCharacter {
    unsigned glyph = 0;
    float advance = 0;
};
struct Font::Inner {
    // Neither FreeType nor HarfBuzz copies these bytes. They must stay unchanged and in place as
    // long as face and shaper exist.
    Bytes file;
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;
    int number = 0;
    std::unordered_map<char32_t, CachedCharacter> characters;
    // Glyphs that consist of several letters. These lists are kept until the font is destroyed, because they are small:
    // those of a player's name need a few hundred bytes.
    std::map<GlyphRow, unsigned, RowOrder> joinedGlyphNumbers;
    // Points to the keys of joinedGlyphNumbers, which std::map never moves. A row's index here is
    // its joined number without JOINED_BIT, so entries must not be removed or reordered.
    std::vector<const GlyphRow*> joinedRows;

    // Looks a character up once and then answers from the map. Missing characters are cached, too,
    // with glyph 0 and that glyph's advance. The reference survives later insertions, because
    // unordered_map keeps its elements in place.
    const CachedCharacter& Find(char32_t character) {
        auto [at, isNew] = characters.try_emplace(character);
        if (!isNew) return at->second;
        at->second.glyph = FT_Get_Char_Index(face, character);
        // The shaper's scale is left at HarfBuzz's default, units per em, so this division gives
        // the advance for a font size of 1: 500 of 1000 units become 0.5.
        at->second.advance = float(hb_font_get_glyph_h_advance(shaper, at->second.glyph)) /
                             float(hb_face_get_upem(hb_font_get_face(shaper)));
        return at->second;
    }
};

static hb_font_t* MakeShaper(const Bytes& file) {
    const auto* bytes = reinterpret_cast<const char*>(file.data());
    hb_blob_t* blob = hb_blob_create(bytes, unsigned(file.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, 0);
    hb_font_t* shaper = hb_font_create(face);
    // The font holds a reference to the face, and the face one to the blob, so destroying the
    // shaper later frees all three.
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    return shaper;
}

Font::Font(Bytes file) : inner(std::make_unique<Inner>()) {
    static int s_lastNumber = 0;
    // Numbers begin with 1. The glyph cache uses font number 0 for its opaque pixel, so no font
    // may have it.
    inner->number = ++s_lastNumber;
    // The file must be in its final place before FreeType and HarfBuzz get pointers to it.
    inner->file = std::move(file);
    if (FT_New_Memory_Face(FreeTypeLibrary(), inner->file.data(), FT_Long(inner->file.size()), 0, &inner->face))
        throw DataError("This is not a font");
    if (!FT_IS_SCALABLE(inner->face) && !FT_HAS_COLOR(inner->face)) {
        // The destructor doesn't run when a constructor throws, so the face has to be released
        // here.
        FT_Done_Face(inner->face);
        throw DataError("This font has no outlines");
    }
    inner->shaper = MakeShaper(inner->file);
}
// Runs before inner is destroyed, so the file's bytes still exist while the shaper and the face
// are released.
Font::~Font() {
    hb_font_destroy(inner->shaper);
    FT_Done_Face(inner->face);
}

// The variable exists only so that its initialiser registers the reader at program start. The
// reader copies the content, because a Font keeps its own bytes.
[[maybe_unused]] static const bool s_isReaderAdded = [] {
    AddReader("font", TypeOf<Font>(),
              [](ByteView content) { return std::make_unique<Font>(Bytes(content.begin(), content.end())); });
    return true;
}();

// Without a font, or with one that has only bitmaps, the defaults of FontMeasures apply. The
// descender is normally negative, so subtracting it adds to the height: 900 and -250 of 1000 units
// give ascent 0.9 and height 1.15.
FontMeasures MeasuresOf(const Font* font) {
    if (!font || !FT_IS_SCALABLE(font->inner->face)) return {};
    FT_Face face = font->inner->face;
    float unitsPerEm = float(face->units_per_EM);
    return {float(face->ascender) / unitsPerEm, float(face->ascender - face->descender) / unitsPerEm};
}
int FontNumberOf(const Font& font) { return font.inner->number; }
bool HasColors(const Font& font) { return FT_HAS_COLOR(font.inner->face); }
unsigned GlyphNumberOf(const Font& font, char32_t character) { return font.inner->Find(character).glyph; }
float AdvanceOf(const Font* font, char32_t character) {
    if (font) return font->inner->Find(character).advance;
    return character < 0x1100 ? 0.55f : 0.92f;  // estimates, so that texts have a size even if there is no font
}
hb_font_t* ShaperOf(const Font& font) { return font.inner->shaper; }

// Stores glyphs in advance at the pixel size that a text of this size has on the screen: size 30
// with 640 visible units on 1280 pixels gives 60. Only plain glyphs are prepared, since the
// outline is 0.
void Font::Prepare(std::string_view characters, int size) {
    Ref<Root> root = Root::Current();
    float pixelSize = float(size) * (root ? float(Screen::Height()) / root->VisibleSize().y : 1);
    // NextCharacter moves the index on, so the loop has no step of its own.
    for (size_t at = 0; at < characters.size();)
        Glyphs::Find(*this, GlyphNumberOf(*this, NextCharacter(characters, at)), std::min(pixelSize, Glyphs::MaxSize()),
                     0);
}

// -- glyph pictures
static constexpr unsigned JOINED_BIT = 1u << 31;  // marks the numbers of joined glyphs

// Returns the same number for equal rows, so their picture is cached only once. The first row gets
// 0x80000000, the second 0x80000001. DrawGlyph uses the lower bits to find the row again.
unsigned JoinGlyphs(const Font& font, std::vector<PlacedGlyph> glyphs) {
    Font::Inner& inner = *font.inner;
    const auto [at, isNew] =
        inner.joinedGlyphNumbers.try_emplace(std::move(glyphs), JOINED_BIT | unsigned(inner.joinedRows.size()));
    if (isNew) inner.joinedRows.push_back(&at->first);
    return at->second;
}

// Draws an outline shifted by a fraction of a pixel if need be: an offset of 1.5 becomes 96 in
// FreeType's 1/64 pixels. The caller keeps its glyph. A failure gives an empty picture, which Add
// ignores.
static GlyphPicture Rasterize(FT_Glyph glyph, Vector2 pixelOffset) {
    FT_Vector pen{std::lround(pixelOffset.x * 64), std::lround(pixelOffset.y * 64)};
    // With false as the last argument, the outline survives and the local pointer is replaced by a
    // new bitmap glyph. That one is freed below.
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &pen, false)) return {};
    const auto bitmapGlyph = FT_BitmapGlyph(glyph);
    const FT_Bitmap& from = bitmapGlyph->bitmap;
    GlyphPicture out(int(from.width), int(from.rows), 1);
    out.left = bitmapGlyph->left;
    // FreeType gives the position of the upper edge: with top 20 and height 26, the picture begins
    // 6 pixels below the baseline.
    out.bottom = bitmapGlyph->top - out.height;
    // FreeType's rows begin at the top, those of GlyphPicture at the bottom. Copying by row also
    // skips the padding that pitch may include.
    for (int y = 0; y < out.height; ++y)
        std::copy_n(from.buffer + y * from.pitch, from.width, out.Row(out.height - 1 - y));
    FT_Done_Glyph(glyph);
    return out;
}

// Replaces each pixel of `to` that `from` also covers with the result of `change` for both pixels.
template <class F>
static void ChangeOverlappingPixels(GlyphPicture& to, const GlyphPicture& from, F&& change) {
    const int left = std::max(to.left, from.left), bottom = std::max(to.bottom, from.bottom);
    const int right = std::min(to.left + to.width, from.left + from.width);
    const int top = std::min(to.bottom + to.height, from.bottom + from.height);
    // If the pictures don't overlap, a range is empty and nothing changes.
    for (int y = bottom; y < top; ++y)
        for (int x = left; x < right; ++x) {
            std::uint8_t& pixel = to.Row(y - to.bottom)[x - to.left];
            pixel = std::uint8_t(change(int(pixel), int(from.Row(y - from.bottom)[x - from.left])));
        }
}

// Merges two pictures into one that covers both. If either is empty, the other is kept as it is.
static void Add(GlyphPicture& to, GlyphPicture from) {
    if (!to.width) std::swap(to, from);
    if (!from.width) return;
    // Adding closes seams: where two letters cover 128 and 127 of a pixel's 255, the result is
    // opaque. The cap prevents an overflow where they overlap.
    const auto add = [](int a, int b) { return std::min(a + b, 255); };
    const int left = std::min(to.left, from.left), bottom = std::min(to.bottom, from.bottom);
    GlyphPicture mergedPicture(std::max(to.left + to.width, from.left + from.width) - left,
                               std::max(to.bottom + to.height, from.bottom + from.height) - bottom, 1);
    mergedPicture.left = left;
    mergedPicture.bottom = bottom;
    ChangeOverlappingPixels(mergedPicture, to, add);
    ChangeOverlappingPixels(mergedPicture, from, add);
    to = std::move(mergedPicture);
}

// Makes strokes a fiftieth of the font size thicker, so that regular fonts match the bold main font.
static void Embolden(FT_GlyphSlot glyph, int size) {
    const FT_Pos strength = size / 50;
    FT_Outline_Embolden(&glyph->outline, strength);
    // Emboldening grows the outline to the right and upwards, so half of it is taken back to keep
    // the letter centred. At 50 pixels, size is 3200, strength 64, or one pixel, and the shift
    // half a pixel.
    FT_Outline_Translate(&glyph->outline, -strength / 2, -strength / 2);
}

// Replaces the glyph with its outer border and frees the old one, hence the reference. The border
// is a filled, larger shape that still covers the letter. The shared stroker gets its width anew
// at each call.
static void Stroke(FT_Glyph& glyph, int width) {
    static FT_Stroker s_stroker = [] {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(FreeTypeLibrary(), &stroker);
        return stroker;
    }();
    FT_Stroker_Set(s_stroker, width, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&glyph, s_stroker, false, true);
}

// Returns a glyph that the caller must free, or null if the font can't supply it. FT_Set_Char_Size
// must have been called with the same size.
static FT_Glyph LoadOutline(FT_Face face, unsigned number, int size) {
    FT_Glyph out = nullptr;
    if (FT_Load_Glyph(face, number, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return nullptr;
    if (!(face->style_flags & FT_STYLE_FLAG_BOLD)) Embolden(face->glyph, size);
    if (FT_Get_Glyph(face->glyph, &out)) return nullptr;
    // Thick, round letters stand out from a busy background. Dense characters gain less, or their gaps would close.
    Stroke(out, size / std::max(50, 12 * face->glyph->outline.n_contours));
    return out;
}

// Scales one row or column of a picture. Each new pixel is a weighted mean of the old ones around it.
static void Resample(const float* from, int count, int stride, float* to, int newCount, int newStride) {
    // When shrinking, the reach grows with the ratio, so that no old pixel is skipped. When
    // enlarging, it is 1, which is linear interpolation.
    const float ratio = float(count) / float(newCount), reach = std::max(ratio, 1.f);
    for (int i = 0; i < newCount; ++i) {
        const float center = (float(i) + 0.5f) * ratio - 0.5f;
        float sum = 0, weightSum = 0;
        for (int k = int(std::ceil(center - reach)); float(k) < center + reach; ++k) {
            const float weight = 1 - std::abs(float(k) - center) / reach;
            weightSum += weight;
            // Pixels beyond the ends count as transparent: their weight is in weightSum, but they
            // add nothing. Halving four pixels of 255 makes the first new one 223, which softens
            // the edge.
            if (k >= 0 && k < count) sum += weight * from[k * stride];
        }
        to[i * newStride] = sum / weightSum;
    }
}

// Colour fonts have pictures of only one size, which are scaled here.
static GlyphPicture DrawEmoji(FT_Face face, unsigned number, float size) {
    if (FT_Select_Size(face, 0) || FT_Load_Glyph(face, number, FT_LOAD_COLOR)) return {};
    const FT_Bitmap& from = face->glyph->bitmap;
    if (from.pixel_mode != FT_PIXEL_MODE_BGRA) return {};
    const int columns = int(from.width), rows = int(from.rows);
    const float scale = size / float(face->size->metrics.y_ppem);
    // At least 1, so that a tiny emoji still has a pixel.
    const auto scaleLength = [&](int length) { return std::max(int(std::lround(float(length) * scale)), 1); };
    GlyphPicture out(scaleLength(columns), scaleLength(rows), 4);
    out.left = int(std::lround(float(face->glyph->bitmap_left) * scale));
    out.bottom = int(std::lround(float(face->glyph->bitmap_top) * scale)) - out.height;
    std::vector<float> oldPixels(size_t(columns * rows)), narrowPixels(size_t(out.width * rows)),
        newPixels(size_t(out.width * out.height));
    for (const int channel : {2, 1, 0, 3}) {  // positions of red, green, blue and alpha in the BGRA bitmap
        for (int y = 0; y < rows; ++y)
            for (int x = 0; x < columns; ++x)
                oldPixels[size_t((rows - 1 - y) * columns + x)] = from.buffer[y * from.pitch + x * 4 + channel];
        // First the width, then the height. The second pass reads columns, so its stride is the
        // new width.
        for (int y = 0; y < rows; ++y)
            Resample(&oldPixels[size_t(y * columns)], columns, 1, &narrowPixels[size_t(y * out.width)], out.width, 1);
        for (int x = 0; x < out.width; ++x)
            Resample(&narrowPixels[size_t(x)], rows, out.width, &newPixels[size_t(x)], out.height, out.width);
        const int rgbaIndex = channel == 3 ? 3 : 2 - channel;
        for (size_t i = 0; i < newPixels.size(); ++i)
            out.pixels[i * 4 + size_t(rgbaIndex)] = std::uint8_t(newPixels[i] + 0.5f);
    }
    return out;
}

// With an outline of 0 it returns the letter, otherwise the border. A joined number is drawn part
// by part into one picture, and a part that can't be loaded is left out.
GlyphPicture DrawGlyph(const Font& font, unsigned number, int size, int outline) {
    const Font::Inner& inner = *font.inner;
    if (HasColors(font)) return outline ? GlyphPicture() : DrawEmoji(inner.face, number, float(size) / 64);
    // At 72 dpi a point is a pixel, so size can be passed in 1/64 pixels.
    if (FT_Set_Char_Size(inner.face, 0, size, 72, 72)) return {};
    const GlyphRow singleGlyph{{number, {}}};
    GlyphPicture body, border;
    for (const PlacedGlyph& part : number& JOINED_BIT ? *inner.joinedRows[number & ~JOINED_BIT] : singleGlyph) {
        // Offsets are stored for a font size of 1 and become pixels here.
        const Vector2 offset = part.offset * (float(size) / 64);
        FT_Glyph glyph = LoadOutline(inner.face, part.number, size);
        if (!glyph) continue;
        // Must come before Stroke, which replaces the letter with its border. A positive outline
        // doesn't need the body.
        if (outline <= 0) Add(body, Rasterize(glyph, offset));
        if (outline) {
            Stroke(glyph, std::abs(outline));
            Add(border, Rasterize(glyph, offset));
        }
        FT_Done_Glyph(glyph);
    }
    if (!outline) return body;
    // Runs after all parts are merged, so that no letter is covered by its neighbour's border. An
    // opaque body pixel clears the border, and one of 128 reduces 200 to 99.
    if (outline < 0) ChangeOverlappingPixels(border, body, [](int a, int b) { return a * (255 - b) / 255; });
    return border;
}
