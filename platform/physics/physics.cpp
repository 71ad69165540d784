/*
 * Implements the components for bodies and colliders outside the simulation step. They join the
 * current Simulation when enabled and leave it when disabled, or do nothing if there is none.
 * Colliders of all shapes describe themselves as Measures, and the bounds and closest points are
 * calculated from the last finite ones.
 */
#include "physics/physics.h"

#include <algorithm>

#include "core/bundle_rules.h"
#include "physics/simulation.h"
#include "world/finite.h"
#include "world/mesh.h"

COMPONENT(Body, Component)
FOR_BUNDLES(Body)
COMPONENT(Collider, Component)
FOR_BUNDLES(Collider)
COMPONENT(BoxCollider, Collider)
COMPONENT(SphereCollider, Collider)
COMPONENT(MeshCollider, Collider)

// -- Body
void Body::AddForce(Vector3 force) {
    // A single NaN would spoil the whole sum, so a bad force is refused and the forces added
    // before it still count.
    if (IsFinite(force))
        m_force += force;
    else
        ReportNotFinite(*this, m_isBadValueLogged);
}
void Body::AddTorque(Vector3 torque) {
    if (IsFinite(torque))
        m_torque += torque;
    else
        ReportNotFinite(*this, m_isBadValueLogged);
}

void Body::Freeze() {
    // Forces already added needn't be cleared here, because Move drops them for kinematic bodies.
    velocity = angularVelocity = {};
    useGravity = detectCollisions = false;
    isKinematic = true;
}

// Move calls this before and after Accelerate, so that neither bad fields nor an overflow reach
// Bullet. Forces and torques are checked when they are added instead.
void Body::KeepFieldsFinite() {
    EnsureFinite(*this, mass, m_finiteValues.mass, m_isBadValueLogged);
    EnsureFinite(*this, drag, m_finiteValues.drag, m_isBadValueLogged);
    EnsureFinite(*this, angularDrag, m_finiteValues.angularDrag, m_isBadValueLogged);
    EnsureFinite(*this, velocity, m_finiteValues.velocity, m_isBadValueLogged);
    EnsureFinite(*this, angularVelocity, m_finiteValues.angularVelocity, m_isBadValueLogged);
}

void Body::OnEnable() {
    if (auto* simulation = Simulation::Current()) simulation->Add(*this);
}
void Body::OnDisable() {
    if (auto* simulation = Simulation::Current()) simulation->Remove(*this);
}
void Body::OnDestroy() {  // disabled bodies still own colliders, but get no OnDisable when they are destroyed
    if (auto* simulation = Simulation::Current()) simulation->AssignBodiesLater();
}

// -- Collider
void Collider::OnEnable() {
    if (auto* simulation = Simulation::Current()) simulation->Add(*this);
}
void Collider::OnDisable() {
    if (auto* simulation = Simulation::Current()) simulation->Remove(*this);
}

Ref<Body> Collider::AttachedBody() const { return Host()->Above<Body>(); }

const Collider::Measures& Collider::FiniteMeasures() const {
    const Measures measures = Measure();
    // m_measures takes over values only if center and size are finite, so callers keep the last
    // usable shape while a field is bad.
    if (measures == m_measures) return m_measures;
    if (IsFinite(measures.center) && IsFinite(measures.size))
        m_measures = measures;
    else
        ReportNotFinite(*this, m_isBadValueLogged);
    return m_measures;
}

Collider::Measures BoxCollider::Measure() const { return {Measures::Box, center, size}; }
Collider::Measures SphereCollider::Measure() const { return {Measures::Sphere, center, Vector3(radius)}; }
Collider::Measures MeshCollider::Measure() const {
    if (!mesh) return {};
    // The version makes a mesh that was changed in place compare as different. Center and size
    // stay unset, since the vertices already hold the shape.
    return {Measures::Mesh, {}, {}, mesh.m_block, mesh->version, isConvex};
}

Bounds Collider::WorldBounds() const {
    const Object& host = *Host();
    const Measures& measures = FiniteMeasures();
    if (measures.kind == Measures::Box) return TransformBounds({measures.center, abs(measures.size)}, host.Matrix());
    if (measures.kind == Measures::Sphere) {
        // A sphere stays a sphere under uneven scale and follows the largest axis: a radius of 0.5
        // at scale (1, 3, 2) gives bounds with sides of 3.
        const Vector3 scale = abs(host.WorldScale());
        return {host.ToWorld(measures.center),
                Vector3(2 * std::abs(measures.size.x) * std::max({scale.x, scale.y, scale.z}))};
    }
    Bounds bounds{host.Position(), {}};
    if (measures.kind != Measures::Mesh) return bounds;
    // The first finite vertex replaces the initial box, which would otherwise add the object's
    // position. If there is none, that empty box is returned.
    bool areBoundsEmpty = true;
    for (const Vector3& vertex : static_cast<const MeshCollider*>(this)->mesh->vertices) {
        const Vector3 at = host.ToWorld(vertex);
        if (!IsFinite(at)) continue;
        std::exchange(areBoundsEmpty, false) ? void(bounds = {at, {}}) : bounds.Include(at);
    }
    return bounds;
}

Vector3 Collider::ClosestPoint(Vector3 to) const {
    const Measures& measures = FiniteMeasures();
    if (!IsFinite(to)) return Host()->Position();
    if (measures.kind == Measures::Mesh) return ClosestPointOnMesh(static_cast<const MeshCollider&>(*this), to);
    const Vector3 center = Host()->ToWorld(measures.center), scale = abs(Host()->WorldScale()), offset = to - center;
    if (measures.kind == Measures::Sphere) {
        const float radius = std::abs(measures.size.x) * std::max({scale.x, scale.y, scale.z});
        // The first case also covers a point at the center, where the offset has no direction. For
        // a radius of 2, a point 6 units away along x gives one 2 units away.
        return length(offset) <= radius ? to : center + Normalized(offset) * radius;
    }
    const Quaternion rotation = Host()->Rotation();
    // Turns the offset into the box's axes, where clamping each coordinate finds the nearest
    // point. The scale is part of halfSize, so it isn't removed from the offset.
    const Vector3 localOffset = conjugate(rotation) * offset, halfSize = abs(measures.size) * scale * 0.5f;
    const Vector3 nearestOffset = clamp(localOffset, -halfSize, halfSize);
    // An unchanged offset means that the point is inside, and returning `to` itself avoids
    // rounding errors. With a half size of (1, 1, 1), the offset (3, 0.5, 0) becomes (1, 0.5, 0).
    return nearestOffset == localOffset ? to : center + rotation * nearestOffset;
}
