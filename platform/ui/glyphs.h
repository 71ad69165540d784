// One texture with all glyphs, drawn at the size in pixels in which they are shown.
#pragma once
#include "render/render.h"
#include "ui/label.h"

struct hb_font_t;

struct Glyph {
    Rect uv;
    Vector2 offset, size;  // pixels; of the lower left corner from the pen
};

namespace Glyphs {
Ref<Texture> Sheet();
// By its number in the font. Null: nothing to draw. An outline below 0 is a hollow one, for texts that let it shine
// through.
const Glyph* Find(const Font& font, unsigned glyph, float pixels, float outline);
// Larger texts stretch glyphs of this size in pixels, or one word would fill the texture. Where a frame's texts have no
// room all the same, it becomes smaller for a while.
float Largest();
Rect Solid();      // a white spot
int Generation();  // rises when the texture was cleared: all glyphs in use are then wrong
void BeginFrame();
}  // namespace Glyphs

struct FontMeasures {
    float ascent = 0.92f, height = 1.15f;  // for a font size of 1
};
FontMeasures MeasuresOf(const Font* font);
unsigned GlyphOf(const Font& font, char32_t code);  // 0: it has none
float AdvanceOf(const Font* font, char32_t code);   // for a font size of 1
hb_font_t* ShaperOf(const Font& font);
