// A vehicle is a dozen shapes that share a material. When its model is read, they also become one mesh on the card,
// whose bones are the shapes' matrices, and take one call instead of a dozen. A shape that has come off has a zero one.
#pragma once
#include "render/painter.h"

class MergedBatches {
public:
    using Item = ShapePainter::Item;
    void Learn(const Object& model);
    void Forget();  // those of which a mesh is gone
    void Renew();   // the card has lost them

    // Takes the shapes of one merged batch out of what is drawn alike, in the order of their meshes. Null: there is
    // no such batch.
    const MeshOnCard* Take(std::vector<const Item*>& alike);
    std::vector<const Item*> taken;  // a bone each; null: the shape isn't drawn

private:
    struct Part {
        unsigned mesh;
        int version;
        auto operator<=>(const Part&) const = default;
    };
    struct MergedBatch {
        std::vector<Part> parts;        // in the order of their meshes
        std::vector<Ref<Mesh>> meshes;  // some may outlive the others
        std::unique_ptr<MeshOnCard> mesh;
    };
    void Add(std::vector<Ref<Mesh>>& meshes);
    static size_t Match(const MergedBatch& batch, const std::vector<const Item*>& alike,
                        std::vector<const Item*>* found);
    std::vector<MergedBatch> m_all;
};
