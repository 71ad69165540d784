// A component without any function. Not used yet.
#pragma once
#include "world/component.h"

class NameToID : public Component {};
