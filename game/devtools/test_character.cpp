/*
 * Supplies a component without data or behaviour of its own.
 */
#include "game/devtools/test_character.h"

COMPONENT(TestCharacter, Component)
