// Loads models for developers' scenes.
#pragma once
#include <functional>
#include <string>

#include "world/component.h"

// Loads a model, shows a copy below `parent`, and passes the copy to `onShown`.
void AddModel(Component& owner, const std::string& slot, const std::string& bundle, const std::string& name,
              Ref<Object> parent, std::function<void(Ref<Object>)> onShown);
int32_t WeaponAfter(int32_t weaponType);  // next weapon in the table, or the first after the last; skips consumables
