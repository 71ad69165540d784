#include "game/foundation/utility_shapes.h"

#include <algorithm>
#include <glm/gtc/constants.hpp>

#include "core/flag.h"

namespace Utility {

// -- visibility

bool Get3DPostoWorldPoint2(const Ref<Camera>& camera, Vector3 position, Vector3& viewport) {
    viewport = camera->WorldToViewport(position);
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

static void Widen(Bounds& bounds, bool& isStarted, const Bounds& other) {
    if (std::exchange(isStarted, true))
        bounds.Include(other);
    else
        bounds = other;
}

template <class T>
static Bounds Around(const std::vector<Ref<T>>& all) {
    Bounds bounds;
    bool isStarted = false;
    for (const Ref<T>& part : all)
        if (part) Widen(bounds, isStarted, part->WorldBounds());
    return bounds;
}

Bounds MakeBounds(const std::vector<Ref<Renderer>>& renderers) { return Around(renderers); }
Bounds MakeBounds(const std::vector<Ref<Collider>>& colliders) { return Around(colliders); }
Bounds MakeBounds(const Ref<Object>& object) { return Around(object->AllBelow<Renderer>()); }
Bounds GetBounds(const Ref<Object>& object) { return Around(object->AllBelow<MeshRenderer>()); }

Bounds MakeBounds(const std::vector<Ref<Object>>& objects) {
    Bounds bounds;
    bool isStarted = false;
    for (const Ref<Object>& object : objects) GetBoundWithChildren(object, bounds, isStarted);
    return bounds;
}

bool GetBoundWithChildren(const Ref<Object>& object, Bounds& bounds, bool& isStarted) {
    const std::vector<Ref<Renderer>> all = object->AllBelow<Renderer>();
    for (const Ref<Renderer>& renderer : all) Widen(bounds, isStarted, renderer->WorldBounds());
    return !all.empty();
}

// -- shapes

Ref<Texture> GetCustomAssetPreview(const Ref<Object>& object) {
    constexpr int SIZE = 64, LAYER = 21;
    constexpr Vector3 FAR_AWAY(-1000);
    const Ref<Object> copy = object->Copy(FAR_AWAY, object->Rotation());
    Render::Claim(copy);  // hides it from other cameras
    copy->SetActive(true);
    copy->SetLayers(LAYER);
    const Bounds bounds = MakeBounds(copy);
    const float reach = std::max(length(bounds.size), 0.1f);

    const Ref<Camera> camera = Object::Create("render camera")->Add<Camera>();
    camera->isClaimed = true;
    camera->background = {0.8f, 0.8f, 0.8f, 1};
    camera->nearClip = reach / 100;
    camera->farClip = reach * 3;
    camera->Host()->SetPosition(bounds.center + normalize(Vector3(1, 0.6f, -1)) * reach);
    camera->Host()->LookAt(bounds.center);

    const Ref<Texture> preview = Own(std::make_unique<Texture>(SIZE, SIZE));
    DrawCall all;
    all.renderers = copy->AllBelow<Renderer>(ONLY_SHOWN);
    Render::Draw(camera, {all}, preview);
    copy->DestroyAfter(0);
    camera->Host()->DestroyAfter(0);
    return preview;
}

std::unique_ptr<Mesh> MakeMeshDisk(float radius, int32_t radiusTiles, int32_t tilesAround) {
    auto mesh = std::make_unique<Mesh>();
    const float step = glm::two_pi<float>() / float(tilesAround), scale = radius / float(radiusTiles);
    const auto at = [&](int ring, float angle) {
        return Vector3(scale * float(ring) * std::cos(angle), scale * float(ring) * std::sin(angle), 0);
    };
    for (int sector = 0; sector < tilesAround; ++sector) {
        const float a = step * float(sector), b = a + step;
        for (int ring = 0; ring < radiusTiles; ++ring)
            for (const Vector3& corner : {at(ring, a), at(ring, b), at(ring + 1, a),  //
                                          at(ring, b), at(ring + 1, b), at(ring + 1, a)})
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
    constexpr int PIECES = 60;
    const Ref<LineRenderer> line = Object::Create("gizmo")->Add<LineRenderer>();
    const auto material = Own(std::make_unique<Material>());
    material->shader = "Solid";
    line->materials = {material};
    line->isWorldSpace = true;
    line->points = {start + pos};
    for (int i = 1; i < PIECES; ++i) line->points.push_back(curve.GetVec3(float(i) / PIECES) + pos);
    line->startWidth = line->endWidth = length(line->WorldBounds().size) / 50;
    line->Host()->DestroyAfter(0);
}

void OnDrawGizmos(Bezier3 curve, Vector3 pos) { DrawCurve(curve, curve.m_vStart, pos); }
void OnDrawGizmos(const Bezier4& curve) { DrawCurve(curve, curve.m_vStart, {}); }

}  // namespace Utility
