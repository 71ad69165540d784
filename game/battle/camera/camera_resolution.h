// Fits the camera on its object, which is set up for 640 × 960, to the screen: adjusts field of view and position.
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
    float DefaultFov();  // both without the fit
    float DefaultOrthographicSize();

protected:
    void OnWake() override { UpdateCamera(); }
    void OnLate() override { OnPreRender(); }

private:
    void OnPreRender();
    int m_screenWidth = 0, m_screenHeight = 0;  // screen size at the last fit
    float m_defaultFov = 0, m_defaultOrthographicSize = 0;
    Vector3 m_moved;  // by the last fit; the next one undoes it first
};
NAMES(CameraResolution::CameraOption, UP, DOWN, LEFT, RIGHT, CENTER, WIDTH_BASE_CENTER, WIDTH_BASE_UP)
