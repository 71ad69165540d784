/*
 * Draws rectangular widgets through a Painter: sprites cut from an atlas, whole textures and plain
 * tinted boxes. An Atlas finds sprites by name through an index that it builds when needed. Sprite
 * looks up its entry at each Paint and draws a filled share, nine parts with fixed borders, or one
 * stretched quad; bars with borders combine the first two. Picture and Block draw a single quad.
 */
#include "ui/sprite.h"

#include <algorithm>
#include <unordered_map>

#include "core/bundle_rules.h"
#include "render/render.h"
#include "ui/glyphs.h"
#include "ui/inner.h"
#include "world/template.h"

COMPONENT(Atlas, Component)
FOR_BUNDLES(Atlas)
COMPONENT(Sprite, Widget)
COMPONENT(Picture, Widget)
COMPONENT(Block, Widget)

// -- atlases
const SpriteInfo* Atlas::Find(std::string_view spriteName) const {
    // The index is rebuilt when its size differs from the list, so names must be unique. Its keys
    // point into the names in `sprites`; after edits that keep the number of sprites, Changed()
    // must be called to drop them.
    if (m_indices.size() != sprites.size()) {
        m_indices.clear();
        for (size_t i = 0; i < sprites.size(); ++i) m_indices[sprites[i].name] = int(i);
    }
    auto at = m_indices.find(spriteName);
    return at == m_indices.end() ? nullptr : &sprites[size_t(at->second)];
}
// Returns a copy, which stays valid when `sprites` changes, unlike the pointer from Find.
std::optional<SpriteInfo> Atlas::FindSprite(std::string_view spriteName) const {
    const SpriteInfo* found = Find(spriteName);
    return found ? std::optional(*found) : std::nullopt;
}
void Atlas::Changed() { m_indices.clear(); }

static const Atlas* BuiltInAtlas() {
    static Ref<Atlas> s_atlas;
    // Searches again at each call until the template is found, so an early call does no lasting
    // harm.
    if (!s_atlas)
        if (Ref<Object> found = FindTemplate("UI")) s_atlas = found->Get<Atlas>();
    return s_atlas ? &*s_atlas : nullptr;
}

// -- sprites
const SpriteInfo* Sprite::Info() const {
    if (sprite.empty()) return nullptr;
    const Atlas* usedAtlas = atlas ? &*atlas : BuiltInAtlas();
    return usedAtlas ? usedAtlas->Find(sprite) : nullptr;
}

Ref<Texture> Sprite::Image() const {
    const Atlas* usedAtlas = atlas ? &*atlas : BuiltInAtlas();
    return usedAtlas ? usedAtlas->texture : Ref<Texture>();
}

void Sprite::TakeNativeSize() {
    const SpriteInfo* info = Info();
    if (!info) return;
    width = int(std::lround(info->size.x));
    height = int(std::lround(info->size.y));
    Changed();
}

void Sprite::Paint(Painter& painter) {
    const SpriteInfo* info = Info();
    if (!info) return;
    // Comes before the border test because PaintFilled handles borders itself.
    if (IsFilled())
        PaintFilled(painter, *info);
    else if (info->border != Vector4(0))
        PaintNineParts(painter, *info, LocalRect());
    else
        painter.Draw(LocalRect(), info->uv, {TintAt(0), TintAt(0), TintAt(1), TintAt(1)});
}

static std::array<float, 4> CutPositions(float from, float size, float borderStart, float borderEnd) {
    // From 10 with size 100 and borders 8 and 12, the cuts are 10, 18, 98 and 110.
    return {from, from + borderStart, from + size - borderEnd, from + size};
}

// The corners keep their size; where the box is too small for them, they shrink in proportion.
void Sprite::PaintNineParts(Painter& painter, const SpriteInfo& info, const Rect& box) const {
    Vector4 b = info.border;
    Vector2 uvPerUnit = Vector2(info.uv.width, info.uv.height) / max(info.size, Vector2(0.001f));
    // One scale for both directions keeps the corners' proportions. A box 30 wide with borders of
    // 20 and 20 gives at most 0.75: each becomes 15, and the middle has no width.
    float borderScale =
        std::min({1.f, box.width / std::max(b.x + b.z, 0.001f), box.height / std::max(b.y + b.w, 0.001f)});
    auto x = CutPositions(box.x, box.width, b.x * borderScale, b.z * borderScale),
         y = CutPositions(box.y, box.height, b.y * borderScale, b.w * borderScale);
    // Uses the unscaled borders, so a shrunken corner still shows its whole image.
    auto u = CutPositions(info.uv.x, info.uv.width, b.x * uvPerUnit.x, b.z * uvPerUnit.x);
    auto v = CutPositions(info.uv.y, info.uv.height, b.y * uvPerUnit.y, b.w * uvPerUnit.y);
    for (size_t row = 0; row < 3; ++row) {
        Color lowTint = TintAt((y[row] - box.y) / std::max(box.height, 1.f));
        Color highTint = TintAt((y[row + 1] - box.y) / std::max(box.height, 1.f));
        for (size_t column = 0; column < 3; ++column)
            painter.Draw(Rect{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]},
                         Rect{u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]},
                         {lowTint, lowTint, highTint, highTint});
    }
}

// Returns the point on the edge of the unit square in a direction: 0 is up, 0.25 right, 1 a full turn clockwise.
static Vector2 EdgePoint(float turn) {
    // Corners and edge middles in steps of an eighth turn. The first point is repeated at the end
    // so that `at + 1` stays in range.
    static constexpr std::array<Vector2, 9> s_corners{Vector2(0.5f, 1), Vector2(1, 1),    Vector2(1, 0.5f),
                                                      Vector2(1, 0),    Vector2(0.5f, 0), Vector2(0, 0),
                                                      Vector2(0, 0.5f), Vector2(0, 1),    Vector2(0.5f, 1)};
    float eighths = turn * 8;
    // A full turn gives 8 eighths, so the index is capped at 7, the last edge. A turn of 0.0625
    // lies on the first edge and yields about (0.71, 1).
    size_t at = std::min(size_t(eighths), size_t(7));
    Vector2 a = s_corners[at] - 0.5f, b = s_corners[at + 1] - 0.5f;
    float angle = turn * 2 * glm::pi<float>();
    Vector2 direction(std::sin(angle), std::cos(angle));
    float cross = direction.x * (b.y - a.y) - direction.y * (b.x - a.x);
    if (std::abs(cross) < 1e-6f) return a + 0.5f;
    float edgeDistance = (a.x * (b.y - a.y) - a.y * (b.x - a.x)) / cross;  // where the ray meets the edge from a to b
    return direction * edgeDistance + 0.5f;
}

void Sprite::PaintFilled(Painter& painter, const SpriteInfo& info) const {
    Rect box = LocalRect(), uv = info.uv;
    float filledShare = amount > 0 ? std::min(amount, 1.f) : 0;  // 0 for NaN
    // Relies on the order of Fill, where the straight directions come before the turning ones.
    // Paint has already ruled out None.
    if (info.border != Vector4(0) && fill < Fill::Clockwise) {   // shortens a bar without cutting off its round end
        bool isHorizontal = fill == Fill::Right || fill == Fill::Left;
        Vector2 size(box.width * (isHorizontal ? filledShare : 1), box.height * (isHorizontal ? 1 : filledShare));
        // Keeps the right end in place: at a width of 200 and an amount of 0.25, the bar is 50
        // wide and moves by 150.
        if (fill == Fill::Left) box.x += box.width - size.x;
        if (fill == Fill::Down) box.y += box.height - size.y;
        return PaintNineParts(painter, info, {box.x, box.y, size.x, size.y});
    }
    // Takes points in the unit square and maps them to both box and texture, so a partial fill
    // crops the image instead of squeezing it.
    auto drawQuad = [&](const Painter::Corners& at) {
        Painter::Corners corners, uvCorners;
        std::array<Color, 4> tints;
        for (size_t i = 0; i < 4; ++i) {
            corners[i] = {box.x + at[i].x * box.width, box.y + at[i].y * box.height};
            uvCorners[i] = {uv.x + at[i].x * uv.width, uv.y + at[i].y * uv.height};
            tints[i] = TintAt(at[i].y);
        }
        painter.Draw(corners, uvCorners, tints);
    };
    auto drawRect = [&](Vector2 a, Vector2 b) { drawQuad({a, Vector2(b.x, a.y), b, Vector2(a.x, b.y)}); };
    switch (fill) {
        case Fill::Right: return drawRect({0, 0}, {filledShare, 1});
        case Fill::Left: return drawRect({1 - filledShare, 0}, {1, 1});
        case Fill::Up: return drawRect({0, 0}, {1, filledShare});
        case Fill::Down: return drawRect({0, 1 - filledShare}, {1, 1});
        default: break;
    }
    // The point in the middle of each quarter is a corner of the square, which a plain triangle
    // would cut off. For a share of 0.3, the first quad is whole, the second spans 0.25 to 0.3,
    // and the others collapse to a line.
    for (int i = 0; i < 4; ++i) {  // draws one quad per quarter turn; beyond the filled share they have no area
        auto pointAt = [&](float turn) {
            Vector2 at = EdgePoint(std::min(turn, filledShare));
            // Mirrors the point, not the image, since box and texture positions both come from it.
            return fill == Fill::Clockwise ? at : Vector2(1 - at.x, at.y);
        };
        float from = float(i) / 4;
        drawQuad({Vector2(0.5f), pointAt(from), pointAt(from + 0.125f), pointAt(from + 0.25f)});
    }
}

// -- pictures and blocks
Ref<Material> Picture::OwnMaterial() {
    // Reuses the copy only while it is still the one in use. If another material was set since,
    // that one is copied.
    if (m_ownMaterial && m_ownMaterial == material) return m_ownMaterial;
    if (material) {
        m_ownMaterial = material->Copy();
    } else {
        auto newMaterial = std::make_unique<Material>();
        newMaterial->shader = "Interface";
        m_ownMaterial = Own<Material>(std::move(newMaterial));
    }
    SetMaterial(m_ownMaterial);
    return m_ownMaterial;
}

void Picture::TakeNativeSize() {
    if (!texture) return;
    width = texture->Width();
    height = texture->Height();
    Changed();
}

void Picture::Paint(Painter& painter) {
    if (!texture) return;
    if (unloadsTexture) texture->UnloadAfter(300);
    painter.Draw(LocalRect(), {0, 0, 1, 1}, {TintAt(0), TintAt(0), TintAt(1), TintAt(1)});
}

// Must be the sheet that OpaquePixelUv refers to: Paint stretches that one pixel over the box, so
// the tint alone gives the color.
Ref<Texture> Block::Image() const { return Glyphs::Sheet(); }
Ref<Material> Block::DrawMaterial() const { return Glyphs::TextMaterial(); }
void Block::Paint(Painter& p) {
    p.Draw(LocalRect(), Glyphs::OpaquePixelUv(), {TintAt(0), TintAt(0), TintAt(1), TintAt(1)});
}
