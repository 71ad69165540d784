// Takes over what a camera sees: shapes, skins, and the rectangles of lines, trails and particles.
#pragma once
#include "render/card.h"

struct StripVertex {
    Vector3 position;  // in the world
    Vector2 uv;
    std::array<std::uint8_t, 4> tint;
};
std::array<std::uint8_t, 4> Packed(Color color);

struct View {
    Matrix4 toPicture{1};
    Vector3 eye, right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
    bool isParallel = false;
    bool Sees(const Bounds& box) const;
    Vector3 TowardEye(Vector3 from) const { return isParallel ? -forward : eye - from; }
};

class ShapePainter {
public:
    View view;
    void Shape(const Renderer& of, const Mesh& mesh, const Matrix4& matrix);
    void Skin(const Renderer& of, const Mesh& mesh, const Object* root, const std::vector<Ref<Object>>& bones);
    // Room for so many rectangles of four corners: lower left, lower right, upper right, upper left.
    StripVertex* Strip(const Renderer& of, int rectangles);

    struct Item {
        const Material* material;
        const ShaderInfo* shader;
        const ShaderValues *overrides, *slotOverrides;  // null: none
        int look, slotLook;                             // equal for equal overrides; 0: none
        const Mesh* shape;                              // null: a strip
        const MeshOnCard* mesh;
        const Matrix4* matrix;  // of a shape
        float distance;
        int queue;
        std::uint32_t number;  // in the order of creation
        int light;             // its block
        int first, count;      // a skin's block; a strip's corners
        Corners corners;
        bool isTurned;  // an odd number of negative scales
    };
    std::vector<Item> items;
    std::vector<StripVertex> strips;
    std::vector<Vector4> blocks;  // what programs share: views, lights, skeletons of three rows a bone
    int blockStep = 16;           // where the card lets blocks begin
    int StartBlock();
    void Clear();  // before the next view
    Bounds box;    // of the renderer at work
    std::uint32_t number = 0;
    int light = 0;

private:
    void Add(const Renderer& of, Item item);
    int LookOf(const ShaderValues* overrides);
    std::vector<const ShaderValues*> m_looks;  // all that differ among `items`
};
