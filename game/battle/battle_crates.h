// Supply boxes and the coins that fly out of wrecks.
#pragma once
#include <vector>

#include "core/type.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"
#include "world/object.h"

class GameManager;
class SupplyBox;
class VehicleCoin;

class BattleCrates : public ConcernOf<GameManager, BattleCrates> {
public:
    struct Crates {
        Ref<Object> OriginalSupplyBox, SupplyBoxTrans, VehicleCoinRoot;
        std::vector<Ref<VehicleCoin>> m_listVehicleCoin;
        FIELDS(OriginalSupplyBox, SupplyBoxTrans, VehicleCoinRoot, m_listVehicleCoin)
    } crates;
    std::vector<Ref<SupplyBox>> m_supplyBoxes, m_appearSupplyBoxes;

    void InitSupplyBoxes();
    void OnNotifySupplyBoxInfo(const CPData_NotifySupplyBoxInfo& data);
    void OnNotifyDestroySupplyBox(const CPData_NotifyDestroySupplyBox& data);
    const std::vector<Ref<SupplyBox>>& GetSupplyBoxes() const { return m_supplyBoxes; }
    void SetActiveVehicleCoin(bool on, Ref<Object> from, int64_t to);
};
