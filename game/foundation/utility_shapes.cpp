/*
 * Tests what a camera sees, merges the boxes of renderers or colliders, and builds pictures,
 * meshes and lines at run time. The merging goes through Widen(), which carries a box and a flag
 * from part to part and, by way of GetBoundWithChildren(), from object to object. The preview and
 * the curves put temporary objects into the scene. These must last until the frame is drawn, so
 * they are released with DestroyAfter(0) and not at once.
 */
#include "game/foundation/utility_shapes.h"

#include <algorithm>
#include <glm/gtc/constants.hpp>

#include "core/flag.h"

namespace Utility {

// -- visibility

bool Get3DPostoWorldPoint2(const Ref<Camera>& camera, Vector3 position, Vector3& viewport) {
    viewport = camera->WorldToViewport(position);
    // The edges count as on the screen: x = 1 passes, while x = 1.2 or a negative depth returns
    // true.
    return viewport.x < 0 || viewport.x > 1 || viewport.y < 0 || viewport.y > 1 || viewport.z < 0;
}

bool Inside(const Ref<Camera>& camera, Vector3 point, float radius) {
    return Inside(camera, Bounds{point, Vector3(radius)});
}
bool Inside(const Ref<Camera>& camera, const Ref<Renderer>& renderer) {
    return Inside(camera, renderer->WorldBounds());
}
bool Inside(const Ref<Camera>& camera, const Bounds& bounds) { return camera->Sees(bounds); }

// -- bounds

static void Widen(Bounds& bounds, bool& hasBounds, const Bounds& addedBounds) {
    // exchange() returns the old flag and sets it to true. The first box thus replaces the initial
    // one, which would otherwise be merged in as if it were a part.
    if (std::exchange(hasBounds, true))
        bounds.Include(addedBounds);
    else
        bounds = addedBounds;
}

template <class T>
static Bounds BoundsAround(const std::vector<Ref<T>>& parts) {
    Bounds bounds;
    bool hasBounds = false;
    for (const Ref<T>& part : parts)
        if (part) Widen(bounds, hasBounds, part->WorldBounds());
    return bounds;
}

Bounds MakeBounds(const std::vector<Ref<Renderer>>& renderers) { return BoundsAround(renderers); }
Bounds MakeBounds(const std::vector<Ref<Collider>>& colliders) { return BoundsAround(colliders); }
Bounds MakeBounds(const Ref<Object>& object) { return BoundsAround(object->AllBelow<Renderer>()); }
Bounds GetBounds(const Ref<Object>& object) { return BoundsAround(object->AllBelow<MeshRenderer>()); }

Bounds MakeBounds(const std::vector<Ref<Object>>& objects) {
    Bounds bounds;
    bool hasBounds = false;
    for (const Ref<Object>& object : objects) GetBoundWithChildren(object, bounds, hasBounds);
    return bounds;
}

bool GetBoundWithChildren(const Ref<Object>& object, Bounds& bounds, bool& hasBounds) {
    const std::vector<Ref<Renderer>> renderers = object->AllBelow<Renderer>();
    for (const Ref<Renderer>& renderer : renderers) Widen(bounds, hasBounds, renderer->WorldBounds());
    // Tells about this object alone, as `hasBounds` may already be true from an earlier one.
    return !renderers.empty();
}

// -- shapes

Ref<Texture> GetCustomAssetPreview(const Ref<Object>& object) {
    constexpr int PICTURE_SIZE = 64, PREVIEW_LAYER = 21;
    constexpr Vector3 FAR_AWAY(-1000);
    const Ref<Object> copy = object->Copy(FAR_AWAY, object->Rotation());
    Render::ClaimForDrawLists(copy);  // hides it from other cameras
    // The original may be hidden, and only shown renderers are drawn below.
    copy->SetActive(true);
    copy->SetLayerOfTree(PREVIEW_LAYER);
    const Bounds bounds = MakeBounds(copy);
    // The box's diagonal sets the scale of the view. A size of (1, 2, 2) gives 3: the camera
    // stands 3 away from the centre, the box lies between 1.5 and 4.5, and the clip planes at 0.03
    // and 9 enclose it. The minimum of 0.1 keeps the planes apart for an object without size.
    const float distance = std::max(length(bounds.size), 0.1f);

    const Ref<Camera> camera = Object::Create("render camera")->Add<Camera>();
    camera->isClaimed = true;
    camera->background = {0.8f, 0.8f, 0.8f, 1};
    camera->nearClip = distance / 100;
    camera->farClip = distance * 3;
    camera->Host()->SetPosition(bounds.center + normalize(Vector3(1, 0.6f, -1)) * distance);
    camera->Host()->LookAt(bounds.center);

    const Ref<Texture> preview = Own(std::make_unique<Texture>(PICTURE_SIZE, PICTURE_SIZE));
    DrawCall drawCall;
    drawCall.renderers = copy->AllBelow<Renderer>(ONLY_SHOWN);
    Render::Draw(camera, {drawCall}, preview);
    copy->DestroyAfter(0);
    camera->Host()->DestroyAfter(0);
    return preview;
}

std::unique_ptr<Mesh> MakeMeshDisk(float radius, int32_t radiusTiles, int32_t tilesAround) {
    auto mesh = std::make_unique<Mesh>();
    const float angleStep = glm::two_pi<float>() / float(tilesAround), ringWidth = radius / float(radiusTiles);
    const auto pointAt = [&](int ring, float angle) {
        return Vector3(ringWidth * float(ring) * std::cos(angle), ringWidth * float(ring) * std::sin(angle), 0);
    };
    // Adds 6 vertices per tile, so 8 sectors with 2 rings give 96. In the innermost ring the two
    // points at radius 0 coincide, and the tile's first triangle has no area.
    for (int sector = 0; sector < tilesAround; ++sector) {
        const float a = angleStep * float(sector), b = a + angleStep;
        // Both triangles of a tile run clockwise as seen from +z. Keep them alike, because the
        // normals follow from this order.
        for (int ring = 0; ring < radiusTiles; ++ring)
            for (const Vector3& corner : {pointAt(ring, a), pointAt(ring, b), pointAt(ring + 1, a),  //
                                          pointAt(ring, b), pointAt(ring + 1, b), pointAt(ring + 1, a)})
                mesh->vertices.push_back(corner);
    }
    for (uint32_t i = 0; i < mesh->vertices.size(); ++i) mesh->triangles.push_back(i);
    mesh->uv.resize(mesh->vertices.size());
    mesh->RecalculateNormals();
    mesh->Changed();
    return mesh;
}

// -- curves

template <class Curve>
static void DrawCurve(Curve& curve, Vector3 start, Vector3 pos) {
    constexpr int SEGMENT_COUNT = 60;
    const Ref<LineRenderer> line = Object::Create("gizmo")->Add<LineRenderer>();
    const auto material = Own(std::make_unique<Material>());
    material->shader = "Solid";
    line->materials = {material};
    line->isWorldSpace = true;
    line->points = {start + pos};
    // The start is point 0; the others lie at t = 1/60 to 59/60 and are shifted by `pos` like the
    // start.
    for (int i = 1; i < SEGMENT_COUNT; ++i) line->points.push_back(curve.GetVec3(float(i) / SEGMENT_COUNT) + pos);
    // Needs the finished points, since the width is 1/50 of their box's diagonal: 10 gives 0.2.
    line->startWidth = line->endWidth = length(line->WorldBounds().size) / 50;
    line->Host()->DestroyAfter(0);
}

void OnDrawGizmos(Bezier3 curve, Vector3 pos) { DrawCurve(curve, curve.m_vStart, pos); }
void OnDrawGizmos(const Bezier4& curve) { DrawCurve(curve, curve.m_vStart, {}); }

}  // namespace Utility
