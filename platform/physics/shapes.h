// Colliders as Bullet's shapes, and the questions that two shapes can answer.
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

// Shapes are built in world size, where the collider's object stands now. Without one the collider takes no part: it is
// too small, or lacks its mesh.
std::shared_ptr<btCollisionShape> MakeShape(const Collider& one);
btTransform PoseOf(const Collider& one);

struct Touching {
    float along = 1;  // share of the way, 0 to 1
    btVector3 point, normal;
};
bool Overlap(const btConvexShape& a, const btTransform& atA, const btCollisionShape& b, const btTransform& atB);
std::optional<Touching> Sweep(const btConvexShape& shape, const btTransform& from, const btVector3& way,
                              btCollisionObject& target);
Vector3 ClosestOnMesh(const MeshCollider& one, Vector3 to);
