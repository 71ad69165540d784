/*
 * Builds view and projection matrices from the host's placement and the lens, and uses the same
 * lens for converting points and testing boxes. Lens values pass through CheckedLens, so that a
 * NaN doesn't reach the matrices. WorldToViewport and ViewportToWorld both scale by HalfSize and
 * so undo each other, except where that size is 0.
 */
#include "world/camera.h"

#include "world/finite.h"
#include "world/screen.h"
#include "world/world.h"

COMPONENT(Camera, Component)

static float Aspect(const Camera& camera) {
    return camera.aspect > 0 ? camera.aspect : float(Screen::Width()) / float(Screen::Height());
}

const Camera::Lens& Camera::CheckedLens() const {
    // One test covers all four values, since a NaN or infinity in any of them makes the sum
    // non-finite.
    if (std::isfinite(fieldOfView + orthographicSize + nearClip + farClip))
        m_lastFiniteLens = {fieldOfView, orthographicSize, nearClip, farClip};
    else
        ReportNotFinite(*this, m_isBadValueLogged);
    return m_lastFiniteLens;
}

// Cameras look along +z. The world and OpenGL's clip space are both left-handed, so no axis is flipped.
Matrix4 Camera::View() const {
    if (!Host()) return Matrix4(1);
    Matrix4 rotation = glm::mat4_cast(glm::conjugate(Host()->Rotation()));
    // Moves a point by minus the camera's position first, then applies the inverse rotation. The
    // host's scale is not used.
    return glm::translate(rotation, -Host()->Position());
}

Matrix4 Camera::Projection(float targetAspect) const {
    const Lens& lens = CheckedLens();
    if (isOrthographic) {
        float halfHeight = lens.orthographicSize;
        return glm::orthoLH_NO(-halfHeight * targetAspect, halfHeight * targetAspect, -halfHeight, halfHeight,
                               lens.nearClip, lens.farClip);
    }
    return glm::perspectiveLH_NO(glm::radians(lens.fieldOfView), targetAspect, lens.nearClip, lens.farClip);
}

// Returns half the width and height of the view at a distance in front of the camera.
Vector2 Camera::HalfSize(float z) const {
    const Lens& lens = CheckedLens();
    // With 90 degrees and z = 10, tan(45°) * 10 gives a half height of 10. The absolute value
    // keeps points behind the camera from being mirrored.
    float halfHeight =
        isOrthographic ? lens.orthographicSize : std::tan(glm::radians(lens.fieldOfView) / 2) * std::abs(z);
    return {halfHeight * Aspect(*this), halfHeight};
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
    Vector3 viewPoint = Vector3(View() * Vector4(point, 1));
    Vector2 halfSize = HalfSize(viewPoint.z);
    // In perspective, a point level with the camera has no view size to divide by, so it is put at
    // the centre.
    if (halfSize.x == 0 || halfSize.y == 0) return {0.5f, 0.5f, viewPoint.z};
    return {0.5f + viewPoint.x / halfSize.x / 2, 0.5f + viewPoint.y / halfSize.y / 2, viewPoint.z};
}

Vector3 Camera::ViewportToWorld(Vector3 point) const {
    Vector2 halfSize = HalfSize(point.z);
    Vector3 viewPoint((point.x - 0.5f) * 2 * halfSize.x, (point.y - 0.5f) * 2 * halfSize.y, point.z);
    return Host() ? Host()->Position() + Host()->Rotation() * viewPoint : viewPoint;
}

Vector3 Camera::ScreenToViewport(Vector3 pixels) const {
    return {pixels.x / float(Screen::Width()), pixels.y / float(Screen::Height()), pixels.z};
}

bool Camera::Sees(const Bounds& box) const { return Sees(Projection(Aspect(*this)) * View(), box); }

// A box is out of view if it is completely outside one side of the frustum.
bool Camera::Sees(const Matrix4& viewProjection, const Bounds& box) {
    const Matrix4 rows = transpose(viewProjection);
    for (int axis = 0; axis < 3; ++axis)
        for (float sign : {1.f, -1.f}) {
            // In clip space a visible point has -w <= x, y, z <= w. Row 3 plus or minus another
            // row turns one of these limits into a plane that is positive inside.
            Vector4 plane = rows[3] + sign * rows[axis];
            // How far the box reaches towards the plane from its centre. The plane needs no
            // normalizing, as both sides of the comparison scale alike.
            float halfExtent = dot(abs(Vector3(plane)), box.size) / 2;
            if (dot(Vector3(plane), box.center) + plane.w < -halfExtent) return false;
        }
    return true;
}

Ref<Camera> Camera::Main() {
    Ref<Camera> main;
    if (!World::Exists()) return main;
    // Among cameras of equal depth, the first one found wins.
    for (const Ref<Camera>& camera : World::Current().All<Camera>())
        if (camera->IsEnabled() && !camera->isClaimed && (!main || camera->depth < main->depth)) main = camera;
    return main;
}
