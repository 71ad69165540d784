// Collects what a camera sees: shapes, skins, and the rectangles of lines, trails and particles.
#pragma once
#include "render/card.h"

struct StripVertex {
    Vector3 position;  // world space
    Vector2 uv;
    std::array<std::uint8_t, 4> tint;
};

struct View {
    Matrix4 toPicture{1};
    Vector3 eye, right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
    bool isOrthographic = false;
    bool Sees(const Bounds& box) const;
    Vector3 TowardEye(Vector3 from) const { return isOrthographic ? -forward : eye - from; }
};

class ShapePainter {
public:
    View view;
    void AddShape(const Renderer& renderer, const Mesh& mesh, const Matrix4& matrix);
    void AddSkin(const Renderer& renderer, const Mesh& mesh, const Object* root, const std::vector<Ref<Object>>& bones);
    // Returns the vertices to fill in, four per rectangle: lower left, lower right, upper right, upper left.
    StripVertex* AddStrip(const Renderer& renderer, int rectangleCount);

    struct Item {
        const Material* material;
        const ShaderInfo* shader;
        const ShaderValues *overrides, *slotOverrides;  // null if there are none
        int overrideSetNumber, slotOverrideSetNumber;   // equal for equal overrides; 0 if there are none
        const GpuMesh* mesh;                            // null for a strip
        const Matrix4* matrix;                          // null for skins and strips
        float distance;
        int queue;
        std::uint32_t number;  // the renderer's Number()
        int lightIndex;        // index of the light's block in `blocks`
        int first, count;      // a strip's range in `strips`; for a skin, `first` is the index of its block
        VertexFormat format;
        bool isMirrored;  // true if an odd number of scale factors is negative
    };
    std::vector<Item> items;
    std::vector<StripVertex> strips;
    std::vector<Vector4> blocks;  // uniform blocks: views, lights, skeletons with three rows per bone
    int blockAlignment = 16;      // blocks begin at indices that are multiples of this
    int StartBlock();
    void Clear();  // removes the view's items and strips; `blocks` stay for the whole frame
    Bounds box;    // set this, `number` and `lightIndex` to those of a renderer before calling its Paint
    std::uint32_t number = 0;
    int lightIndex = 0;

private:
    void Add(const Renderer& renderer, Item item);
    int OverrideSetNumberOf(const ShaderValues* overrides);
    std::vector<const ShaderValues*> m_overrideSets;  // the different overrides in `items`
};
