// Casts and overlap queries. They call Sync first, so that they see all changes made before.
#include <algorithm>

#include "physics/simulation.h"
#include "world/finite.h"

namespace {
// A proxy without a collider never matches. AssignBodies clamps layers to 0 to 31, which keeps the
// shift in range: mask 5 (binary 101) accepts layers 0 and 2 but not 1.
bool MatchesQuery(const btBroadphaseProxy* proxy, LayerMask mask) {
    const EnabledCollider* collider = ColliderOf(proxy);
    return collider && (mask >> collider->layer & 1) && !collider->isSkipped;
}

// RayHitHandler and SweepHitHandler call `onHit` with each hit's collider, fraction of the distance, point and normal.
template <class F>
struct RayHitHandler : btCollisionWorld::RayResultCallback {
    // Bullet gives no hit point for a ray, so the start and path are kept to compute it from the
    // fraction.
    btVector3 from, path;
    LayerMask mask;
    F onHit;
    RayHitHandler(btVector3 start, btVector3 castPath, LayerMask layers, F call)
        : from(start), path(castPath), mask(layers), onHit(std::move(call)) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        // Cast tests boxes itself with CastAtBox. MatchesQuery must come first, as it rules out
        // proxies whose collider is null.
        return MatchesQuery(proxy, mask) && ColliderOf(proxy)->shape->getShapeType() != BOX_SHAPE_PROXYTYPE;
    }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool isNormalInWorldSpace) override {
        btVector3 normal = result.m_hitNormalLocal;
        if (!isNormalInWorldSpace) normal = result.m_collisionObject->getWorldTransform().getBasis() * normal;
        // Bullet drops hits beyond m_closestHitFraction, so the value from `onHit` sets how much
        // of the ray still counts.
        return m_closestHitFraction = onHit(*static_cast<EnabledCollider*>(result.m_collisionObject->getUserPointer()),
                                            result.m_hitFraction, from + path * result.m_hitFraction, normal);
    }
};
template <class F>
struct SweepHitHandler : btCollisionWorld::ConvexResultCallback {
    LayerMask mask;
    F onHit;
    SweepHitHandler(LayerMask layers, F call) : mask(layers), onHit(std::move(call)) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override { return MatchesQuery(proxy, mask); }
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isNormalInWorldSpace) override {
        btVector3 normal = result.m_hitNormalLocal;
        if (!isNormalInWorldSpace) normal = result.m_hitCollisionObject->getWorldTransform().getBasis() * normal;
        // Despite its name, m_hitPointLocal is in world coordinates here, so it needs no
        // conversion.
        return m_closestHitFraction =
                   onHit(*static_cast<EnabledCollider*>(result.m_hitCollisionObject->getUserPointer()),
                         result.m_hitFraction, result.m_hitPointLocal, normal);
    }
};

// Returns the hit as a fraction of `path` and a normal. Bullet's own test may miss boxes as wide as an arena.
std::optional<std::pair<btScalar, btVector3>> CastAtBox(const EnabledCollider& collider, btVector3 from,
                                                        btVector3 path) {
    // Treats the box as the space between three pairs of parallel faces. The path is inside from
    // its last entry into a pair until its first exit. Example with a half size of 1: from x = -3
    // with a path of 4 along x, entry is (-1 + 3) / 4 = 0.5 and exit is (1 + 3) / 4 = 1, so it
    // hits at 0.5 with normal -x.
    const btTransform& pose = collider.object.getWorldTransform();
    const btVector3 localStart = pose.invXform(from), localPath = path * pose.getBasis();
    const btVector3 halfSize = static_cast<const btBoxShape&>(*collider.shape).getHalfExtentsWithMargin();
    btScalar entryFraction = -1, exitFraction = 1;
    int entryAxis = -1;
    for (int axis = 0; axis < 3; ++axis) {
        // A path parallel to these faces would divide by zero. It either misses the box or gets no
        // limit from this axis.
        if (localPath[axis] == 0) {
            if (std::abs(localStart[axis]) > halfSize[axis]) return {};
            continue;
        }
        const btScalar sign = localPath[axis] > 0 ? 1 : -1;
        const btScalar faceFraction = (-sign * halfSize[axis] - localStart[axis]) / localPath[axis];
        if (faceFraction > entryFraction) entryFraction = faceFraction, entryAxis = axis;
        exitFraction = std::min(exitFraction, (sign * halfSize[axis] - localStart[axis]) / localPath[axis]);
    }
    // A negative entry means that the path starts inside the box or past it. Starting exactly on a
    // face gives 0 and still counts. As exitFraction starts at 1, boxes beyond the end fail here
    // too.
    if (entryAxis < 0 || entryFraction < 0 || entryFraction > exitFraction) return {};
    btVector3 normal(0, 0, 0);
    normal[entryAxis] = localPath[entryAxis] > 0 ? -1 : 1;
    return std::pair(entryFraction, pose.getBasis() * normal);
}

// Collects colliders by their bounds, which may be larger than their shapes, so users must still
// test the shapes themselves.
struct NearbyColliders : btBroadphaseAabbCallback {
    std::vector<EnabledCollider*> parts;
    LayerMask mask;
    explicit NearbyColliders(LayerMask layers) : mask(layers) {}
    bool process(const btBroadphaseProxy* proxy) override {
        if (MatchesQuery(proxy, mask)) parts.push_back(ColliderOf(proxy));
        return true;
    }
};
}  // namespace

struct Simulation::ProbeShape {  // a probe as a shape of Bullet
    btSphereShape sphere;
    btBoxShape box;
    // Points to `sphere` or `box` of this same object, so a copied ProbeShape would still point
    // into the original.
    const btConvexShape* shape;
    btTransform pose;
    bool isPoint, isValid;
    // A point becomes a sphere of radius 0, so FindOverlaps needs no special case. A box takes the
    // size as half extents, at least 0.0001 each. The shapes are built even from NaN or infinite
    // input, so callers must check isValid before using them.
    explicit ProbeShape(const Probe& probe)
        : sphere(probe.m_shape == Probe::EShape::Sphere ? std::abs(probe.m_size.x) : 0),
          box(ToBullet(max(abs(probe.m_size), Vector3(1e-4f)))),
          shape(probe.m_shape == Probe::EShape::Box ? static_cast<btConvexShape*>(&box) : &sphere),
          pose(ToBullet(probe.m_rotation), ToBullet(probe.m_position)),
          isPoint(probe.m_shape == Probe::EShape::Point),
          isValid(IsFinite(probe.m_position) && IsFinite(probe.m_size) &&
                  std::isfinite(dot(probe.m_rotation, probe.m_rotation))) {}
};

std::vector<EnabledCollider*> Simulation::FindOverlaps(const ProbeShape& probe, LayerMask mask) {
    NearbyColliders nearbyColliders(mask);
    btVector3 low, high;
    probe.shape->getAabb(probe.pose, low, high);
    m_broadphase.aabbTest(low, high, nearbyColliders);
    std::erase_if(nearbyColliders.parts, [&](const EnabledCollider* collider) {
        return !Overlap(*probe.shape, probe.pose, *collider->shape, collider->object.getWorldTransform());
    });
    // Numbers rise with each Add, so sorting by them makes the order independent of Bullet's tree.
    std::ranges::sort(nearbyColliders.parts, {}, &EnabledCollider::number);
    return nearbyColliders.parts;
}

// Calls `onHit` for colliders in the path, except `collidersAtStart`. `onHit` returns a fraction of the path: colliders
// beyond it may be skipped from then on.
template <class F>
void Simulation::Cast(const ProbeShape& probe, const std::vector<EnabledCollider*>& collidersAtStart, btVector3 path,
                      LayerMask mask, F onHit) {
    // MatchesQuery reads this flag, so it works for rays, sweeps and the box tests below. It must
    // be cleared at the end, or later queries would miss these colliders.
    for (EnabledCollider* collider : collidersAtStart) collider->isSkipped = true;
    const btTransform to(probe.pose.getBasis(), probe.pose.getOrigin() + path);
    if (probe.isPoint) {
        // The handler gets its own copy of `onHit`. Hits of both copies end up together because
        // the callers' lambdas capture their results by reference.
        RayHitHandler handler(probe.pose.getOrigin(), path, mask, onHit);
        const btVector3 from = probe.pose.getOrigin();
        m_bulletWorld.rayTest(from, to.getOrigin(), handler);
        btVector3 low = from, high = from;
        low.setMin(to.getOrigin()), high.setMax(to.getOrigin());
        NearbyColliders nearbyColliders(mask);
        m_broadphase.aabbTest(low, high, nearbyColliders);
        std::ranges::sort(nearbyColliders.parts, {}, &EnabledCollider::number);
        // The fraction that `onHit` returns is ignored here, so boxes behind a nearer hit are
        // reported too. `onHit` must compare distances itself.
        for (const EnabledCollider* collider : nearbyColliders.parts)
            if (collider->shape->getShapeType() == BOX_SHAPE_PROXYTYPE)
                if (const auto result = CastAtBox(*collider, from, path))
                    onHit(*collider, result->first, from + path * result->first, result->second);
    } else {
        SweepHitHandler handler(mask, onHit);
        m_bulletWorld.convexSweepTest(probe.shape, probe.pose, to, handler);
    }
    for (EnabledCollider* collider : collidersAtStart) collider->isSkipped = false;
}

static Hit HitOf(const EnabledCollider& collider, btVector3 path, float fraction, btVector3 point, btVector3 normal) {
    // Turns the normal against the path, as a triangle may be hit from either side. The distance
    // follows from the path's length: a fraction of 0.25 on a path of 8 gives 2.
    if (normal.dot(path) > 0) normal = -normal;
    return {collider.component, FromBullet(point), Normalized(FromBullet(normal)), fraction * path.length()};
}

// Colliders that touch the probe at the start come first, with distance 0, then the others by
// distance. A point probe leaves out those at its start.
std::vector<Hit> Simulation::CastAll(const Probe& probe, Vector3 direction, float distance, LayerMask mask) {
    const ProbeShape shape(probe);
    const btVector3 path = ToBullet(Normalized(direction) * distance);
    std::vector<Hit> hits;
    // The negated comparison also refuses NaN. A distance of 0 is allowed and finds just the
    // colliders at the start.
    if (!mask || !shape.isValid || !IsFinite(direction) || direction == Vector3() || !(distance >= 0) ||
        std::isinf(distance))
        return hits;
    Sync();
    const std::vector<EnabledCollider*> collidersAtStart = FindOverlaps(shape, mask);
    if (!shape.isPoint)
        for (const EnabledCollider* collider : collidersAtStart)
            hits.push_back({collider->component, probe.m_position, -Normalized(direction), 0});
    if (path.fuzzyZero()) return hits;
    const size_t startHitCount = hits.size();
    Cast(shape, collidersAtStart, path, mask,
         [&](const EnabledCollider& collider, float fraction, btVector3 point, btVector3 normal) {
             const Hit hit = HitOf(collider, path, fraction, point, normal);
             // A mesh may be reported once per triangle, so the nearest hit of each collider is
             // kept.
             const auto earlierHit = std::find_if(hits.begin() + long(startHitCount), hits.end(),
                                                  [&](const Hit& other) { return other.collider == hit.collider; });
             if (earlierHit == hits.end())
                 hits.push_back(hit);
             else if (hit.distance < earlierHit->distance)
                 *earlierHit = hit;
             // Keeps the full path open, so that a near hit doesn't hide those behind it.
             return 1.f;
         });
    std::stable_sort(hits.begin() + long(startHitCount), hits.end(),
                     [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
    return hits;
}

// Unlike CastAll, this never returns colliders that the probe touches at the start, since Cast
// skips them. A distance of 0 therefore finds nothing.
std::optional<Hit> Simulation::CastFirst(const Probe& probe, Vector3 direction, float distance, LayerMask mask) {
    const ProbeShape shape(probe);
    const btVector3 path = ToBullet(Normalized(direction) * distance);
    std::optional<Hit> nearestHit;
    if (!mask || !shape.isValid || !IsFinite(direction) || !(distance > 0) || std::isinf(distance) || path.fuzzyZero())
        return nearestHit;
    Sync();
    Cast(shape, FindOverlaps(shape, mask), path, mask,
         [&](const EnabledCollider& collider, float fraction, btVector3 point, btVector3 normal) {
             const Hit hit = HitOf(collider, path, fraction, point, normal);
             if (!nearestHit || hit.distance < nearestHit->distance) nearestHit = hit;
             // Lets Bullet skip what is farther than the nearest hit: at distance 4 on a path of
             // 10, this is 0.4. Using nearestHit instead of `hit` keeps a farther hit from
             // widening the search again.
             return nearestHit->distance / path.length();
         });
    return nearestHit;
}

std::vector<Ref<Collider>> Simulation::Overlaps(const Probe& probe, LayerMask mask) {
    const ProbeShape shape(probe);
    std::vector<Ref<Collider>> colliders;
    if (!mask || !shape.isValid) return colliders;
    Sync();
    for (const EnabledCollider* collider : FindOverlaps(shape, mask)) colliders.emplace_back(collider->component);
    return colliders;
}

// -- public functions
std::optional<Hit> Physics::CastFirst(const Probe& probe, Vector3 direction, float distance, LayerMask mask) {
    // Without a current simulation, the queries return empty results.
    Simulation* simulation = Simulation::Current();
    return simulation ? simulation->CastFirst(probe, direction, distance, mask) : std::nullopt;
}
std::vector<Hit> Physics::CastAll(const Probe& probe, Vector3 direction, float distance, LayerMask mask) {
    Simulation* simulation = Simulation::Current();
    return simulation ? simulation->CastAll(probe, direction, distance, mask) : std::vector<Hit>();
}
std::vector<Ref<Collider>> Physics::Overlaps(const Probe& probe, LayerMask mask) {
    Simulation* simulation = Simulation::Current();
    return simulation ? simulation->Overlaps(probe, mask) : std::vector<Ref<Collider>>();
}
