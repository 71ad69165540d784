// What the sources of this folder share about the graphics card. The only header that includes OpenGL.
#pragma once
#include <GLES3/gl3.h>

#include "render/counts.h"
#include "render/render.h"

static_assert(sizeof(GLuint) == sizeof(unsigned));

// What is made on the card ends with its OpenGL context. Those that own such things ask before they use or free them.
class OnContext {
public:
    bool IsThere() const { return m_number == Render::ContextNumber(); }
    bool MustBeFreed() const { return IsThere() && Render::IsOpen(); }

private:
    unsigned m_number = Render::ContextNumber();
};

// A picture on the card to draw on. It has several samples a pixel and is brought into its texture when finished.
class RenderTarget {
public:
    RenderTarget(int width, int height, GLuint texture);
    ~RenderTarget();
    RenderTarget(const RenderTarget&) = delete;
    RenderTarget& operator=(const RenderTarget&) = delete;
    void Use() const;                   // what is drawn from now on lands here
    void FinishOn(GLuint frame) const;  // 0: the window
    void Finish() const { FinishOn(m_finished); }
    GLuint Finished() const { return m_finished; }
    const int width, height;

private:
    OnContext m_context;
    GLuint m_frame = 0, m_finished = 0, m_color = 0, m_depth = 0;
};

struct Texture::Inner {
    int width = 0, height = 0, channels = 4;
    bool hasSmallerLevels = false;
    Bytes file;                 // PNG or JPEG: read again once the card has lost it; empty: the pixels were written
    Bytes pixels;               // until the card has them; empty: nothing was written yet
    bool isUntidy = false;      // the smaller levels are out of date
    bool isMultiplied = false;  // its colours are multiplied with their alpha already
    int restAfter = 0;          // frames without use; 0: it stays on the card
    int lastUse = 0;            // the frame's number
    std::unique_ptr<RenderTarget> renderTarget;

    GLuint Use();                    // the texture on the card, made now if need be
    const RenderTarget& RenderTo();  // to draw on it
    void Release();
    bool IsOnCard() const { return m_handle && m_context.IsThere(); }
    void Recall();
    void WriteOnCard(int x, int y, int w, int h, ByteView rows);

private:
    void Upload();
    OnContext m_context;
    GLuint m_handle = 0;
};

void LetTexturesRest();  // once a frame

struct QuadBuffer::OnCard {
    OnContext context;
    GLuint corners = 0, layout = 0;
    size_t size = 0;
    ~OnCard();
};

struct MeshOnCard {
    MeshOnCard();
    ~MeshOnCard();
    void TakeOver(const Mesh& mesh);  // what changed since
    OnContext context;
    GLuint corners = 0, triangles = 0, layout = 0;
    int count = 0, version = -1;  // of its triangles' corners; of the mesh
    size_t size = 0;
    const unsigned number;
};

const MeshOnCard* OnCard(const Mesh& mesh);  // brought there now if need be; null: it has no triangles

Vector2 FlatUv(const Vector3& corner, const Vector3& normal, const Bounds& box);  // for meshes without any

struct ShaderInfo {
    enum class Kind { Number, Vector, Picture };
    struct Property {
        const char* name;
        Kind kind;
        Vector4 value;  // unless set
        int id = 0;
    };
    const char* name;
    int queue = 2000;
    bool isLight = false;     // adds to what is behind, covers nothing
    bool isTwoSided = false;  // and writes no depth
    bool isThinned = false;   // its alpha is the share of a point's samples that are drawn
    const char* code;         // "vec4 Shade()"
    std::vector<Property> properties{};
    const Property* Find(int id) const;
};
const ShaderInfo* FindShader(std::string_view name);  // null: unknown
const ShaderInfo& UnknownShader();

// What a program's corners are: of a mesh, of a skin, of lines and particles, of the interface's rectangles, or of the
// whole picture.
enum class Corners { Mesh, Skin, Strip, Quad, Image };

struct Program {
    GLuint handle = 0;
    struct Slot {
        const ShaderInfo::Property* property;
        GLint location, tilingLocation, readyLocation;  // the last: of a picture, whether its colours are multiplied
        int unit;                                       // of a picture
        Vector4 sent;                                   // what the card has: of a picture, its tiling
        float sentReady;
        Vector4 value{};             // of the material resolved last
        Texture* texture = nullptr;  // the same; none: white
    };
    std::vector<Slot> slots;
    GLint toScreen = -1, window = -1, softness = -1, fade = -1;
    // The slots hold this material's values, unmixed with any renderer's own. For one frame: they may change.
    bool isResolved = false;
    const Material* material = nullptr;
};
Program& ProgramOf(const ShaderInfo& shader, Corners corners);
void BuildNextProgram();  // of those that a battle may need: one a frame, from the first picture on
void ForgetMaterials();   // their values may have changed

// Where the lists of a corner's values are found.
enum Input : GLuint { Position, Normal, Uv, Tint, Bones, Shares, Row0, Row1, Row2 };
enum Block : GLuint { ViewBlock, LightBlock, BoneBlock };
constexpr int MAX_BONES = 256;

void TakeOver(QuadBuffer& buffer, GLuint quadTriangles);  // what changed since
GLuint StripLayout(GLuint corners, GLuint quadTriangles);
