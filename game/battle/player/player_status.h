// A participant's status effects, as the server starts them: stun, fetter, protection, thunder clouds, bombs.
#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "core/flag.h"
#include "core/maths.h"
#include "core/ref.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/battle_messages.h"
#include "game/rules/common_define.h"
#include "world/routine.h"

class NetworkPlayer;
class ShockCloud;
class Weaken;

class PlayerStatus : public ConcernOf<NetworkPlayer, PlayerStatus> {
public:
    using EffectEvent = CPData_NotifyEffectEvent;
    using eWeaponType = CommonDefine::eWeaponType;

    std::map<eWeaponType, int32_t> Stack;  // accumulated hits, by weapon
    std::vector<Ref<Weaken>> WeakenList;   // bombs on the player, including hidden ones
    CommonDefine::eDebuff CurrentDebuff{};
    CommonDefine::eRestriction CurrentRestriction() const { return m_restriction; }

    using FromRebirth = Flag<struct FromRebirthTag>;
    static constexpr FromRebirth FROM_REBIRTH = true, FROM_BOX = false;
    void SetInvincibility(bool isPlay,
                          FromRebirth isFromRebirth);  // separate protections for a rebirth and a supply box

    using StopsMoving = Flag<struct StopsMovingTag>;
    static constexpr StopsMoving KEEPS_MOVING = false;  // the stun doesn't interrupt a running dodge
    void StartStun(StopsMoving stopsMoving, int64_t attackerPID,
                   int32_t milliseconds);  // doesn't extend a running stun
    void RemoveStun();                     // ends the stun and its effects
    void EndStatusOnDeath();               // ends stun, fetter, thunder cloud and protection
    void ClearRestriction(CommonDefine::eRestriction remainingFlags);
    void Knockback(Vector3 direction, float force);
    void StartFetter(eWeaponType weapon, float seconds);
    void EndFetter();

    void AddCloud(eWeaponType weapon, int32_t maxHits);
    void ClearCloud(eWeaponType weapon);
    void AddMjollnirTimer(float seconds) { m_hammerHitSeconds = seconds; }
    void ClearMjollnirTimer();

    void AddWeaken(const EffectEvent& data);
    void RemoveWeaken(const EffectEvent& data);  // detonates the bomb
    void RemoveWeaken();                         // removes hidden bombs, such as detonated ones
    void RemoveWeakenObject();                   // hides bombs on the vehicle

    void ClearStatus();
    void ClearDebuff(CommonDefine::eDebuff debuff);
    CommonDefine::Damage SetDebuff(const CommonDefine::Damage& hit) { return hit; }
    void AddStack(const CommonDefine::Damage&) {}
    void AddTimeStack(const CommonDefine::Damage&, int32_t, bool) {}
    void ContinuityDamage(int32_t seconds, double interval, int32_t damage, CommonDefine::Damage hit);
    void StopContinutyDamage();

    bool IsImmobile() const;  // stunned, fettered, pulling or pulled, on foot or dead: the vehicle must not drive
    bool IsStun() const { return m_stun.isOn; }
    float StunTime() const { return m_stun.secondsLeft - m_stun.tappedSeconds; }
    bool IsEndStunTime() const { return StunTime() <= 0; }
    bool IsFetter() const { return m_fetter.isOn; }
    bool IsInvincibility() const { return m_protection.isFromRebirth || m_protection.isFromBox; }
    bool IsRebirthProtected() const { return m_protection.isFromRebirth; }  // still protected after a rebirth

    void RemoveAllWeakens();  // at death, so that none explodes later
    void RemoveShockCloud();

protected:
    void StepStatus();      // called each frame
    void StepHammerHits();  // called each frame

private:
    void StepStun();
    void StepFetter();
    Routine CoContinuityDamage(int32_t seconds, double interval, CommonDefine::Damage hit);

    struct Protection {
        bool isFromRebirth = false, isFromBox = false;
        float elapsed = 0;  // seconds since the protection after a rebirth began
    } m_protection;
    struct Stun {
        bool isOn = false;
        float length = 10, secondsLeft = 10;                               // seconds
        float tappedSeconds = 0, secondsPerTap = 0, maxTappedSeconds = 0;  // removed by taps: so far, per tap, at most
    } m_stun;
    struct Fetter {
        bool isOn = false;
        float length = 0, secondsLeft = 0;
    } m_fetter;
    CommonDefine::eRestriction m_restriction{};
    float m_hammerHitSeconds = 0;  // seconds until the hammer's hits are reset
    Ref<ShockCloud> m_shockCloud;
};
