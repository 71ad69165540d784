/*
 * Makes NameToID known as a component derived directly from Component.
 */
#include "game/foundation/name_to_id.h"

COMPONENT(NameToID, Component)
