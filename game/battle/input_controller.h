// A touch on the aiming area aims the weapon and turns the view. Most weapons shoot when the touch ends. Ignores
// touches while disabled.
#pragma once
#include "core/event.h"
#include "core/maths.h"
#include "game/foundation/mono_singleton.h"

class InputController : public MonoSingleton<InputController> {
public:
    float controlReception = 30;  // `onPress` receives this value for a drag across the whole screen at 350 dpi
    FIELDS(controlReception)

    Callback<Vector3> onPress;  // receives each drag of the touch, scaled by controlReception
    void Pressed(bool isPressed);
    void Move(Vector2 delta);  // ignores `delta` and uses the distance from the touch's last position
    bool IsPressed() const { return m_isPressed; }

protected:
    void OnAwake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    bool IgnoresTouch();
    void SaveTouchPosition();
    void PullWeapon();

    bool m_isPressed = false;
    Vector3 m_touchPos;  // pixels
    float m_fScreenIndependRev = 1;
};
