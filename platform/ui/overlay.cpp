/*
 * Collects rectangles and text as quads in one shared buffer and hands them over as a single draw
 * call. Text, Button and Window append to the buffer in pixels, and TakeOverlay empties it, so
 * whatever should stay visible has to be requested again for the next frame. Rectangles use an
 * opaque pixel of the glyph sheet, so they share texture and material with the text.
 */
#include "ui/overlay.h"

#include "ui/glyphs.h"
#include "ui/inner.h"
#include "ui/text_layout.h"
#include "ui/touch_dispatcher.h"

static constexpr float FONT_SIZE = 18;  // pixels
static constexpr Color PANEL_COLOR{0.06f, 0.09f, 0.17f, 0.85f}, BUTTON_COLOR{0.29f, 0.31f, 0.39f, 1},
    PRESSED_COLOR{1, 0.77f, 0.2f, 1};

static QuadBuffer& OverlayBuffer() {
    static auto* s_buffer = new QuadBuffer;
    return *s_buffer;
}

static void FillRect(Rect pixelRect, Color color) {
    Painter painter{OverlayBuffer().vertices, {1, 0}, {0, 1}, {}};
    painter.Draw(pixelRect, Glyphs::OpaquePixelUv(), {color, color, color, color});
}

void Overlay::Text(Rect pixelRect, std::string_view text, Color color) {
    ParsedText parsedText = ParseText(text, WITHOUT_CODES, {});
    WrappedText wrappedText = BreakText(parsedText, FONT_SIZE, {.width = pixelRect.width});
    Painter painter{OverlayBuffer().vertices, {1, 0}, {0, 1}, {}};
    // The first baseline: half the text's height above the rectangle's middle, then down by the
    // ascent. In a rectangle from 0 to 100, text 40 high has its top at 70.
    float y = pixelRect.y + (pixelRect.height + wrappedText.size.y) / 2 - parsedText.ascent * FONT_SIZE;
    for (const TextLine& line : wrappedText.lines) {
        float x = pixelRect.x + (pixelRect.width - line.width) / 2;
        for (int i = line.first; i < line.first + line.count; ++i) {
            const TextCharacter& character = parsedText.characters[size_t(i)];
            for (const PlacedGlyph& p : parsedText.GlyphsOf(character)) {
                const Glyph* glyph = character.font ? Glyphs::Find(*character.font, p.number, FONT_SIZE, 0) : nullptr;
                // A glyph that isn't found leaves a gap, because the advance below is added all
                // the same.
                if (!glyph) continue;
                // Only the drawn position is rounded; x keeps its fraction, so rounding errors
                // don't add up along the line.
                Vector2 at = round(Vector2(x, y) + p.offset * FONT_SIZE) + glyph->offset;
                painter.Draw(Rect{at.x, at.y, glyph->size.x, glyph->size.y}, glyph->uv, {color, color, color, color});
            }
            x += character.advance * FONT_SIZE;
        }
        y -= parsedText.height * FONT_SIZE;
    }
}

// A touch counts while both its start and its current position are inside, so a finger may slide
// out and come back before it is lifted.
bool Overlay::Button(Rect pixelRect, std::string_view caption) {
    bool isTapped = false, isHeld = false;
    for (const Touch& touch : Input::Touches()) {
        if (!pixelRect.Contains(touch.Start) || !pixelRect.Contains(touch.Position)) continue;
        isHeld = true;
        isTapped |= touch.State == Touch::Phase::Ended;
    }
    if (InterfaceState* state = InterfaceState::Get()) state->dispatcher->ReserveRect(pixelRect);
    FillRect(pixelRect, isHeld ? PRESSED_COLOR : BUTTON_COLOR);
    Text(pixelRect, caption);
    return isTapped;
}

Rect Overlay::Window(Rect pixelRect, Movable canDrag) {
    for (const Touch& touch : Input::Touches()) {
        if (!canDrag || touch.State != Touch::Phase::Moved) continue;
        // Tests where the finger was before this movement, as the rectangle hasn't followed yet.
        // With a window from 0 to 100, a finger that moves from 90 to 130 in one frame still drags
        // it by 40.
        if (!pixelRect.Contains(touch.Position - touch.Delta)) continue;
        pixelRect.x += touch.Delta.x;
        pixelRect.y += touch.Delta.y;
    }
    if (InterfaceState* state = InterfaceState::Get()) state->dispatcher->ReserveRect(pixelRect);
    FillRect(pixelRect, PANEL_COLOR);
    return pixelRect;
}

// The returned draw call points to the second buffer, which keeps its vertices until the next call
// that finds something to show. Meanwhile the first one can collect new quads.
DrawList TakeOverlay() {
    QuadBuffer& buffer = OverlayBuffer();
    if (buffer.vertices.empty()) return {};
    static auto* s_shownBuffer = new QuadBuffer;
    s_shownBuffer->vertices.swap(buffer.vertices);
    // After the swap this holds the vertices shown before, which would otherwise appear again.
    buffer.vertices.clear();
    s_shownBuffer->MarkChanged(0, int(s_shownBuffer->vertices.size()));
    DrawCall call;
    call.quads = {s_shownBuffer, 0, int(s_shownBuffer->vertices.size() / 4)};
    call.texture = Glyphs::Sheet();
    call.material = Glyphs::TextMaterial();
    float unitsPerPixel = 1 / PixelsPerInterfaceUnit();
    // Scales pixels first, then moves pixel (0, 0) to its place. On a screen 640 pixels high, a
    // pixel is 1/320 of an interface unit.
    call.matrix = glm::scale(glm::translate(Matrix4(1), PixelToInterface({0, 0})), Vector3(unitsPerPixel));
    return {call};
}
