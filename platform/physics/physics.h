// Rigid bodies, colliders with trigger events, casts and overlap queries.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string_view>
#include <vector>

#include "core/maths.h"
#include "world/component.h"

class Mesh;
class Simulation;
class World;

class Body : public Component {
public:
    float mass = 1, drag = 0, angularDrag = 0.05f;  // drag: share of the speed lost in a second, 0 to 1
    bool useGravity = true, isKinematic = false, detectCollisions = true;
    Vector3 velocity, angularVelocity;  // units and radians per second
    void AddForce(Vector3 force);       // acts during the next step only
    void AddTorque(Vector3 torque);
    void Freeze();  // removes speed, gravity and collisions; makes it kinematic
    FIELDS(mass, drag, angularDrag, useGravity, isKinematic, detectCollisions)

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    friend class Simulation;
    struct FieldValues {
        float mass = 1, drag = 0, angularDrag = 0.05f;
        Vector3 velocity, angularVelocity;
    };
    void KeepFieldsFinite();
    FieldValues m_finiteValues;  // the fields' last finite values
    bool m_isBadValueLogged = false;
    Vector3 m_force, m_torque;  // sums for the next step
    struct Mover* m_mover = nullptr;
};

// Belongs to the nearest body on its object or above it. Without a body it is scenery.
class Collider : public Component {
public:
    bool isTrigger = false;
    Ref<Body> AttachedBody() const;
    Bounds WorldBounds() const;              // exact, also on hidden objects
    Vector3 ClosestPoint(Vector3 to) const;  // `to` itself if it is inside a convex collider
    FIELDS(isTrigger)

    struct Measures {
        enum EShape { Nothing, Box, Sphere, Mesh } kind = Nothing;
        Vector3 center, size;        // a sphere's radius is size.x
        const void* mesh = nullptr;  // identifies the mesh
        int version = 0;             // the mesh's version
        bool isConvex = true;
        bool operator==(const Measures&) const = default;
    };
    const Measures& FiniteMeasures() const;  // the current measures, or the last finite ones

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Simulation;
    virtual Measures Measure() const { return {}; }
    mutable Measures m_measures;
    mutable bool m_isBadValueLogged = false;
    int m_index = -1;  // index in Simulation::m_colliders; -1 while disabled
};
class BoxCollider : public Collider {
public:
    Vector3 center, size{1, 1, 1};
    FIELDS(center, size)
private:
    Measures Measure() const override;
};
class SphereCollider : public Collider {
public:
    Vector3 center;
    float radius = 0.5f;
    FIELDS(center, radius)
private:
    Measures Measure() const override;
};
class MeshCollider : public Collider {
public:
    Ref<Mesh> mesh;
    bool isConvex = true;
    FIELDS(mesh, isConvex)
private:
    Measures Measure() const override;
};

// Base of components that are notified when colliders touch. They must be on a collider's object, or on the object of
// its body. Both sides of a pair are notified with the other's collider. Disabled components receive nothing.
class CollisionListener {
public:
    virtual ~CollisionListener() = default;
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}
    virtual void OnContact(Collider&) {}  // two solid colliders begin to touch, one of them on a non-kinematic body
};

using LayerMask = std::uint32_t;  // bit n stands for layer n; templates write the mask as a number
namespace Layers {
int Find(std::string_view name);  // -1 if unknown
LayerMask Mask(std::initializer_list<std::string_view> names);
LayerMask TouchedBy(int layer);  // the layers that `layer` can touch
LayerMask Castable();            // the layers that casts hit by default
}  // namespace Layers

class Probe {  // the shape of a cast or an overlap query
public:
    static Probe Point(Vector3 at) { return {EShape::Point, at, {}, {1, 0, 0, 0}}; }
    static Probe Sphere(Vector3 at, float radius) { return {EShape::Sphere, at, {radius, 0, 0}, {1, 0, 0, 0}}; }
    static Probe Box(Vector3 at, Vector3 halfSize, Quaternion rotation = {1, 0, 0, 0}) {
        return {EShape::Box, at, halfSize, rotation};
    }

private:
    friend class Simulation;
    enum class EShape { Point, Sphere, Box };
    Probe(EShape shape, Vector3 at, Vector3 size, Quaternion rotation)
        : m_shape(shape), m_position(at), m_size(size), m_rotation(rotation) {}
    EShape m_shape;
    Vector3 m_position, m_size;
    Quaternion m_rotation;
};
struct Hit {
    Ref<Collider> collider;
    Vector3 point, normal;
    float distance = 0;
};

namespace Physics {  // casts and overlap queries use World::Current()
extern Vector3 gravity;
void Attach(World& world);  // sets gravity to (0, -9.81, 0)
// CastFirst skips colliders that overlap the probe at its start. CastAll lists them first, unless the probe is a point.
std::optional<Hit> CastFirst(const Probe& probe, Vector3 direction, float distance, LayerMask = Layers::Castable());
std::vector<Hit> CastAll(const Probe& probe, Vector3 direction, float distance, LayerMask = Layers::Castable());
std::vector<Ref<Collider>> Overlaps(const Probe& probe, LayerMask = Layers::Castable());
}  // namespace Physics
