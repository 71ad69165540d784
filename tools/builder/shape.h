// The solids of which models are built: few faces, hard edges, one color a face.
#pragma once
#include <string>
#include <vector>

#include "core/maths.h"
#include "tools/builder/palette.h"
#include "world/mesh.h"
#include "world/notation.h"

namespace Content {

struct Face {
    std::array<Vector3, 3> corners;  // clockwise from the front
    Vector3 normal;                  // shared by the triangles of one flat side
    std::array<Color, 3> colors;     // the corners'
};
using Solid = std::vector<Face>;

enum class EMirror { none, x, y, z };
NAMES(EMirror, none, x, y, z)

struct ShapeLine {  // every field that one of the shapes knows; what is flat is seen from one side
    Color color;
    Color fade{0, 0, 0, -1};    // of its upper end or, where it is flat, of its middle; without: color
    std::vector<Color> colors;  // instead: each of those around takes one of these
    Vector3 position, angles, scale{1, 1, 1};
    EMirror mirror = EMirror::none;  // also stands on the other side
    int around = 1;                  // so many of it, in a circle about the object's y axis
    float uneven = 0;                // by which share of a step each of those stands aside
    bool isOpen = false;             // Cylinder, Lathe: without the discs at its ends
    bool isShaded = true;            // lit, and darker where it looks down or back; else the plain color
    Vector3 size{1, 1, 1};           // Box, Wedge
    Vector2 taper{1, 1};             // Box: the top's size in x and z; Cylinder: the far end's radius (x)
    float radius = 1, width = 1, bevel = 0;
    int sides = 8;
    std::vector<Vector2> outline;
    FIELDS(color, fade, colors, position, angles, scale, mirror, around, uneven, isOpen, isShaded, size, taper, radius,
           width, bevel, sides, outline)
};

bool IsShape(const std::string& name);
Solid MakeShape(const std::string& name, const ShapeLine& line, const Palette& palette);  // throws ParseError
void Append(Mesh& mesh, const Solid& solid, int bone = -1);                               // three corners a face

}  // namespace Content
