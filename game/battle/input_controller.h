// The thumb on the aim pad: turns the view, pulls the weapon and lets it go. Disabled, it ignores the player.
#pragma once
#include "core/maths.h"
#include "game/foundation/mono_singleton.h"

class InputController : public MonoSingleton<InputController> {
public:
    float controlReception = 30;  // degrees a second for a centimetre
    FIELDS(controlReception)

    void Pressed(bool isPressed);
    void Move(Vector2 to);
    bool IsPressed() const { return m_isPressed; }

private:
    bool m_isPressed = false;
};
