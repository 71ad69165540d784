// The shapes that models consist of: few faces, hard edges, plain colours.
#pragma once
#include <string>
#include <vector>

#include "core/maths.h"
#include "tools/builder/palette.h"
#include "world/mesh.h"
#include "world/notation.h"

namespace Content {

struct Face {
    std::array<Vector3, 3> vertices;  // clockwise from the front
    Vector3 normal;                   // the same for all triangles of a flat side
    std::array<Color, 3> colors;      // per vertex
};
using Solid = std::vector<Face>;

enum class EMirror { none, x, y, z };
NAMES(EMirror, none, x, y, z)

struct ShapeLine {  // the fields of all shapes; an Extrude with width=0 is a flat face without a back
    Color color;
    Color fade{0, 0, 0, -1};    // the unrotated shape's color at the top or, if flat, in the middle; default: `color`
    std::vector<Color> colors;  // replaces `color`, `fade` and shading: each copy made by `around` uses one of these
    Vector3 position, angles, scale{1, 1, 1};
    EMirror mirror = EMirror::none;  // adds a mirrored copy
    int around = 1;                  // number of copies in a circle about the object's y axis
    float uneven = 0;                // range of the copies' random offsets, as a share of the distance between them
    bool isOpen = false;             // Cylinder, Lathe: without end caps
    bool isShaded = true;            // some faces are darker, such as lower ones; false: the plain colour
    Vector3 size{1, 1, 1};           // Box, Wedge
    Vector2 taper{1, 1};             // factors for a Box's top (x, z), or a Cylinder's far end (x)
    float radius = 1, width = 1, bevel = 0;
    int sides = 8;
    std::vector<Vector2> outline;
    FIELDS(color, fade, colors, position, angles, scale, mirror, around, uneven, isOpen, isShaded, size, taper, radius,
           width, bevel, sides, outline)
};

bool IsShape(const std::string& name);
Solid MakeShape(const std::string& name, const ShapeLine& line, const Palette& palette);  // throws ParseError
void Append(Mesh& mesh, const Solid& solid, int bone = -1);                               // three vertices per face

}  // namespace Content
