// Shows supply boxes, their rewards, and the coins that fly out of wrecks.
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
    struct BoxesAndCoins {
        Ref<Object> OriginalSupplyBox, SupplyBoxTrans, VehicleCoinRoot;
        std::vector<Ref<VehicleCoin>> m_listVehicleCoin;
        FIELDS(OriginalSupplyBox, SupplyBoxTrans, VehicleCoinRoot, m_listVehicleCoin)
    } boxesAndCoins;
    int32_t COIN = 0;

    void InitSupplyBoxes();
    const std::vector<Ref<SupplyBox>>& GetSupplyBoxes() const { return m_supplyBoxes; }
    void NoticeSupplyBoxes(float seconds);  // starts and announces a new wave of boxes
    void PlaySupplyBox(int32_t id);         // assigns the server's box id to a free box
    void HitSupplyBox(int32_t id);
    void ExplosionSupplyBox(int32_t id, CommonDefine::Team breakerTeam);
    void StopSupplyBox(int32_t id);

    void UiEffect_SupplyBox_Add(const CPData_NotifySupplyBoxEffectInfo& data, const NetworkPlayer& player);
    void UiEffect_SupplyBox_Notice(const CPData_NotifySupplyBoxEffectInfo& data, const NetworkPlayer& player);
    void SuperPower_SupplyBox(const CPData_NotifySupplyBoxEffectInfo& data, NetworkPlayer& player, bool on);
    void EndSuperPower(NetworkPlayer& player) { SuperPower_SupplyBox({}, player, false); }
    bool IsSuperPower = false;  // the local player has super power

    void SetActiveVehicleCoin(bool on, Ref<Object> source = {}, int64_t receiverPID = 0);
    void GetVehicleCoins();  // fills m_listVehicleCoin with the scene's coins
    void GetCoins();

private:
    Ref<SupplyBox> FindBox(int32_t id) const;

    std::vector<Ref<SupplyBox>> m_supplyBoxes;
};
