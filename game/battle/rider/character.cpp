/*
 * Makes components of two classes that have no behaviour yet.
 */
#include "game/battle/rider/character.h"

COMPONENT(Character, MonoBehaviourObject)
COMPONENT(CharacterObjectPack, MonoBehaviourObject)
