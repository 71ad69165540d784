// Draws a transparent shape with its edges for one frame, for developers.
//
//     GizmoShape shape(object->Matrix());
//     shape.AddBox(GizmoShape::BoxCorners({}, {1, 2, 1}));
//     shape.Draw(color);
#pragma once
#include <array>
#include <memory>

#include "core/maths.h"

class Mesh;

struct GizmoParts {
    bool isLine = true, isFill = true;
};

class GizmoShape {
public:
    using Corners = std::array<Vector3, 8>;  // bits of a corner's index: 1 far, 2 right, 4 low
    static Corners BoxCorners(Vector3 center, Vector3 size);

    explicit GizmoShape(const Matrix4& toWorld, GizmoParts parts = {});
    ~GizmoShape();
    void AddFace(Vector3 a, Vector3 b, Vector3 c);  // clockwise, seen from the front
    void AddLine(Vector3 from, Vector3 to);
    void AddBox(const Corners& corners);
    void Draw(Color color);

private:
    void Add(Vector3 a, Vector3 b, Vector3 c);  // in world coordinates
    Matrix4 m_toWorld;
    GizmoParts m_parts;
    std::unique_ptr<Mesh> m_mesh;
};
