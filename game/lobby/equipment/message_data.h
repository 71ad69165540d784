// Messages between UIEquipment, an older equipment view, and its lists. Not used yet.
#pragma once
#include <string>

#include "core/event.h"
#include "game/refdata/common_enums.h"

struct MessageData {
    using eEquipmentListType = CommonDefine::eEquipmentListType;
    using eEquipmentType = CommonDefine::eEquipmentType;

    struct SelectEquipment {
        eEquipmentListType Type{};
        int32_t ID = 0;
        bool IsAllUnSelect = false;
    };
    struct ChangeEquipment {  // ID -1 without ImageName: the slot is now empty
        eEquipmentType Type{};
        int32_t ID = 0;
        std::string ImageName;
        int32_t Level = 0, Count = 0, MaxCount = 0;
    };
    struct SelectWeapon {  // the player chooses one of two slots for a weapon
        enum class StepType { None = -1, Start, Selected, Cancel, Count };
        enum class StateType { None = -1, Weapon_1, Weapon_2, Cancel, Count };
        int32_t ID = 0;
        eEquipmentListType Type{};
        StepType Step{};
        StateType State{};
    };
    struct SelectWearEquipment {
        eEquipmentType Type{};
    };

    template <class Message>
    static Event<Message>& EventOf() {
        static Event<Message> s_event;
        return s_event;
    }
    template <class Message>
    static void Publish(const Message& message) {
        EventOf<Message>()(message);
    }
};
