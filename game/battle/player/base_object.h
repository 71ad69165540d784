// What riders, vehicles, participants and their profiles have in common: who they belong to, and packets by their kind.
#pragma once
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
    void OnWake() override;  // calls OnAwake
    virtual void OnAwake() = 0;
    std::map<CommonDefine::ePacket, Callback<const UnitControl&, bool>> m_mappedMethods;
};
