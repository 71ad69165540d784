/*
 * Sets up a popup that the back button doesn't close.
 */
#include "game/screens/panel_un_happy_network.h"

COMPONENT(PanelUnHappyNetwork, UIPopupPanel)
