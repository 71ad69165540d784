#include "game/battle/input_controller.h"

COMPONENT(InputController, Component)

void InputController::Pressed(bool) {}
void InputController::Move(Vector2) {}
