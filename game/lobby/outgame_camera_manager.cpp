/*
 * Registers OutgameCameraManager with the component system as a plain Component.
 */
#include "game/lobby/outgame_camera_manager.h"

COMPONENT(OutgameCameraManager, Component)
