// Marks an object of a test scene as a character.
#pragma once
#include "world/component.h"

class TestCharacter : public Component {};
