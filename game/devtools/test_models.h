// Models for scenes that ask for them by their row.
#pragma once
#include <functional>
#include <string>

#include "world/component.h"

// A shown copy below `parent`, as soon as it has been read. Whoever asks again in the same slot withdraws what was
// still to come.
void BringModel(Component& owner, const std::string& slot, const std::string& bundle, const std::string& name,
                Ref<Object> parent, std::function<void(Ref<Object>)> then);
int32_t WeaponAfter(int32_t weaponType);  // in the order of the table, and around; nothing that is drunk or poured
