#include "game/battle/player/in_range.h"

COMPONENT(InRange, MonoBehaviourObject)
