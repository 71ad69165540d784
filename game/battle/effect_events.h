// Effects of weapons, consumables and boxes that the server begins and ends.
#pragma once
#include <map>
#include <optional>

#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"

class GameManager;
class HarpoonChain;
class NetworkPlayer;
class Weapon;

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
    struct Effect;  // an event, with those whom it names
    using Operation = void (EffectEvents::*)(const Effect&);
    enum class Needs { Nobody, Firer, Target, Both };  // without them it is left out
    struct Pair {
        Needs needs = Needs::Nobody;
        Operation begin = nullptr, end = nullptr;
    };
    static const std::map<EEffectType, Pair>& Pairs();
    bool CheckRepetition(const EffectEvent& data) const;

    void BeginPull(const Effect& effect);
    void EndPull(const Effect& effect);
    void ForceWeapon(const Effect& effect);
    void DropWeapon(const Effect& effect);
    void BeginFlame(const Effect& effect);
    void EndFlame(const Effect& effect);
    void BeginStun(const Effect& effect);
    void EndStun(const Effect& effect);
    void BeginShock(const Effect& effect);
    void EndShock(const Effect& effect);
    void IncreaseStackCount(const Effect& effect);
    void AddSpark(const Effect& effect);
    void ClearSparks(const Effect& effect);
    void Knockback(const Effect& effect);
    void KnockbackFromHitPosition(const Effect& effect);
    void ScreenBlank(const Effect& effect);
    void Explosion(const Effect& effect);
    void DivideDamage(const Effect& effect);
    void AddBomb(const Effect& effect);
    void RemoveBomb(const Effect& effect);
    void DamageUpToBomb(const Effect& effect);
    void AddBuff(const Effect& effect);
    void RemoveBuff(const Effect& effect);
    void BeginCleansing(const Effect& effect);
    void EndCleansing(const Effect& effect);
    void WearOut(const Effect& effect);
    void Renew(const Effect& effect);

    void LetGo(NetworkPlayer& firer);
    void RemoveChain(int64_t firerID);
    void Cleanse(NetworkPlayer& target);
    void TellOfSpray(const Effect& effect);
    static Ref<Weapon> OwnWeapon(const Effect& effect);

    std::optional<EffectEvent> m_lastData;
    std::map<int64_t, int64_t> m_pulledBy;                // by whose rope, by the number of whoever hangs on it
    std::map<int64_t, Ref<HarpoonChain>> m_harpoonChain;  // by who pulls
};
