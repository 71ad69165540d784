// A packet from one object of a battle to others on the same device.
#pragma once
#include <cstdint>

#include "game/refdata/common_enums.h"

struct UnitControl {
    UnitControl() = default;
    explicit UnitControl(CommonDefine::ePacket packet) : type(packet) {}

    CommonDefine::ePacket type{};
    int64_t sender = 0, receiver = 0;  // players; a negative receiver is everybody
    int64_t refID = 0;
    int32_t damage = 0, partsDamage = 0;
    int32_t index0 = 0, index1 = 0;
    int32_t Hp0 = 0, Hp1 = 0;
    int32_t debuff = 0, restriction = 0, direction = 0;
    bool isFatality = false, isPlayer = false, isChar = false;
    bool isInvincibility = false, isOnOff = false, isActiveSoul = false;
    float value = 0;
};
