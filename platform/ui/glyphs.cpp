#include "ui/glyphs.h"

#include <algorithm>
#include <unordered_map>

#include "ui/text_layout.h"

namespace {
constexpr float LOWEST_MAX_SIZE = 8;          // pixels; MaxSize() is never lowered below this
constexpr int MAX_SIZE_LOWERED_FRAMES = 300;  // number of frames after which a lowered MaxSize() is restored
constexpr int EMOJI_SIZE = 1024;              // width and height of the emoji texture in pixels

struct GlyphKey {
    int fontNumber;
    unsigned glyph;
    int size, outline;  // 1/64 pixels
    bool operator==(const GlyphKey&) const = default;
};
struct GlyphHash {
    size_t operator()(const GlyphKey& key) const {
        size_t hash = size_t(key.fontNumber);
        for (size_t value : {size_t(key.glyph), size_t(key.size), size_t(key.outline)}) hash = hash * 1000003 ^ value;
        return hash;
    }
};

class GlyphSheet {
public:
    explicit GlyphSheet(int channels) : m_channels(channels) {}
    const Ref<Texture>& EnsureTexture() {
        if (!m_texture) m_texture = Own<Texture>(std::make_unique<Texture>(m_size, m_size, m_channels));
        return m_texture;
    }
    int Size() const { return m_size; }
    void Clear() {
        m_rows.clear();
        m_usedHeight = 0;
    }
    void Resize(int newSize) {
        Clear();
        m_texture = {};
        m_size = newSize;
    }
    std::optional<glm::ivec2> ReserveArea(int width, int height);
    std::optional<Glyph> Store(const GlyphPicture& picture);

private:
    struct SheetRow {
        int y, height, end;
    };
    const int m_channels;
    Ref<Texture> m_texture;
    std::vector<SheetRow> m_rows;
    int m_size = 0, m_usedHeight = 0;
};

struct SheetState {
    GlyphSheet letters{1}, emoji{4};
    Ref<Material> material;
    std::unordered_map<GlyphKey, Glyph, GlyphHash> glyphs;
    int generation = 0;
    float maxSize = 0;
    int clearingCount = 0;                              // how often the textures were cleared in this frame
    int framesSinceLowering = MAX_SIZE_LOWERED_FRAMES;  // since maxSize was last lowered
    unsigned contextNumber = 0;                         // number of the graphics context that has the textures
    SheetState() { Resize(2048); }
    void Clear() {
        glyphs.clear();
        letters.Clear();
        emoji.Clear();
        ++generation;
    }
    void Resize(int size) {
        Clear();
        letters.Resize(size);
        emoji.Resize(EMOJI_SIZE);
        material = {};
        maxSize = 0;
    }
};
SheetState& State() {
    static auto* s_state = new SheetState;
    return *s_state;
}

std::optional<glm::ivec2> GlyphSheet::ReserveArea(int width, int height) {
    SheetRow* bestRow = nullptr;
    for (SheetRow& row : m_rows)
        if (row.height >= height && row.height <= height * 5 / 4 + 2 && row.end + width <= m_size &&
            (!bestRow || row.height < bestRow->height))
            bestRow = &row;
    if (!bestRow) {
        int rowHeight = (height + 3) / 4 * 4;
        if (m_usedHeight + rowHeight > m_size || width > m_size) return {};
        m_rows.push_back({m_usedHeight, rowHeight, 0});
        m_usedHeight += rowHeight;
        bestRow = &m_rows.back();
    }
    glm::ivec2 at(bestRow->end, bestRow->y);
    bestRow->end += width;
    return at;
}

// Surrounds the glyph with two empty pixels. The inner one is drawn, too, for smooth edges. The outer one separates the
// glyph from other or old pixels on the sheet, which would show at the edges of a text that is being scaled.
std::optional<Glyph> GlyphSheet::Store(const GlyphPicture& picture) {
    GlyphPicture paddedPicture(picture.width + 4, picture.height + 4, m_channels);
    const auto at = ReserveArea(paddedPicture.width, paddedPicture.height);
    if (!at) return {};
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(picture.Row(y), picture.width * m_channels, paddedPicture.Row(y + 2) + 2 * m_channels);
    EnsureTexture()->Write(at->x, at->y, paddedPicture.width, paddedPicture.height, paddedPicture.pixels);
    const float sheetSize = float(m_size);
    const Vector2 size(picture.width + 2, picture.height + 2);
    return Glyph{{float(at->x + 1) / sheetSize, float(at->y + 1) / sheetSize, size.x / sheetSize, size.y / sheetSize},
                 {float(picture.left - 1), float(picture.bottom - 1)},
                 size};
}

// Clears the textures, so that new glyphs fit. Returns false if that wouldn't help.
bool MakeRoom() {
    SheetState& state = State();
    if (state.clearingCount > 0) {  // already cleared in this frame: its texts only fit with smaller glyphs
        if (state.maxSize <= LOWEST_MAX_SIZE) return false;
        state.maxSize = std::max(state.maxSize / 2, LOWEST_MAX_SIZE);
        state.framesSinceLowering = 0;
    }
    ++state.clearingCount;
    state.Clear();
    return true;
}

// Added to the horizontal texture coordinates of emoji. From 2 on, the shader reads the emoji texture.
constexpr float EMOJI_OFFSET = 2;
Ref<Material> MakeTextMaterial(const Ref<Texture>& emoji) {
    auto material = std::make_unique<Material>();
    material->shader = "Text";
    material->values.Set("_Emoji", emoji);
    material->values.SetTiling("_Emoji", {1, 1}, {-EMOJI_OFFSET, 0});
    return Own<Material>(std::move(material));
}

std::optional<Glyph> Store(const GlyphPicture& picture) {
    SheetState& state = State();
    if (!picture.width) return Glyph{};
    if (picture.channels == 1) return state.letters.Store(picture);
    std::optional<Glyph> storedGlyph = state.emoji.Store(picture);
    if (!storedGlyph) return storedGlyph;
    if (!state.material) state.material = MakeTextMaterial(state.emoji.EnsureTexture());
    storedGlyph->uv.x += EMOJI_OFFSET;
    storedGlyph->hasColors = true;
    return storedGlyph;
}
}  // namespace

Ref<Texture> Glyphs::Sheet() { return State().letters.EnsureTexture(); }
Ref<Material> Glyphs::TextMaterial() { return State().material; }
int Glyphs::Generation() { return State().generation; }
float Glyphs::MaxSize() {
    SheetState& state = State();
    if (state.maxSize <= 0) state.maxSize = float(state.letters.Size()) / 8;
    return state.maxSize;
}

void Glyphs::BeginFrame() {
    SheetState& state = State();
    state.clearingCount = 0;
    const int size = Screen::Height() > 1400 ? 4096 : 2048;  // OpenGL ES 3 guarantees only 2048
    if (state.letters.Size() != size || state.contextNumber != Render::ContextNumber()) {
        state.contextNumber = Render::ContextNumber();
        state.Resize(size);
    }
    if (++state.framesSinceLowering == MAX_SIZE_LOWERED_FRAMES) {
        state.maxSize = 0;
        ++state.generation;
    }
}

Rect Glyphs::OpaquePixelUv() {
    SheetState& state = State();
    GlyphKey key{0, 0, 0, 0};
    if (auto at = state.glyphs.find(key); at != state.glyphs.end()) return at->second.uv;
    auto at = state.letters.ReserveArea(4, 4);
    if (!at && MakeRoom()) at = state.letters.ReserveArea(4, 4);
    if (!at) return {};
    Sheet()->Write(at->x, at->y, 4, 4, Bytes(16, 255));
    const float sheetSize = float(state.letters.Size());
    return state.glyphs.emplace(key, Glyph{{float(at->x + 2) / sheetSize, float(at->y + 2) / sheetSize, 0, 0}, {}, {}})
        .first->second.uv;
}

const Glyph* Glyphs::Find(const Font& font, unsigned number, float pixels, float outline) {
    SheetState& state = State();
    GlyphKey key{FontNumberOf(font), number, int(std::lround(pixels * 64)), int(std::lround(outline * 64))};
    auto at = state.glyphs.find(key);
    if (at == state.glyphs.end()) {
        const GlyphPicture picture = key.size > 0 ? DrawGlyph(font, number, key.size, key.outline) : GlyphPicture();
        std::optional<Glyph> glyph = Store(picture);
        if (!glyph && MakeRoom()) glyph = Store(picture);
        if (!glyph) return nullptr;  // the textures have no room for it
        at = state.glyphs.emplace(key, *glyph).first;
    }
    return at->second.size.x > 0 ? &at->second : nullptr;
}
