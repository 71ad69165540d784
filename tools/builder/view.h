// Draws models without a graphics card: for items' pictures, and to inspect a model.
#pragma once
#include "tools/builder/picture.h"
#include "tools/builder/resources.h"
#include "tools/builder/shape.h"
#include "tools/builder/tree.h"

namespace Content {

struct Pose {  // a moment of a clip
    std::string clip;
    float time = 0;
};
// The visible triangles of a template's meshes and skins, relative to its root object's position.
Solid FacesOf(const std::string& model, const SearchPath& path, const Pose& pose = {});

struct ViewOptions {
    Vector3 angles;  // camera angles: (0, 180, 0) shows the side facing +z
    int width = 128, height = 128;
    float margin = 0;   // empty border in pixels, including the outline
    float outline = 0;  // width in pixels
    Color outlineColor{0, 0, 0, 1};
    bool isLit = false;  // false: the faces' plain colours
    Bounds frame;        // the area to show; empty: the whole model
};
Picture DrawView(const Solid& solid, const ViewOptions& options);
Picture DrawFourSides(const Solid& solid, int size);  // views from +z, -x, above and diagonally
// Six moments of each clip of the model's first ClipPlayer, next to each other.
Picture DrawAllClips(const std::string& model, const SearchPath& path, int size);

}  // namespace Content
