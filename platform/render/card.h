// What the sources of this folder share about the graphics card. The only header that includes OpenGL.
#pragma once
#include <GLES3/gl3.h>

#include "render/counts.h"
#include "render/render.h"

static_assert(sizeof(GLuint) == sizeof(unsigned));

// A picture on the card to draw on. It has several samples a pixel and is brought into its texture when finished.
class Canvas {
public:
    Canvas(int width, int height, GLuint texture);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;
    void Use() const;                   // what is drawn from now on lands here
    void FinishOn(GLuint frame) const;  // 0: the window
    void Finish() const { FinishOn(m_finished); }
    GLuint Finished() const { return m_finished; }
    const int width, height;

private:
    GLuint m_frame = 0, m_finished = 0, m_color = 0, m_depth = 0;
};

struct Texture::Inner {
    int width = 0, height = 0, channels = 4;
    bool hasSmallerLevels = false;
    Bytes pixels;               // until the card has them; empty: nothing was written yet
    bool isUntidy = false;      // the smaller levels are out of date
    bool isMultiplied = false;  // its colours are multiplied with their alpha already
    GLuint handle = 0;
    std::unique_ptr<Canvas> canvas;

    GLuint Use();           // the texture on the card, made now if need be
    const Canvas& Paper();  // to draw on it
    void Release();
};

struct QuadBuffer::OnCard {
    GLuint corners = 0, layout = 0;
    size_t size = 0;
    ~OnCard();
};

struct MeshOnCard {
    MeshOnCard();
    ~MeshOnCard();
    void TakeOver(const Mesh& mesh);  // what changed since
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
        GLint place, tilingPlace, readyPlace;  // the last: of a picture, whether its colours are multiplied already
        int unit;                              // of a picture
        Vector4 last;                          // what the card has
        float lastReady;
    };
    std::vector<Slot> slots;
    GLint place = -1, window = -1, softness = -1, fade = -1;
    const Material* material = nullptr;  // whose plain values are set, in this frame
};
Program& ProgramOf(const ShaderInfo& shader, Corners corners);
void BuildNextProgram();  // of those that a battle may need: one a frame, from the first picture on
void ForgetMaterials();   // their values may have changed

// Where the lists of a corner's values are found.
enum Input : GLuint { Position, Normal, Uv, Tint, Bones, Shares, Row0, Row1, Row2 };
enum Block : GLuint { ViewBlock, LightBlock, BoneBlock };
constexpr int s_maxBones = 256;

void TakeOver(QuadBuffer& buffer, GLuint quadTriangles);  // what changed since
GLuint StripLayout(GLuint corners, GLuint quadTriangles);
