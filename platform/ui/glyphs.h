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
int NumberOf(const Font& font);                     // unique for each font
bool HasColors(const Font& font);                   // true for emoji fonts
unsigned GlyphOf(const Font& font, char32_t code);  // 0 if the font lacks the character
float AdvanceOf(const Font* font, char32_t code);   // width for a font size of 1
hb_font_t* ShaperOf(const Font& font);
// Returns the number of one glyph that shows all of these. Used for letters that touch, because seams would be visible
// between separate glyphs.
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
// Size and outline are in 1/64 pixels. A negative outline leaves out the part behind the letter, for faded texts.
GlyphPicture DrawGlyph(const Font& font, unsigned number, int size, int outline);

struct Glyph {
    Rect uv;
    Vector2 offset, size;    // pixels; from the pen to the lower left corner
    bool hasColors = false;  // true for emoji: only the text's alpha and shade apply
};

namespace Glyphs {
Ref<Texture> Sheet();
Ref<Material> DrawMaterial();  // needed for everything drawn from the sheet; null until the first emoji
// Returns null if there is nothing to draw.
const Glyph* Find(const Font& font, unsigned number, float pixels, float outline);
// Maximum size of stored glyphs in pixels. Larger texts stretch them, because one word could fill the texture. If the
// texts of a frame still don't fit, the maximum is lowered for a while.
float MaxSize();
int Generation();  // increases when the textures are cleared: all texts must be drawn again
void BeginFrame();
Rect Solid();  // coordinates of an opaque pixel, for plain rectangles in the batches of texts
}  // namespace Glyphs
