#include "game/devtools/gizmo_shape.h"

#include "render/render.h"
#include "world/object.h"

static constexpr uint32_t BOX_FACES[][3] = {{4, 0, 2}, {2, 6, 4}, {1, 5, 7}, {7, 3, 1}, {0, 1, 3}, {3, 2, 0},
                                            {6, 7, 5}, {5, 4, 6}, {6, 2, 3}, {3, 7, 6}, {5, 1, 0}, {0, 4, 5}};

GizmoShape::Corners GizmoShape::BoxCorners(Vector3 center, Vector3 size) {
    Corners corners;
    for (uint32_t i = 0; i < corners.size(); ++i)
        corners[i] = center + size / 2.f * Vector3(i & 2 ? 1 : -1, i & 4 ? -1 : 1, i & 1 ? 1 : -1);
    return corners;
}

GizmoShape::GizmoShape(const Matrix4& toWorld, GizmoParts parts)
    : m_toWorld(toWorld), m_parts(parts), m_mesh(std::make_unique<Mesh>()) {}
GizmoShape::~GizmoShape() = default;

// Faces share no vertices, so that each one is lit evenly.
void GizmoShape::Add(Vector3 a, Vector3 b, Vector3 c) {
    for (const Vector3& corner : {a, b, c}) {
        m_mesh->triangles.push_back(uint32_t(m_mesh->vertices.size()));
        m_mesh->vertices.push_back(corner);
    }
}

static Vector3 TransformPoint(const Matrix4& toWorld, Vector3 point) { return Vector3(toWorld * Vector4(point, 1)); }

void GizmoShape::AddFace(Vector3 a, Vector3 b, Vector3 c) {
    if (m_parts.isFill) Add(TransformPoint(m_toWorld, a), TransformPoint(m_toWorld, b), TransformPoint(m_toWorld, c));
}

// Adds a thin bar that looks equally thick at any distance.
void GizmoShape::AddLine(Vector3 from, Vector3 to) {
    if (!m_parts.isLine) return;
    constexpr float THICKNESS = 0.0025f;  // per unit of distance from the camera
    const Ref<Camera> camera = Camera::Main();
    const Vector3 ends[] = {TransformPoint(m_toWorld, from), TransformPoint(m_toWorld, to)};
    const Quaternion rotation = LookRotation(ends[1] - ends[0]);
    Corners bar = BoxCorners({}, {1, 1, 0});
    for (size_t i = 0; i < bar.size(); ++i) {
        const Vector3& end = ends[i & 1];
        bar[i] = end + rotation * bar[i] * THICKNESS * (camera ? distance(camera->Host()->Position(), end) : 10);
    }
    for (const auto& [a, b, c] : BOX_FACES) Add(bar[a], bar[b], bar[c]);
}

void GizmoShape::AddBox(const Corners& corners) {
    for (const auto& [a, b, c] : BOX_FACES) AddFace(corners[a], corners[b], corners[c]);
    for (size_t from = 0; from < corners.size(); ++from)
        for (const size_t cornerBit : {1u, 2u, 4u})
            if (!(from & cornerBit)) AddLine(corners[from], corners[from | cornerBit]);
}

void GizmoShape::Draw(Color color) {
    if (m_mesh->vertices.empty()) return;
    m_mesh->RecalculateNormals();
    m_mesh->Changed();
    const auto material = Own(std::make_unique<Material>());
    material->shader = "Transparent/ObjectAlpah";
    material->values.Set("_Color", color);
    const Ref<MeshRenderer> renderer = Object::Create("gizmo")->Add<MeshRenderer>();
    renderer->materials = {material};
    renderer->mesh = Own(std::move(m_mesh));
    renderer->Host()->DestroyAfter(0);
    m_mesh = std::make_unique<Mesh>();
}
