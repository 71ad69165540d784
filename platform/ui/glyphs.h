// Measures and pictures of the fonts' glyphs, and the textures that hold the pictures.
#pragma once
#include <vector>

#include "render/render.h"
#include "ui/label.h"

struct hb_font_t;
struct PlacedGlyph;

struct FontMeasures {
    float ascent = 0.92f, height = 1.15f;  // values for a font size of 1
};
FontMeasures MeasuresOf(const Font* font);
int FontNumberOf(const Font& font);                            // unique for each font
bool HasColors(const Font& font);                              // true for emoji fonts
unsigned GlyphNumberOf(const Font& font, char32_t character);  // 0 if the font lacks the character
float AdvanceOf(const Font* font, char32_t character);         // width for a font size of 1
hb_font_t* ShaperOf(const Font& font);
// Combines glyphs into one and returns its number. Used for letters that touch, or whose outlines do, because separate
// glyphs would leave visible seams.
unsigned JoinGlyphs(const Font& font, std::vector<PlacedGlyph> glyphs);

struct GlyphPicture {
    int left = 0, bottom = 0;  // position relative to the pen, pixels
    int width = 0, height = 0, channels = 1;
    Bytes pixels;  // bottom row first; colours are multiplied with their alpha
    GlyphPicture() = default;
    GlyphPicture(int w, int h, int c) : width(w), height(h), channels(c), pixels(size_t(w * h * c)) {}
    std::uint8_t* Row(int y) { return &pixels[size_t(y * width * channels)]; }
    const std::uint8_t* Row(int y) const { return &pixels[size_t(y * width * channels)]; }
};
// Draws a glyph, or its outline if `outline` isn't 0. Both sizes are in 1/64 pixels. If `outline` is negative, the
// letter is cut out of it, so that the outline doesn't show through a translucent letter. Emoji have no outline.
GlyphPicture DrawGlyph(const Font& font, unsigned number, int size, int outline);

struct Glyph {
    Rect uv;
    Vector2 offset, size;    // pixels; `offset`: from the pen to the lower left corner
    bool hasColors = false;  // true for emoji, which aren't drawn in the text's colour
};

namespace Glyphs {
Ref<Texture> Sheet();
Ref<Material> TextMaterial();  // for widgets that draw from Sheet(); null, the default, until an emoji is stored
// Returns a glyph on the sheet, drawn there at first use. Null if it has no pixels, or if there is no room for it.
const Glyph* Find(const Font& font, unsigned number, float pixels, float outline);
// Maximum size in pixels at which glyphs are stored, because one word of huge letters could fill the texture. Larger
// texts stretch the stored glyphs. The maximum is lowered for a while if the texts of one frame don't fit.
float MaxSize();
int Generation();  // increases when all texts must be drawn again, for example because the textures were cleared
void BeginFrame();
Rect OpaquePixelUv();  // texture coordinates of an opaque pixel, with which plain rectangles are drawn
}  // namespace Glyphs
