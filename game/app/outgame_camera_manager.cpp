/*
 * Registers OutgameCameraManager as a component and gives it no behaviour.
 */
#include "game/app/outgame_camera_manager.h"

COMPONENT(OutgameCameraManager, Component)
