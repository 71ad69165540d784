// The placement of objects: local values, and the world placement calculated from them.
#include "core/log.h"
#include "world/finite.h"
#include "world/object.h"

static void LogIgnoredValue(const Object& object, const char* valueName) {
    Log(ELog::Warning, std::string("A ") + valueName + " that is not finite was ignored: " + object.name);
}

// Relies on the rule that below an old matrix all others are old, too. Matrix() keeps it by
// updating the parents first.
void Object::InvalidateMatrix() {
    if (m_isMatrixOld) return;  // the matrices of the objects below are old, too
    m_isMatrixOld = true;
    for (Object* child : m_children) child->InvalidateMatrix();
}

const Matrix4& Object::Matrix() const {
    if (!m_isMatrixOld) return m_matrix;
    m_isMatrixOld = false;
    Matrix4 localMatrix = glm::mat4_cast(m_rotation);
    // Scaling the columns of the rotation applies scale first, then rotation, then position,
    // without two matrix products.
    localMatrix[0] *= m_scale.x;
    localMatrix[1] *= m_scale.y;
    localMatrix[2] *= m_scale.z;
    localMatrix[3] = Vector4(m_position, 1);
    const Object* parent = ParentOrNull();
    m_matrix = parent ? parent->Matrix() * localMatrix : localMatrix;
    return m_matrix;
}

Vector3 Object::Position() const { return Vector3(Matrix()[3]); }
// Multiplied along the chain of parents instead of being taken from the matrix, whose columns also
// contain the scale.
Quaternion Object::Rotation() const {
    const Object* parent = ParentOrNull();
    return parent ? parent->Rotation() * m_rotation : m_rotation;
}
// A product per axis that ignores rotation: below a parent with scale (2, 1, 1), a child turned by
// 90 degrees about z still reports (2, 1, 1).
Vector3 Object::WorldScale() const {
    const Object* parent = ParentOrNull();
    return parent ? parent->WorldScale() * m_scale : m_scale;
}
Vector3 Object::Angles() const { return ToAngles(Rotation()); }
Vector3 Object::LocalAngles() const { return ToAngles(m_rotation); }
Vector3 Object::Right() const { return Rotation() * Vector3(1, 0, 0); }
Vector3 Object::Up() const { return Rotation() * Vector3(0, 1, 0); }
Vector3 Object::Forward() const { return Rotation() * Vector3(0, 0, 1); }

Vector3 Object::ToWorld(Vector3 localPoint) const { return Vector3(Matrix() * Vector4(localPoint, 1)); }

// Undoes one placement after the other, from the top down: more precise than an inverted matrix, and works at scale 0.
Vector3 Object::ToLocal(Vector3 worldPoint) const {
    const Object* parent = ParentOrNull();
    // The conjugate is the inverse only for unit quaternions, which SetLocalRotation ensures. With
    // position 1, scale 2 and no rotation, world 5 becomes (5 - 1) / 2 = 2.
    Vector3 v = glm::conjugate(m_rotation) * ((parent ? parent->ToLocal(worldPoint) : worldPoint) - m_position);
    for (int i = 0; i < 3; ++i) v[i] = m_scale[i] != 0 ? v[i] / m_scale[i] : 0;
    return v;
}

void Object::SetLocalPosition(Vector3 v) {
    if (!IsFinite(v)) return LogIgnoredValue(*this, "position");
    if (v == m_position) return;
    m_position = v;
    MarkMoved();
}
void Object::SetLocalRotation(Quaternion q) {
    float lengthSquared = dot(q, q);
    if (!std::isfinite(lengthSquared) || lengthSquared == 0) return LogIgnoredValue(*this, "rotation");
    // A rotation that is close enough to unit length stays untouched, so setting the same value
    // again is recognised below as no change.
    if (std::abs(lengthSquared - 1) > 1e-6f) q = normalize(q);
    if (q == m_rotation) return;
    m_rotation = q;
    MarkMoved();
}
void Object::SetLocalScale(Vector3 v) {
    if (!IsFinite(v)) return LogIgnoredValue(*this, "scale");
    if (v == m_scale) return;
    m_scale = v;
    MarkMoved();
}
void Object::SetLocalAngles(Vector3 v) { SetLocalRotation(FromAngles(v)); }

void Object::SetPosition(Vector3 v) {
    const Object* parent = ParentOrNull();
    // A value that is not finite is passed on unconverted, so that SetLocalPosition reports it;
    // ToLocal could turn it into 0 on an axis with scale 0.
    SetLocalPosition(parent && IsFinite(v) ? parent->ToLocal(v) : v);
}
void Object::SetRotation(Quaternion q) {
    const Object* parent = ParentOrNull();
    // The world rotation is parent * local, so the parent's is undone from the left.
    SetLocalRotation(parent ? glm::conjugate(parent->Rotation()) * q : q);
}
void Object::SetAngles(Vector3 v) { SetRotation(FromAngles(v)); }
void Object::SetForward(Vector3 v) { SetRotation(LookRotation(v)); }

void Object::SetUp(Vector3 v) {  // uses the shortest rotation from the world's up
    const Vector3 from(0, 1, 0), to = Normalized(v);
    const float cosine = dot(from, to);
    if (to == Vector3(0) || cosine > 0.999999f) return SetRotation({1, 0, 0, 0});
    // For opposite directions the cross product vanishes and gives no axis, so x is used for the
    // half turn.
    if (cosine < -0.999999f) return SetRotation(AxisAngle({1, 0, 0}, 180));
    const Vector3 axis = cross(from, to);
    // Normalizing (1 + cosine, axis) halves the angle without trigonometry. For v = (1, 0, 0) it
    // is (1, 0, 0, -1) before normalizing: 90 degrees about -z.
    SetRotation(normalize(Quaternion(1 + cosine, axis.x, axis.y, axis.z)));
}

void Object::LookAt(Vector3 point, Vector3 up) {
    Vector3 direction = point - Position();
    // A point at the object's own position gives no direction, so the rotation stays.
    if (direction != Vector3(0)) SetRotation(LookRotation(direction, up));
}
