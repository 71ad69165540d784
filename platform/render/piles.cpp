/*
 * Finds runs of shapes that come back in the same order frame after frame, and joins such a run
 * into one mesh with a bone for each shape. `Find` hashes the meshes of the run and counts the
 * frames in which that hash returns. Once the count is high enough it calls `Melt`; until then it
 * returns null.
 */
#include "render/piles.h"

static constexpr size_t s_least = 3, s_most = 48, s_mostCorners = 30000;
static constexpr int s_patience = 5;  // frames: a set that changes all the time is not worth a mesh

static std::unique_ptr<MeshOnCard> Melt(Piles::Items items) {
    Mesh all;
    for (const ShapePainter::Item& item : items) {
        const Mesh& one = *item.shape;
        auto first = std::uint32_t(all.vertices.size());
        // The bone is the item's place in the run, so the matrices must be supplied in that order.
        // `s_most` keeps it within a byte.
        auto bone = std::uint8_t(&item - items.data());
        for (size_t i = 0; i < one.vertices.size(); ++i) {
            Vector3 normal = i < one.normals.size() ? one.normals[i] : Vector3(0);
            all.vertices.push_back(one.vertices[i]);
            all.normals.push_back(normal);
            all.uv.push_back(i < one.uv.size() ? one.uv[i] : FlatUv(one.vertices[i], normal, one.Box()));
            all.colors.push_back(i < one.colors.size() ? one.colors[i] : Color{});
            all.weights.push_back({bone, 0, 0, 0, 255, 0, 0, 0});
        }
        for (std::uint32_t corner : one.triangles) all.triangles.push_back(first + corner);
    }
    auto made = std::make_unique<MeshOnCard>();
    made->TakeOver(all);
    return made;
}

const MeshOnCard* Piles::Find(Items items) {
    if (items.size() < s_least || items.size() > s_most) return nullptr;
    std::uint64_t key = 1469598103934665603u;
    size_t kinds = 0, corners = 0;
    const MeshOnCard* before = nullptr;
    for (const ShapePainter::Item& item : items) {
        for (std::uint64_t part : {std::uint64_t(item.mesh->number), std::uint64_t(item.mesh->version)})
            key = (key ^ part) * 1099511628211u;
        kinds += item.mesh != before;
        corners += item.shape->vertices.size();
        before = item.mesh;
    }
    // `kinds` counts changes between neighbours, not different meshes: the run A A B B has 2.
    if (kinds < s_least || kinds * 2 < items.size() || corners > s_mostCorners) return nullptr;

    Pile* oldest = &m_all[0];
    for (Pile& one : m_all) {
        if (one.lastFrame < oldest->lastFrame) oldest = &one;
        if (one.key != key) continue;
        // A gap of one frame restarts the count, but keeps a mesh that is already made. A new
        // entry starts at 1, so its mesh is made in its sixth frame in a row.
        if (one.lastFrame < m_frame - 1) one.seen = 0;
        if (one.lastFrame != m_frame) ++one.seen;
        one.lastFrame = m_frame;
        if (!one.mesh && one.seen > s_patience) one.mesh = Melt(items);
        return one.mesh.get();
    }
    // An entry used in this frame is never replaced, so a new run may have to wait.
    if (oldest->lastFrame < m_frame) *oldest = {key, m_frame, 1, nullptr};
    return nullptr;
}
