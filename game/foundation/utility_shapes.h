// Visibility tests, bounds of objects, and shapes created at run time.
#pragma once
#include <memory>
#include <vector>

#include "game/rules/curves.h"
#include "physics/physics.h"
#include "render/render.h"
#include "world/camera.h"
#include "world/object.h"

namespace Utility {

// True if the position is off the screen or behind the camera. `viewport` receives the depth, and x and y, which are 0
// at the screen's bottom left and 1 at its top right.
bool Get3DPostoWorldPoint2(const Ref<Camera>& camera, Vector3 position, Vector3& viewport);
// True if any part may be in view. A point counts as a cube with edges of length `radius`.
bool Inside(const Ref<Camera>& camera, Vector3 point, float radius);
bool Inside(const Ref<Camera>& camera, const Ref<Renderer>& renderer);
bool Inside(const Ref<Camera>& camera, const Bounds& bounds);

// Returns a box around all these objects, including hidden ones. It is empty if there are none.
Bounds MakeBounds(const std::vector<Ref<Renderer>>& renderers);
Bounds MakeBounds(const std::vector<Ref<Collider>>& colliders);
Bounds MakeBounds(const Ref<Object>& object);
Bounds MakeBounds(const std::vector<Ref<Object>>& objects);
Bounds GetBounds(const Ref<Object>& object);  // only of its MeshRenderers
// Extends `bounds`, or replaces it while `hasBounds` is false. Returns false if the object has no renderers.
bool GetBoundWithChildren(const Ref<Object>& object, Bounds& bounds, bool& hasBounds);

Ref<Texture> GetCustomAssetPreview(const Ref<Object>& object);  // 64 x 64 pixels, empty until this frame is drawn

// A disk around the origin in the x-y plane, divided into equal rings and sectors. Triangles share no vertices.
std::unique_ptr<Mesh> MakeMeshDisk(float radius, int32_t radiusTiles, int32_t tilesAround);

// For developers: draw the curve as a white line in this frame.
void OnDrawGizmos(Bezier3 curve, Vector3 pos);
void OnDrawGizmos(const Bezier4& curve);

}  // namespace Utility
