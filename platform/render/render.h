// Textures, materials, renderers, and draw lists for the interface.
// Drawing reads the fields of components, so they can simply be set. All of this can be used without a window.
#pragma once
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/asset.h"
#include "core/maths.h"
#include "world/camera.h"
#include "world/component.h"
#include "world/mesh.h"
#include "world/screen.h"

class World;

class Texture : public Asset {  // resource kind "texture": PNG or JPEG
public:
    Texture(int width, int height, int channels = 4);  // a single channel contains the alpha of white pixels
    ~Texture() override;
    static std::unique_ptr<Texture> Decode(ByteView picture, bool hasMipmaps = true);  // throws DataError
    int Width() const;
    int Height() const;
    // Bottom row first. If the OpenGL context is lost, textures with written pixels are not restored.
    void Write(int x, int y, int width, int height, ByteView pixels);
    // For large pictures that are seldom shown: removes them from the card after so many frames without use. They are
    // decoded again when needed.
    void UnloadAfter(int frames);

    struct Inner;
    std::unique_ptr<Inner> inner;
};

class ShaderValues {  // values by name, such as "_Color"
public:
    void Set(std::string_view name, float value);  // integers too
    void Set(std::string_view name, Vector4 value);
    void Set(std::string_view name, Color value);
    void Set(std::string_view name, Ref<Texture> value);
    void SetTiling(std::string_view texture, Vector2 scale, Vector2 offset);
    float GetFloat(std::string_view name) const;
    Vector4 GetVector(std::string_view name) const;
    Ref<Texture> GetTexture(std::string_view name) const;
    void Clear();

    struct Entry {
        std::string name;
        int id = 0;  // PropertyId(name)
        Vector4 value;
        Ref<Texture> texture;
        bool hasValue = false, hasTexture = false;
        bool operator==(const Entry&) const = default;
    };
    std::vector<Entry> entries;
    const Entry* Find(std::string_view name) const;
    const Entry* Find(int id) const;

private:
    Entry& FindOrAdd(std::string_view name);
};
int PropertyId(std::string_view property);  // a number that identifies the name
struct ShaderInfo;

class Material : public Asset {
public:
    std::string shader;  // name of the shader; Render::HasShader tests it
    int queue = -1;      // -1 for the shader's queue
    ShaderValues values;
    bool Has(std::string_view property) const;  // true if its shader has this property
    Ref<Material> Copy() const;

    Material();
    const ShaderInfo& Shader() const;  // a magenta one if the name is unknown
    const unsigned number;             // increases in the order of creation

private:
    mutable std::string m_shaderName;
    mutable const ShaderInfo* m_shader = nullptr;
};
class ShapePainter;

class Renderer : public Component {
public:
    std::vector<Ref<Material>> materials;     // may be shared with other renderers
    int lightmapIndex = -1;                   // stored, but not drawn
    Ref<Material> OwnMaterial(int slot = 0);  // this renderer's own copy of the slot's material, made if missing
    ShaderValues& Overrides(int slot = -1);   // values for this renderer only; -1 for all slots
    virtual Bounds WorldBounds() const;
    FIELDS(materials)

    const ShaderValues* FindOverrides(int slot) const;  // null if there are none
    virtual void Paint(ShapePainter&) const {}          // adds its shapes to what a camera draws

private:
    std::vector<Ref<Material>> m_ownMaterials;
    std::vector<std::unique_ptr<ShaderValues>> m_overrides;  // the first entry is for all slots
};
class MeshRenderer : public Renderer {
public:
    Ref<Mesh> mesh;
    Bounds WorldBounds() const override;
    FIELDS(mesh)
    void Paint(ShapePainter& painter) const override;
};
class SkinnedRenderer : public Renderer {
public:
    Ref<Mesh> mesh;
    Ref<Object> rootBone;
    std::vector<Ref<Object>> bones;  // same order as the bind poses
    Bounds WorldBounds() const override;
    FIELDS(mesh, rootBone, bones)
    void Paint(ShapePainter& painter) const override;
};
class LineRenderer : public Renderer {
public:
    std::vector<Vector3> points;
    bool isWorldSpace = false;
    float startWidth = 1, endWidth = 1;
    Color startColor{1, 1, 1, 1}, endColor{1, 1, 1, 1};
    void SetPoint(int index, Vector3 point);  // ignored if there is no such point
    Bounds WorldBounds() const override;
    FIELDS(points, isWorldSpace, startWidth, endWidth, startColor, endColor)
    void Paint(ShapePainter& painter) const override;

private:
    Vector2 FiniteWidths() const;  // the current widths, or the last finite ones
    mutable Vector2 m_lastFiniteWidths{1, 1};
    mutable bool m_isBadValueLogged = false;
};

// A vertex of the interface's rectangles.
struct QuadVertex {
    Vector2 position, uv;
    std::array<std::uint8_t, 4> tint;
};
class QuadBuffer : public Tracked {
public:
    ~QuadBuffer() override;
    std::vector<QuadVertex> vertices;
    void MarkChanged(int first, int count);  // call it after changing vertices; not needed if their number has changed
    int changedFrom = 0, changedTo = 0;      // range that isn't uploaded yet
    struct GpuBuffers;
    std::shared_ptr<GpuBuffers> gpuBuffers;
};
struct QuadRange {  // `first` and `count` in quads of four vertices
    Ref<QuadBuffer> buffer;
    int first = 0, count = 0;
};
struct DrawCall {
    QuadRange quads;  // either quads, with their texture and material ...
    Ref<Texture> texture;
    Ref<Material> material;                // null for the shader "Interface"
    std::vector<Ref<Renderer>> renderers;  // ... or renderers, such as 3D models in the interface
    Matrix4 matrix{1};                     // converts to world space
    Rect window;                           // visible part, before `matrix` is applied; without a size, all is visible
    Vector2 softness;
    float alpha = 1;
};
using DrawList = std::vector<DrawCall>;

class ImageEffect : public Component {  // belongs on a camera's object
public:
    virtual Ref<Material> UpdateMaterial() { return {}; }  // applied to the camera's picture, unless it is null
};
class Sun : public Component {  // shines along its forward axis; the world and each UI stage use their latest one
public:
    Color color{1, 1, 1, 1}, ambient{0.4f, 0.4f, 0.4f, 1}, fog;
    float fogStart = 0, fogEnd = 0;  // no fog unless fogEnd is larger
    FIELDS(color, ambient, fog, fogStart, fogEnd)

    struct Light {  // the fields in the layout of the shaders
        Vector4 color{1}, ambient{0.4f, 0.4f, 0.4f, 1}, fog{0}, fogReach{0};
    };
    const Light& FiniteLight() const;  // the fields as Light, or the last result if a field isn't finite

private:
    mutable Light m_lastFiniteLight;
    mutable bool m_isBadValueLogged = false;
};

namespace Render {
void Attach(World& world);  // draws this world, and updates its trails and particles
void Open();                // only needed for drawing; uses the current OpenGL context
void Close();               // call it before the OpenGL context ends
bool IsOpen();
unsigned ContextNumber();                    // changes when everything on the card was lost; 0 before the first Open()
void ClaimForDrawLists(Ref<Object> object);  // from now on, only draw lists show this object and everything below it
void Draw(Ref<Camera> camera, const DrawList& list, Ref<Texture> target = {});  // draws it once, in the next OnDraw
bool HasShader(std::string_view name);
Bytes TakePicture();      // the last frame as PNG
extern int lightmapMode;  // stored, but not used
}  // namespace Render
