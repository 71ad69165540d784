// Handlers for the battle server's notifications about players, supply boxes and crowns.
#pragma once
#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"

class GameManager;
class NetworkPlayer;
class PlayerHealth;
class Weapon;

// The handlers are private and are reached through the callbacks that Subscribe sets. They look up
// the players and pass them on by reference, so the helpers below need no null checks for them.
class ServerEvents : public ConcernOf<GameManager, ServerEvents> {
public:
    // Also false while there is no local player.
    bool IsArenaMirrored() const;  // the local player is in team B and sees the arena mirrored

protected:
    // Until this has run, the network calls none of the handlers below.
    void Subscribe();

private:
    void OnNotifyMoveInfo(const CPData_NotifyMoveInfo4BS& data);
    void OnNotifyAimingInfo(const CPData_NotifyAimingInfo4BS& data);
    void OnNotifyFireInfo(const CPData_NotifyFireInfo4BS& data);
    void OnNotifyChangeWeaponInfo(const CPData_NotifyChangeWeaponInfo4BS& data);
    void OnNotifyDamageInfo(const CPData_NotifyDamageInfo& data);
    void OnNotifyBattleEquipInfo(const CPData_NotifyBattleEquipInfo& data);
    void OnNotifyBattlePlayerStateInfo(const CPData_NotifyBattlePlayerStateInfo& data);
    void OnNotifyActivateShieldInfo(const CPData_NotifyActivateShieldInfo& data);
    void OnUseConsumableAck(const CPData_UseConsumableAck& data);
    void OnNotifyChargingHelpGauage(const CPData_NotifyChargingHelpGauage4BS& data);
    void OnNotifySupplyBoxInfo(const CPData_NotifySupplyBoxInfo& data);
    void OnNotifyDestroySupplyBox(const CPData_NotifyDestroySupplyBox& data);
    void OnNotifySupplyBoxEffectInfo(const CPData_NotifySupplyBoxEffectInfo& data);
    void OnNotifyMoveCrown(const CPData_NotifyMoveCrown& data);
    void OnNotifyWinningCrown(const CPData_NotifyWinningCrown& data);

    // OnNotifyDamageInfo chooses between these two by the victim's state.
    void ShowDamage(NetworkPlayer& victim, const CPData_NotifyDamageInfo& data);
    void ShowKill(NetworkPlayer& victim, const CPData_NotifyDamageInfo& data);
    // Compares old and new durability and passes a rise to ShowRepair, a fall to ShowWear.
    void UpdateEquip(NetworkPlayer& player, const CBattleEquipInfo& item);
    void ShowRepair(NetworkPlayer& player, EEquipSlot slot, int32_t hp);
    void ShowWear(NetworkPlayer& player, const CBattleEquipInfo& item, int32_t hp);
    // A null `onDamage` leaves out the hit effect; `onBroken` runs when hp is 0.
    void PlayEquipInfoDamage(int32_t hp, NetworkPlayer& player, void (PlayerHealth::*onDamage)(int32_t),
                             void (PlayerHealth::*onBroken)());
    // Both read the player's NetState as the previous state, so it must be assigned after they
    // return.
    void BPS_Battle(const CBattlePlayerStateInfo& info, NetworkPlayer& player);
    void BPS_Escape(const CBattlePlayerStateInfo& info, NetworkPlayer& player);

    // Set by the first box that appears and cleared by any other box state, so each wave gets one
    // notice.
    bool m_appearSupplyBoxes = false;  // a wave of supply boxes was announced
};
