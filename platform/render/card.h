// Access to the graphics card, for the sources of this folder. The only header that includes OpenGL.
#pragma once
#include <GLES3/gl3.h>

#include "render/counts.h"
#include "render/picture_file.h"
#include "render/render.h"

static_assert(sizeof(GLuint) == sizeof(unsigned));

// Remembers the OpenGL context in which an object was created. When that context is lost, the object is gone, too.
class CreationContext {
public:
    bool IsValid() const { return m_number == Render::ContextNumber(); }
    bool MustBeFreed() const { return IsValid() && Render::IsOpen(); }

private:
    unsigned m_number = Render::ContextNumber();
};

// A framebuffer with several samples per pixel. When finished, it is copied into its texture.
class RenderTarget {
public:
    RenderTarget(int width, int height, GLuint texture);
    ~RenderTarget();
    RenderTarget(const RenderTarget&) = delete;
    RenderTarget& operator=(const RenderTarget&) = delete;
    void Bind() const;                        // makes it the target of all drawing
    void BlitInto(GLuint framebuffer) const;  // 0 is the window
    void Finish() const { BlitInto(m_finishedFramebuffer); }
    GLuint FinishedFramebuffer() const { return m_finishedFramebuffer; }
    const int width, height;

private:
    CreationContext m_context;
    GLuint m_framebuffer = 0, m_finishedFramebuffer = 0, m_colorBuffer = 0, m_depthBuffer = 0;
};

struct Texture::Inner {
    int width = 0, height = 0, channels = 4;
    bool hasMipmaps = false;
    Bytes sourceFile;  // PNG or JPEG from which a lost texture is restored; empty if there is none, or after
                       // Texture::Write
    Bytes pixels;      // pixels that wait to be uploaded
    std::unique_ptr<PictureReader> unreadRows;  // while `sourceFile` is being uploaded: the rows still missing
    bool areMipmapsOutdated = false;
    bool isPremultiplied = false;  // the colours are multiplied with their alpha
    int maxUnusedFrames = 0;       // removed from the card after this many frames without use; 0: never removed
    int lastUsedFrame = 0;         // number of the last frame that used it
    std::unique_ptr<RenderTarget> renderTarget;

    GLuint PrepareForUse();                    // the OpenGL texture, uploaded now if necessary
    bool PrepareStep();                        // does a part of this work; returns false when nothing is left
    const RenderTarget& EnsureRenderTarget();  // returns the target for drawing into this texture
    void Release();
    bool IsUploaded() const { return m_handle && m_context.IsValid(); }
    void RestorePixels();
    void UploadRegion(int x, int y, int w, int h, ByteView pixelRows);

private:
    void Upload();
    void UploadNextRows();
    CreationContext m_context;
    GLuint m_handle = 0;
};

void UnloadUnusedTextures();         // called once per frame
void UploadLater(Texture& texture);  // during the next frames, or when it is needed
void ContinueUploads();              // called once per frame

struct QuadBuffer::GpuBuffers {
    CreationContext context;
    GLuint vertices = 0, layout = 0;
    size_t size = 0;
    ~GpuBuffers();
};

struct GpuMesh {
    GpuMesh();
    ~GpuMesh();
    void Upload(const Mesh& mesh);  // uploads the whole mesh, even if nothing has changed
    CreationContext context;
    GLuint vertices = 0, triangles = 0, layout = 0;
    int indexCount = 0, version = -1;  // `version`: Mesh::version at the last upload
    size_t vertexCount = 0;
    const unsigned number;
};

const GpuMesh* UploadMesh(const Mesh& mesh);  // uploaded now if necessary; null if it can't be drawn

Vector2 BoxUv(const Vector3& vertex, const Vector3& normal, const Bounds& box);  // for meshes without uv

struct ShaderInfo {
    enum class PropertyKind { Number, Vector, Picture };
    struct Property {
        const char* name;
        PropertyKind kind;
        Vector4 value;  // default value
        int id = 0;
    };
    const char* name;
    int queue = 2000;                  // drawing order; from 2500 on, materials are translucent
    bool isAdditive = false;           // brightens what is behind it, covers nothing
    bool isTwoSided = false;           // draws both sides, and writes no depth
    bool usesAlphaToCoverage = false;  // if _Alpha is below 1, only a share of each pixel's samples is drawn
    const char* code;                  // GLSL with the function "vec4 Shade()"
    std::vector<Property> properties{};
    const Property* Find(int id) const;
};
const ShaderInfo* FindShader(std::string_view name);  // null if unknown
const ShaderInfo& UnknownShader();

// The vertex format of a shader program: for meshes, skinned meshes, lines and particles, the interface's rectangles,
// or the whole picture.
enum class VertexFormat { Mesh, Skin, Strip, Quad, Image };

struct Program {
    GLuint handle = 0;
    struct Slot {
        const ShaderInfo::Property* property;
        GLint location, tilingLocation, premultipliedLocation;  // uniform locations
        int unit;                                               // texture unit
        Vector4 sentValue;  // value last sent to the card; for a texture, its tiling
        float sentPremultiplied;
        Vector4 value{};             // latest value of the material, after applying overrides
        Texture* texture = nullptr;  // latest texture, chosen in the same way; null for white
    };
    std::vector<Slot> slots;
    GLint toScreenLocation = -1, windowLocation = -1, softnessLocation = -1, fadeLocation = -1;
    // True if the slots contain the values of `material` without overrides. Reset each frame: the material may change.
    bool isResolved = false;
    const Material* material = nullptr;
};
Program& ProgramOf(const ShaderInfo& shader, VertexFormat format);
void BuildNextProgram();  // called once per frame: builds one of the common shader programs before it is needed
void ForgetMaterials();   // called each frame, since their values may have changed

// Locations of the vertex attributes.
enum VertexInput : GLuint { Position, Normal, Uv, Tint, Bones, BoneWeights, MatrixRow0, MatrixRow1, MatrixRow2 };
enum UniformBlock : GLuint { ViewBlock, LightBlock, BoneBlock };
constexpr int MAX_BONES = 256;

void UploadQuads(QuadBuffer& buffer, GLuint quadTriangles);  // uploads what has changed
GLuint MakeStripLayout(GLuint vertices, GLuint indices);
