#include "ui/overlay.h"

#include <map>

#include "core/flag.h"
#include "ui/glyphs.h"
#include "ui/inner.h"
#include "ui/text_layout.h"
#include "ui/touch_dispatcher.h"

static constexpr float FONT_SIZE = 18, TITLE_BAR_HEIGHT = 30;  // pixels
static constexpr Color PANEL_COLOR{0.06f, 0.09f, 0.17f, 0.85f}, BUTTON_COLOR{0.29f, 0.31f, 0.39f, 1},
    PRESSED_COLOR{1, 0.77f, 0.2f, 1};

static QuadBuffer& OverlayBuffer() {
    static auto* s_buffer = new QuadBuffer;
    return *s_buffer;
}
static std::map<int, Vector2> s_windowOffsets;  // how far each window has been dragged

static void FillRect(Rect pixelRect, Color color) {
    Painter painter{OverlayBuffer().vertices, {1, 0}, {0, 1}, {}};
    painter.Draw(pixelRect, Glyphs::OpaquePixelUv(), {color, color, color, color});
}

using Centered = Flag<struct CenteredTag>;
static constexpr Centered CENTERED = true, FROM_THE_TOP_LEFT = false;
static void Write(Rect pixelRect, std::string_view text, Color color, Centered isCentered) {
    ParsedText parsedText = ParseText(text, WITHOUT_CODES, {});
    WrappedText wrappedText = BreakText(parsedText, FONT_SIZE, {.width = pixelRect.width});
    Painter painter{OverlayBuffer().vertices, {1, 0}, {0, 1}, {}};
    float y = pixelRect.y + pixelRect.height - parsedText.ascent * FONT_SIZE;
    if (isCentered) y -= (pixelRect.height - wrappedText.size.y) / 2;
    for (const TextLine& line : wrappedText.lines) {
        float x = pixelRect.x + (isCentered ? (pixelRect.width - line.width) / 2 : 0);
        for (int i = line.first; i < line.first + line.count; ++i) {
            const TextCharacter& character = parsedText.characters[size_t(i)];
            for (const PlacedGlyph& p : parsedText.GlyphsOf(character)) {
                const Glyph* glyph = character.font ? Glyphs::Find(*character.font, p.number, FONT_SIZE, 0) : nullptr;
                if (!glyph) continue;
                Vector2 at = round(Vector2(x, y) + p.offset * FONT_SIZE) + glyph->offset;
                painter.Draw(Rect{at.x, at.y, glyph->size.x, glyph->size.y}, glyph->uv, {color, color, color, color});
            }
            x += character.advance * FONT_SIZE;
        }
        y -= parsedText.height * FONT_SIZE;
    }
}

void Overlay::Text(Rect pixelRect, std::string_view text, Color color) {
    Write(pixelRect, text, color, FROM_THE_TOP_LEFT);
}

bool Overlay::Button(Rect pixelRect, std::string_view caption) {
    bool isTapped = false, isHeld = false;
    for (const Touch& touch : Input::Touches()) {
        if (!pixelRect.Contains(touch.Start) || !pixelRect.Contains(touch.Position)) continue;
        isHeld = true;
        isTapped |= touch.State == Touch::Phase::Ended;
    }
    if (InterfaceState* state = InterfaceState::Get()) state->dispatcher->ReserveRect(pixelRect);
    FillRect(pixelRect, isHeld ? PRESSED_COLOR : BUTTON_COLOR);
    Write(pixelRect, caption, White, CENTERED);
    return isTapped;
}

Rect Overlay::Window(int id, Rect pixelRect, std::string_view title) {
    Vector2& offset = s_windowOffsets[id];
    Rect titleBar{pixelRect.x + offset.x, pixelRect.y + offset.y + pixelRect.height - TITLE_BAR_HEIGHT, pixelRect.width,
                  TITLE_BAR_HEIGHT};
    for (const Touch& touch : Input::Touches())
        if (Rect{titleBar.x - touch.Delta.x, titleBar.y - touch.Delta.y, titleBar.width, titleBar.height}.Contains(
                touch.Position - touch.Delta) &&
            touch.State == Touch::Phase::Moved)
            offset += touch.Delta;
    Rect place{pixelRect.x + offset.x, pixelRect.y + offset.y, pixelRect.width, pixelRect.height};
    if (InterfaceState* state = InterfaceState::Get()) state->dispatcher->ReserveRect(place);
    FillRect(place, PANEL_COLOR);
    Write({place.x, place.y + place.height - TITLE_BAR_HEIGHT, place.width, TITLE_BAR_HEIGHT}, title, White, CENTERED);
    return place;
}

DrawList TakeOverlay() {
    QuadBuffer& buffer = OverlayBuffer();
    if (buffer.vertices.empty()) return {};
    static auto* s_shownBuffer = new QuadBuffer;
    s_shownBuffer->vertices.swap(buffer.vertices);
    buffer.vertices.clear();
    s_shownBuffer->MarkChanged(0, int(s_shownBuffer->vertices.size()));
    DrawCall call;
    call.quads = {s_shownBuffer, 0, int(s_shownBuffer->vertices.size() / 4)};
    call.texture = Glyphs::Sheet();
    call.material = Glyphs::TextMaterial();
    float unitsPerPixel = 1 / PixelsPerInterfaceUnit();
    call.matrix = glm::scale(glm::translate(Matrix4(1), PixelToInterface({0, 0})), Vector3(unitsPerPixel));
    return {call};
}
