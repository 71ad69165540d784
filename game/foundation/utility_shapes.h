// What a camera sees, how far objects reach, and shapes made at run time.
#pragma once
#include <memory>
#include <vector>

#include "game/rules/curves.h"
#include "physics/physics.h"
#include "render/render.h"
#include "world/camera.h"
#include "world/object.h"

namespace Utility {

// True when it is off the screen, or behind. `viewport`: 0 to 1 from the bottom left, and the depth.
bool Get3DPostoWorldPoint2(const Ref<Camera>& camera, Vector3 position, Vector3& viewport);
// Whether any of it can be seen; of a point: of a cube about it with edges as long as `radius`.
bool Inside(const Ref<Camera>& camera, Vector3 point, float radius);
bool Inside(const Ref<Camera>& camera, const Ref<Renderer>& renderer);
bool Inside(const Ref<Camera>& camera, const Bounds& bounds);

// The smallest box about all of them, hidden ones included; empty when there are none.
Bounds MakeBounds(const std::vector<Ref<Renderer>>& renderers);
Bounds MakeBounds(const std::vector<Ref<Collider>>& colliders);
Bounds MakeBounds(const Ref<Object>& object);
Bounds MakeBounds(const std::vector<Ref<Object>>& objects);
Bounds GetBounds(const Ref<Object>& object);  // of the meshes alone
// Widens the box, or begins it while `isStarted` is false. False: nothing to see there.
bool GetBoundWithChildren(const Ref<Object>& object, Bounds& bounds, bool& isStarted);

Ref<Texture> GetCustomAssetPreview(const Ref<Object>& object);  // 64 x 64; there once this frame is drawn

// Flat, in x and y about the origin; rings and sectors of equal size, every corner a vertex of its own.
std::unique_ptr<Mesh> MakeMeshDisk(float radius, int32_t radiusTiles, int32_t tilesAround);

// For developers: the curve as a white line, for this frame.
void OnDrawGizmos(Bezier3 curve, Vector3 pos);
void OnDrawGizmos(const Bezier4& curve);

}  // namespace Utility
