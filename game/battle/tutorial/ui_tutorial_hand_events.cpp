/*
 * Registers the component, whose step methods are inline in the header and switch a single label
 * between text keys.
 */
#include "game/battle/tutorial/ui_tutorial_hand_events.h"

COMPONENT(UITutorialHandEvents, MonoBehaviourObject)
