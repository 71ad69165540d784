// A vehicle is a dozen shapes that share a material and stay together. Such a set becomes one mesh on the card, whose
// bones are the shapes' places, and takes one call in place of a dozen.
#pragma once
#include "render/painter.h"

class Piles {
public:
    using Items = std::span<const ShapePainter::Item>;
    // The set's mesh, or null while it is drawn piece by piece: too large, too much alike, or not yet seen for a while.
    const MeshOnCard* Find(Items items);
    void NextFrame() { ++m_frame; }

private:
    struct Pile {
        std::uint64_t key = 0;
        int lastFrame = -1, seen = 0;  // frames in a row
        std::unique_ptr<MeshOnCard> mesh;
    };
    std::array<Pile, 64> m_all;
    int m_frame = 0;
};
