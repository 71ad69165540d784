// Marks an object. Has no data and does nothing.
#pragma once
#include "world/component.h"

class NameToID : public Component {};
