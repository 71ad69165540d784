/*
 * Holds just the component entry of a type based on MonoBehaviourObject.
 */
#include "game/tutorial/ui_tutorial_hand_events.h"

COMPONENT(UITutorialHandEvents, MonoBehaviourObject)
