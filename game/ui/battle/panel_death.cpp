/*
 * Both fades have empty bodies, so calling them changes nothing.
 */
#include "game/ui/battle/panel_death.h"

COMPONENT(PanelDeath, UIPopupPanel)

void PanelDeath::FadeIn() {}
void PanelDeath::FadeOut() {}
