// Loads assets that the next scene shows first, and then opens it. Until then the current picture stays visible.
#pragma once
#include <string>

#include "core/ref.h"
#include "world/routine.h"

class Component;

Routine OpenScene(Ref<Component> screen, std::string scene);
