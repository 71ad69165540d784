/*
 * Registers the panel as a popup panel and adds no behaviour of its own here.
 */
#include "game/ui/framework/panel_un_happy_network.h"

COMPONENT(PanelUnHappyNetwork, UIPopupPanel)
