// Opens the next scene once all that it shows at first is read, while the picture before it still stands.
#pragma once
#include <string>

#include "core/ref.h"
#include "world/routine.h"

class Component;

Routine OpenScene(Ref<Component> screen, std::string scene);
