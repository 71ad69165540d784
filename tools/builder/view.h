// Models seen without a graphics card: for the items' pictures, and to look at while building.
#pragma once
#include "tools/builder/picture.h"
#include "tools/builder/resources.h"
#include "tools/builder/shape.h"
#include "tools/builder/tree.h"

namespace Content {

struct Pose {  // of a clip, at one moment
    std::string clip;
    float time = 0;
};
// All triangles of a template's meshes and skins, in the space of its top object.
Solid Gather(const std::string& model, const SearchPath& shelf, const Pose& pose = {});

struct Sight {
    Vector3 angles;  // of the looking eye: (0, 180, 0) sees the side toward +z
    int width = 128, height = 128;
    float margin = 0;   // pixels left free, the outline included
    float outline = 0;  // of ink, in pixels
    Color ink{0, 0, 0, 1};
    bool isLit = false;  // else the faces' plain colors
    Bounds frame;        // what fills the picture; empty: the model
};
Picture Project(const Solid& solid, const Sight& sight);
Picture FourSides(const Solid& solid, int size);  // as seen from the own side, ahead, above and at a slant
// Six moments of each clip that the model's first player knows, side by side.
Picture AllClips(const std::string& model, const SearchPath& shelf, int size);

}  // namespace Content
