// Converts colliders to Bullet's shapes, and tests whether two shapes touch.
#pragma once
#include <btBulletDynamicsCommon.h>

#include <memory>
#include <optional>

#include "core/maths.h"

class Collider;
class MeshCollider;

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

// Returns the shape in world size. Null for colliders that are ignored, such as those that are too small.
std::shared_ptr<btCollisionShape> MakeShape(const Collider& collider);
btTransform PoseOf(const Collider& collider);

struct SweepHit {
    float fraction = 1;  // fraction of the distance, 0 to 1
    btVector3 point, normal;
};
bool Overlap(const btConvexShape& a, const btTransform& poseA, const btCollisionShape& b, const btTransform& poseB);
std::optional<SweepHit> Sweep(const btConvexShape& shape, const btTransform& from, const btVector3& motion,
                              btCollisionObject& target);
Vector3 ClosestPointOnMesh(const MeshCollider& collider, Vector3 to);
