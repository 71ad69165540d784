#include "game/devtools/gizmos.h"

#include <algorithm>

#include "world/mesh.h"
#include "world/object.h"
#include "world/screen.h"

COMPONENT(FrustumGizmos, Component)
COMPONENT(ColliderGizmos, Component)
COMPONENT(GizmoCube, Component)
COMPONENT(CurveGizmo, Component)

static Matrix4 MakeMatrix(Vector3 position, Quaternion rotation, Vector3 scale) {
    return glm::scale(glm::translate(Matrix4(1), position) * glm::mat4_cast(rotation), scale);
}

// -- a camera's view

void FrustumGizmos::OnLateFrame() {
    if (!m_camera) m_camera = Host()->Below<Camera>();
    if (!m_camera) return;
    const Vector3 start = Host()->Position() + Host()->Forward() * m_camera->nearClip;
    GizmoShape shape(MakeMatrix(start, Host()->Rotation(), Vector3(1)), {.isLine = isLine, .isFill = isFill});
    shape.AddBox(CalcurationFrustum());
    shape.Draw(color);
}

GizmoShape::Corners FrustumGizmos::CalcurationFrustum() const {
    const Camera& camera = *m_camera;
    const float aspect = camera.aspect > 0 ? camera.aspect : float(Screen::Width()) / float(Screen::Height());
    const float nearClip = camera.nearClip, farClip = camera.farClip;
    if (camera.isOrthographic) {
        const float height = 2 * camera.orthographicSize;
        return GizmoShape::BoxCorners({0, 0, (farClip + nearClip) / 2}, {height * aspect, height, farClip - nearClip});
    }
    GizmoShape::Corners corners = GizmoShape::BoxCorners({}, Vector3(2));
    for (Vector3& corner : corners) {
        const float depth = corner.z > 0 ? farClip : nearClip;
        const float halfHeight = std::tan(glm::radians(camera.fieldOfView / 2)) * depth;
        corner = {corner.x * halfHeight * aspect, corner.y * halfHeight, depth};
    }
    return corners;
}

// -- colliders

void ColliderGizmos::OnLateFrame() {
    const bool isResting = rigidBody && rigidBody->velocity == Vector3(0) && rigidBody->angularVelocity == Vector3(0);
    const float brightness = isResting ? 0.5f : 1;
    Visualize(Host()->Get<Collider>(), {color.r * brightness, color.g * brightness, color.b * brightness, color.a},
              isLine, isFill);
}

static void AddBall(GizmoShape& shape, const SphereCollider& ball) {
    constexpr int SECTORS = 24, RINGS = SECTORS / 2;
    const auto pointAt = [&](int sector, int ring) {
        const float yaw = glm::two_pi<float>() * float(sector) / SECTORS;
        const float polar = glm::pi<float>() * float(ring) / RINGS;
        const Vector3 direction(std::sin(polar) * std::cos(yaw), std::cos(polar), std::sin(polar) * std::sin(yaw));
        return ball.center + direction * ball.radius;
    };
    for (int sector = 0; sector < SECTORS; ++sector) {
        for (int ring = 0; ring < RINGS; ++ring) {
            const Vector3 a = pointAt(sector, ring), b = pointAt(sector + 1, ring), c = pointAt(sector, ring + 1);
            shape.AddFace(a, b, c);
            shape.AddFace(b, pointAt(sector + 1, ring + 1), c);
        }
        shape.AddLine(pointAt(sector, RINGS / 2), pointAt(sector + 1, RINGS / 2));  // these lines form three circles
        shape.AddLine(pointAt(0, sector), pointAt(0, sector + 1));
        shape.AddLine(pointAt(SECTORS / 4, sector), pointAt(SECTORS / 4, sector + 1));
    }
}

static void AddMesh(GizmoShape& shape, const Mesh& mesh) {
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        const auto vertexAt = [&](size_t corner) { return mesh.vertices.at(mesh.triangles[i + corner % 3]); };
        shape.AddFace(vertexAt(0), vertexAt(1), vertexAt(2));
        for (size_t side = 0; side < 3; ++side) shape.AddLine(vertexAt(side), vertexAt(side + 1));
    }
}

void ColliderGizmos::Visualize(const Ref<Collider>& collider, Color color, bool isLine, bool isFill) {
    if (!collider) return;
    const Object& object = *collider->Host();
    const auto ball = collider.As<SphereCollider>();
    Vector3 scale = object.WorldScale();
    if (ball) scale = Vector3(std::max({scale.x, scale.y, scale.z}));
    GizmoShape shape(MakeMatrix(object.Position(), object.Rotation(), scale), {.isLine = isLine, .isFill = isFill});
    if (ball) AddBall(shape, *ball);
    if (const auto box = collider.As<BoxCollider>()) shape.AddBox(GizmoShape::BoxCorners(box->center, box->size));
    if (const auto model = collider.As<MeshCollider>(); model && model->mesh) AddMesh(shape, *model->mesh);
    shape.Draw(color);
}

// -- markers

void GizmoCube::OnLateFrame() {
    GizmoShape shape(glm::translate(Matrix4(1), Host()->Position()), {.isLine = false});
    shape.AddBox(GizmoShape::BoxCorners({}, Vector3(size)));
    shape.Draw(color);
}

void CurveGizmo::OnFrame() {
    if (endPoint) bezier3.Set(vStartPos, Host()->Position(), endPoint->Position());
}
