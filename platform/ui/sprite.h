// Pictures of the interface: sprites from an atlas, and whole textures.
#pragma once
#include <optional>
#include <string>
#include <unordered_map>

#include "ui/widget.h"

struct SpriteInfo {
    std::string name;
    Rect uv;         // its place in the texture, 0 to 1 from the lower left
    Vector2 size;    // native size, in design units
    Vector4 border;  // widths of the edges around the stretched middle: left, bottom, right, top; in design units
    FIELDS(name, uv, size, border)
};

class Atlas : public Component {  // belongs on the top object of a template
public:
    Ref<Texture> texture;
    std::vector<SpriteInfo> sprites;
    FIELDS(texture, sprites)
    std::optional<SpriteInfo> FindSprite(std::string_view name) const;
    const SpriteInfo* Find(std::string_view name) const;  // null if unknown
    void Changed() override;

private:
    mutable std::unordered_map<std::string_view, int> m_indices;
};

enum class Fill { None, Right, Left, Up, Down, Clockwise, Anticlockwise };
NAMES(Fill, None, Right, Left, Up, Down, Clockwise, Anticlockwise)

class Sprite : public Widget {
public:
    Ref<Atlas> atlas;    // null: the built-in atlas "UI"
    std::string sprite;  // empty or unknown: nothing is drawn
    Fill fill = Fill::None;
    float amount = 1;  // visible share if `fill` is set
    FIELDS(atlas, sprite, fill, amount)
    SETTER(Atlas, atlas)
    SETTER(Sprite, sprite)
    SETTER(Fill, fill)
    SETTER(Amount, amount)
    bool IsFilled() const { return fill != Fill::None; }
    const SpriteInfo* Info() const;  // null: nothing is drawn
    void TakeNativeSize() override;
    Ref<Texture> Image() const override;
    void Paint(Painter& painter) override;

private:
    void PaintNineParts(Painter& painter, const SpriteInfo& info, const Rect& box) const;
    void PaintFilled(Painter& painter, const SpriteInfo& info) const;
};

class Picture : public Widget {
public:
    Ref<Texture> texture;  // null or destroyed: nothing is drawn
    Ref<Material> material;
    bool unloadsTexture = false;  // some seconds after it was last drawn; for large pictures that are seldom shown
    FIELDS(texture, material, unloadsTexture)
    SETTER(Texture, texture)
    SETTER(Material, material)
    Ref<Material> OwnMaterial();  // a material for this widget only, made when needed
    void TakeNativeSize() override;
    Ref<Texture> Image() const override { return texture; }
    Ref<Material> DrawMaterial() const override { return material; }
    void Paint(Painter& painter) override;

private:
    Ref<Material> m_ownMaterial;
};

class Block : public Widget {  // a plain rectangle in its tint
public:
    Ref<Texture> Image() const override;
    Ref<Material> DrawMaterial() const override;
    void Paint(Painter& painter) override;
};
