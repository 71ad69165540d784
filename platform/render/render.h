// What is seen: textures, materials, renderers, and the drawing of lists for the interface.
// Components are plain fields; the renderer reads them when it draws. Everything holds without a window, too.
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
    Texture(int width, int height, int channels = 4);  // 1 channel: white, with this alpha
    ~Texture() override;
    static std::unique_ptr<Texture> Decode(ByteView picture, bool hasSmallerLevels = true);  // throws DataError
    int Width() const;
    int Height() const;
    // Rows from the bottom. What was written, and not read from a picture, is gone with the card's context.
    void Write(int x, int y, int width, int height, ByteView pixels);
    // For large pictures that are seldom shown: after so many frames without them they leave the card, and are read
    // again for the next one.
    void RestAfter(int frames);

    struct Inner;
    std::unique_ptr<Inner> inner;
};

class ShaderValues {  // by name, such as "_Color"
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
        int id = 0;  // the number that stands for the name: NameId
        Vector4 value;
        Ref<Texture> texture;
        bool hasValue = false, hasTexture = false;
        bool operator==(const Entry&) const = default;
    };
    std::vector<Entry> entries;
    const Entry* Find(std::string_view name) const;
    const Entry* Find(int id) const;

private:
    Entry& At(std::string_view name);
};
int NameId(std::string_view property);  // equal names have equal numbers
struct ShaderInfo;

class Material : public Asset {
public:
    std::string shader;  // by name; Render::HasShader tests it
    int queue = -1;      // -1: the shader's
    ShaderValues values;
    bool Has(std::string_view property) const;  // its shader declares it
    Ref<Material> Copy() const;

    Material();
    const ShaderInfo& Shader() const;  // magenta for an unknown name
    const unsigned number;             // in the order in which materials were made

private:
    mutable std::string m_known;
    mutable const ShaderInfo* m_shader = nullptr;
};
class ShapePainter;

class Renderer : public Component {
public:
    std::vector<Ref<Material>> materials;     // shared with all who hold them
    int lightmapIndex = -1;                   // kept, not drawn
    Ref<Material> OwnMaterial(int slot = 0);  // the first call puts a copy into the slot
    ShaderValues& Overrides(int slot = -1);   // of this renderer alone; -1: all slots
    virtual Bounds WorldBounds() const;
    FIELDS(materials)

    const ShaderValues* FindOverrides(int slot) const;  // none: never asked for
    virtual void Paint(ShapePainter&) const {}          // hands over what a camera sees of it

private:
    std::vector<Ref<Material>> m_own;
    std::vector<std::unique_ptr<ShaderValues>> m_overrides;  // first those of all slots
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
    std::vector<Ref<Object>> bones;  // in the order of the bind poses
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
    void SetPoint(int index, Vector3 point);  // never adds one
    Bounds WorldBounds() const override;
    FIELDS(points, isWorldSpace, startWidth, endWidth, startColor, endColor)
    void Paint(ShapePainter& painter) const override;

private:
    Vector2 Widths() const;  // the last finite ones
    mutable Vector2 m_widths{1, 1};
    mutable bool m_isReported = false;
};

// The picture of one frame's rectangle, for the interface.
struct QuadVertex {
    Vector2 position, uv;
    std::array<std::uint8_t, 4> tint;
};
class QuadBuffer : public Tracked {
public:
    ~QuadBuffer() override;
    std::vector<QuadVertex> vertices;
    void Changed(int first, int count);  // a new length: everything
    int changedFrom = 0, changedTo = 0;  // what the card has not taken over yet
    struct OnCard;
    std::shared_ptr<OnCard> onCard;
};
struct VertexRange {  // in quads of four vertices
    Ref<QuadBuffer> buffer;
    int first = 0, count = 0;
};
struct DrawCall {
    VertexRange quads;  // either quads, with their texture and material ...
    Ref<Texture> texture;
    Ref<Material> material;                // none: "Interface"
    std::vector<Ref<Renderer>> renderers;  // ... or what a slot in the interface holds
    Matrix4 matrix{1};                     // to the camera's world
    Rect window;                           // in the units before `matrix`; without a size: everything
    Vector2 softness;
    float alpha = 1;
};
using DrawList = std::vector<DrawCall>;

class ImageEffect : public Component {  // on a camera's object
public:
    virtual Ref<Material> OnImage() { return {}; }  // the finished picture is drawn through it; none: unchanged
};
class Sun : public Component {  // shines along its forward axis; the latest one of a scene or stage is the only one
public:
    Color color{1, 1, 1, 1}, ambient{0.4f, 0.4f, 0.4f, 1}, fog;
    float fogStart = 0, fogEnd = 0;  // equal: no fog
    FIELDS(color, ambient, fog, fogStart, fogEnd)

    struct Light {  // as the card wants it
        Vector4 color{1}, ambient{0.4f, 0.4f, 0.4f, 1}, fog{0}, reach{0};
    };
    const Light& Shining() const;  // as it was when all fields were finite

private:
    mutable Light m_light;
    mutable bool m_isReported = false;
};

namespace Render {
void Attach(World& world);  // every program and every test
void Open();                // only to draw: takes the OpenGL context that `device` made current
void Close();               // before that context ends
bool IsOpen();
unsigned ContextNumber();        // another one: all that was on the card is gone; 0 before the first
void Claim(Ref<Object> object);  // from then on only lists draw what is on and below it
void Draw(Ref<Camera> camera, const DrawList& list, Ref<Texture> target = {});  // for this frame, before OnDraw
bool HasShader(std::string_view name);
Bytes TakePicture();      // the last frame as PNG
extern int lightmapMode;  // kept, not drawn
}  // namespace Render
