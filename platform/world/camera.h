// Calculates what a camera sees, and converts points between world and screen. Works without a window.
#pragma once
#include "core/maths.h"
#include "world/component.h"

class Camera : public Component {
public:
    float fieldOfView = 60;  // vertical, degrees
    bool isOrthographic = false;
    float orthographicSize = 1;           // half the height of the view
    float nearClip = 1, farClip = 10000;  // an orthographic near plane may be behind the camera
    int depth = 0;                        // higher: drawn later
    Color background{0, 0, 0, 1};

    Vector3 WorldToViewport(Vector3 point) const;  // x, y: 0 to 1 from bottom left; z: units ahead
    Vector3 ViewportToWorld(Vector3 point) const;
    Vector3 ScreenToViewport(Vector3 pixels) const;
    bool Sees(const Bounds& box) const;
    static bool Sees(const Matrix4& viewProjection, const Bounds& box);
    static Ref<Camera> Main();  // the enabled camera with the lowest depth, ignoring those with isClaimed

    Matrix4 View() const;
    Matrix4 Projection(float targetAspect) const;  // fits OpenGL's clip space
    float aspect = 0;                              // aspect ratio of the render target; 0: the screen's
    bool isClaimed = false;  // is for the interface or a small 3D scene, so it doesn't draw the world

    FIELDS(fieldOfView, isOrthographic, orthographicSize, nearClip, farClip, depth, background)

private:
    struct Lens {
        float fieldOfView = 60, orthographicSize = 1, nearClip = 1, farClip = 10000;
    };
    const Lens& CheckedLens() const;  // the current settings; while one isn't finite, the last valid ones
    Vector2 HalfSize(float distance) const;
    mutable Lens m_lastFiniteLens;
    mutable bool m_isBadValueLogged = false;
};
