#include "ui/overlay.h"

#include <map>

#include "core/flag.h"
#include "ui/glyphs.h"
#include "ui/inner.h"
#include "ui/text_layout.h"
#include "ui/touch_dispatcher.h"

static constexpr float SIZE = 18, BAR = 30;  // pixels
static constexpr Color GROUND{0.06f, 0.09f, 0.17f, 0.85f}, PLATE{0.29f, 0.31f, 0.39f, 1}, PRESSED{1, 0.77f, 0.2f, 1};

static QuadBuffer& Buffer() {
    static auto* s_buffer = new QuadBuffer;
    return *s_buffer;
}
static std::map<int, Vector2> s_moved;  // windows, from where they were asked for

static void Fill(Rect pixels, Color color) {
    Painter to{Buffer().vertices, {1, 0}, {0, 1}, {}};
    to.Quad(pixels, Glyphs::Solid(), {color, color, color, color});
}

using Centered = Flag<struct CenteredTag>;
static constexpr Centered CENTERED = true, FROM_THE_TOP_LEFT = false;
static void Write(Rect pixels, std::string_view text, Color color, Centered isCentered) {
    ParsedText parsed = ParseText(text, WITHOUT_CODES, {});
    BrokenText broken = BreakText(parsed, SIZE, {.width = pixels.width});
    Painter to{Buffer().vertices, {1, 0}, {0, 1}, {}};
    float y = pixels.y + pixels.height - parsed.ascent * SIZE;
    if (isCentered) y -= (pixels.height - broken.size.y) / 2;
    for (const TextLine& line : broken.lines) {
        float x = pixels.x + (isCentered ? (pixels.width - line.width) / 2 : 0);
        for (int i = line.first; i < line.first + line.count; ++i) {
            const TextCharacter& one = parsed.characters[size_t(i)];
            for (const PlacedGlyph& placed : parsed.GlyphsOf(one)) {
                const Glyph* glyph = one.font ? Glyphs::Find(*one.font, placed.number, SIZE, 0) : nullptr;
                if (!glyph) continue;
                Vector2 at = round(Vector2(x, y) + placed.offset * SIZE) + glyph->offset;
                to.Quad(Rect{at.x, at.y, glyph->size.x, glyph->size.y}, glyph->uv, {color, color, color, color});
            }
            x += one.advance * SIZE;
        }
        y -= parsed.height * SIZE;
    }
}

void Overlay::Text(Rect pixels, std::string_view text, Color color) { Write(pixels, text, color, FROM_THE_TOP_LEFT); }

bool Overlay::Button(Rect pixels, std::string_view caption) {
    bool isTapped = false, isHeld = false;
    for (const Touch& touch : Input::Touches()) {
        if (!pixels.Contains(touch.Start) || !pixels.Contains(touch.Position)) continue;
        isHeld = true;
        isTapped |= touch.State == Touch::Phase::Ended;
    }
    if (InterfaceState* state = InterfaceState::Get()) state->desk->Keep(pixels);
    Fill(pixels, isHeld ? PRESSED : PLATE);
    Write(pixels, caption, White, CENTERED);
    return isTapped;
}

Rect Overlay::Window(int id, Rect pixels, std::string_view title) {
    Vector2& moved = s_moved[id];
    Rect bar{pixels.x + moved.x, pixels.y + moved.y + pixels.height - BAR, pixels.width, BAR};
    for (const Touch& touch : Input::Touches())
        if (Rect{bar.x - touch.Delta.x, bar.y - touch.Delta.y, bar.width, bar.height}.Contains(touch.Position -
                                                                                               touch.Delta) &&
            touch.State == Touch::Phase::Moved)
            moved += touch.Delta;
    Rect place{pixels.x + moved.x, pixels.y + moved.y, pixels.width, pixels.height};
    if (InterfaceState* state = InterfaceState::Get()) state->desk->Keep(place);
    Fill(place, GROUND);
    Write({place.x, place.y + place.height - BAR, place.width, BAR}, title, White, CENTERED);
    return place;
}

DrawList TakeOverlay() {
    QuadBuffer& buffer = Buffer();
    if (buffer.vertices.empty()) return {};
    static auto* s_shown = new QuadBuffer;
    s_shown->vertices.swap(buffer.vertices);
    buffer.vertices.clear();
    s_shown->Changed(0, int(s_shown->vertices.size()));
    DrawCall call;
    call.quads = {s_shown, 0, int(s_shown->vertices.size() / 4)};
    call.texture = Glyphs::Sheet();
    call.material = Glyphs::DrawMaterial();
    float unit = 1 / PixelsPerInterfaceUnit();
    call.matrix = glm::scale(glm::translate(Matrix4(1), PixelToInterface({0, 0})), Vector3(unit));
    return {call};
}
