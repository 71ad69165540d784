// What a participant is to be built from, and which of its parts are still on their way.
#pragma once
#include <array>

#include "core/ref.h"
#include "game/refdata/common_enums.h"

class Object;

struct DesignInfo {
    Ref<Object> gobject, character;  // the participant's object; the rider's template
    CommonDefine::Team team{};
    int32_t vehicle = -1, helmet = -1, vest = -1, consumable = -1;      // items; -1: none
    std::array<int32_t, 8> weaponList{-1, -1, -1, -1, -1, -1, -1, -1};  // by combat slot
    bool is_vehicle = false, is_character = false, is_helmet = false, is_vest = false, is_consumable = false;
    std::array<bool, 8> is_weaponList{};

    bool IsCompleted() const;
};
