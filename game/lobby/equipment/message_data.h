// What the parts of the older equipment view tell each other. All of them hear each message.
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
    struct ChangeEquipment {  // without a picture: nothing is worn there any more
        eEquipmentType Type{};
        int32_t ID = 0;
        std::string ImageName;
        int32_t Level = 0, Count = 0, MaxCount = 0;
    };
    struct SelectWeapon {  // a weapon waits for one of two slots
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
    static Event<Message>& Of() {
        static Event<Message> s_event;
        return s_event;
    }
    template <class Message>
    static void Publish(const Message& message) {
        Of<Message>()(message);
    }
};
