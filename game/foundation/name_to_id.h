// An empty component for scenes.
#pragma once
#include "world/component.h"

class NameToID : public Component {};
