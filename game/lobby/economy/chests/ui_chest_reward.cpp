/*
 * Registers UIChestReward with its base class; it has no further logic.
 */
#include "game/lobby/economy/chests/ui_chest_reward.h"

COMPONENT(UIChestReward, MonoBehaviourObject)
