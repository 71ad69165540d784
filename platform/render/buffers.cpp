// Uploads meshes and the interface's rectangles to the graphics card.
#include <algorithm>

#include "core/log.h"
#include "core/preparing.h"
#include "render/painter.h"

namespace {
// Packs meshes and rectangles into interleaved vertices and sends them to OpenGL buffers, with
// vertex arrays that describe their format. A GpuMesh creates its buffers and layout once, and
// Upload later replaces their contents as a whole. For rectangles, MarkChanged collects a range of
// changed vertices, and UploadQuads sends just that range if the size is the same. The destructors
// delete OpenGL objects only while the context that created them is valid and rendering is open.
struct MeshVertex {
    Vector3 position, normal;
    Vector2 uv;
    std::array<std::uint8_t, 4> tint;
    std::array<std::uint8_t, 8> bonesAndWeights;  // four bones, then their weights
};
}  // namespace

// Affects the vertex array bound now and reads from the buffer bound to GL_ARRAY_BUFFER, so both
// must be bound first. OpenGL takes the byte offset in the form of a pointer.
static void DescribeInput(GLuint input, int count, GLenum type, size_t stride, size_t offset) {
    const bool isNormalized = type == GL_UNSIGNED_BYTE;  // 255 becomes 1
    glEnableVertexAttribArray(input);
    glVertexAttribPointer(input, count, type, isNormalized, GLsizei(stride), reinterpret_cast<const void*>(offset));
}

template <class V>
static void DescribeVertex() {
    // length() is the number of coordinates: 2 or 3.
    DescribeInput(Position, V().position.length(), GL_FLOAT, sizeof(V), offsetof(V, position));
    DescribeInput(Uv, 2, GL_FLOAT, sizeof(V), offsetof(V, uv));
    DescribeInput(Tint, 4, GL_UNSIGNED_BYTE, sizeof(V), offsetof(V, tint));
}

template <class V>
static GLuint MakeQuadLayout(GLuint vertices, GLuint indices) {
    GLuint layout = 0;
    glGenVertexArrays(1, &layout);
    glBindVertexArray(layout);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    // The vertex array remembers this binding, so it must be bound before and released before
    // other index buffers are bound.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    DescribeVertex<V>();
    glBindVertexArray(0);
    return layout;
}
GLuint MakeStripLayout(GLuint vertices, GLuint indices) { return MakeQuadLayout<StripVertex>(vertices, indices); }

static unsigned s_lastMeshNumber = 0;
GpuMesh::GpuMesh() : number(++s_lastMeshNumber) {
    // Counts the vertex and the index buffer, but not the layout. The destructor subtracts the
    // same number.
    Render::Counts().buffers += 2;
    glGenVertexArrays(1, &layout);
    glGenBuffers(1, &vertices);
    glGenBuffers(1, &triangles);
    glBindVertexArray(layout);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, triangles);
    DescribeVertex<MeshVertex>();
    constexpr size_t stride = sizeof(MeshVertex);
    DescribeInput(Normal, 3, GL_FLOAT, stride, offsetof(MeshVertex, normal));
    // The weights are bytes 4 to 7, scaled to the range from 0 to 1.
    DescribeInput(BoneWeights, 4, GL_UNSIGNED_BYTE, stride, offsetof(MeshVertex, bonesAndWeights) + 4);
    glEnableVertexAttribArray(Bones);
    // The variant with "I" keeps bone numbers as integers; the other one would hand floats to the
    // shader.
    glVertexAttribIPointer(Bones, 4, GL_UNSIGNED_BYTE, stride,
                           reinterpret_cast<void*>(offsetof(MeshVertex, bonesAndWeights)));
    // Divisor 1 advances these inputs once per instance, so all vertices of one copy share a
    // matrix.
    for (GLuint row : {MatrixRow0, MatrixRow1, MatrixRow2}) {
        glEnableVertexAttribArray(row);
        glVertexAttribDivisor(row, 1);
    }
    glBindVertexArray(0);
}
GpuMesh::~GpuMesh() {
    if (!context.MustBeFreed()) return;
    Render::Counts().buffers -= 2;
    glDeleteVertexArrays(1, &layout);
    glDeleteBuffers(1, &vertices);
    glDeleteBuffers(1, &triangles);
}

// Returns texture coordinates for models that lack them: each side of their bounding box shows the whole texture.
Vector2 BoxUv(const Vector3& vertex, const Vector3& normal, const Bounds& box) {
    // Maps the box to 0..1: with centre 0 and size 2, x = 1 becomes 1. The minimum size avoids a
    // division by zero for flat meshes.
    Vector3 at = (vertex - box.center) / max(box.size, Vector3(1e-6f)) + 0.5f, absNormal = abs(normal);
    // The largest component of the normal selects the side. A zero normal, which Upload passes if
    // normals are missing, ends up in the last case.
    if (absNormal.y > absNormal.x && absNormal.y > absNormal.z) return {at.x, at.z};
    // Opposite sides are seen from opposite directions, so one of them is flipped to keep the
    // picture from appearing mirrored.
    if (absNormal.x > absNormal.z) return {normal.x < 0 ? 1 - at.z : at.z, at.y};
    return {normal.z < 0 ? at.x : 1 - at.x, at.y};
}

void GpuMesh::Upload(const Mesh& mesh) {
    // Shared by all uploads to reuse its memory, so only one thread may upload at a time.
    static std::vector<MeshVertex> s_vertices;
    version = mesh.version;
    s_vertices.clear();
    for (size_t i = 0; i < mesh.vertices.size(); ++i) {
        MeshVertex& vertex = s_vertices.emplace_back();
        vertex.position = mesh.vertices[i];
        vertex.normal = i < mesh.normals.size() ? mesh.normals[i] : Vector3(0);
        vertex.uv = i < mesh.uv.size() ? mesh.uv[i] : BoxUv(vertex.position, vertex.normal, mesh.Box());
        vertex.tint = PackColor(i < mesh.colors.size() ? mesh.colors[i] : Color{});
        vertex.bonesAndWeights =
            i < mesh.bonesAndWeights.size() ? mesh.bonesAndWeights[i] : std::array<std::uint8_t, 8>{};
    }
    // Without this, binding the index buffer below would change whichever layout is still bound.
    glBindVertexArray(0);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    Preparing::Report(EPreparedResource::Mesh, mesh.name);
    vertexCount = mesh.vertices.size();
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertexCount * sizeof(MeshVertex)), s_vertices.data(), GL_STATIC_DRAW);
    // Drops an incomplete last triangle: 7 indices become 6.
    indexCount = int(mesh.triangles.size() / 3 * 3);
    // With 4 vertices, index 4 is already invalid. One such index leaves the mesh with nothing to
    // draw, since the card would read beyond the vertex buffer.
    for (std::uint32_t index : mesh.triangles)
        if (index >= vertexCount) {
            Log(ELog::Error, "The mesh " + mesh.name + " has a triangle with a missing vertex");
            indexCount = 0;
            return;
        }
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, triangles);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indexCount * GLsizeiptr(sizeof(std::uint32_t)), mesh.triangles.data(),
                 GL_STATIC_DRAW);
}

// -- buffers of rectangles
QuadBuffer::~QuadBuffer() = default;
QuadBuffer::GpuBuffers::~GpuBuffers() {
    if (!context.MustBeFreed()) return;
    // Only the vertex buffer belongs to this object; the index buffer is passed in by the caller
    // of UploadQuads.
    --Render::Counts().buffers;
    glDeleteVertexArrays(1, &layout);
    glDeleteBuffers(1, &vertices);
}

void QuadBuffer::MarkChanged(int first, int count) {
    // An empty range restarts at `first`; otherwise it would reach back to 0. Marking 4 vertices
    // from 8 gives 8 to 12, and then 1 from 2 gives 2 to 12, including the unchanged ones between.
    if (changedTo <= changedFrom) changedFrom = first, changedTo = first;
    changedFrom = std::min(changedFrom, first);
    changedTo = std::max(changedTo, first + count);
}

void UploadQuads(QuadBuffer& buffer, GLuint quadTriangles) {
    // After a lost context, the new buffer has size 0, so any vertices are uploaded in full below.
    if (!buffer.gpuBuffers || !buffer.gpuBuffers->context.IsValid()) {
        buffer.gpuBuffers = std::make_shared<QuadBuffer::GpuBuffers>();
        ++Render::Counts().buffers;
        glGenBuffers(1, &buffer.gpuBuffers->vertices);
        buffer.gpuBuffers->layout = MakeQuadLayout<QuadVertex>(buffer.gpuBuffers->vertices, quadTriangles);
    }
    QuadBuffer::GpuBuffers& gpuBuffers = *buffer.gpuBuffers;
    int count = int(buffer.vertices.size());
    // The list may have shrunk since it was marked: 8 to 12 becomes 8 to 10 if 10 vertices are
    // left.
    int from = std::clamp(buffer.changedFrom, 0, count), to = std::clamp(buffer.changedTo, from, count);
    buffer.changedFrom = buffer.changedTo = 0;
    if (gpuBuffers.size == buffer.vertices.size() && from == to) return;
    glBindBuffer(GL_ARRAY_BUFFER, gpuBuffers.vertices);
    // glBufferSubData can't resize a buffer, so a new size needs glBufferData.
    if (gpuBuffers.size != buffer.vertices.size() || to - from == count) {
        gpuBuffers.size = buffer.vertices.size();
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(gpuBuffers.size * sizeof(QuadVertex)), buffer.vertices.data(),
                     GL_DYNAMIC_DRAW);
    } else {
        glBufferSubData(GL_ARRAY_BUFFER, from * GLintptr(sizeof(QuadVertex)),
                        (to - from) * GLsizeiptr(sizeof(QuadVertex)), &buffer.vertices[size_t(from)]);
    }
}
