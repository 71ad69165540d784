// Components for developers that draw a camera's view, colliders or markers, or update a curve.
#pragma once
#include "game/devtools/gizmo_shape.h"
#include "game/rules/curves.h"
#include "physics/physics.h"
#include "world/camera.h"

class FrustumGizmos : public Component {
public:
    Color color{0.5f, 0.5f, 0.5f, 0.5f};
    bool isLine = true, isFill = true;
    FIELDS(color, isLine, isFill)

protected:
    void OnLateFrame() override;

private:
    GizmoShape::Corners CalcurationFrustum() const;
    Ref<Camera> m_camera;  // the first camera on this object or below
};

class ColliderGizmos : public Component {
public:
    Ref<Body> rigidBody;  // the shape is darker while this body's velocity is 0
    Color color{0, 1, 1, 0.5f};
    bool isLine = true, isFill = true;
    FIELDS(rigidBody, color, isLine, isFill)

    static void Visualize(const Ref<Collider>& collider, Color color, bool isLine, bool isFill);

protected:
    void OnLateFrame() override;
};

class GizmoCube : public Component {
public:
    Color color{0, 1, 1, 1};
    float size = 1;
    FIELDS(color, size)

protected:
    void OnLateFrame() override;
};

class CurveGizmo : public Component {  // sets `bezier3`: this object is the curve's control point
public:
    Ref<Object> endPoint;
    Vector3 vStartPos;
    Bezier3 bezier3;
    FIELDS(endPoint, vStartPos, bezier3)

protected:
    void OnFrame() override;
};
