// A trigger in front of swung weapons: says when an enemy is within reach.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class InRange : public MonoBehaviourObject {};
