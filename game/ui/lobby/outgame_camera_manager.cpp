/*
 * Registers OutgameCameraManager as a component, with Component as its base.
 */
#include "game/ui/lobby/outgame_camera_manager.h"

COMPONENT(OutgameCameraManager, Component)
