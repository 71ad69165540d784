/*
 * Registers a component that holds a menu type and no behaviour.
 */
#include "game/lobby/home/ui_outgame_menu_type.h"

COMPONENT(UIOutgameMenuType, Component)
