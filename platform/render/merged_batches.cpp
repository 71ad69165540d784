/*
 * Saves draw calls by preparing one merged mesh per material of a model and choosing a suitable
 * one at drawing time. MergeShapesOf groups meshes by material, and Add turns a group into a batch
 * if it keeps the limits. TakeBatch then compares the batches with the items to draw. Parts and
 * items must both be in order of mesh number, because FindMatches walks through the two lists
 * together. A part also remembers its mesh's version, so a mesh uploaded again with another
 * version no longer matches.
 */
#include "render/merged_batches.h"

#include <algorithm>
#include <map>

#include "core/flag.h"
#include "world/object.h"

static constexpr size_t MIN_SHAPES = 3, MAX_SHAPES = 48, MAX_VERTICES = 40000;

static std::unique_ptr<GpuMesh> MergeMeshes(const std::vector<Ref<Mesh>>& meshes) {
    Mesh mergedMesh;
    for (const Ref<Mesh>& mesh : meshes) {
        const Mesh& part = *mesh;
        // Indices count from the part's own first vertex. After a part with 100 vertices, index 0
        // of the next one becomes 100.
        auto first = std::uint32_t(mergedMesh.vertices.size());
        // The bone is the mesh's position in the list, which must equal its position in `parts`.
        // MAX_SHAPES keeps it within a byte.
        auto bone = std::uint8_t(&mesh - meshes.data());
        for (size_t i = 0; i < part.vertices.size(); ++i) {
            // Missing normals, texture coordinates and colors are filled in, so that all arrays
            // have one entry per vertex.
            Vector3 normal = i < part.normals.size() ? part.normals[i] : Vector3(0);
            mergedMesh.vertices.push_back(part.vertices[i]);
            mergedMesh.normals.push_back(normal);
            mergedMesh.uv.push_back(i < part.uv.size() ? part.uv[i] : BoxUv(part.vertices[i], normal, part.Box()));
            mergedMesh.colors.push_back(i < part.colors.size() ? part.colors[i] : Color{});
            mergedMesh.bonesAndWeights.push_back({bone, 0, 0, 0, 255, 0, 0, 0});
        }
        for (std::uint32_t index : part.triangles) mergedMesh.triangles.push_back(first + index);
    }
    auto result = std::make_unique<GpuMesh>();
    result->Upload(mergedMesh);
    return result;
}

void MergedBatches::MergeShapesOf(const Object& model) {
    RemoveDeadBatches();
    std::map<const Material*, std::vector<Ref<Mesh>>> meshesByMaterial;
    model.VisitBelow(s_type<MeshRenderer>, HIDDEN_TOO, [&](Component* component) {
        const auto& shape = static_cast<const MeshRenderer&>(*component);
        // A shape with two materials goes into two groups. UploadMesh also makes sure that
        // `gpuMesh` exists, which Add relies on.
        for (const Ref<Material>& material : shape.materials)
            if (material && shape.mesh && UploadMesh(*shape.mesh)) meshesByMaterial[&*material].push_back(shape.mesh);
    });
    for (auto& [material, meshes] : meshesByMaterial) Add(meshes);
}

void MergedBatches::Add(std::vector<Ref<Mesh>>& meshes) {
    const auto meshNumberOf = [](const Ref<Mesh>& mesh) { return mesh->gpuMesh->number; };
    std::ranges::sort(meshes, {}, meshNumberOf);
    const auto isSameMesh = [=](const auto& a, const auto& b) { return meshNumberOf(a) == meshNumberOf(b); };
    meshes.erase(std::unique(meshes.begin(), meshes.end(), isSameMesh), meshes.end());
    // Counts different meshes: a wheel used four times is one shape here.
    if (meshes.size() < MIN_SHAPES || meshes.size() > MAX_SHAPES) return;
    size_t vertexCount = 0;
    std::vector<MeshVersion> parts;
    for (const Ref<Mesh>& mesh : meshes) {
        vertexCount += mesh->vertices.size();
        parts.push_back({mesh->gpuMesh->number, mesh->gpuMesh->version});
    }
    if (vertexCount > MAX_VERTICES || std::ranges::find(m_batches, parts, &MergedBatch::parts) != m_batches.end())
        return;
    std::unique_ptr<GpuMesh> mergedMesh = MergeMeshes(meshes);
    // Empties the caller's list, so the merging has to come first.
    m_batches.push_back({std::move(parts), std::move(meshes), std::move(mergedMesh)});
}

void MergedBatches::RemoveDeadBatches() {
    std::erase_if(m_batches, [](const MergedBatch& batch) {
        return !std::ranges::all_of(batch.meshes, &Ref<Mesh>::operator bool);
    });
}

void MergedBatches::RebuildBatches() {
    RemoveDeadBatches();
    // The list is emptied before the loop, otherwise Add could find the old batches in it and
    // append to the list being walked.
    for (MergedBatch& batch : std::exchange(m_batches, {})) {
        for (const Ref<Mesh>& mesh : batch.meshes) UploadMesh(*mesh);
        Add(batch.meshes);
    }
}

// Returns how many shapes of the batch are in `similarItems` exactly once. Repeated shapes already share a draw call.
size_t MergedBatches::FindMatches(const MergedBatch& batch, const std::vector<const Item*>& similarItems,
                                  std::vector<const Item*>* matchingItems) {
    size_t count = 0, at = 0;
    for (const MeshVersion& part : batch.parts) {
        while (at < similarItems.size() && similarItems[at]->mesh->number < part.meshNumber) ++at;
        // With parts 4, 7, 9 and items 4, 7, 7, 9 of equal versions, 4 and 9 match and 7 is left
        // out, so the count is 2.
        const bool hasMatch = at < similarItems.size() && similarItems[at]->mesh->number == part.meshNumber &&
                              similarItems[at]->mesh->version == part.version &&
                              (at + 1 == similarItems.size() || similarItems[at + 1]->mesh->number != part.meshNumber);
        count += hasMatch;
        // Null keeps the place, so that an index in the list remains the bone's number.
        if (matchingItems) matchingItems->push_back(hasMatch ? similarItems[at] : nullptr);
    }
    return count;
}

const GpuMesh* MergedBatches::TakeBatch(std::vector<const Item*>& similarItems) {
    if (similarItems.size() < MIN_SHAPES) return nullptr;
    const MergedBatch* bestBatch = nullptr;
    // A batch must beat this, so it needs at least three matches. On a tie the earlier batch
    // stays.
    size_t bestCount = MIN_SHAPES - 1;
    for (const MergedBatch& batch : m_batches)
        if (const size_t count = batch.parts.size() > bestCount ? FindMatches(batch, similarItems, nullptr) : 0;
            count > bestCount)
            bestBatch = &batch, bestCount = count;
    if (!bestBatch) return nullptr;
    shapes.clear();
    FindMatches(*bestBatch, similarItems, &shapes);
    std::erase_if(similarItems, [&](const Item* item) { return std::ranges::find(shapes, item) != shapes.end(); });
    // The batch keeps ownership, so the pointer is valid until the batch is removed.
    return bestBatch->mesh.get();
}
