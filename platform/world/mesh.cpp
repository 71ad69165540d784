/*
 * Computes the normals and bounds of a mesh and converts it to and from its binary form. Read and
 * Write both go through ForEachList, which gives them the same order of lists. Read throws if a
 * count or index does not fit, and it is registered for the kind "mesh" while static variables are
 * initialized.
 */
#include "world/mesh.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "world/finite.h"

static_assert(std::endian::native == std::endian::little, "lists are stored as raw memory");
static constexpr std::string_view SIGNATURE = "MESH0001";

// Sums the normals of the triangles at each vertex, then normalizes the sums. Incomplete triangles
// at the end are left out: 7 indices give two triangles. `version` stays as it is, so the caller
// still has to call Changed.
void Mesh::RecalculateNormals() {
    normals.assign(vertices.size(), Vector3(0));
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        std::uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        if (std::max({a, b, c}) >= vertices.size()) continue;  // invalid index: it is logged when the mesh is drawn
        // The cross product points to the front. Its length is twice the area, so that large triangles count more.
        Vector3 normal = cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
        for (std::uint32_t vertex : {a, b, c}) normals[vertex] += normal;
    }
    for (Vector3& normal : normals) normal = Normalized(normal);
}

Bounds Mesh::Box() const {
    if (m_boxVersion == version) return m_box;
    m_boxVersion = version;
    m_box = {};
    if (vertices.empty()) return m_box;
    const float maximum = std::numeric_limits<float>::max();
    // The first finite vertex replaces both limits. Without one, low stays above high and the box
    // keeps its default. Vertices at x = -1 and x = 3 give 1 as the middle and 4 as the size.
    Vector3 low(maximum), high(-maximum);
    for (const Vector3& vertex : vertices) {
        if (!IsFinite(vertex)) continue;
        low = min(low, vertex);
        high = max(high, vertex);
    }
    if (low.x <= high.x) m_box = {(low + high) * 0.5f, high - low};
    return m_box;
}

// The order here is the order in the stored data, so a change makes existing meshes unreadable.
template <class T, class F>
static void ForEachList(T& mesh, F&& visit) {
    visit(mesh.vertices), visit(mesh.normals), visit(mesh.uv), visit(mesh.colors), visit(mesh.triangles);
    visit(mesh.bonesAndWeights), visit(mesh.bindPoses);
}

std::unique_ptr<Mesh> Mesh::Read(ByteView content) {
    auto mesh = std::make_unique<Mesh>();
    auto read = [&](void* to, size_t size) {
        if (content.size() < size) throw DataError("the mesh ends too early");
        if (size) std::memcpy(to, content.data(), size);
        content = content.subspan(size);
    };
    char signature[8];
    read(signature, sizeof signature);
    if (std::string_view(signature, sizeof signature) != SIGNATURE) throw DataError("this is not a mesh");
    ForEachList(*mesh, [&](auto& list) {
        std::uint32_t count = 0;
        read(&count, sizeof count);
        // Dividing avoids an overflow and refuses a wrong count before memory is reserved: with 10
        // bytes left, a list of 4-byte indices can have at most 2.
        if (count > content.size() / sizeof list[0]) throw DataError("the mesh ends too early");
        list.resize(count);
        read(list.data(), count * sizeof list[0]);
    });
    if (!std::ranges::all_of(mesh->vertices, IsFinite)) throw DataError("a vertex is not finite");
    for (std::uint32_t vertex : mesh->triangles)
        if (vertex >= mesh->vertices.size()) throw DataError("a triangle uses a vertex that does not exist");
    for (size_t count : {mesh->normals.size(), mesh->uv.size(), mesh->colors.size(), mesh->bonesAndWeights.size()})
        if (count && count != mesh->vertices.size()) throw DataError("the lists of a mesh differ in length");
    // A bone index matters only if its weight is not 0, so unused slots may hold any number.
    for (const auto& vertexSkin : mesh->bonesAndWeights)
        for (int i = 0; i < 4; ++i)
            if (vertexSkin[size_t(i)] >= mesh->bindPoses.size() && vertexSkin[size_t(i + 4)])
                throw DataError("a vertex uses a bone that does not exist");
    return mesh;
}

Bytes Mesh::Write() const {
    Bytes out(SIGNATURE.begin(), SIGNATURE.end());
    ForEachList(*this, [&](const auto& list) {
        auto count = std::uint32_t(list.size());
        auto append = [&](const void* from, size_t size) {
            auto* bytes = static_cast<const std::uint8_t*>(from);
            out.insert(out.end(), bytes, bytes + size);
        };
        // An empty list still writes its count, so a mesh without content takes 8 + 7 * 4 = 36
        // bytes.
        append(&count, sizeof count);
        append(list.data(), list.size() * sizeof list[0]);
    });
    return out;
}

[[maybe_unused]] static const bool s_isReaderAdded = [] {
    AddReader("mesh", TypeOf<Mesh>(), Mesh::Read);
    return true;
}();
