// Fits its object's camera to the screen: adjusts field of view and position, which are set up for 640 × 960.
// Not used yet.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class Camera;

class CameraResolution : public MonoBehaviourObject {
public:
    static constexpr float DEFAULT_SCREEN_WIDTH = 640, DEFAULT_SCREEN_HEIGHT = 960;
    enum class CameraOption { UP, DOWN, LEFT, RIGHT, CENTER, WIDTH_BASE_CENTER, WIDTH_BASE_UP };
    CameraOption cameraOption = CameraOption::CENTER;
    FIELDS(cameraOption)

    void UpdateCamera();
    static void UpdateAllCamera();
    float DefaultFov();               // value before the first UpdateCamera
    float DefaultOrthographicSize();  // value before the first UpdateCamera

protected:
    void OnWake() override { UpdateCamera(); }
    void OnLateFrame() override { OnPreRender(); }

private:
    void OnPreRender();
    int m_screenWidth = 0, m_screenHeight = 0;  // last known screen size
    float m_defaultFov = 0, m_defaultOrthographicSize = 0;
    Vector3 m_appliedMovement;  // movement by the last UpdateCamera; the next one undoes it
};
NAMES(CameraResolution::CameraOption, UP, DOWN, LEFT, RIGHT, CENTER, WIDTH_BASE_CENTER, WIDTH_BASE_UP)
