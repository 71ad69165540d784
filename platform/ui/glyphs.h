// What fonts know of their glyphs, and the textures that hold pictures of them.
#pragma once
#include <vector>

#include "render/render.h"
#include "ui/label.h"

struct hb_font_t;
struct PlacedGlyph;

struct FontMeasures {
    float ascent = 0.92f, height = 1.15f;  // for a font size of 1
};
FontMeasures MeasuresOf(const Font* font);
int NumberOf(const Font& font);                     // differs from those of all other fonts
bool HasColors(const Font& font);                   // an emoji font
unsigned GlyphOf(const Font& font, char32_t code);  // 0 if the font lacks the character
float AdvanceOf(const Font* font, char32_t code);   // for a font size of 1
hb_font_t* ShaperOf(const Font& font);
// Returns the number of one glyph that shows all of these. Letters that touch need it: drawn one by one, they show
// their seams.
unsigned JoinGlyphs(const Font& font, std::vector<PlacedGlyph> glyphs);

struct GlyphPicture {
    int left = 0, bottom = 0;  // pixels from the pen
    int width = 0, height = 0, channels = 1;
    Bytes pixels;  // rows from the bottom; colours are multiplied with their alpha
    GlyphPicture() = default;
    GlyphPicture(int w, int h, int c) : width(w), height(h), channels(c), pixels(size_t(w * h * c)) {}
    std::uint8_t* Row(int y) { return &pixels[size_t(y * width * channels)]; }
    const std::uint8_t* Row(int y) const { return &pixels[size_t(y * width * channels)]; }
};
// Size and outline are in 1/64 pixels. An outline below 0 is hollow, for texts that would let it shine through.
GlyphPicture DrawGlyph(const Font& font, unsigned number, int size, int outline);

struct Glyph {
    Rect uv;
    Vector2 offset, size;    // pixels; from the pen to the lower left corner
    bool hasColors = false;  // an emoji: takes only alpha and shade of its text
};

namespace Glyphs {
Ref<Texture> Sheet();
Ref<Material> DrawMaterial();  // of all that is drawn from the sheet; null until the first emoji
// Returns null if there is nothing to draw.
const Glyph* Find(const Font& font, unsigned number, float pixels, float outline);
// Larger texts stretch glyphs of this size in pixels, or one word would fill the texture. Where a frame's texts have no
// room all the same, it becomes smaller for a while.
float Largest();
int Generation();  // rises when the textures were cleared: everything has to be drawn again
void BeginFrame();
Rect Solid();  // the place of a pixel of full cover, for plain rectangles among the texts
}  // namespace Glyphs
