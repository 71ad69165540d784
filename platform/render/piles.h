// A vehicle is a dozen shapes that share a material. When its model is read, they also become one mesh on the card,
// whose bones are the shapes' places, and take one call in place of a dozen. A shape that has come off has no place.
#pragma once
#include "render/painter.h"

class Piles {
public:
    using Item = ShapePainter::Item;
    void Learn(const Object& model);
    void Forget();  // those of which a mesh is gone

    // Takes the shapes of one pile out of what is drawn alike, in the order of their meshes. None: there is no such
    // pile.
    const MeshOnCard* Take(std::vector<const Item*>& alike);
    std::vector<const Item*> taken;  // a bone each; null: the shape isn't drawn

private:
    struct Part {
        unsigned mesh;
        int version;
        auto operator<=>(const Part&) const = default;
    };
    struct Pile {
        std::vector<Part> parts;        // in the order of their meshes
        std::vector<Ref<Mesh>> meshes;  // some may outlive the others
        std::unique_ptr<MeshOnCard> mesh;
    };
    void Add(std::vector<Ref<Mesh>>& meshes);
    static size_t Match(const Pile& pile, const std::vector<const Item*>& alike, std::vector<const Item*>* found);
    std::vector<Pile> m_all;
};
