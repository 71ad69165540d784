/*
 * Builds Bullet shapes from colliders and answers questions about single pairs of shapes: whether
 * they overlap, where one hits the other when moved, and which point of a mesh is closest.
 * MakeShape applies the world scale to the shape, while PoseOf supplies rotation and position, so
 * the two belong together. Mesh data is baked once, unscaled, and shared through a static cache.
 * Convex shapes go straight to Bullet's GJK solver; other meshes are visited triangle by triangle
 * with the same solver.
 */
#include "physics/shapes.h"

#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <LinearMath/btConvexHullComputer.h>
#include <algorithm>

#include "physics/physics.h"
#include "world/finite.h"
#include "world/mesh.h"
#include "world/object.h"

namespace {
constexpr float MIN_SIZE = 0.01f;         // colliders that are smaller in every direction are ignored
constexpr float HULL_MARGIN = 0.001f;     // distance by which convex meshes extend beyond their faces
constexpr float MIN_THICKNESS = 0.0001f;  // minimum thickness, since boxes may be flat

// Data that all colliders of a mesh share. Cached until the mesh changes or is destroyed.
struct BakedMesh {
    Ref<Mesh> mesh;
    int version = 0;
    // Filled by BakeHull when a convex shape is first needed, as `faces` and `surface` are by
    // BakeSurface for other meshes.
    std::vector<btVector3> hullVertices;
    btTriangleMesh faces;
    // Refers to `faces` without owning it. Being declared after it, `surface` is destroyed first.
    std::unique_ptr<btBvhTriangleMeshShape> surface;
};

void BakeHull(BakedMesh& baked, const Mesh& mesh) {
    if (!baked.hullVertices.empty()) return;
    std::vector<Vector3> vertices;
    // A single NaN or infinite vertex could spoil the whole hull, so such vertices are left out.
    std::ranges::copy_if(mesh.vertices, std::back_inserter(vertices), IsFinite);
    if (vertices.empty()) return;
    btConvexHullComputer hull;
    hull.compute(&vertices[0].x, sizeof(Vector3), int(vertices.size()), 0, 0);
    baked.hullVertices.assign(hull.vertices.size() ? &hull.vertices[0] : nullptr,
                              hull.vertices.size() ? &hull.vertices[0] + hull.vertices.size() : nullptr);
    // If the computer returns no hull, the finite vertices themselves serve as its points.
    if (baked.hullVertices.empty())
        for (const Vector3& vertex : vertices) baked.hullVertices.push_back(ToBullet(vertex));
}

void BakeSurface(BakedMesh& baked, const Mesh& mesh) {
    if (baked.surface) return;
    const size_t count = mesh.vertices.size();
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        const uint32_t a = mesh.triangles[i], b = mesh.triangles[i + 1], c = mesh.triangles[i + 2];
        // Skips triangles with an index out of range. The sum is NaN or infinite if any of the
        // three vertices is, so one test covers them all.
        if (a < count && b < count && c < count && IsFinite(mesh.vertices[a] + mesh.vertices[b] + mesh.vertices[c]))
            baked.faces.addTriangle(ToBullet(mesh.vertices[a]), ToBullet(mesh.vertices[b]), ToBullet(mesh.vertices[c]));
    }
    if (baked.faces.getNumTriangles()) baked.surface = std::make_unique<btBvhTriangleMeshShape>(&baked.faces, true);
}

std::shared_ptr<BakedMesh> BakedMeshOf(const Ref<Mesh>& mesh) {
    static std::vector<std::shared_ptr<BakedMesh>> cache;
    // Dropping an entry doesn't free data in use: shapes made from it hold their own reference.
    std::erase_if(cache, [](const auto& baked) { return !baked->mesh || baked->version != baked->mesh->version; });
    for (const auto& baked : cache)
        if (baked->mesh == mesh) return baked;
    cache.push_back(std::make_shared<BakedMesh>());
    cache.back()->mesh = mesh;
    cache.back()->version = mesh->version;
    return cache.back();
}

template <class T>
std::shared_ptr<btCollisionShape> MakeSharedShape(std::shared_ptr<BakedMesh> baked, std::unique_ptr<T> shape) {
    T* rawShape = shape.release();
    // The deleter's copy of `baked` keeps the triangles alive at least until the shape that refers
    // to them is deleted.
    return {rawShape, [baked](btCollisionShape* released) { delete released; }};
}

std::shared_ptr<btCollisionShape> MakeMeshShape(const MeshCollider& collider, Vector3 scale) {
    if (!collider.mesh) return nullptr;
    const Vector3 size = abs(collider.mesh->Box().size * scale);
    if (std::max({size.x, size.y, size.z}) < MIN_SIZE) return nullptr;
    auto baked = BakedMeshOf(collider.mesh);
    // Triggers get a hull even if isConvex is false, so hollows in their mesh count as inside.
    if (collider.isConvex || collider.isTrigger) {
        BakeHull(*baked, *collider.mesh);
        auto hull = std::make_unique<btConvexHullShape>();
        // The scale keeps its sign here, so mirrored objects get mirrored hulls. False puts off
        // computing the bounds until all points are added.
        for (const btVector3& vertex : baked->hullVertices) hull->addPoint(vertex * ToBullet(scale), false);
        hull->setMargin(HULL_MARGIN);
        // Must follow setMargin, because the cached bounds include the margin.
        hull->recalcLocalAabb();
        // The hull has copied its points, so it needs no reference to the baked data.
        return MakeSharedShape(nullptr, std::move(hull));
    }
    BakeSurface(*baked, *collider.mesh);
    if (!baked->surface) return nullptr;
    // Scaling is a thin wrapper around the baked surface, so colliders of different sizes can
    // share one triangle tree.
    auto scaledShape = std::make_unique<btScaledBvhTriangleMeshShape>(baked->surface.get(), ToBullet(scale));
    return MakeSharedShape(baked, std::move(scaledShape));
}

// Calls `visit` with each triangle of a mesh that Bullet finds near a box, in the mesh's coordinates.
template <class F>
struct TriangleVisitor : btTriangleCallback {
    F visit;
    explicit TriangleVisitor(F call) : visit(std::move(call)) {}
    void processTriangle(btVector3* vertices, int, int) override { visit(vertices); }
};

bool ConvexShapesOverlap(const btConvexShape& a, const btTransform& poseA, const btConvexShape& b,
                         const btTransform& poseB) {
    btGjkEpaSolver2::sResults result;
    const btVector3 direction = poseB.getOrigin() - poseA.getOrigin();
    // Distance returns false if the shapes overlap even without their margins.
    if (!btGjkEpaSolver2::Distance(&a, poseA, &b, poseB, direction, result)) return true;
    // The distance is measured between the shapes without margins, and a sphere's margin is its
    // radius. A sphere of radius 0.5 with its centre 0.4 from a triangle of margin 0 overlaps, as
    // 0.4 <= 0.5 + 0.
    return result.distance <= a.getMargin() + b.getMargin();
}

struct NearestHitCallback : btCollisionWorld::ConvexResultCallback {
    std::optional<SweepHit> hit;
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isNormalInWorldSpace) override {
        btVector3 normal = result.m_hitNormalLocal;
        if (!isNormalInWorldSpace) normal = result.m_hitCollisionObject->getWorldTransform().getBasis() * normal;
        hit = {result.m_hitFraction, result.m_hitPointLocal, normal};
        // Lowering the limit makes Bullet report only nearer hits from now on, so the last one
        // stored is the nearest.
        return m_closestHitFraction = result.m_hitFraction;
    }
};
}  // namespace

btTransform PoseOf(const Collider& collider) {
    const Object& host = *collider.Host();
    return btTransform(ToBullet(host.Rotation()), ToBullet(host.ToWorld(collider.FiniteMeasures().center)));
}

std::shared_ptr<btCollisionShape> MakeShape(const Collider& collider) {
    const Collider::Measures& measures = collider.FiniteMeasures();
    const Vector3 scale = abs(collider.Host()->WorldScale()), size = abs(measures.size) * scale;
    switch (measures.kind) {
        case Collider::Measures::Box:
            if (std::max({size.x, size.y, size.z}) < MIN_SIZE) return nullptr;
            // Bullet takes half extents. A flat box of 2 x 0 x 2 passes the size test by its
            // largest side and becomes 0.0001 thick, with a half extent of 0.00005.
            return std::make_shared<btBoxShape>(ToBullet(max(size, Vector3(MIN_THICKNESS)) * 0.5f));
        case Collider::Measures::Sphere: {
            // A sphere can't be stretched, so the largest scale counts: size.x = 0.5 with scale
            // (1, 2, 3) gives a radius of 1.5.
            const float radius = std::abs(measures.size.x) * std::max({scale.x, scale.y, scale.z});
            return radius * 2 < MIN_SIZE ? nullptr : std::make_shared<btSphereShape>(radius);
        }
        case Collider::Measures::Mesh:
            return MakeMeshShape(static_cast<const MeshCollider&>(collider), collider.Host()->WorldScale());
        case Collider::Measures::Nothing: break;
    }
    return nullptr;
}

bool Overlap(const btConvexShape& a, const btTransform& poseA, const btCollisionShape& b, const btTransform& poseB) {
    if (b.isConvex()) return ConvexShapesOverlap(a, poseA, static_cast<const btConvexShape&>(b), poseB);
    bool isTouching = false;
    // Moves `a` into the coordinates of `b`, where the triangles are, so that they needn't be
    // transformed one by one.
    const btTransform relativePose = poseB.inverse() * poseA;
    btVector3 low, high;
    a.getAabb(relativePose, low, high);
    TriangleVisitor faceVisitor([&](const btVector3* vertices) {
        // Bullet goes on visiting triangles after a match, so the remaining ones are passed over
        // cheaply.
        if (isTouching) return;
        btTriangleShape face(vertices[0], vertices[1], vertices[2]);
        face.setMargin(0);
        isTouching = ConvexShapesOverlap(a, relativePose, face, btTransform::getIdentity());
    });
    static_cast<const btConcaveShape&>(b).processAllTriangles(&faceVisitor, low, high);
    return isTouching;
}

std::optional<SweepHit> Sweep(const btConvexShape& shape, const btTransform& from, const btVector3& motion,
                              btCollisionObject& target) {
    NearestHitCallback callback;
    const btTransform to(from.getBasis(), from.getOrigin() + motion);
    btCollisionWorld::objectQuerySingle(&shape, from, to, &target, target.getCollisionShape(),
                                        target.getWorldTransform(), callback, 0);
    // Makes the normal face against the motion, whichever side of a triangle was hit.
    if (callback.hit && callback.hit->normal.dot(motion) > 0) callback.hit->normal = -callback.hit->normal;
    return callback.hit;
}

Vector3 ClosestPointOnMesh(const MeshCollider& collider, Vector3 to) {
    const std::shared_ptr<btCollisionShape> shape = MakeShape(collider);
    // An ignored collider has no surface, so the host's position stands in.
    if (!shape) return collider.Host()->Position();
    const btTransform pose = PoseOf(collider), at(btQuaternion::getIdentity(), ToBullet(to));
    const btSphereShape point(0);
    btVector3 nearestPoint = at.getOrigin();
    float distance = std::numeric_limits<float>::max();
    auto updateNearest = [&](const btConvexShape& convexShape) {
        btGjkEpaSolver2::sResults result;
        // False means that the point is inside or on the shape, so the point is its own answer.
        // With the distance at 0, no later triangle can replace it.
        if (!btGjkEpaSolver2::Distance(&point, at, &convexShape, pose, pose.getOrigin() - at.getOrigin(), result)) {
            distance = 0;
            nearestPoint = at.getOrigin();
        } else if (result.distance < distance) {
            distance = result.distance;
            nearestPoint = result.witnesses[1];
        }
    };
    if (shape->isConvex()) {
        updateNearest(static_cast<const btConvexShape&>(*shape));
        return FromBullet(nearestPoint);
    }
    TriangleVisitor faceVisitor([&](const btVector3* vertices) {
        btTriangleShape face(vertices[0], vertices[1], vertices[2]);
        face.setMargin(0);
        updateNearest(face);
    });
    const btVector3 farCorner(1e18f, 1e18f, 1e18f);
    // Bullet wants bounds for the search; these are wide enough to take in the whole mesh.
    static_cast<const btConcaveShape&>(*shape).processAllTriangles(&faceVisitor, -farCorner, farCorner);
    return FromBullet(nearestPoint);
}
