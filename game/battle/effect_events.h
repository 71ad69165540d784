// Effects of weapons, consumables and boxes that the server begins and ends.
#pragma once
#include <map>
#include <optional>

#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"

class GameManager;
class HarpoonChain;
class NetworkPlayer;

class EffectEvents : public ConcernOf<GameManager, EffectEvents> {
public:
    using EffectEvent = CPData_NotifyEffectEvent;
    struct WeaponDetail {  // what a weapon's level says of an effect
        EEffectType EffectType = EEffectType::NotUsed;
        int32_t EffectCondition = 0, EffectDuration = 0, EffectTarget = 0;  // the duration in milliseconds
        int32_t EffectValue1 = 0, EffectValue2 = 0;
    };

    void OnNotifyEffectEvent(const EffectEvent& data);
    static WeaponDetail GetWeaponDetailData(const EffectEvent& data);
    void Clear();  // every rope between two participants

private:
    using Method = void (EffectEvents::*)(const EffectEvent&);
    static Method MethodOf(EEffectType type);  // null: there is no such effect
    bool CheckRepetition(const EffectEvent& data) const;

    void InPull(const EffectEvent& data);
    void ChangeWeapon(const EffectEvent& data);
    void MakeFlame(const EffectEvent& data);
    void Knockback(const EffectEvent& data);
    void KnockbackFromHitPosition(const EffectEvent& data);
    void MakeStun(const EffectEvent& data);
    void ScreenBlank(const EffectEvent& data);
    void EquipBomb(const EffectEvent& data);
    void DamageUpToBomb(const EffectEvent& data);
    void ClearAbnormal(const EffectEvent& data);
    void ShowBuff(const EffectEvent& data);
    void DivideDamage(const EffectEvent& data);
    void IncreaseStackCount(const EffectEvent& data);
    void IncreaseAndResetStackCount(const EffectEvent& data);
    void MakeElectricShock(const EffectEvent& data);
    void NotUsed(const EffectEvent& data);
    void Explosion(const EffectEvent& data);
    void Nothing(const EffectEvent&) {}

    void BeginPull(NetworkPlayer& firer, NetworkPlayer& target);
    void EndPull(NetworkPlayer& firer, NetworkPlayer& target);
    void LetGo(NetworkPlayer& firer);
    void RemoveChain(int64_t firerID);
    void UiEffect_Consumable_Add(const EffectEvent& data, const NetworkPlayer& target);
    void UiEffect_Consumable_Spray(const EffectEvent& data, const NetworkPlayer& target);

    std::optional<EffectEvent> m_lastData;
    std::map<int64_t, int64_t> m_pulledBy;                // by whose rope, by the number of whoever hangs on it
    std::map<int64_t, Ref<HarpoonChain>> m_harpoonChain;  // by who pulls
};
