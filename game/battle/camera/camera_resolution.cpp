/*
 * Scales a camera's view to suit the screen's shape and shifts the camera as cameraOption demands.
 * OnPreRender calls UpdateCamera when the screen size has changed. Each update calculates from the
 * camera's first values and takes back the previous shift, so repeated updates don't add up.
 */
#include "game/battle/camera/camera_resolution.h"

#include "core/flag.h"
#include "world/camera.h"
#include "world/screen.h"
#include "world/world.h"

COMPONENT(CameraResolution, MonoBehaviourObject)

float CameraResolution::DefaultFov() {
    const Ref<Camera> camera = Host()->Get<Camera>();
    // 0 means not read yet. This has to happen before UpdateCamera first writes to the camera, or
    // the scale would be applied twice.
    if (m_defaultFov == 0 && camera) m_defaultFov = camera->fieldOfView;
    return m_defaultFov;
}
float CameraResolution::DefaultOrthographicSize() {
    const Ref<Camera> camera = Host()->Get<Camera>();
    if (m_defaultOrthographicSize == 0 && camera) m_defaultOrthographicSize = camera->orthographicSize;
    return m_defaultOrthographicSize;
}

void CameraResolution::UpdateCamera() {
    using enum CameraOption;
    const Ref<Camera> camera = Host()->Get<Camera>();
    if (!camera || Screen::Width() < 1 || Screen::Height() < 1) return;
    const float screenRatio = float(Screen::Height()) / float(Screen::Width()),
                standardRatio = DEFAULT_SCREEN_HEIGHT / DEFAULT_SCREEN_WIDTH;
    // A screen of 640 × 1136 has a ratio of 1.775 against 1.5, so the scale is 1.183 and 60
    // degrees become 71. Relatively wider screens keep a scale of 1, except in the two WIDTH_BASE
    // modes.
    const bool isScaled =
        screenRatio > standardRatio || cameraOption == WIDTH_BASE_UP || cameraOption == WIDTH_BASE_CENTER;
    const float scale = isScaled ? screenRatio / standardRatio : 1;

    float shiftX = screenRatio * DEFAULT_SCREEN_WIDTH - DEFAULT_SCREEN_HEIGHT, shiftY = 0;
    if (camera->isOrthographic) {
        camera->orthographicSize = scale * DefaultOrthographicSize();
        shiftY = camera->orthographicSize - DefaultOrthographicSize();
    } else {
        camera->fieldOfView = scale * DefaultFov();
        shiftY = (screenRatio * DEFAULT_SCREEN_HEIGHT - DEFAULT_SCREEN_HEIGHT * standardRatio) / camera->fieldOfView;
        shiftX /= camera->fieldOfView;
    }
    Vector3 movement;
    if (cameraOption == UP || cameraOption == WIDTH_BASE_UP) movement.y = -shiftY;
    if (cameraOption == DOWN) movement.y = shiftY;
    if (cameraOption == LEFT) movement.x = -shiftX;
    if (cameraOption == RIGHT) movement.x = shiftX;
    // CENTER and WIDTH_BASE_CENTER have no movement of their own, so they only take back the last
    // one.
    _position(_position() - m_appliedMovement + movement);
    m_appliedMovement = movement;
}

void CameraResolution::OnPreRender() {
    const int width = Screen::Width(), height = Screen::Height();
    if (width < 1 || height < 1 || (width == m_screenWidth && height == m_screenHeight)) return;
    UpdateCamera();
    m_screenWidth = width;
    m_screenHeight = height;
}

void CameraResolution::UpdateAllCamera() {
    for (const Ref<CameraResolution>& resolution : World::Current().All<CameraResolution>(HIDDEN_TOO))
        resolution->UpdateCamera();
}
