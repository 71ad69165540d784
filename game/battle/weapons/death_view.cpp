/*
 * Holds only DeathView's COMPONENT line, because the header defines its methods.
 */
#include "game/battle/weapons/death_view.h"

COMPONENT(DeathView, Weapon)
