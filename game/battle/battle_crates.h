// Supply boxes, what they bring, and the coins that fly out of wrecks.
#pragma once
#include <vector>

#include "core/type.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/common_enums.h"
#include "world/object.h"

class GameManager;
class NetworkPlayer;
class SupplyBox;
class VehicleCoin;

class BattleCrates : public ConcernOf<GameManager, BattleCrates> {
public:
    struct Crates {
        Ref<Object> OriginalSupplyBox, SupplyBoxTrans, VehicleCoinRoot;
        std::vector<Ref<VehicleCoin>> m_listVehicleCoin;
        FIELDS(OriginalSupplyBox, SupplyBoxTrans, VehicleCoinRoot, m_listVehicleCoin)
    } crates;
    int32_t COIN = 0;

    void InitSupplyBoxes();
    const std::vector<Ref<SupplyBox>>& GetSupplyBoxes() const { return m_supplyBoxes; }
    void NoticeSupplyBoxes(float seconds);  // a new wave flies in
    void PlaySupplyBox(int32_t id);         // a free box belongs to the server's from now on
    void HitSupplyBox(int32_t id);
    void ExplosionSupplyBox(int32_t id, CommonDefine::Team breaker);
    void StopSupplyBox(int32_t id);
    void EndSupplyBoxes();  // nobody needs them any more

    void UiEffect_SupplyBox_Add(const CPData_NotifySupplyBoxEffectInfo& data, const NetworkPlayer& one);
    void UiEffect_SupplyBox_Notice(const CPData_NotifySupplyBoxEffectInfo& data, const NetworkPlayer& one);
    void SuperPower_SupplyBox(const CPData_NotifySupplyBoxEffectInfo& data, NetworkPlayer& one, bool on);
    void EndSuperPower(NetworkPlayer& one) { SuperPower_SupplyBox({}, one, false); }
    bool IsSuperPower = false;  // the local player has it

    void SetActiveVehicleCoin(bool on, Ref<Object> from = {}, int64_t to = 0);
    void GetVehicleCoins();  // all that stand below their root
    void GetCoins();

private:
    Ref<SupplyBox> FindBox(int32_t id) const;

    std::vector<Ref<SupplyBox>> m_supplyBoxes;
};
