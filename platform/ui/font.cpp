#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include FT_SYNTHESIS_H
#include <harfbuzz/hb.h>

#include <algorithm>
#include <unordered_map>

#include "ui/glyphs.h"
#include "ui/layer.h"
#include "ui/text_layout.h"

static FT_Library Library() {
    static FT_Library s_library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw std::runtime_error("FreeType cannot start");
        return made;
    }();
    return s_library;
}

struct Known {  // of one character
    unsigned glyph = 0;
    float advance = 0;
};
struct Font::Inner {
    Bytes file;
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;  // made for the first text that needs it
    int number = 0;
    std::unordered_map<char32_t, Known> known;

    const Known& Find(char32_t code) {
        auto [at, isNew] = known.try_emplace(code);
        if (!isNew) return at->second;
        at->second.glyph = FT_Get_Char_Index(face, code);
        if (!FT_Load_Glyph(face, at->second.glyph, FT_LOAD_NO_SCALE))
            at->second.advance = float(face->glyph->metrics.horiAdvance) / float(face->units_per_EM);
        return at->second;
    }
};

Font::Font(Bytes file) : inner(std::make_unique<Inner>()) {
    static int s_made = 0;
    inner->number = ++s_made;
    inner->file = std::move(file);
    if (FT_New_Memory_Face(Library(), inner->file.data(), FT_Long(inner->file.size()), 0, &inner->face))
        throw DataError("This is no font");
    if (!FT_IS_SCALABLE(inner->face)) {
        FT_Done_Face(inner->face);
        throw DataError("This font has no outlines");
    }
}
Font::~Font() {
    hb_font_destroy(inner->shaper);
    FT_Done_Face(inner->face);
}

[[maybe_unused]] static const bool s_readsFonts = [] {
    AddReader("font", TypeOf<Font>(),
              [](ByteView content) { return std::make_unique<Font>(Bytes(content.begin(), content.end())); });
    return true;
}();

FontMeasures MeasuresOf(const Font* font) {
    if (!font) return {};
    FT_Face face = font->inner->face;
    float unit = float(face->units_per_EM);
    return {float(face->ascender) / unit, float(face->ascender - face->descender) / unit};
}
unsigned GlyphOf(const Font& font, char32_t code) { return font.inner->Find(code).glyph; }
float AdvanceOf(const Font* font, char32_t code) {
    if (font) return font->inner->Find(code).advance;
    return code < 0x1100 ? 0.55f : 0.92f;  // without any font texts still have a size
}
hb_font_t* ShaperOf(const Font& font) {
    Font::Inner& of = *font.inner;
    if (of.shaper) return of.shaper;
    const auto* bytes = reinterpret_cast<const char*>(of.file.data());
    hb_blob_t* file = hb_blob_create(bytes, unsigned(of.file.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(file, 0);
    of.shaper = hb_font_create(face);
    hb_face_destroy(face);
    hb_blob_destroy(file);
    return of.shaper;
}

// -- the texture
namespace {
constexpr float LEAST = 8;        // pixels: as small as letters may be drawn to find room
constexpr int CALM_FRAMES = 300;  // until they may be as large as ever

struct GlyphKey {
    int font;
    unsigned glyph;
    int size, outline;  // 64 for a pixel; below 0: a hollow one
    bool operator==(const GlyphKey&) const = default;
};
struct GlyphHash {
    size_t operator()(const GlyphKey& key) const {
        size_t h = size_t(key.font);
        for (size_t part : {size_t(key.glyph), size_t(key.size), size_t(key.outline)}) h = h * 1000003 ^ part;
        return h;
    }
};
struct Shelf {
    int y, height, end;
};
struct SheetState {
    Ref<Texture> texture;
    std::unordered_map<GlyphKey, Glyph, GlyphHash> glyphs;
    std::vector<Shelf> shelves;
    int size = 2048, top = 0, generation = 0;
    float largest = 0;
    int clearings = 0, calmFrames = 0;  // in this frame; since the last one with several
    unsigned context = 0;               // of the card: another one has lost the texture
};
SheetState& State() {
    static auto* s_state = new SheetState;  // outlives everything that may still draw
    return *s_state;
}

std::optional<glm::ivec2> Reserve(int width, int height) {
    SheetState& s = State();
    Shelf* best = nullptr;
    for (Shelf& one : s.shelves)
        if (one.height >= height && one.height <= height * 5 / 4 + 2 && one.end + width <= s.size &&
            (!best || one.height < best->height))
            best = &one;
    if (!best) {
        int tall = (height + 3) / 4 * 4;
        if (s.top + tall > s.size || width > s.size) return {};
        s.shelves.push_back({s.top, tall, 0});
        s.top += tall;
        best = &s.shelves.back();
    }
    glm::ivec2 at(best->end, best->y);
    best->end += width;
    return at;
}

void ClearSheet() {
    SheetState& s = State();
    s.glyphs.clear();
    s.shelves.clear();
    s.top = 0;
    ++s.generation;
}

// False: it wouldn't help.
bool MakeRoom() {
    SheetState& s = State();
    if (s.clearings > 0) {  // this frame's texts alone are too much
        if (s.largest <= LEAST) return false;
        s.largest = std::max(s.largest / 2, LEAST);
        s.calmFrames = 0;
    }
    ++s.clearings;
    ClearSheet();
    return true;
}

FT_BitmapGlyph AsBitmap(FT_Glyph glyph) {  // takes it over
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) return FT_BitmapGlyph(glyph);
    FT_Done_Glyph(glyph);
    return nullptr;
}

// Beneath a text that is half transparent its outline must not shine through.
void Hollow(const FT_BitmapGlyph outline, const FT_BitmapGlyph body) {
    const FT_Bitmap &to = outline->bitmap, &from = body->bitmap;
    int left = body->left - outline->left, down = outline->top - body->top;
    for (int y = 0; y < int(from.rows); ++y)
        for (int x = 0; x < int(from.width); ++x) {
            int column = x + left, row = y + down;
            if (column < 0 || row < 0 || column >= int(to.width) || row >= int(to.rows)) continue;
            unsigned char& one = to.buffer[row * to.pitch + column];
            one = static_cast<unsigned char>(one * (255 - from.buffer[y * from.pitch + x]) / 255);
        }
}

// The glyph as a picture, or its outline's. Null: it has nothing to draw.
FT_BitmapGlyph Draw(FT_Face face, const GlyphKey& key) {
    FT_Glyph glyph = nullptr, outline = nullptr;
    if (FT_Set_Char_Size(face, 0, key.size, 72, 72) ||
        FT_Load_Glyph(face, key.glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT))
        return nullptr;
    if (!(face->style_flags & FT_STYLE_FLAG_BOLD)) FT_GlyphSlot_Embolden(face->glyph);  // as the others are
    if (FT_Get_Glyph(face->glyph, &glyph)) return nullptr;
    if (!key.outline) return AsBitmap(glyph);
    static FT_Stroker s_stroker = [] {
        FT_Stroker made = nullptr;
        FT_Stroker_New(Library(), &made);
        return made;
    }();
    FT_Stroker_Set(s_stroker, std::abs(key.outline), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    outline = glyph;
    FT_Glyph_StrokeBorder(&outline, s_stroker, false, false);
    FT_BitmapGlyph drawn = AsBitmap(outline), body = AsBitmap(glyph);
    if (drawn && body && key.outline < 0) Hollow(drawn, body);
    if (body) FT_Done_Glyph(&body->root);
    return drawn;
}

// An empty pixel all around keeps edges smooth. A second one, which is not drawn, keeps apart what lies beside it: a
// text that is being scaled mixes neighbours, and a cleared sheet still holds the pixels of before.
std::optional<Glyph> Store(FT_BitmapGlyph drawn) {
    const FT_Bitmap& from = drawn->bitmap;
    int width = int(from.width) + 4, height = int(from.rows) + 4;
    auto at = Reserve(width, height);
    if (!at) return {};
    Bytes pixels(size_t(width * height));
    for (int y = 0; y < int(from.rows); ++y)
        std::copy_n(from.buffer + y * from.pitch, from.width, &pixels[size_t((height - 3 - y) * width + 2)]);
    Glyphs::Sheet()->Write(at->x, at->y, width, height, pixels);
    float all = float(State().size);
    return Glyph{{float(at->x + 1) / all, float(at->y + 1) / all, float(width - 2) / all, float(height - 2) / all},
                 {float(drawn->left - 1), float(drawn->top - int(from.rows) - 1)},
                 {float(width - 2), float(height - 2)}};
}
}  // namespace

Ref<Texture> Glyphs::Sheet() {
    SheetState& s = State();
    if (!s.texture) s.texture = Own<Texture>(std::make_unique<Texture>(s.size, s.size, 1));
    return s.texture;
}
int Glyphs::Generation() { return State().generation; }
float Glyphs::Largest() {
    SheetState& s = State();
    if (s.largest <= 0) s.largest = float(s.size) / 8;
    return s.largest;
}

void Glyphs::BeginFrame() {
    SheetState& s = State();
    s.clearings = 0;
    const int size = Screen::Height() > 1400 ? 4096 : 2048;  // every phone has the smaller one
    if (s.size != size || s.context != Render::ContextNumber()) {
        s.size = size;
        s.context = Render::ContextNumber();
        s.texture = {};
        s.largest = 0;
        ClearSheet();
    }
    if (++s.calmFrames == CALM_FRAMES) s.largest = 0;
}

Rect Glyphs::Solid() {
    SheetState& s = State();
    GlyphKey key{0, 0, 0, 0};
    if (auto at = s.glyphs.find(key); at != s.glyphs.end()) return at->second.uv;
    auto at = Reserve(4, 4);
    if (!at && MakeRoom()) at = Reserve(4, 4);
    if (!at) return {};
    Sheet()->Write(at->x, at->y, 4, 4, Bytes(16, 255));
    const float all = float(s.size);
    return s.glyphs.emplace(key, Glyph{{float(at->x + 2) / all, float(at->y + 2) / all, 0, 0}, {}, {}})
        .first->second.uv;
}

const Glyph* Glyphs::Find(const Font& font, unsigned glyph, float pixels, float outline) {
    SheetState& s = State();
    GlyphKey key{font.inner->number, glyph, int(std::lround(pixels * 64)), int(std::lround(outline * 64))};
    auto at = s.glyphs.find(key);
    if (at == s.glyphs.end()) {
        FT_BitmapGlyph drawn = key.size > 0 ? Draw(font.inner->face, key) : nullptr;
        std::optional<Glyph> made = Glyph{};
        if (drawn && drawn->bitmap.width) {
            made = Store(drawn);
            if (!made && MakeRoom()) made = Store(drawn);
        }
        if (drawn) FT_Done_Glyph(&drawn->root);
        if (!made) return nullptr;  // there may be room in the next frame
        at = s.glyphs.emplace(key, *made).first;
    }
    return at->second.size.x > 0 ? &at->second : nullptr;
}

void Font::Prepare(std::string_view characters, int size) {
    Ref<Root> root = Root::Current();
    float pixels = float(size) * (root ? float(Screen::Height()) / root->VisibleSize().y : 1);
    for (size_t at = 0; at < characters.size();)
        Glyphs::Find(*this, GlyphOf(*this, NextCharacter(characters, at)), std::min(pixels, Glyphs::Largest()), 0);
}
