// A vehicle consists of many shapes with the same material. When its model is loaded, they are merged into one mesh on
// the card that has a bone for each shape, to save draw calls. Shapes that the batch shouldn't draw get a zero matrix.
#pragma once
#include "render/painter.h"

class MergedBatches {
public:
    using Item = ShapePainter::Item;
    void MergeShapesOf(const Object& model);
    void RemoveDeadBatches();  // removes batches with a destroyed mesh
    void RebuildBatches();     // rebuilds all batches after the context was lost

    // Finds the merged batch with the most shapes of `similarItems`, and moves these to `shapes`. `similarItems` have
    // the same material and are sorted by mesh. Returns null if no batch has at least three of them.
    const GpuMesh* TakeBatch(std::vector<const Item*>& similarItems);
    std::vector<const Item*> shapes;  // result of TakeBatch: one shape per bone; null if the batch shouldn't draw it

private:
    struct MeshVersion {
        unsigned meshNumber;
        int version;
        auto operator<=>(const MeshVersion&) const = default;
    };
    struct MergedBatch {
        std::vector<MeshVersion> parts;  // sorted by mesh
        std::vector<Ref<Mesh>> meshes;   // if one is destroyed, RemoveDeadBatches removes the batch
        std::unique_ptr<GpuMesh> mesh;
    };
    void Add(std::vector<Ref<Mesh>>& meshes);
    static size_t FindMatches(const MergedBatch& batch, const std::vector<const Item*>& similarItems,
                              std::vector<const Item*>* matchingItems);
    std::vector<MergedBatch> m_batches;
};
