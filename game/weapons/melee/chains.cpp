/*
 * Registers HarpoonChain and VampireChain as components, both based on MonoBehaviourObject.
 */
#include "game/weapons/melee/harpoon_chain.h"
#include "game/weapons/melee/vampire_chain.h"

COMPONENT(HarpoonChain, MonoBehaviourObject)
COMPONENT(VampireChain, MonoBehaviourObject)
