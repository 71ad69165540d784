// One texture with all glyphs, drawn at the size in pixels in which they are shown.
#pragma once
#include "render/render.h"
#include "ui/label.h"

struct Glyph {
    Rect uv;
    Vector2 offset, size;  // pixels; of the lower left corner from the pen
};

namespace Glyphs {
Ref<Texture> Sheet();
// Null: nothing to draw, or no room. An outline below 0 is a hollow one, for texts that let it shine through.
const Glyph* Find(const Font& font, char32_t code, float pixels, float outline);
Rect Solid();      // a white spot
int Generation();  // rises when the full texture was cleared: all glyphs in use are then wrong
void AllowClearing(bool on);
}  // namespace Glyphs

struct FontMeasures {
    float ascent = 0.92f, height = 1.15f;  // for a font size of 1
};
FontMeasures MeasuresOf(const Font* font);
bool HasCharacter(const Font& font, char32_t code);
float AdvanceOf(const Font* font, char32_t code);  // for a font size of 1
