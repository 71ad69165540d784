// Base of participants, their vehicles, riders and badges, which all have the participant's ID.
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
