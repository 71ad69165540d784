// Shows the effects of weapons and consumables that the server starts and ends.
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
    struct WeaponDetail {  // an effect's values at a weapon's level
        EEffectType EffectType = EEffectType::NotUsed;
        int32_t EffectCondition = 0, EffectDuration = 0, EffectTarget = 0;  // the duration in milliseconds
        int32_t EffectValue1 = 0, EffectValue2 = 0;
    };

    void OnNotifyEffectEvent(const EffectEvent& data);
    static WeaponDetail GetWeaponDetailData(const EffectEvent& data);
    void EndPulls(NetworkPlayer& player);  // removes harpoon ropes from and to this player
    void Clear();                          // removes all harpoon ropes

private:
    struct Effect;  // an event with its two players
    using Handler = void (EffectEvents::*)(const Effect&);
    enum class Needs { None, Firer, Target, Both };  // the event is ignored if a needed player is unknown
    struct Handlers {
        Needs needs = Needs::None;
        Handler begin = nullptr, end = nullptr;
    };
    static const std::map<EEffectType, Handlers>& AllHandlers();
    bool CheckRepetition(const EffectEvent& data) const;

    void BeginPull(const Effect& effect);
    void EndPull(const Effect& effect);
    void BeginForcedWeapon(const Effect& effect);
    void EndForcedWeapon(const Effect& effect);
    void BeginFlame(const Effect& effect);
    void EndFlame(const Effect& effect);
    void BeginStun(const Effect& effect);
    void EndStun(const Effect& effect);
    void BeginShock(const Effect& effect);
    void EndShock(const Effect& effect);
    void IncreaseStackCount(const Effect& effect);
    void CountHammerHit(const Effect& effect);
    void ClearHammerHits(const Effect& effect);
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
    void OnWeaponDisabled(const Effect& effect);
    void OnWeaponReenabled(const Effect& effect);

    void ReleaseFirer(NetworkPlayer& firer);
    void RemoveChain(int64_t firerID);
    void Cleanse(NetworkPlayer& target);
    void ShowSpray(const Effect& effect);
    static Ref<Weapon> OwnWeapon(const Effect& effect);

    std::optional<EffectEvent> m_lastData;                // the previous event, to recognise repeated pulls
    std::map<int64_t, int64_t> m_pullerIDs;               // the puller's id by the pulled player's id
    std::map<int64_t, Ref<HarpoonChain>> m_harpoonChain;  // by the puller's id
};
