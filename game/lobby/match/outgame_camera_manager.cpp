/*
 * Makes the holder of both teams' object lists a component.
 */
#include "game/lobby/match/outgame_camera_manager.h"

COMPONENT(OutgameCameraManager, Component)
