// Marks an object; it holds and does nothing.
#pragma once
#include "world/component.h"

class NameToID : public Component {};
