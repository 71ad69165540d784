// Base of everything in a battle that has an ID: participants, their vehicles and riders, and their profile displays.
#pragma once
#include <cstdint>
#include <map>

#include "core/event.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/common_enums.h"

struct UnitControl;

class BaseObject : public MonoBehaviourObject {
public:
    int64_t ID = 0, OwnerID = 0;
    int32_t TeamSlot = 0;

protected:
    void OnWake() override;  // fills m_mappedMethods, then calls OnAwake
    virtual void MakeMappedMethods() {}
    virtual void OnAwake() = 0;
    std::map<CommonDefine::ePacket, Callback<const UnitControl&, bool /*immediate*/>> m_mappedMethods;
};
