// An unused component without any function.
#pragma once
#include "world/component.h"

class NameToID : public Component {};
