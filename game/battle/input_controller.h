// The thumb on the aim pad: held it pulls the weapon, moved it turns the view, lifted it shoots. Disabled, it ignores
// the player.
#pragma once
#include "core/event.h"
#include "core/maths.h"
#include "game/foundation/mono_singleton.h"

class InputController : public MonoSingleton<InputController> {
public:
    float controlReception = 30;  // degrees a second for a centimetre
    FIELDS(controlReception)

    Callback<Vector3> onPress;  // hears how far the thumb has moved
    void Pressed(bool isPressed);
    void Move(Vector2 delta);  // not used: the way is measured from where the thumb was last
    bool IsPressed() const { return m_isPressed; }

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    bool IsIdle();
    void Keep();
    void PullWeapon();

    bool m_isPressed = false;
    Vector3 m_touchPos;  // pixels
    float m_fScreenIndependRev = 1;
};
