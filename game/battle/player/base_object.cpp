/*
 * Registers a subclass's packet handlers before its own OnAwake code runs.
 */
#include "game/battle/player/base_object.h"

COMPONENT(BaseObject, MonoBehaviourObject)

void BaseObject::OnWake() {
    MakeMappedMethods();
    OnAwake();
}
